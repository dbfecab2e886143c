#include "ui_kit/alerts/right_angle_action_sheet.h"

#include "platform/base/main_queue.h"
#include "platform/views/motion/animation.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/window_stack.h"
#include "ui_kit/alerts/overlay_window.h"
#include "ui_kit/controls/ra_button.h"

#include <cmath>
#include <QKeyEvent>

namespace {

constexpr double kSheetButtonHeight = 55;
constexpr double kCancelGap = 10;
constexpr double kSheetLine = 0.5;
constexpr Timing kSlide{.duration = 0.2, .delay = 0.1};

std::vector<std::shared_ptr<RightAngleActionSheet>>& openSheets() {
  static auto* sheets = new std::vector<std::shared_ptr<RightAngleActionSheet>>;
  return *sheets;
}

}  // namespace

RightAngleActionSheet::RightAngleActionSheet() : View(Phone::shared().screenBounds()) {}
RightAngleActionSheet::~RightAngleActionSheet() = default;

std::shared_ptr<RightAngleActionSheet> RightAngleActionSheet::withTitle(
    const QString& title, Delegate delegate, const QString& cancelButtonTitle,
    const QString& destructiveButtonTitle, const QStringList& otherButtonTitles) {
  auto sheet = std::make_shared<RightAngleActionSheet>();
  sheet->sheetTitle_ = title;
  sheet->delegate = std::move(delegate);
  if (!destructiveButtonTitle.isNull()) {
    sheet->titles_ << destructiveButtonTitle;
    sheet->destructiveButtonIndex = 0;
  }
  if (!otherButtonTitles.isEmpty()) sheet->firstOtherButtonIndex_ = int(sheet->titles_.size());
  sheet->titles_ << otherButtonTitles;
  if (!cancelButtonTitle.isNull()) {
    sheet->cancelButtonIndex = int(sheet->titles_.size());
    sheet->titles_ << cancelButtonTitle;
  }
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([self = sheet.get()](GestureRecognizer&) { self->actionSheetCancel(); });
  sheet->addGestureRecognizer(tap);
  return sheet;
}

void RightAngleActionSheet::show() {
  if (actionWindow_) return;  // open, or still on its way out
  isVisible_ = true;
  openSheets().push_back(ref(this));

  actionWindow_ = std::make_shared<OverlayWindow>();
  actionWindow_->keyHandler = [this](const QKeyEvent& event) {
    if (event.key() == Qt::Key_Escape) {
      actionSheetCancel();
      return true;
    }
    // With one choice it is a question, which Return confirms.
    if (cancelButtonIndex != 1 || numberOfButtons() != 2) return false;
    dismissWithClickedButtonIndex(0);
    return true;
  };
  actionWindow_->setFillsScreen(WindowStack::shared().isFilled());  // as what it lies on
  setFrame(actionWindow_->bounds());
  setAutoresizing(kFlexibleWidth | kFlexibleHeight);
  actionWindow_->addSubview(ref(this));
  actionWindow_->open(kWindowLevelAlert);

  build();
  setAlpha(0);
  setBackgroundColor(Qt::transparent);
  animate(kSlide, [this] {
    setAlpha(1);
    setBackgroundColor(white(0, 0.2));
    containerView_->setFrame(containerView_->frame().translated(0, -containerView_->height()));
  });
}

void RightAngleActionSheet::build() {
  if (containerView_) containerView_->removeFromSuperview();
  buttons_.clear();
  const double wide = Phone::shared().screenBounds().width();
  const double left = (width() - wide) / 2;
  containerView_ = std::make_shared<View>(QRectF(left, height(), wide, height()));
  containerView_->setAutoresizing(kFlexibleLeftMargin | kFlexibleRightMargin | kFlexibleTopMargin);

  double y = sheetTitle_.isEmpty() ? 0 : addHeader();
  for (int i = 0; i < numberOfButtons(); ++i) {
    const bool hasLine = i > 0 && i != cancelButtonIndex;
    y += hasLine ? kSheetLine : i == cancelButtonIndex ? kCancelGap : 0;
    addButton(i, y);
    if (hasLine) {  // above the button, with which it may have to share a pixel
      const auto line = std::make_shared<View>(QRectF(0, y - kSheetLine, wide, kSheetLine));
      line->setBackgroundColor(rgb(199, 199, 199));
      containerView_->addSubview(line);
    }
    y += kSheetButtonHeight;
  }
  containerView_->setFrame({left, height(), wide, y});
  addSubview(containerView_);
}

// The texts of the screen below must not shine through those of the sheet.
void RightAngleActionSheet::addGround(const QRectF& frame) {
  const auto ground = std::make_shared<View>(frame);
  ground->setBackgroundColor(Qt::white);
  containerView_->addSubview(ground);
}

double RightAngleActionSheet::addHeader() {
  const auto header = std::make_shared<View>();
  header->setBackgroundColor(white(1, 0.9));
  const auto add = [&](const QString& text, double size, double top) {
    const Font font = Font::system(size);
    const double high = std::ceil(font.lineHeight());
    const auto label = std::make_shared<Label>(QRectF(20, top, containerView_->width() - 40, high));
    label->setFont(font);
    label->setAlignment(TextAlignment::kCenter);
    label->setLineBreak(LineBreak::kTruncateMiddle);  // names of files often differ at their end
    label->setText(text);
    header->addSubview(label);
    return top + high;
  };
  double y = add(sheetTitle_, 19, 12);
  if (!sheetSubTitle_.isEmpty()) y = add(sheetSubTitle_, 15, y + 5);
  y += 12;
  header->setFrame({0, 0, containerView_->width(), y});
  addGround(header->frame());
  containerView_->addSubview(header);
  return y;
}

void RightAngleActionSheet::addButton(int index, double y) {
  const auto button = std::make_shared<RAButton>(QRectF(0, y, containerView_->width(), kSheetButtonHeight));
  button->setFont(Font::system(19));
  button->setTitle(titles_[index]);
  button->setTitleColor(index == destructiveButtonIndex ? rgb(233, 71, 58) : rgb(29, 147, 221));
  button->setTag(index);
  button->addAction(ControlEvent::kTouchUpInside,
                    [this](Control& pressed) { dismissWithClickedButtonIndex(pressed.tag()); });
  buttons_.push_back(button);
  addGround(button->frame());
  containerView_->addSubview(button);
  if (configButtonBlock) configButtonBlock(index, *button);
}

void RightAngleActionSheet::dismissWithClickedButtonIndex(int index, bool animated) {
  if (!isVisible_) return;
  isVisible_ = false;
  const auto self = ref(this);
  ask(delegate, &ActionSheetDelegate::clickedButton, *this, index);
  ask(delegate, &ActionSheetDelegate::willDismiss, *this, index);
  if (index == cancelButtonIndex) actionWindow_->leave();  // else what was chosen comes first
  animate(
      animated ? kSlide : Timing{0},
      [this] {
        containerView_->setFrame(containerView_->frame().translated(0, containerView_->height()));
        setBackgroundColor(Qt::transparent);
      },
      [self, index](bool) {
        self->actionWindow_->park();
        self->removeFromSuperview();
        self->actionWindow_.reset();
        std::erase(openSheets(), self);
        ask(self->delegate, &ActionSheetDelegate::didDismiss, *self, index);
      });
}

void RightAngleActionSheet::dismissActionSheets() {
  if (!MainQueue::isMainThread()) return runOnMain(dismissActionSheets);
  for (const auto& sheet : std::vector(openSheets())) sheet->actionSheetCancel();
}
