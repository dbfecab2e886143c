#include "chat/screen/yw_data_line_view_controller.h"

#include "api/accountx.h"
#include "chat/screen/history_clearing.h"
#include "platform/base/localized.h"
#include "platform/views/bars/navigation_item.h"
#include "store/conversations/base_chat.h"
#include "ui_kit/alerts/tq_alert_view.h"
#include "ui_kit/navigation/bug_bar_button_item.h"

std::shared_ptr<YWDataLineViewController> YWDataLineViewController::open() {
  const std::shared_ptr<YWDataLineViewController> screen(new YWDataLineViewController);
  return screen->setUp(chatWithPerson(Accountx::currentAccount()->person())) ? screen : nullptr;
}

void YWDataLineViewController::loadRightBarButtonItem() {
  navigationItem()->setRightItem(
      std::make_shared<BugBarButtonItem>(localized("清空"), [this](BarButtonItem&) { cleanAll(); }));
}

void YWDataLineViewController::cleanAll() {
  const auto question = TQAlertView::withTitle({}, localized("确定清空所有消息记录（不包括文件）？"), {},
                                               localized("cancel"), {localized("confirm")});
  question->buttonActionHandler = [screen = weak(this), chat = singleOrGroupChat(),
                                   newest = singleOrGroupChat()->recvSid()](int index) {
    if (index == 0) return;
    clearHistory(*chat, newest, [screen](bool isCleared) {
      if (const auto kept = screen.lock(); kept && isCleared) kept->cleanRecord();
    });
  };
  question->show();
}
