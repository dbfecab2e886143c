#include "chat/chat_screens.h"

#include "api/account_events.h"
#include "api/router.h"
#include "chat/background/chat_bg_set_controller.h"
#include "chat/categories/multi_level_chat_manage_controller.h"
#include "chat/conversations/message_top_overlay.h"
#include "chat/conversations/session_controller.h"
#include "chat/forward/yw_transmit_root_controller.h"
#include "chat/history/history_view_controller.h"
#include "chat/input/emoticons/total_emoticon_view.h"
#include "chat/management/hint_chat_view_controller.h"
#include "chat/management/message_manager_controller.h"
#include "chat/media/browser/vb_photo_browser.h"
#include "chat/media/doodle/tuya_view_controller.h"
#include "chat/screen/chat_view_controller.h"
#include "chat/screen/rows/message_files.h"
#include "chat/screen/sending/outgoing_pictures.h"
#include "chat/screen/system/system_message_detail_controller.h"
#include "chat/screen/yw_data_line_view_controller.h"
#include "platform/base/clock.h"
#include "platform/base/notification_center.h"
#include "platform/base/thread_manager.h"
#include "platform/views/tree/application_notices.h"
#include "store/items/sys_chat.h"
#include "utilities/emoticon_manager.h"

void chat_screens::prepare() {
  // Not earlier: the start has better uses for the processor.
  account_events::didShowMainScreen.add([](const Accountx::Ptr&) {
    runAfter(0.5, [] {
      ThreadManager::executeInBackgroundWithBlock(
          [] { EmoticonManager::shareManager().preDecodeEmoticons(); });
    });
  });
  account_events::didComeOnline.add([](const Accountx::Ptr&) { VBPhotoBrowser::fetchAgain(); });
  account_events::didReturnToLogin.add([](const Accountx::Ptr&) {
    MessageTopOverlay::clear();
    TotalEmoticonView::clear();
    TuyaViewController::clear();
    VBPhotoBrowser::dismissAll();
    EmoticonManager::shareManager().clearNotEmoticonsCache();
  });
  // Before the transfers end, which bring what is sent then to the server.
  static const Observation end = observe(kApplicationWillTerminateNotification, [](const Notification&) {
    message_files::endWaiting();
    outgoing_pictures::finish();
  });
  router::conversations.with([] { return std::make_shared<SessionController>(); });
  router::openCategory.with(
      [](qint16 type) { return std::make_shared<MultiLevelChatManageController>(type); });
  router::openHistory.with([](BaseChat* chat) {
    const auto history = std::make_shared<HistoryViewController>(chat);
    history->needClearUnReadNum = true;
    return history;
  });
  router::openChatLog.with([](BaseChat* chat, const std::shared_ptr<ViewController>& below) {
    const auto history = std::make_shared<HistoryViewController>(chat);
    history->chatViewController = std::dynamic_pointer_cast<ChatViewController>(below);
    return history;
  });
  router::openMessageManager.with([] { return std::make_shared<MessageManagerController>(); });
  router::openMutedChats.with([] { return std::make_shared<HintChatViewController>(false); });
  router::openChatBackground.with(
      [](BaseChat* chat, CustomGroup* group) { return std::make_shared<ChatBgSetController>(chat, group); });
  router::forwardMessage.with(
      [](BaseChat* message) { return YWTransmitRootController::withContent({.transmitChat = message}); });
  router::forwardText.with(
      [](const QString& text) { return YWTransmitRootController::withContent({.transmitMessage = text}); });
  router::forwardPicture.with([](const QString& path, double rotation) {
    return YWTransmitRootController::withContent({.filePath = path, .imageRotation = rotation});
  });
  router::openChat.with([](BaseChat* chat) -> std::shared_ptr<ViewController> {
    BaseChat* const conversation = chat && chat->conversation() ? chat->conversation() : chat;
    return conversation && conversation->isClosed() ? router::openHistory.make(conversation)
                                                    : ChatViewController::withBaseChat(chat);
  });
  router::openChatWithPerson.with(ChatViewController::withPerson);
  router::openChatWithPersons.with(ChatViewController::newGroupWithPersonGroup);
  router::openMyComputer.with(YWDataLineViewController::open);
  router::openSystemMessage.with([](BaseChat* item) {
    auto* message = dynamic_cast<SysChat*>(item);
    return message ? std::make_shared<SystemMessageDetailController>(*message) : nullptr;
  });
}
