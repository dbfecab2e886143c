#include "settings/lock/unlock_signal_pass_controller.h"

#include "api/shell.h"
#include "platform/base/localized.h"
#include "platform/views/bars/status_bar.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/tree/phone.h"
#include "settings/lock/pattern_lock.h"
#include "settings/lock/safe_login_view_controller.h"
#include "ui_kit/rows/page.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

namespace {

constexpr double kHeadTop = 64;

}  // namespace

void UnlockSignalPassController::viewDidLoad() {
  view()->setFrame(Phone::shared().screenBounds());
  view()->setBackgroundColor(Qt::black);  // whatever becomes of the picture, nothing shines through
  const auto background = std::make_shared<ImageView>(view()->bounds());
  background->setImage(images::pngImageNamed("blue122/sign_bg"));
  background->setAutoresizing(kFlexibleWidth | kFlexibleHeight);
  view()->addSubview(background);
  addUserHead();
  noticeLabel_ = page::addLine(*view(), kHeadTop + 76, localized("pleaseInputSignalPass"), 17, Qt::white);
  addBoard(frame::maxY(*noticeLabel_) + 48,
           {"blue122/sign_circle_bg.png", "blue122/sign_circle_yellow.png", "blue122/sign_circle_red.png"});

  const auto forgotten =
      std::make_shared<Button>(QRectF((page::width() - 200) / 2, frame::maxY(*nightDotView()) + 68, 200, 40));
  forgotten->setTitle(localized("forgotSignalPass"));
  forgotten->setTitleColor(Qt::white);
  forgotten->setVerticalAlignment(VerticalAlignment::kTop);
  forgotten->addAction(ControlEvent::kTouchUpInside, [this](Control&) { pushSafeLoginController(true); });
  view()->addSubview(forgotten);
}

void UnlockSignalPassController::addUserHead() {
  const auto box = page::addPicture(*view(), kHeadTop, images::pngImageNamed("blue122/img_box"));
  const auto head = page::ownAvatar(64);
  head->setCenter(box->bounds().center());
  head->setCornerRadius(head->width() / 2);  // as its frame
  box->addSubview(head);
}

void UnlockSignalPassController::viewWillAppear(bool animated) {
  PatternController::viewWillAppear(animated);
  if (NavigationController* stack = navigationController()) stack->setNavigationBarHidden(true, false);
}

void UnlockSignalPassController::didDraw(const QString& key) {
  if (inputTimes_ > 0 && key == pattern_lock::pattern()) {
    nightDotView()->clearLightAndLine();
    view()->setUserInteractionEnabled(false);
    Shell::shared()->dismissOverWindow();
    return StatusBar::shared().setHidden(false);  // whatever had hidden it may have closed meanwhile
  }
  if (--inputTimes_ <= 0) return pushSafeLoginController(false);
  noticeLabel_->setText(localized("wrongSignalPassNotice1") + QString::number(inputTimes_) +
                        localized("wrongSignalPassNotice2"));
  noticeLabel_->setTextColor(rgb(255, 92, 82));
  nightDotView()->showWrong();
  holdDrawing();
}

void UnlockSignalPassController::pushSafeLoginController(bool needsBackButton) {
  const auto screen = SafeLoginViewController::make();
  screen->setNeedbackButton(needsBackButton);
  screen->setNeedResetKeepPassword(needResetKeepPassword);
  navigationController()->pushViewController(screen, false);
  navigationController()->setNavigationBarHidden(false, false);
}
