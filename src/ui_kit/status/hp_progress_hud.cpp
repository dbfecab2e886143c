#include "ui_kit/status/hp_progress_hud.h"

#include "platform/base/localized.h"
#include "platform/base/main_queue.h"
#include "platform/views/bars/status_bar.h"
#include "platform/views/controls/spinner.h"
#include "platform/views/editing/keyboard.h"
#include "platform/views/motion/animation.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/window_stack.h"
#include "ui_kit/alerts/overlay_window.h"
#include "utilities/images.h"
#include "utilities/theme.h"

#include <cmath>

namespace {

constexpr double kFade = 0.15;
constexpr double kLevel = kWindowLevelStatusBar + 100;
constexpr double kCorner = 9;
constexpr QSizeF kTextRoom{210, 300};

}  // namespace

HPProgressHUD& HPProgressHUD::sharedView() {
  static auto* view = new std::shared_ptr<HPProgressHUD>(std::make_shared<HPProgressHUD>());
  return **view;
}

HPProgressHUD::HPProgressHUD() : View(Phone::shared().screenBounds()) {
  setUserInteractionEnabled(false);
  setAutoresizing(kFlexibleWidth | kFlexibleHeight);
  setAlpha(0);

  stringLabel_ = std::make_shared<Label>();
  stringLabel_->setTextColor(Qt::white);
  stringLabel_->setFont(Font::boldSystem(16));
  stringLabel_->setAlignment(TextAlignment::kCenter);
  stringLabel_->setShadow(Qt::black, {0, -1});
  stringLabel_->setNumberOfLines(0);
  stringLabel_->setLineBreak(LineBreak::kWordWrap);
  imageView_ = std::make_shared<ImageView>(QRectF(0, 0, 40, 40));
  spinnerView_ = std::make_shared<Spinner>(Spinner::Kind::kWhiteLarge);
}

HPProgressHUD::~HPProgressHUD() = default;

void HPProgressHUD::showWithStatus(const QString& status, Mask mask, bool networkIndicator) {
  // The second click of a double click may be waiting already, and would come before the mask.
  const bool shields = mask != Mask::kNone && MainQueue::isMainThread();
  if (shields) WindowStack::shared().beginIgnoringTouches();
  runOnMain([=] {
    if (shields) WindowStack::shared().endIgnoringTouches();
    sharedView().appear(status, mask, networkIndicator);
  });
}

void HPProgressHUD::showWithStatus(const QString& status, double duration) {
  show();
  dismissWithStatus(status, duration);
}

void HPProgressHUD::showProgressWithStatus(const QString& status, double duration) {
  showWithStatus(status);
  dismissAfterDelay(duration);
}

void HPProgressHUD::showSuccessWithStatus(const QString& status, double duration) {
  show();
  dismissWithSuccess(status, duration);
}

void HPProgressHUD::showErrorWithStatus(const QString& status, double duration) {
  show();
  dismissWithError(status, duration);
}

void HPProgressHUD::setStatus(const QString& status) {
  if (!MainQueue::isMainThread()) return runOnMain([status] { setStatus(status); });
  sharedView().layOut(status);
}

void HPProgressHUD::dismiss() {
  if (canDismiss_) runOnMain([] { sharedView().vanish(); });
}

void HPProgressHUD::dismissAfterDelay(double delay) {
  if (!canDismiss_) return;
  runOnMain([delay] { sharedView().fadeOutTimer_ = Timer::once(delay, [] { sharedView().timeOut(); }); });
}

void HPProgressHUD::dismissWithStatus(const QString& status, double delay) {
  if (canDismiss_) runOnMain([=] { sharedView().end(status, Icon::kNone, delay); });
}

void HPProgressHUD::dismissWithSuccess(const QString& status, double delay) {
  if (canDismiss_) runOnMain([=] { sharedView().end(status, Icon::kSuccess, delay); });
}

void HPProgressHUD::dismissWithError(const QString& status, double delay) {
  if (canDismiss_) runOnMain([=] { sharedView().end(status, Icon::kError, delay); });
}

void HPProgressHUD::setCanDismiss(bool canDismiss) { canDismiss_ = canDismiss; }
bool HPProgressHUD::isVisible() { return isOpaque_; }

void HPProgressHUD::setAlpha(double alpha) {
  View::setAlpha(alpha);
  isOpaque_ = alpha == 1;
}

void HPProgressHUD::makeBox() {
  if (!overlayWindow_) {
    overlayWindow_ = std::make_shared<OverlayWindow>();
    overlayWindow_->isBarrier = false;  // one may go on writing
    overlayWindow_->addSubview(ref(this));
    // Return must not send a form a second time while its answer is awaited.
    overlayWindow_->keyHandler = [this](const QKeyEvent&) {
      return maskType_ != Mask::kNone && spinnerView_->isAnimating();
    };
  }
  if (hudView_) return;
  hudView_ = std::make_shared<ImageView>();
  hudView_->setImage(images::imageWithColor(rgb(51, 51, 51), kCorner, {155, 110}));
  hudView_->setAutoresizing(kFlexibleLeftMargin | kFlexibleRightMargin | kFlexibleTopMargin |
                            kFlexibleBottomMargin);
  hudView_->addSubview(stringLabel_);
  hudView_->addSubview(imageView_);
  hudView_->addSubview(spinnerView_);
  addSubview(hudView_);
}

void HPProgressHUD::appear(const QString& status, Mask mask, bool networkIndicator) {
  makeBox();
  fadeOutTimer_.stop();
  setNetworkIndicator(networkIndicator);
  imageView_->setHidden(true);
  onlyText_ = false;
  maskType_ = mask;
  layOut(status);
  spinnerView_->startAnimating();
  overlayWindow_->setUserInteractionEnabled(mask != Mask::kNone);
  overlayWindow_->open(kLevel);
  if (mask == Mask::kNone) {  // the keys stay with the screens too
    overlayWindow_->park();
    overlayWindow_->setLevel(kLevel);
  }
  position();
  if (alpha() != 1) {
    for (const QString& name :
         {keyboard::kWillShow, keyboard::kDidShow, keyboard::kWillHide, keyboard::kDidHide}) {
      keyboard_.push_back(observe(name, [this](const Notification& notice) { moveWithKeyboard(notice); }));
    }
    hudView_->setTransform(QTransform::fromScale(1.3, 1.3));
    animate({kFade}, [this] {
      hudView_->setTransform({});
      setAlpha(1);
    });
  }
  setNeedsDisplay();
}

void HPProgressHUD::end(const QString& status, Icon icon, double delay) {
  if (alpha() != 1) return;
  setNetworkIndicator(false);
  onlyText_ = icon == Icon::kNone;
  imageView_->setHidden(onlyText_);
  if (!onlyText_) {
    imageView_->setImage(themeImage(icon == Icon::kError ? "blue122/pop_icon_2" : "blue122/pop_icon_1"));
  }
  layOut(status);
  spinnerView_->stopAnimating();
  fadeOutTimer_ = Timer::once(delay, [] { dismiss(); });
}

void HPProgressHUD::timeOut() {
  if (!canDismiss_) return;
  runOnMain([] { sharedView().vanish([] { showErrorWithStatus(localized("连接超时！")); }); });
}

void HPProgressHUD::vanish(std::function<void()> completion) {
  setNetworkIndicator(false);
  animate(
      {kFade},
      [this] {
        if (hudView_) hudView_->setTransform(QTransform::fromScale(0.8, 0.8));
        setAlpha(0);
      },
      [this, completion = std::move(completion)](bool) {
        if (alpha() == 0 && overlayWindow_) {  // else shown again meanwhile
          keyboard_.clear();
          overlayWindow_->park();
          removeFromSuperview();
          overlayWindow_.reset();
          hudView_->removeFromSuperview();
          hudView_.reset();
          fadeOutTimer_.stop();
        }
        if (completion) completion();
      });
}

void HPProgressHUD::setNetworkIndicator(bool shows) {
  if (showsNetworkIndicator_ == shows) return;
  showsNetworkIndicator_ = shows;
  shows ? StatusBar::shared().beginActivity() : StatusBar::shared().endActivity();
}

void HPProgressHUD::layOut(const QString& status) {
  if (!hudView_) return;
  double boxWidth = 100, boxHeight = onlyText_ ? 52 : 100;
  QRectF label;
  if (!status.isEmpty()) {
    const QSizeF text = TextLayout::measure(status, stringLabel_->font(), kTextRoom);
    const double width = text.width() <= 100 ? 100 : 2 * std::ceil(text.width() / 2);
    boxWidth = width + 24;
    boxHeight = text.height() + (onlyText_ ? 32 : 80);
    const bool isHigh = boxHeight > 100;
    label = {isHigh ? 12.0 : 0.0, onlyText_ ? 14.0 : 66.0, isHigh ? width : boxWidth, text.height()};
  }
  hudView_->setBounds({0, 0, boxWidth, boxHeight});
  stringLabel_->setText(status);
  stringLabel_->setFrame(label);
  imageView_->setCenter({boxWidth / 2, status.isEmpty() ? boxHeight / 2 : 36});
  spinnerView_->setCenter(
      {std::ceil(boxWidth / 2) + 0.5, status.isEmpty() ? std::ceil(boxHeight / 2) + 0.5 : 40.5});
}

// A little above the middle of what the keyboard leaves.
void HPProgressHUD::position() {
  if (!hudView_) return;
  const Phone& phone = Phone::shared();
  const double keys = keyboard::isShown() ? phone.keyboardHeight : 0;
  const double room = phone.size.height() + (keys > 0 ? 2 * phone.statusBarHeight : 0) - keys;
  hudView_->setTransform({});
  hudView_->setCenter({phone.size.width() / 2, std::floor(room * 0.45)});
}

void HPProgressHUD::moveWithKeyboard(const Notification& notification) {
  animate({keyboard::duration(notification)}, [this] { position(); });
}

void HPProgressHUD::draw(QPainter& painter) {
  if (maskType_ == Mask::kBlack) painter.fillRect(bounds(), white(0, 0.5));
  if (maskType_ != Mask::kGradient) return;
  QRadialGradient gradient(bounds().center(), std::min(width(), height()));
  gradient.setColorAt(0, white(0, 0));
  gradient.setColorAt(1, white(0, 0.75));
  painter.fillRect(bounds(), gradient);
}
