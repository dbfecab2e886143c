#include "app/message_notice.h"

#include "api/accountx.h"
#include "api/router.h"
#include "api/services/login/login_service.h"
#include "api/shell.h"
#include "api/shell_screen.h"
#include "api/singleton_object.h"
#include "app/app_delegate.h"
#include "app/tabs/main_controller.h"
#include "chat/categories/multi_level_chat_manage_controller.h"
#include "chat/conversations/message_summary.h"
#include "chat/conversations/row_texts.h"
#include "chat/media/pickers/multi/kpipc_photo_browser.h"
#include "chat/screen/chat_view_controller.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/base/timer.h"
#include "platform/base/user_defaults.h"
#include "platform/device/desktop_notice.h"
#include "platform/device/system_sound.h"
#include "platform/objects/object_context.h"
#include "platform/objects/store_watch.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/tree/screen.h"
#include "store/account/account_store.h"
#include "store/account/quiet_hours.h"
#include "store/account/system_setting.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/items/oa_msg.h"
#include "ui_kit/navigation/way_back.h"

#include <QCoreApplication>
#include <QSet>
#include <ranges>

namespace {

// The list may stand there already, perhaps below one of its items; but not below what the user has begun.
void openCategory(qint16 type) {
  const auto stack = Shell::shared()->navigationController();
  if (!stack) return;
  for (const auto& screen : stack->viewControllers() | std::views::reverse) {
    const auto* list = dynamic_cast<MultiLevelChatManageController*>(screen.get());
    if (list && list->type() == type) {
      list->tableView()->setContentOffset({});  // the newest stands first
      return way_back::popTo(*screen);
    }
    const auto* held = dynamic_cast<ShellScreen*>(screen.get());
    if (held && held->holdsWork()) break;
  }
  router::openCategory(type);
}

void comeToFront() {
  if (auto* screen = Screen::current()) screen->comeToFront();
}

// The user may have read upwards in the open chat.
void showNewest() {
  const auto screen = std::dynamic_pointer_cast<ChatViewController>(SingletonObject::getCurrentController());
  if (screen) screen->chatView()->scrollTobuttom(true, true);
}

void open(const ObjectId& id) {
  comeToFront();
  const auto main = AppDelegate::shareDelegate().tabController();
  auto* chat = accountStore().main().object<BaseChat>(id);
  if (!main || !chat) return;
  AppDelegate::uncoverScreens();
  if (main->openConversation() == chat) return showNewest();
  const auto above = main->navigationController()->presentedViewController();
  if (dynamic_cast<KPIPCPhotoBrowser*>(above.get())) above->dismissViewControllerAnimated(false);
  ChatViewController::leavePassedOver(*main->navigationController());
  // The conversation list has one row for all mails, and none for what has been cleared there.
  const qint16 type = chat->recentChat() ? chat->recentChat()->type() : qint16(chat->kind());
  switch (type) {
    case kRecentSingleChat:
    case kRecentGroupChat:
    case kRecentPublicGroupChat:
      return router::openChat(chat);
    case kRecentDataLine:
      return router::openMyComputer();
    case kRecentMail:
    case kRecentService:
      return router::openItem(chat);
    default:
      return openCategory(type);
  }
}

// Where it was written, or else by whom.
QString titleOf(const BaseChat& chat) {
  if (const auto* group = dynamic_cast<const PublicGroupChat*>(&chat)) return group->name();
  if (const auto* group = dynamic_cast<const GroupChat*>(&chat)) return row_texts::nameOfGroup(*group);
  // The answer to a request of the user's has the user as its sender.
  if (chat.kind() == kRecentValidation) return localized("验证消息");
  if (const auto* notice = dynamic_cast<const OAMsg*>(&chat); notice && !notice->name().isEmpty())
    return notice->name();
  const Person* writer = chat.kind() == kRecentSingleChat ? chat.partners().value(0) : chat.sender();
  return writer ? writer->name() : QCoreApplication::applicationName();
}

QString textOf(const BaseChat& chat) {
  const auto* setting = Accountx::currentAccount()->setting();
  // Behind a message that has come late the conversation shows what the user has written since.
  const bool isOwn = chat.state() & kChatStateSend && chat.style() != kNoticeMessageFlag;
  QString text;
  if (setting && setting->isPushShowDetail() && !isOwn) {
    const RecentChat* row = chat.recentChat();  // a newer mail may have taken it
    text = (row ? MessageSummary::withRecentChat(*row, true, Font())
                : MessageSummary::withConversation(chat, Font()))
               .words;
  }
  return text.trimmed().isEmpty() ? localized("发来一条新消息") : text;
}

// What the desktop has been told of and the user hasn't read yet.
QSet<ObjectId>& unreadOnes() {
  static QSet<ObjectId> ids;
  return ids;
}

// The desktop would go on listing what has been read in the window or on another device.
void withdrawRead() {
  unreadOnes().removeIf([](const ObjectId& id) {
    const auto* chat = accountStore().main().object<BaseChat>(id);
    const bool isRead = !chat || chat->unReadNum() < 1;
    if (isRead) desktop_notice::withdraw(id.uri());
    return isRead;
  });
}

// While the program is in sight, its messages are heard anyway. One sound stands for all that come together.
void playSound() {
  if (!Shell::shared()->isInBackground() || !UserDefaults::standard().flag(LoginService::kAllowSound, true))
    return;
  static Timer timer;
  timer = Timer::once(0, [] { system_sound::play("msg"); });
}

}  // namespace

void message_notice::show(const BaseChat& chat) {
  if (quiet_hours::areOn()) return;
  desktop_notice::show(
      {chat.objectID().uri(), titleOf(chat), textOf(chat), [id = chat.objectID()] { open(id); }});
  static const StoreWatch watch({StoreWatch::of<BaseChat>({"unReadNum"})}, withdrawRead);
  if (chat.unReadNum() > 0) unreadOnes().insert(chat.objectID());
  playSound();
}

void message_notice::showLogout(const QString& reason) {
  if (Shell::shared()->isActive()) return;
  desktop_notice::show({.key = "logout",
                        .title = QCoreApplication::applicationName(),
                        .text = reason,
                        .opened = comeToFront,
                        .stays = true});
}
