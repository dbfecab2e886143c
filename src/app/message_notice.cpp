#include "app/message_notice.h"

#include "api/accountx.h"
#include "api/router.h"
#include "app/app_delegate.h"
#include "app/tabs/main_controller.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/device/desktop_notice.h"
#include "platform/views/tree/screen.h"
#include "store/account/account_store.h"
#include "store/account/system_setting.h"
#include "store/conversations/base_chat.h"
#include "store/display/display_content_info.h"
#include "utilities/text.h"

#include <QCoreApplication>

namespace {

void open(const ObjectId& id) {
  if (auto* screen = Screen::current()) {
    screen->setWindowState(screen->windowState() & ~Qt::WindowMinimized);
    screen->show();
    screen->raise();
    screen->activateWindow();
  }
  const auto main = AppDelegate::shareDelegate().tabController();
  auto* chat = accountStore().main().object<BaseChat>(id);
  if (main && chat && main->openConversation() != chat) router::openChat(chat);
}

// Pictures and voice stand in the text as marks that only a bubble can show.
QString textOf(const BaseChat& chat) {
  const auto* setting = Accountx::currentAccount()->setting();
  const QString text = chat.displayContentInfo().displayContent;
  const bool showsText = setting && setting->isPushShowDetail() && !text::isNullString(text) &&
                         !chat.content().contains("[\\INS");
  return showsText ? text : localized("发来一条新消息");
}

}  // namespace

void message_notice::show(const BaseChat& chat) {
  const Person* sender = chat.sender();
  desktop_notice::show({chat.objectID().uri(), sender ? sender->name() : QCoreApplication::applicationName(),
                        textOf(chat), [id = chat.objectID()] { open(id); }});
}
