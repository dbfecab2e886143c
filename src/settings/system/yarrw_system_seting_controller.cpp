#include "settings/system/yarrw_system_seting_controller.h"

#include "api/router.h"
#include "settings/common/default_switch.h"
#include "settings/system/yarrw_system_seting_skin.h"
#include "ui_kit/rows/page.h"

void YARRWSystemSetingController::viewDidLoad() {
  SessionScreen::viewDidLoad();
  setTitle(localized("systemSetting"));
}

RowSections YARRWSystemSetingController::sections() {
  return {
      {{defaultSwitch("autoRecvPic", "kAutoRecvPic"),
        defaultSwitch("autoUpdateUserHead", "kAutoRecvPerPic")}},
      {{{.title = localized("setingSkin"),
         .action = [this] { page::push(*this, std::make_shared<YARRWSystemSetingSkin>(), "setingSkin"); }},
        {.title = localized("聊天背景设置"),
         .action = [] { router::openChatBackground(nullptr, nullptr); }}}},
  };
}
