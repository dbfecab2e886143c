#pragma once

#include "protocol/session/dispatch/service_object.h"

class ContactSelectSingleResult;
class GetDongtaiBackgroundResult;
class MessageSyncNotify;
class OnlineListVo;
class OrganizationConfSelectResultVo;
class SelfStateNotify;
class TransAck2;

// Results of the message server that belong to no field of their own: cards, the organisation's switches, the
// user's other sessions, covers of the feed.
class OtherService : public ServiceObject {
 public:
  OtherService();

  void handleReceiveContactInfo(const std::shared_ptr<ContactSelectSingleResult>& card);
  void handleOrganizationConfSelect(const std::shared_ptr<OrganizationConfSelectResultVo>& result);
  void handleSyncNotify(const std::shared_ptr<MessageSyncNotify>& notice);
  void handleOnlineListVo(const std::shared_ptr<OnlineListVo>& sessions);
  void handleSelfStateNotify(const std::shared_ptr<SelfStateNotify>& notice);
  void handleSetDongtaiBackground(const std::shared_ptr<TransAck2>& result);
  void handleGetDongtaiBackground(const std::shared_ptr<GetDongtaiBackgroundResult>& result);

  // Notes in Accountx::type() whether the user's computer is signed in and the phone still alerted. Any
  // thread.
  static void showDesktopSession();
};

// The object is the person's id.
inline const QString kAccountHeaderImage = "kAccountHeaderImage";
// The object is the record, in a shared pointer. They are posted on the session's service queue.
inline const QString kSetDongtaiBackgroundResultNotification = "kSetDongtaiBackgroundResultNotification";
inline const QString kGetDongtaiBackgroundResultNotification = "kGetDongtaiBackgroundResultNotification";
