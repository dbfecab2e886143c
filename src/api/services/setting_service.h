#pragma once

#include "protocol/session/dispatch/service_object.h"

class ContactConfResult;
class ContactConfSelectMultipleResult;
class MessagePushSet;
class PrivilegeSelectResult;

// The user's settings and rights, as the message server has them.
class SettingService : public ServiceObject {
 public:
  SettingService();

  // The answer to a change: only now does the phone take it over.
  void handleSetContactConf(const std::shared_ptr<ContactConfResult>& result);
  void handleContactConfSelectMultiple(const std::shared_ptr<ContactConfSelectMultipleResult>& result);
  void handlePushset(const std::shared_ptr<MessagePushSet>& push);
  void handlePrivilegeSelect(const std::shared_ptr<PrivilegeSelectResult>& rights);
};

// A change has been answered, whether it was accepted or not.
inline const QString kRefreshSettings = "kRefreshSettings";
// The object is the record, in a shared pointer.
inline const QString kContactConfSelectMultiNotification = "kContactConfSelectMultiNotification";
