#include "settings/lock/signal_pass_setting.h"

#include "platform/base/localized.h"
#include "settings/lock/draw_pattern_lock_view_controller.h"
#include "settings/lock/pattern_lock.h"
#include "settings/lock/safe_login_view_controller.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/rows/page.h"

void SignalPassSetting::viewDidLoad() {
  RowsViewController::viewDidLoad();
  setTitle(localized("signalPassSetting"));
  removal_ =
      observe(SafeLoginViewController::kLockRemoved, [this](const Notification&) { way_back::pop(*this); });
}

RowSections SignalPassSetting::sections() {
  const auto setOpenGesturesPassword = [this](bool isOn) {
    // The pattern may have been removed while another screen lay over this one.
    if (pattern_lock::pattern().isEmpty() && !pattern_lock::isOutOfReach()) return way_back::pop(*this);
    pattern_lock::setOn(isOn);
    refresh();
  };
  const auto resetSignalPass = [this] {
    page::push(*this, std::make_shared<DrawPatternLockViewController>(), "signalPass");
  };
  RowSections all = {{.rows = {{.title = localized("openSignalPassProtect"),
                                .isOn = pattern_lock::isOn(),
                                .toggled = setOpenGesturesPassword}},
                      .note = localized("openSignalPassProtectTitle")}};
  if (pattern_lock::isOn())
    all.push_back({{{.title = localized("resetSignalPass"), .action = resetSignalPass}}});
  return all;
}
