#include "app/app_context_delegate_object.h"

#include "api/account_events.h"
#include "directory/person.h"
#include "platform/base/delegate.h"
#include "platform/objects/object_context.h"
#include "protocol/codec/records/app_login_result.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"

std::shared_ptr<AppContextDelegateObject> AppContextDelegateObject::make(
    std::function<void(SessionContext&, int count)> autoLoginFailed) {
  auto made = std::make_shared<AppContextDelegateObject>();
  AppContextDelegateObject* self = made.get();
  self->delegate_ = {
      .didLoginWithResult = [self](SessionContext& context,
                                   const auto& result) { return self->didLogin(context, result); },
      .didLogoutWithResult =
          [](SessionContext& context, const auto&) {
            context.sendList().clear();
            context.sendList().deleteCacheForSendFail();
            context.recvList().clear();
            context.recvList().deleteCurrentRecv();
            context.resetSeqAndSession();
          },
      .autoLoginFailCount = std::move(autoLoginFailed),
  };
  return made;
}

std::weak_ptr<SessionContextDelegate> AppContextDelegateObject::sessionDelegate() {
  return delegateOf(this, &AppContextDelegateObject::delegate_);
}

bool AppContextDelegateObject::didLogin(SessionContext& context,
                                        const SessionContextDelegate::Record& result) {
  if (context.identifier() != kAppServerContext) return true;
  const auto login = std::dynamic_pointer_cast<AppLoginResult>(result);
  if (!login || login->mAck != 1) return false;
  context.sendList().deleteCurrentSend();
  account_events::didLoginToAppServer.run(Accountx::currentAccount());
  areAnnouncementsDue_ = true;
  directoryDidLoad();
  return true;
}

void AppContextDelegateObject::directoryDidLoad() {
  if (!areAnnouncementsDue_ || accountStore().main().count<Person>() < 2) return;
  areAnnouncementsDue_ = false;
  account_events::canSyncAnnouncements.run(Accountx::currentAccount());
}
