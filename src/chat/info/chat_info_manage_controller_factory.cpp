#include "chat/info/chat_info_manage_controller_factory.h"

#include "api/router.h"
#include "chat/info/mutiply_chat_info_controller.h"
#include "chat/info/single_chat_info_controller.h"
#include "chat/screen/chat_view_controller.h"

namespace {

std::shared_ptr<ChatInfoManageBaseController> screenWithType(int type) {
  switch (type) {
    case ChatViewController::kSingleChat:
      return std::make_shared<SingleChatInfoController>();
    case ChatViewController::kGroupChat:
      return std::make_shared<MutiplyChatInfoController>();
    case ChatViewController::kPublicGroupChat:
      return std::dynamic_pointer_cast<ChatInfoManageBaseController>(router::publicGroupChatInfo.make());
    default:
      return nullptr;
  }
}

}  // namespace

std::shared_ptr<ChatInfoManageBaseController>
ChatInfoManageControllerFactory::chatInfoManageControllerWithType(
    int type, BaseChat* chat, const std::shared_ptr<ChatViewController>& chatViewController) {
  const auto screen = screenWithType(type);
  if (!screen) return nullptr;
  screen->singleOrGroupChat = chat;
  screen->chatViewController = chatViewController;
  return screen;
}
