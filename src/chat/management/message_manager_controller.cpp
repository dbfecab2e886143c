#include "chat/management/message_manager_controller.h"

#include "api/router.h"
#include "chat/management/chat_manage_controller.h"
#include "platform/base/localized.h"
#include "store/history/chat_query_manager.h"
#include "ui_kit/rows/row.h"

MessageManagerController::MessageManagerController() { setTitle(localized("messageManager")); }

RowSections MessageManagerController::sections() {
  const auto row = [](const char* titleKey, ChatQueryManager::Kind kind) -> Row {
    return {.title = localized(titleKey),
            .action = [kind] { router::push(std::make_shared<ChatManageController>(kind)); }};
  };
  return {{.rows = {row("singleChatManage", ChatQueryManager::kSingleChats),
                    row("groupChatManage", ChatQueryManager::kGroupChats),
                    row("群会话", ChatQueryManager::kPublicGroups),
                    row("broadcastManage", ChatQueryManager::kBroadCasts),
                    row("电子公告", ChatQueryManager::kAffiches),
                    row("系统消息", ChatQueryManager::kSysChats), row("OA消息", ChatQueryManager::kOaMsgs)}}};
}
