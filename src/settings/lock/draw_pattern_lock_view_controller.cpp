#include "settings/lock/draw_pattern_lock_view_controller.h"

#include "platform/base/localized.h"
#include "platform/views/controllers/navigation_controller.h"
#include "settings/lock/draw_table_view.h"
#include "settings/lock/pattern_lock.h"
#include "settings/lock/signal_pass_setting.h"
#include "ui_kit/rows/page.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/geometry.h"

namespace {

constexpr int kShortestKey = 6;  // three dots
constexpr double kSuccessSeconds = 2;

}  // namespace

void DrawPatternLockViewController::viewDidLoad() {
  view()->setBackgroundColor(page::kBackground);
  constexpr double kSide = DrawTableView::kSide;
  drawTable_ = std::make_shared<DrawTableView>(QRectF((page::width() - kSide) / 2, 31, kSide, kSide));
  drawTable_->setUserInteractionEnabled(false);
  view()->addSubview(drawTable_);
  noticeLabel_ = page::addLine(*view(), 70, localized("drawUnlockPic"), 16, white(0.4533));
  addBoard(
      frame::maxY(*noticeLabel_) + 35,
      {"blue122/sign_circle_bg2.png", "blue122/sign_circle_yellow_2.png", "blue122/sign_circle_red_2.png"});
}

void DrawPatternLockViewController::didDraw(const QString& key) {
  if (key.size() < kShortestKey) {
    nightDotView()->clearLightAndLine();
    drawTable_->setKeyString(password1_);
    return setNoticeLabelMessage("passIsLess");
  }
  if (password1_.isEmpty()) {
    password1_ = key;
    nightDotView()->clearLightAndLine();
    drawTable_->setKeyString(key);
    return setNoticeLabelMessage("drawUnlockPicAgain");
  }
  if (std::exchange(password1_, {}) == key) {
    setNoticeLabelMessage("passSetSucc");
    HPProgressHUD::showSuccessWithStatus(localized("passSetSucc"), kSuccessSeconds);
    pattern_lock::setPattern(key);
    leave_ = Timer::once(kSuccessSeconds, [this] { setSuccPopToViewController(); });
  } else {
    setNoticeLabelMessage("passNotSame");
    nextNotice_ = Timer::once(1, [this] { setNoticeLabelMessage("passNotSameReDraw"); });
    drawTable_->setKeyString({});
    nightDotView()->showWrong();
  }
  holdDrawing();
}

void DrawPatternLockViewController::setNoticeLabelMessage(const QString& key) {
  nextNotice_.stop();
  noticeLabel_->setText(localized(key));
  noticeLabel_->setTextColor(key == "passNotSame" ? Qt::red : Qt::black);
}

void DrawPatternLockViewController::setSuccPopToViewController() {
  NavigationController* stack = navigationController();
  if (!stack || stack->topViewController().get() != this) return;  // something has been opened meanwhile
  for (const auto& screen : NavigationController::Controllers(stack->viewControllers())) {
    if (dynamic_cast<SignalPassSetting*>(screen.get())) return void(stack->popToViewController(screen, true));
  }
  stack->popToRootViewControllerAnimated(true);
}
