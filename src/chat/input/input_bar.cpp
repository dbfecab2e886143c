#include "chat/input/input_bar.h"

#include "directory/person.h"
#include "platform/views/controls/button.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "utilities/theme.h"

namespace {
constexpr double kLine = 0.5, kTop = 7, kMargin = 10;
constexpr double kButtonWidth = 32, kButtonHeight = 30, kButtonRight = 38;

std::shared_ptr<View> separator(double width) {
  auto line = std::make_shared<View>(QRectF(0, 0, width, kLine));
  line->setBackgroundColor(rgb(195, 195, 195));
  return line;
}
}  // namespace

double InputBar::restingHeight() {
  const QSizeF screen = Phone::shared().size;
  return screen.height() / screen.width() > 2 ? 54 : 44;
}

InputBar::InputBar(const QRectF& frame)
    : inputTextView_(std::make_shared<InputTextView>()),
      emotionButton_(std::make_shared<Button>()),
      bottomSeparator_(separator(frame.width())) {
  setBackgroundColor(rgb(246, 246, 248));
  setClipsToBounds(true);
  addSubview(separator(frame.width()));
  addSubview(bottomSeparator_);
  inputTextView_->setFrame(
      {kMargin, kTop, frame.width() - 2 * kMargin, inputTextView_->textView()->font().lineHeight() + 12});
  addSubview(inputTextView_);
  emotionButton_->setAutoresizing(kFlexibleTopMargin);  // beside the last line
  emotionButton_->setFrame({frame.width() - kButtonRight, kTop, kButtonWidth, kButtonHeight});
  emotionButton_->setImage(themeImage("blue122/dialog_btn_2"));
  emotionButton_->setImage(themeImage("dialog_btn_2a"), Control::kHighlighted);
  InputBar::setFrame(frame);
}

void InputBar::setFrame(const QRectF& frame) {
  View::setFrame(frame);
  bottomSeparator_->setFrame({0, frame.height() - kLine, frame.width(), kLine});
}

void InputBar::addEmotionButton() {
  if (emotionButton_->superview()) return;
  addSubview(emotionButton_);
  QRectF field = inputTextView_->frame();
  field.setRight(emotionButton_->frame().left() - 4);
  inputTextView_->setFrame(field);
}

void InputBar::addAtPersons(const QList<const Person*>& persons) {
  TextView& view = *inputTextView_->textView();
  const TextRange end{static_cast<int>(view.text().size()), 0};
  QString added;
  for (const Person* person : persons) {
    const QString mention =
        person ? "@" + person->name() + "(" + person->account() + ") " : QStringLiteral("@全体成员 ");
    const TextRange range{end.location + static_cast<int>(added.size()), static_cast<int>(mention.size())};
    mentions_.add(person ? person->personId() : 0, range);
    added += mention;
  }
  view.replaceText(end, added);
}

bool InputBar::mayChangeText(TextRange range, const QString& text) {
  if (mentions_.widened(range, text) != range) {
    replaceText(range, text);
    return false;
  }
  mentions_.updateAtInfos(range, text);
  return true;
}

void InputBar::replaceText(TextRange range, const QString& text) {
  range = mentions_.widened(range, text);
  mentions_.updateAtInfos(range, text);
  inputTextView_->textView()->replaceText(range, text);
}

void InputBar::setText(const QString& text) {
  mentions_.clear();
  inputTextView_->textView()->setText(text);
}

void InputBar::cutText(int length) {
  TextView& view = *inputTextView_->textView();
  const TextRange rest = mentions_.widened({length, static_cast<int>(view.text().size()) - length}, {});
  const int caret = view.selection().location;
  mentions_.updateAtInfos(rest, {});
  view.setText(view.text().left(rest.location));
  view.setSelection({std::min(caret, rest.location), 0});
}

QString InputBar::realContent() const { return mentions_.realContent(inputTextView_->textView()->text()); }

QStringList InputBar::atInfos() const { return mentions_.atInfos(); }
