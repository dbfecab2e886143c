#include "settings/notices/message_notice_controller.h"

#include "api/accountx.h"
#include "api/router.h"
#include "api/services/login/login_service.h"
#include "directory/records/people/contact_conf_select.h"
#include "settings/common/default_switch.h"
#include "settings/notices/time_period_sheet.h"
#include "store/account/system_setting.h"
#include "ui_kit/rows/page.h"
#include "ui_kit/status/pending_request.h"
#include "utilities/device.h"

namespace {

ContactConf nightItem(bool isOn) { return DataUtil::createContactConf(isOn ? 1 : 2, contact_conf::kNight); }

}  // namespace

void MessageNoticeController::viewDidLoad() {
  ServerSettingsController::viewDidLoad();
  setTitle(localized("messageNotice"));
}

void MessageNoticeController::viewWillDisappear(bool animated) {
  ServerSettingsController::viewWillDisappear(animated);
  if (const auto sheet = sheet_.lock()) sheet->dismiss();
}

RowSections MessageNoticeController::sections() {
  const SystemSetting* setting = Accountx::currentAccount()->setting();
  return {
      {.rows = {{.title = localized("新消息通知"),
                 .value = localized(application::isPushRegistered() ? "已开启" : "已关闭")}},
       .note = localized("newMsgNoticeTag")},
      {.rows = {defaultSwitch("soundPrompt", LoginService::kAllowSound),
                defaultSwitch("shakePrompt", LoginService::kAllowShake)},
       .note = localized("noticeRongTag")},
      night(),
      {{{.title = localized("通知不显示消息内容"),
         .isOn = setting && !setting->isPushShowDetail(),
         .toggled =
             [this](bool hides) {
               change({DataUtil::createContactConf(hides, contact_conf::kHidesPushText)});
             }},
        {.title = localized("shieldMessageNotice"), .action = [] { router::openMutedChats(); }}}},
  };
}

RowSection MessageNoticeController::night() {
  const SystemSetting* setting = Accountx::currentAccount()->setting();
  const bool isOn = setting && setting->kNodisturbNight();
  RowSection section{.rows = {{.title = localized("notDisturbAtNight"),
                               .isOn = isOn,
                               .toggled = [this](bool on) { changeWithNetwork({nightItem(on)}); }}},
                     .note = localized("notDisturbTag")};
  if (!isOn) return section;
  const int start = setting->nodisturbNightStart(), end = setting->nodisturbNightEnd();
  section.rows.push_back({.title = localized("免打扰时段：") + TimePeriodSheet::hourText(start) + '~' +
                                   TimePeriodSheet::hourText(end),
                          .action = [=, this] { choosePeriod(start, end); }});
  return section;
}

void MessageNoticeController::choosePeriod(int startHour, int endHour) {
  if (!PendingRequest::checkNetwork()) return;
  sheet_ = TimePeriodSheet::show(startHour, endHour, [self = weak(this)](int start, int end) {
    const auto screen = self.lock();
    if (!screen) return;
    screen->change({nightItem(true), DataUtil::createContactConf(start, contact_conf::kNightStart),
                    DataUtil::createContactConf(end, contact_conf::kNightEnd)});
  });
}
