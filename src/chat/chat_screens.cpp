#include "chat/chat_screens.h"

#include "api/router.h"
#include "chat/conversations/session_controller.h"

void chat_screens::prepare() {
  router::conversations.with([] { return std::make_shared<SessionController>(); });
}
