#include "directory/organization_service.h"

#include "api/account_events.h"
#include "api/requests/comm_manager.h"
#include "api/requests/ws_group_req.h"
#include "api/requests/ws_other_req.h"
#include "api/services/other_service.h"
#include "api/shell.h"
#include "api/singleton_object.h"
#include "directory/custom_group.h"
#include "directory/department.h"
#include "directory/directory_news.h"
#include "directory/directory_state.h"
#include "directory/domain.h"
#include "directory/domain_group.h"
#include "directory/my_group.h"
#include "directory/person.h"
#include "directory/records/friends/add_friend_notify_handle.h"
#include "directory/records/friends/add_friend_reply_notify_handle.h"
#include "directory/records/friends/delete_friend_handle.h"
#include "directory/records/friends/delete_friend_result_handle.h"
#include "directory/records/friends/friend_result_handle.h"
#include "directory/records/friends/friend_select.h"
#include "directory/records/organisation/domain_group_vo.h"
#include "directory/records/organisation/domains_detail_info_vo.h"
#include "directory/records/organisation/isolation_id_vo.h"
#include "directory/records/people/contact_priv.h"
#include "directory/records/people/contact_search_multiple_result.h"
#include "directory/records/people/contact_states_vo.h"
#include "directory/records/people/delete_contacts_vo.h"
#include "directory/records/people/single_contact_state_vo.h"
#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "platform/base/main_queue.h"
#include "platform/base/notification_center.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/save_context.h"
#include "protocol/session/check_connect_operation.h"
#include "protocol/session/engine/transaction_list.h"
#include "store/account/account_store.h"
#include "store/account/list_times.h"
#include "store/account/system_setting.h"
#include "store/conversations/group_chat.h"
#include "store/items/validation_chat_detail.h"
#include "store/receiving/session_service.h"

namespace {

constexpr int kPrivileges = kStateOpen | kStateGranted;

// Only what is stored changes: what bars a department bars all in it, for as long as it does.
template <class Node>
void addState(Node* node, int bits) {
  node->setState(qint16(node->storedState() | bits));
}
template <class Node>
void clearState(Node* node, int bits) {
  node->setState(qint16(node->storedState() & ~bits));
}
void addState(Person* person, int bits) {
  person->setPersonState(qint16(person->storedPersonState() | bits));
}
void clearState(Person* person, int bits) {
  person->setPersonState(qint16(person->storedPersonState() & ~bits));
}

void reloadLists(const SaveResult& result) {
  if (result.saved) Shell::shared()->reloadAllVc();
}

QString seesAllKey() {
  return QString("kContactPrivSelectAllKey-%1").arg(Accountx::currentAccount()->personId());
}

// What the user had with people of organisations that are out of sight now.
void forget(const QList<Domain*>& organisations, SaveContext& save) {
  QSet<QString> names;
  for (auto* organisation : organisations) names.insert(organisation->name());
  for (auto* person : save.find<Person>({"isFriend = yes and domainName in %@", names})) {
    person->setIsFriend(false);
    person->setMyGroupTime(0);  // the entry that tells of the friendship counts anew when they come back
  }
  for (auto* group : save.find<CustomGroup>()) {
    for (auto* member : group->members()) {
      if (names.contains(member->domainName())) group->removeMembers(member);
    }
  }
  save.removeAll(organisations);
}

// The lists of types 1 and 3 name persons, those of types 2 and 4 departments.
void barPersons(const QSet<qint64>& ids, int bit, qint64 userId, SaveContext& save) {
  for (auto* person : save.find<Person>({"(personState & %d) > 0 and personId != %lld", bit, userId})) {
    if (!ids.contains(person->personId())) clearState(person, bit);
  }
  for (auto* person : save.find<Person>({"personId in %@ and personId != %lld", ids, userId})) {
    addState(person, bit);
  }
}

void barDepartments(const QSet<qint64>& ids, int bit, SaveContext& save) {
  for (auto* department : save.find<Department>({"(state & %d) > 0", bit})) {
    if (!ids.contains(department->deptId())) clearState(department, bit);
  }
  for (auto* department : save.find<Department>({"deptId in %@", ids})) addState(department, bit);
}

// When none of the deleted ones is known here, their time has to be kept all the same: the next request asks
// from the newest deleted row.
void keepTimeOfDeletion(double time, SaveContext& save) {
  auto rows = save.find<Person>({"personId = -1"});
  auto* row = rows.isEmpty() ? save.create<Person>() : rows.takeFirst();
  save.removeAll(rows);
  row->setPersonId(-1);
  row->setPersonState(qint16(row->storedPersonState() | kStateDeleted));
  row->setUpdateTime(time);
  row->setAccount("");
  row->setName("");
  row->setHeadPic("");
  row->setDomainName("");
}

// A tap that stores something waits for the save that is running, so a large directory takes several. The
// next request begins at the newest row stored: while rows are missing, a mark makes it ask for everything.
bool storeDirectory(const DomainsDetailInfoVo& directory, bool& isFirstLoad) {
  constexpr int kPersonsAtOnce = 500;
  const auto slices = directory.slices(kPersonsAtOnce);
  const bool hasOwn = std::ranges::any_of(
      directory.domains, [](const auto& one) { return one.domain == Accountx::currentDomain(); });
  bool staysPartial = false;  // an answer about other organisations doesn't make up for what was lost before
  bool hasPartners = false;   // later answers about the own one tell of the others only what has changed
  bool hasJoined = false;     // an organisation that the list of them hasn't named yet
  bool hasReturned = false;   // a colleague who had left
  for (qsizetype i = 0; i < slices.size(); ++i) {
    const auto result = accountStore().save([&](SaveContext& save) {
      auto* setting = save.first<SystemSetting>();
      const int known = save.count<Domain>();
      if (i == 0) {
        isFirstLoad = save.count<Person>() < 2;
        staysPartial = setting && setting->isDirectoryPartial() && !hasOwn;
        hasPartners = (isFirstLoad || !hasOwn) && directory.domains.size() > (hasOwn ? 1 : 0);
      }
      for (const auto& organisation : slices[i]) hasReturned |= organisation.persistentInContext(save);
      hasJoined = hasJoined || (!isFirstLoad && save.count<Domain>() > known);
      if (!setting) return;
      // Whoever leaves is taken out of the contact groups here, and the next change of one would take him out
      // at the server, too. So all of them are asked for again.
      if (hasReturned) setting->setContactGroupListTime(0);
      if (hasJoined) {
        hasPartners = false;  // only what has changed there
        setting->setHasPartnerDirectories(false);
      }
      const bool isLast = i + 1 == slices.size();
      setting->setIsDirectoryPartial(staysPartial || !isLast);
      if (isLast && hasPartners) setting->setHasPartnerDirectories(true);
    });
    if (result.isFailure()) return false;
  }
  // With its name comes the question for all of its people.
  if (hasJoined) CommManager::requestDomainInfo();
  if (hasReturned && !isFirstLoad) CommManager::refreshCustomGroups();
  return true;
}

// Main thread.
void searchAvatars() {
  if (!OrganizationService::searchAvatar) return;
  if (SingletonObject::getWNetWorkStatus() != 1 && !UserDefaults::standard().flag("kAutoRecvPerPic")) return;
  QStringList names;
  QList<double> times;
  for (const auto* organisation : accountStore().main().find<Domain>()) {
    const auto place = organisation->name() == Accountx::currentDomain() ? 0 : names.size();
    names.insert(place, organisation->name());
    times.insert(place, organisation->avatarTime());
  }
  OrganizationService::searchAvatar(names, times);
}

void becomeFriend(const FriendResultHandle& result, SaveContext& save) {
  auto* person = save.first<Person>({"personId = %u", result.friendid});
  if (!person) return;
  person->setIsFriend(true);
  if (result.mState != 4) person->setMyGroupTime(result.updateTime);
}

// Answers to requests are 0 agreed and added back, 1 agreed, 2 refused.
constexpr quint16 kRefusal = 2;

// Who has asked several times has the answer to all of it.
void closeRequests(const FriendResultHandle& result, SaveContext& save) {
  auto* person = save.first<Person>({"personId = %u", result.friendid});
  if (!person || result.replayState > kRefusal) return;
  for (auto* request :
       save.find<ValidationChatDetail>({"sender = %@ && validationType = %d && status = %d", person,
                                        ValidationChatDetail::kFriends, friend_request::kOpen})) {
    request->setStatus(qint16(friend_request::kAddedBack - result.replayState));
  }
}

}  // namespace

OrganizationService::OrganizationService() {
  answer(79, &OrganizationService::updateDomainGroupWithDomainGroupVo);
  answer(81, &OrganizationService::updateOrganizationWithDomainsDetailInfoVo);
  answer(68, &OrganizationService::deleteContactsWithDeleteContactsVo);
  answer(58, &OrganizationService::updateContactsWithIsolationIdVo);
  answer(125, &OrganizationService::updateContactsWithContactPriv);
  answer(187, &OrganizationService::handleFriendSelectResult);
  answer(189, &OrganizationService::handleAddFriendResult);
  answer(191, &OrganizationService::handleAddFriendReplayResult);
  answer(193, &OrganizationService::handleDeleteFriendResult);
  answer(199, &OrganizationService::handleAddFriendNotify);
  answer(201, &OrganizationService::handleAddFriendReplayNotify);
  answer(207, &OrganizationService::handleContactSearchResult);
  answer(118, &OrganizationService::handleContactAddNotify);
  ignore({14, 15, 16});  // who is there: nobody follows it
  ignore({195});         // that somebody may write for a while changes nothing here
}

bool OrganizationService::seesAllDepartments() { return UserDefaults::standard().flag(seesAllKey()); }

// --- The directory

void OrganizationService::updateDomainGroupWithDomainGroupVo(const std::shared_ptr<DomainGroupVo>& answer) {
  const QString own = Accountx::currentDomain();
  bool lacksPartners = false;
  bool hasLost = false;
  const auto storeGroup = [&](SaveContext& save) {
    auto* group = save.first<DomainGroup>();
    if (!group) group = save.create<DomainGroup>();
    group->setName(answer->groupName);
    group->setRemark(answer->remark);
    group->setUpdateTime(Clock::shared().since1970() - kSecondsFrom1970To2001);

    QStringList names;
    for (const auto& organisation : answer->domainsVo) names.append(organisation.domainName);
    const auto lost = save.find<Domain>({"not (self.name in %@)", names});
    hasLost = !lost.isEmpty();
    if (hasLost) forget(lost, save);

    auto* setting = save.first<SystemSetting>();
    const bool isLoaded = save.count<Person>() >= 2;
    for (int i = 0; i < answer->domainsVo.size(); ++i) {
      const auto& vo = answer->domainsVo[i];
      auto* organisation = save.first<Domain>({"name = %@", vo.domainName});
      if (!organisation) {
        organisation = save.create<Domain>();
        organisation->setName(vo.domainName);
        if (seesAllDepartments()) organisation->setState(kPrivileges);
        if (setting) setting->setHasPartnerDirectories(false);
      }
      organisation->setShowName(vo.showName);
      organisation->setUpdateTime(group->updateTime());
      organisation->setDomainGroup(group);
      organisation->setOrderId(vo.domainName == own ? -1 : qint16(i));
    }
    // Asked for until they have come. The first directory brings all of them.
    lacksPartners = isLoaded && setting && !setting->hasPartnerDirectories() &&
                    save.count<Domain>({"name != %@", own}) > 0;
  };
  // Only the own organisation is left.
  const auto dropOthers = [&](SaveContext& save) {
    if (own.isEmpty() || !Accountx::currentAccount()->personIn(save)) return;
    const auto lost = save.find<Domain>({"name != %@", own});
    hasLost = !lost.isEmpty();
    if (!hasLost) return;
    QSet<QString> names;
    for (auto* organisation : lost) names.insert(organisation->name());
    for (auto* chat : save.find<GroupChat>()) {
      for (auto* partner : chat->partners()) {
        if (names.contains(partner->domainName())) chat->removePartners(partner);
      }
    }
    forget(lost, save);
  };
  const auto result = answer->gId != 0 ? accountStore().save(storeGroup) : accountStore().save(dropOthers);
  if (result.isFailure()) return;
  if (lacksPartners) {
    CommManager::refreshOtherOrganization();
    WSGroupReq::shareReq().refreshCustomGroups(0);
    WSOtherReq::shareReq().select(186, 0);  // friends among them
  }
  if (hasLost) CommManager::syncPublicGroup();
}

void OrganizationService::updateOrganizationWithDomainsDetailInfoVo(
    const std::shared_ptr<DomainsDetailInfoVo>& directory) {
  bool isFirstLoad = false;
  const bool isStored = storeDirectory(*directory, isFirstLoad);
  qint64 userId = 0;
  for (const auto& organisation : directory->domains) {
    for (const auto& row : organisation.personVos) {
      if (isStored && row.isUser()) userId = row.personId.toLongLong();
    }
  }
  runOnMain([isFirstLoad, userId, account = Accountx::currentAccount()] {
    if (account != Accountx::currentAccount()) return;
    if (userId > 0 && userId != account->personId()) {
      account->setPersonId(userId);
      account->saveToFile();
    }
    account->setupPerson();
    searchAvatars();
    // At the login there was nobody yet who could have been deleted, and a server that answers in another
    // order may have told too early who is barred, and what may be seen.
    if (isFirstLoad) {
      CommManager::requestDeleteContacts();
      CommManager::requestIsolationContacts();
      CommManager::requestContactPriv();
    }
    CheckConnectOperation::checkAppContext();
    postNotification(kAccountHeaderImage, account->personId());
    account_events::canSyncAnnouncements.run(account);
    directory_news::didCome();
  });
}

void OrganizationService::deleteContactsWithDeleteContactsVo(
    const std::shared_ptr<DeleteContactsVo>& deleted) {
  if (deleted->ids.isEmpty()) return;
  const double time = deleted->updateTime;
  accountStore().save(
      [&](SaveContext& save) {
        const auto persons = save.find<Person>({"personId in %@", deleted->ids});
        const auto departments = save.find<Department>({"deptId in %@", deleted->ids});
        for (auto* person : persons) {
          addState(person, kStateDeleted);
          person->setDepartment(nullptr);
          person->setDomain(nullptr);
          person->setCustomGroups({});
          person->setUpdateTime(time);
        }
        for (auto* department : departments) {
          addState(department, kStateDeleted);
          department->setSubDepts({});
          department->setPersons({});
          department->setParentDepartment(nullptr);
          department->setDomain(nullptr);
          department->setUpdateTime(time);
        }
        if (persons.isEmpty() && departments.isEmpty()) keepTimeOfDeletion(time, save);
      },
      reloadLists);
}

void OrganizationService::updateContactsWithIsolationIdVo(const std::shared_ptr<IsolationIdVo>& barred) {
  const quint32 type = barred->type;
  const int bit = type == 1 || type == 2 ? kStateNoChat : kStateNoFiles;
  const QSet<qint64> ids(barred->ids.begin(), barred->ids.end());
  accountStore().save(
      [&](SaveContext& save) {
        auto* user = Accountx::currentAccount()->personIn(save);
        if (barred->ids == QList<quint32>{0}) {
          if (user) addState(user, bit);
          return;
        }
        if (ids.isEmpty() && user) clearState(user, bit);
        if (type == 1 || type == 3) barPersons(ids, bit, Accountx::currentAccount()->personId(), save);
        if (type == 2 || type == 4) barDepartments(ids, bit, save);
      },
      reloadLists);
}

void OrganizationService::updateContactsWithContactPriv(const std::shared_ptr<ContactPriv>& granted) {
  const auto& ids = granted->deptAccounts;
  const bool seesAll = ids.contains(0);
  const auto result = accountStore().save(
      [&](SaveContext& save) {
        if (auto* setting = save.first<SystemSetting>()) setting->setContactPrivTime(granted->updateTime);
        bool hasDepartment = false;
        if (seesAll) {
          for (auto* department :
               save.find<Department>({"(state & %d) = 0 or (state & %d) = 0", kStateGranted, kStateOpen})) {
            addState(department, kPrivileges);
          }
        } else {
          for (auto* department :
               save.find<Department>({"((state & %d) > 0 or (state & %d) > 0) and (not (deptId in %@))",
                                      kStateGranted, kStateOpen, ids})) {
            clearState(department, kPrivileges);
          }
          for (auto* department : save.find<Department>({"deptId in %@", ids})) {
            hasDepartment = true;
            addState(department, kPrivileges);
            for (auto* parent : department->parentDepts()) addState(parent, kStateOpen);
          }
        }
        for (auto* organisation : save.find<Domain>()) {
          const bool isOpen = seesAll || (hasDepartment && organisation->name() == Accountx::currentDomain());
          const int bits = (isOpen ? kStateOpen : 0) | (seesAll ? kStateGranted : 0);
          organisation->setState(qint16((organisation->storedState() & ~kPrivileges) | bits));
        }
      },
      reloadLists);
  if (result.isFailure()) return;
  UserDefaults::standard().set(seesAllKey(), seesAll);
}

void OrganizationService::handleContactSearchResult(
    const std::shared_ptr<ContactSearchMultipleResult>& found) {
  postNotification(kContactsSearchResultNoti, QVariant::fromValue(found));
}

void OrganizationService::handleContactAddNotify() { directory_news::follow(); }

void OrganizationService::updateAllPersonStateWithContactStatesVo(
    const std::shared_ptr<ContactStatesVo>& states) {
  SingletonObject::clearStateCache();
  for (const auto& state : states->contactStates) SingletonObject::updateStateWithContactStateVo(state);
  runOnMain([] { Shell::shared()->reloadAllVc(); });
}

void OrganizationService::updateContactStateWithSingleContactStateVo(
    const std::shared_ptr<SingleContactStateVo>& state) {
  const auto& contact = state->contactState;
  SingletonObject::updateStateWithContactStateVo(contact);
  accountStore().save(
      [&](SaveContext& save) {
        auto* person = save.first<Person>({"personId = %u", contact.contactId});
        if (person) person->setState(qint16(contact.state()));
      },
      reloadLists);
}

// --- Friends

void OrganizationService::handleFriendSelectResult(const std::shared_ptr<FriendSelect>& friends) {
  QList<quint32> ids;
  quint32 newest = 0;
  const auto note = [&](const auto& entry) {
    ids.append(entry.personId);
    newest = std::max(newest, entry.updateTime);
  };
  std::ranges::for_each(friends->normalPersons, note);
  std::ranges::for_each(friends->deletedPersons, note);
  accountStore().save([&](SaveContext& save) {
    QHash<qint64, Person*> persons;
    for (auto* person : Person::findOrCreateWithIds(ids, save)) {
      persons.insert(person->personId(), person);
    }
    const auto groupings = save.find<MyGroup>();
    QHash<Person*, QSet<MyGroup*>> groupingsOf;
    for (auto* grouping : groupings) {
      for (auto* member : grouping->members()) groupingsOf[member].insert(grouping);
    }
    // The time is the entry's version: an older one changes nothing.
    const auto update = [&](const auto& entry, bool isFriend) -> Person* {
      auto* person = persons.value(entry.personId);
      if (!person || person->myGroupTime() >= entry.updateTime) return nullptr;
      person->setIsFriend(isFriend);
      person->setMyGroupTime(entry.updateTime);
      return person;
    };
    for (const auto& entry : friends->normalPersons) {
      auto* person = update(entry, true);
      if (!person) continue;
      auto& current = groupingsOf[person];
      for (auto* grouping : groupings) {
        const bool isIn = current.contains(grouping);
        const bool belongs = grouping->sId() == entry.sid;
        if (isIn && !belongs) {
          grouping->removeMembers(person);
          current.remove(grouping);
        } else if (belongs && !isIn) {
          grouping->addMembers(person);
          current.insert(grouping);
        }
      }
    }
    for (const auto& entry : friends->deletedPersons) update(entry, false);
    list_times::reach(list_times::kFriends, newest, save);
    createMyCustomGroup(save);
  });
}

void OrganizationService::handleAddFriendResult(const std::shared_ptr<FriendResultHandle>& result) {
  const quint16 state = result->mState;
  const bool isAdded = state == 0 || state == 3 || state == 4;
  accountStore().save(
      [&](SaveContext& save) {
        if (isAdded) becomeFriend(*result, save);
      },
      [result](const SaveResult&) {
        TransactionList::getInstance().removeTransaction(result->transid);
        postNotification(kAddFriendResult, QVariant::fromValue(result));
      });
}

void OrganizationService::handleAddFriendReplayResult(const std::shared_ptr<FriendResultHandle>& result) {
  const quint16 state = result->mState;
  const bool isDone = state == 0 || state == 2 || state == 4;
  accountStore().save(
      [&](SaveContext& save) {
        if (!isDone) return;
        closeRequests(*result, save);
        if (result->replayState == 0) becomeFriend(*result, save);
      },
      [result](const SaveResult&) {
        TransactionList::getInstance().removeTransaction(result->transid);
        postNotification(kAddFriendReplayResult, QVariant::fromValue(result));
      });
}

void OrganizationService::handleDeleteFriendResult(const std::shared_ptr<DeleteFriendResultHandle>& result) {
  const auto asked = TransactionList::getInstance().getTransaction(result->transid);
  if (result->state != 0) return runOnMain([] { postNotification(kDeleteFriendNotification, 1); });
  const auto* request = asked ? std::any_cast<DeleteFriendHandle>(&asked->data) : nullptr;
  if (!request) return;
  accountStore().save(
      [&](SaveContext& save) {
        auto* person = save.first<Person>({"personId = %u", request->friendid});
        if (!person) return;
        person->setIsFriend(false);
        person->setMyGroupTime(result->updateTime);
      },
      [](const SaveResult&) { postNotification(kDeleteFriendNotification, 0); });
}

void OrganizationService::handleAddFriendNotify(const std::shared_ptr<AddFriendNotifyHandle>& notice) {
  SessionService::storeRequest(notice,
                               [notice] { CommManager::getContactInfoWithPersonId(notice->friendid); });
}

void OrganizationService::handleAddFriendReplayNotify(
    const std::shared_ptr<AddFriendReplyNotifyHandle>& notice) {
  SessionService::storeRequest(notice,
                               [notice] { CommManager::getContactInfoWithPersonId(notice->friendid); });
}

CustomGroup* OrganizationService::createMyCustomGroup(SaveContext& save) {
  if (auto* group = save.first<CustomGroup>({"sId = 0"})) return group;
  auto* group = save.create<CustomGroup>();
  group->setName(localized("我的联系人"));
  group->setMembers(save.find<Person>({"isFriend = yes"}));
  group->setClientTime(Clock::shared().since1970());
  group->setUpdateTime(Clock::shared().since1970());
  group->setOrderId(-100);
  return group;
}
