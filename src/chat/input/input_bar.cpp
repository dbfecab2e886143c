#include "chat/input/input_bar.h"

#include "chat/input/voice/record_view.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/views/controls/button.h"
#include "platform/views/motion/animation.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "utilities/geometry.h"
#include "utilities/theme.h"

namespace {
constexpr double kLine = 0.5, kTop = 7, kMargin = 10;
constexpr double kButtonWidth = 32, kButtonHeight = 30;

QString mentionOf(const Person* person) {
  return person ? "@" + person->name() + "(" + person->account() + ") " : QStringLiteral("@全体成员 ");
}

std::shared_ptr<View> separator(double width) {
  auto line = std::make_shared<View>(QRectF(0, 0, width, kLine));
  line->setBackgroundColor(rgb(195, 195, 195));
  return line;
}

void setPictures(Button& button, int number) {
  const QString name = "dialog_btn_" + QString::number(number);
  button.setImage(themeImage("blue122/" + name));
  button.setImage(themeImage(name + 'a'), Control::kHighlighted);
}

std::shared_ptr<Button> barButton(double x, int picture) {
  const auto button = std::make_shared<Button>(QRectF(x, kTop, kButtonWidth, kButtonHeight));
  button->setAutoresizing(kFlexibleTopMargin);  // beside the last line
  setPictures(*button, picture);
  return button;
}
}  // namespace

double InputBar::restingHeight() {
  const QSizeF screen = Phone::shared().size;
  return screen.height() / screen.width() > 2 ? 54 : 44;
}

InputBar::InputBar(const QRectF& frame)
    : View(frame),
      inputTextView_(std::make_shared<InputTextView>()),
      voiceButton_(barButton(6, 1)),
      emotionButton_(barButton(frame.width() - 76, 2)),
      moreButton_(barButton(frame.width() - 38, 3)),
      bottomSeparator_(separator(frame.width())) {
  setBackgroundColor(rgb(246, 246, 248));
  setClipsToBounds(true);
  addSubview(separator(frame.width()));
  addSubview(bottomSeparator_);
  addSubview(moreButton_);
  const double line = inputTextView_->textView()->font().lineHeight() + 12;
  inputTextView_->setFrame({kMargin, kTop, frame.width() - 52, line});
  addSubview(inputTextView_);
  recordButton_ = std::make_shared<RecordView>(QRectF(44, kTop, frame.width() - 126, line));
  recordButton_->setTitle(localized("pressToRecord"));
  recordButton_->setAlpha(0);
  addSubview(recordButton_);
  InputBar::setFrame(frame);
}

void InputBar::setFrame(const QRectF& frame) {
  View::setFrame(frame);
  bottomSeparator_->setFrame({0, frame.height() - kLine, frame.width(), kLine});
}

void InputBar::addVoiceButton() {
  addSubview(voiceButton_);
  addSubview(emotionButton_);
  inputTextView_->setFrame(recordButton_->frame());
}

void InputBar::changeToMode(Mode mode) {
  if (std::exchange(mode_, mode) == mode) return;
  const bool isVoice = mode == kVoice;
  if (isVoice) textModeHeight_ = height();
  frame::setHeight(*this, isVoice ? restingHeight() : textModeHeight_);
  setPictures(*voiceButton_, isVoice ? 4 : 1);
  animate({0.3}, [&] {
    recordButton_->setAlpha(isVoice ? 1 : 0);
    inputTextView_->setAlpha(isVoice ? 0 : 1);
  });
}

void InputBar::recordButtonPressDown() { recordButton_->setPressed(true); }

void InputBar::recordButtonPressUp() { recordButton_->setPressed(false); }

void InputBar::addAtPersons(const QList<const Person*>& persons) {
  TextView& view = *inputTextView_->textView();
  const TextRange end{static_cast<int>(view.text().size()), 0};
  QString added;
  for (const Person* person : persons) {
    const QString mention = mentionOf(person);
    const TextRange range{end.location + static_cast<int>(added.size()), static_cast<int>(mention.size())};
    mentions_.add(person ? person->personId() : 0, range);
    added += mention;
  }
  view.replaceText(end, added);
}

void InputBar::findMentions(const QList<Person*>& persons) {
  MentionTracker::Texts texts{{mentionOf(nullptr), 0}}, names;
  QStringList namesakes;
  for (const Person* person : persons) {
    const QString mention = mentionOf(person);
    texts.try_emplace(mention, person->personId());
    texts.try_emplace(mention.chopped(1), person->personId());  // who selects one leaves out the blank
    // So a message shows them, which is copied to be sent again in other words.
    const QString name = '@' + person->name() + ' ';
    if (!person->name().isEmpty() && !names.try_emplace(name, person->personId()).second) namesakes += name;
  }
  for (const QString& name : namesakes) names.erase(name);
  texts.merge(names);
  mentions_.find(inputTextView_->textView()->text(), texts);
}

bool InputBar::mayChangeText(TextRange range, const QString& text) {
  // A step that is taken back takes its own characters, whatever they have become part of.
  if (!inputTextView_->textView()->isUndoing() && mentions_.widened(range, text) != range) {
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
  mentions_.updateAtInfos(rest, {});
  view.shorten(rest.location);
}

QString InputBar::realContent() const { return mentions_.realContent(inputTextView_->textView()->text()); }

QStringList InputBar::atInfos() const { return mentions_.atInfos(); }
