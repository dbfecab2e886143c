#pragma once

#include "protocol/session/dispatch/service_object.h"

#include <QStringList>

class AddFriendNotifyHandle;
class AddFriendReplyNotifyHandle;
class ContactPriv;
class ContactSearchMultipleResult;
class ContactStatesVo;
class CustomGroup;
class DeleteContactsVo;
class DeleteFriendResultHandle;
class DomainGroupVo;
class DomainsDetailInfoVo;
class FriendResultHandle;
class FriendSelect;
class IsolationIdVo;
class SaveContext;
class SingleContactStateVo;

// Keeps the directory and the user's friends in step with the message server. After a login the answers come
// in the order of CommManager::requestForRefreshForLogin(); each is one save, and what it leads to follows on
// the main thread. Handlers run on the session's service queue.
class OrganizationService : public ServiceObject {
 public:
  OrganizationService();

  // The directory

  void updateDomainGroupWithDomainGroupVo(const std::shared_ptr<DomainGroupVo>& group);
  void updateOrganizationWithDomainsDetailInfoVo(const std::shared_ptr<DomainsDetailInfoVo>& directory);
  void deleteContactsWithDeleteContactsVo(const std::shared_ptr<DeleteContactsVo>& deleted);
  // Each answer is the whole list of its type.
  void updateContactsWithIsolationIdVo(const std::shared_ptr<IsolationIdVo>& barred);
  void updateContactsWithContactPriv(const std::shared_ptr<ContactPriv>& granted);
  void handleContactSearchResult(const std::shared_ptr<ContactSearchMultipleResult>& found);
  // The server has new contacts.
  void handleContactAddNotify();
  // Presence. The session hands over none of it: others count as online.
  void updateAllPersonStateWithContactStatesVo(const std::shared_ptr<ContactStatesVo>& states);
  void updateContactStateWithSingleContactStateVo(const std::shared_ptr<SingleContactStateVo>& state);

  // Whether the server has opened all departments to the user, new ones included. Any thread.
  static bool seesAllDepartments();
  // Asks the avatar server whose pictures are newer than the time given for their organisation. Given by
  // whoever speaks with it; called on the main thread.
  static inline std::function<void(const QStringList& domains, const QList<double>& avatarTimes)>
      searchAvatar;

  // Friends

  void handleFriendSelectResult(const std::shared_ptr<FriendSelect>& friends);
  void handleAddFriendResult(const std::shared_ptr<FriendResultHandle>& result);
  void handleAddFriendReplayResult(const std::shared_ptr<FriendResultHandle>& result);
  void handleDeleteFriendResult(const std::shared_ptr<DeleteFriendResultHandle>& result);
  // Somebody asks to become the user's friend, or has answered the user's own request.
  void handleAddFriendNotify(const std::shared_ptr<AddFriendNotifyHandle>& notice);
  void handleAddFriendReplayNotify(const std::shared_ptr<AddFriendReplyNotifyHandle>& notice);

  // The contact group of all friends, which exists on this phone only. It takes the friends of the moment
  // when it is made.
  static CustomGroup* createMyCustomGroup(SaveContext& save);
};

// The object is the record, in a shared pointer.
inline const QString kContactsSearchResultNoti = "kContactsSearchResultNoti";
inline const QString kAddFriendResult = "kAddFriendResult";
inline const QString kAddFriendReplayResult = "kAddFriendReplayResult";
// The object is 0, or 1 when the server has refused.
inline const QString kDeleteFriendNotification = "kDeleteFriendNotification";
