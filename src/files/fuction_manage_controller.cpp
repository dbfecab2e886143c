#include "files/fuction_manage_controller.h"

#include "api/accountx.h"
#include "api/router.h"
#include "files/storage/deal_traffic_controller.h"
#include "platform/base/localized.h"
#include "store/account/mobile_privilege.h"
#include "ui_kit/rows/page.h"
#include "ui_kit/scanning/scanned_text.h"

void FuctionManageController::viewDidLoad() {
  RowsViewController::viewDidLoad();
  tableView()->setScrollEnabled(false);
}

RowSections FuctionManageController::sections() {
  RowSection tools;
  const auto add = [&](const char* title, std::function<void()> action) {
    tools.rows.push_back({.title = localized(title), .action = std::move(action)});
  };
  add("扫一扫", [] { ScannedText::openScanner(ScannedText::kFunctions); });
  if (const MobilePrivilege* rights = Accountx::currentAccount()->mobilePriv();
      rights && rights->sendBroadcast()) {
    add("发送广播消息", [this] { page::push(*this, router::openNewBroadcast.make(), "发送广播消息"); });
  }
  add("我的电脑", [this] { page::push(*this, router::openMyComputer.make(), "我的电脑"); });
  add("流量统计", [this] { page::push(*this, std::make_shared<DealTrafficController>()); });
  return {tools};
}
