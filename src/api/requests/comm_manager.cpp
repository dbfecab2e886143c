#include "api/requests/comm_manager.h"

#include "api/accountx.h"
#include "api/requests/contact_group.h"
#include "api/requests/person_ids.h"
#include "api/requests/ws_chat_req.h"
#include "api/requests/ws_group_req.h"
#include "api/requests/ws_org_req.h"
#include "api/requests/ws_other_req.h"
#include "api/requests/ws_setting_req.h"
#include "directory/contact_info.h"
#include "directory/custom_group.h"
#include "directory/department.h"
#include "directory/directory_state.h"
#include "directory/my_group.h"
#include "directory/organization_service.h"
#include "directory/person.h"
#include "directory/records/people/contact_conf_select.h"
#include "directory/records/people/contact_update_vo.h"
#include "platform/base/clock.h"
#include "platform/base/main_queue.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/account/list_times.h"
#include "store/account/mobile_privilege.h"
#include "store/account/system_setting.h"
#include "store/conversations/message_no_hint.h"
#include "store/conversations/public_group_chat.h"
#include "store/items/validation_chat_detail.h"
#include "utilities/device.h"

namespace {

// So much earlier than the newest entry the directory is asked from, for changes that were stored out of
// order.
constexpr qint64 kOverlap = 600;

quint32 newTransid() { return TransactionList::createTransId(); }

template <class Entity>
double newest(ObjectContext& context, const char* key, const Predicate& predicate = {}) {
  return std::max(0., context.maximum<Entity>(key, predicate).real());
}

// The greatest time that the server has given: what it is asked from next.
template <class Entity>
quint32 lastTime(const char* key = "updateTime", const Predicate& predicate = {}) {
  return quint32(readStored([&](ObjectContext& context) { return newest<Entity>(context, key, predicate); }));
}

template <class Value>
Value setting(Value (SystemSetting::*getter)() const) {
  return readStored([&](ObjectContext& context) {
    auto* setting = context.first<SystemSetting>();
    return setting ? (setting->*getter)() : Value{};
  });
}

quint32 update(const ContactGroup& group, const CommManager::Succ& succ = {},
               const CommManager::Fail& fail = {}) {
  if (group.id == 0) return 0;
  return WSGroupReq::shareReq().updateCustomGroup(group.name, group.chatId, group.id, group.clientTime,
                                                  group.orderId, group.members, newTransid(), succ, fail);
}

}  // namespace

void CommManager::requestForRefreshForLogin(bool isLogin) {
  if (isLogin) {
    getPushset();
    isLoginByPc();
  }
  privilegeSelect();
  organazationConfSelect({}, {});
  requestDomainInfo();
  requestDeleteContacts();
  refreshOrganization();
  requestIsolationContacts();
  requestContactPriv();
  refreshCustomGroups();
  groupingSelect();
  friendSelect();
  selectNoHint();
  contactConfSelect();
  readStateSync();
  syncPublicGroup();
  messageListSync();
  groupAdminSelect();
}

void CommManager::openPush(bool isOpen) {
  const bool isAtComputer = Accountx::currentAccount()->pcSessionId() != 0;
  const bool isAlerted =
      isAtComputer ? setting(&SystemSetting::serverIsPushPc) == 1 : application::isPushRegistered();
  WSSettingReq::shareReq().openPushWithType(!isOpen ? 0 : isAlerted ? 1 : 2);
}

void CommManager::getPushset() { WSOtherReq::shareReq().ask(WSSettingReq::kGetPushset); }

void CommManager::setPush(bool push, bool pcOnlineIsPush, quint32 transitionId) {
  WSSettingReq::shareReq().setPush(push, pcOnlineIsPush, transitionId);
}

void CommManager::isLoginByPc() { WSOtherReq::shareReq().ask(94); }

void CommManager::loginoutByPc(quint32 sessionId, quint32 transitionId) {
  WSSettingReq::shareReq().loginoutByPc(sessionId, transitionId);
}

void CommManager::messageListSync() {
  WSChatReq::shareReq().messageListSync(quint64(setting(&SystemSetting::lastRecvSid)));
}

void CommManager::readStateSync() {
  WSOtherReq::shareReq().select(217, quint32(setting(&SystemSetting::readStateSyncTime)));
}

void CommManager::selectNoHint() {
  WSOtherReq::shareReq().select(168, list_times::from(list_times::kMutings, lastTime<MessageNoHint>()));
}

void CommManager::organazationConfSelect(Succ succ, Fail fail) {
  WSOrgReq::shareReq().organazationConfSelect(quint32(setting(&SystemSetting::orgConfTime)), succ, fail);
}

void CommManager::requestDomainInfo() { WSOtherReq::shareReq().select(78, 0); }

void CommManager::requestDeleteContacts() {
  // A directory that hasn't been loaded yet can't have lost anybody.
  const auto time = readStored([](ObjectContext& context) -> std::optional<double> {
    if (context.count<Person>() < 2) return std::nullopt;
    return std::max(newest<Department>(context, "updateTime", {"(state & %d) > 0", kStateDeleted}),
                    newest<Person>(context, "updateTime", {"(personState & %d) > 0", kStateDeleted}));
  });
  if (time) WSOtherReq::shareReq().select(67, quint32(*time));
}

void CommManager::refreshOrganization() {
  const auto account = Accountx::currentAccount();
  if (account->isChangeMode()) {
    // Another mode shows other people. The connection may break before they have come.
    accountStore().saveLater(
        [](SaveContext& save) {
          if (auto* setting = save.first<SystemSetting>()) setting->setIsDirectoryPartial(true);
        },
        [account](const SaveResult& result) {
          if (result.isFailure()) return;
          account->setIsChangeMode(false);
          account->saveToFile();
        });
    return WSOrgReq::shareReq().refreshOrganization(0);
  }
  if (setting(&SystemSetting::isDirectoryPartial)) return WSOrgReq::shareReq().refreshOrganization(0);
  qint64 time = readStored([](ObjectContext& context) {
    return qint64(std::max(newest<Department>(context, "updateTime", {"(state & %d) = 0", kStateDeleted}),
                           newest<Person>(context, "updateTime", {"(personState & %d) = 0", kStateDeleted})));
  });
  if (time > 0 && time != setting(&SystemSetting::orgLastUpdateTime)) {
    time = std::max<qint64>(0, time - kOverlap);
    accountStore().saveLater([time](SaveContext& save) {
      if (auto* setting = save.first<SystemSetting>()) setting->setOrgLastUpdateTime(time);
    });
  }
  WSOrgReq::shareReq().refreshOrganization(quint32(time));
}

void CommManager::refreshOtherOrganization() { WSOrgReq::shareReq().refreshOtherOrganization(); }

void CommManager::requestIsolationContacts() { WSOtherReq::shareReq().ask(57); }

void CommManager::requestContactPriv() {
  const bool seesAll = OrganizationService::seesAllDepartments();
  WSOtherReq::shareReq().select(124, seesAll ? quint32(setting(&SystemSetting::contactPrivTime)) : 0);
}

void CommManager::getContactInfoWithPersonId(qint64 personId) {
  if (quint32(personId) != 0) WSOtherReq::shareReq().getContactInfoWithPersonId(quint32(personId));
}

void CommManager::getContactInfoSingle(Person* person) {
  if (person) getContactInfoWithPersonId(person->personId());
}

void CommManager::updateContactInfo(const QString& value, const QString& key, const QString& property,
                                    Succ succ, Fail fail) {
  const bool isOfCard = property == "contactInfo";
  const auto card = readStored([&](ObjectContext& context) -> std::optional<ContactUpdateVo> {
    auto* person = context.first<Person>({"personId = %lld", Accountx::currentAccount()->personId()});
    auto* info = person ? person->contactInfo() : nullptr;
    // Without the card all its other fields would go out empty, and be lost at the server.
    if (!info) return std::nullopt;
    auto ofPerson = [&](const char* name) {
      return !isOfCard && key == name ? value : person->valueForKey(name).text();
    };
    auto ofCard = [&](const char* name) {
      return isOfCard && key == name ? value : info->valueForKey(name).text();
    };
    ContactUpdateVo record;
    record.personId = QString::number(person->personId());
    record.parentId = QString::number(person->department() ? person->department()->deptId() : 0);
    record.type = "2";
    record.account = ofPerson("account");
    record.name = ofPerson("name");
    record.remark = ofPerson("remark");
    record.avatar = ofPerson("headPic");
    record.sex = QString::number(ofCard("sex").toShort());
    record.post = ofCard("post");
    record.email = ofCard("email");
    record.address = ofCard("address");
    record.mobile = ofCard("mobile");
    record.tel = ofCard("tel");
    record.country = ofCard("country");
    record.province = ofCard("province");
    record.city = ofCard("city");
    record.description = ofCard("desp");
    return record;
  });
  if (card) {
    WSOtherReq::shareReq().updateContactInfo(*card, succ, fail);
  } else if (fail) {
    runOnMain(std::move(fail));
  }
}

void CommManager::updateAvatar(const QImage& picture, const QString& type, Succ succ, Fail fail) {
  WSOtherReq::shareReq().updateAvatar(picture, type, succ, fail);
}

void CommManager::contactSearchWithMailBox(const QString& mailBox, const QString& name, Succ succ,
                                           Fail fail) {
  WSOrgReq::shareReq().contactSearchWithMailBox(mailBox, name, succ, fail);
}

void CommManager::contactSearchWithMailBox(const QString& mailBox, const QString& name, quint32 page,
                                           Succ succ, Fail fail) {
  WSOrgReq::shareReq().contactSearchWithMailBox(mailBox, name, page, succ, fail);
}

void CommManager::friendSelect() {
  WSOtherReq::shareReq().select(186, list_times::from(list_times::kFriends, lastTime<Person>("myGroupTime")));
}

quint32 CommManager::addFriend(qint64 personId, quint32 toGrouping, const QString& remark, Succ succ,
                               Fail fail) {
  return WSOrgReq::shareReq().addFriend(quint32(personId), toGrouping, remark, newTransid(), succ, fail);
}

quint32 CommManager::addFriendReply(ValidationChatDetail* item, quint16 state, const QString& remark,
                                    quint32 /*toGrouping*/, Succ succ, Fail fail) {
  const quint32 sender = item->sender() ? quint32(item->sender()->personId()) : 0;
  return WSOrgReq::shareReq().addFriendReply(sender, quint32(item->groupsid()), state, remark, newTransid(),
                                             succ, fail);
}

quint32 CommManager::deleteFriend(qint64 personId, bool isDeleteSelf, Succ succ, Fail fail) {
  return WSOrgReq::shareReq().deleteFriend(quint32(personId), isDeleteSelf, newTransid(), succ, fail);
}

quint32 CommManager::tempFriend(qint64 personId, bool isAdd, Succ succ, Fail fail) {
  return WSOrgReq::shareReq().tempFriend(quint32(personId), isAdd, newTransid(), succ, fail);
}

void CommManager::contactConfSelect() {
  ContactConfSelect record;
  record.update_time = quint32(setting(&SystemSetting::contactConfTime));
  WSSettingReq::send(172, record);
}

void CommManager::contactConfSelectMultiple(const QList<quint32>& personIds, Succ succ, Fail fail) {
  WSSettingReq::shareReq().contactConfSelectMultiple(personIds, succ, fail);
}

quint32 CommManager::setContactConfig(const QList<ContactConf>& items) {
  return WSSettingReq::shareReq().setContactConfig(items, Accountx::currentAccount()->isPublicGroupPriv(),
                                                   newTransid());
}

void CommManager::privilegeSelect() {
  WSOtherReq::shareReq().select(WSSettingReq::kPrivilegeSelect, lastTime<MobilePrivilege>());
}

void CommManager::groupingSelect() { WSOtherReq::shareReq().select(176, lastTime<MyGroup>()); }

quint32 CommManager::groupingCreate(const QString& name, Succ succ, Fail fail) {
  return WSGroupReq::shareReq().groupingCreate(name, newTransid(), succ, fail);
}

quint32 CommManager::groupingUpdate(const QList<GroupingUpdateOne>& groupings, Succ succ, Fail fail) {
  return WSGroupReq::shareReq().groupingUpdate(groupings, newTransid(), succ, fail);
}

quint32 CommManager::groupingDelete(const QList<quint32>& groupingIds, Succ succ, Fail fail) {
  return WSGroupReq::shareReq().groupingDelete(groupingIds, newTransid(), succ, fail);
}

quint32 CommManager::grouping(quint32 groupingId, const QList<quint32>& setContact, Succ succ, Fail fail) {
  return WSGroupReq::shareReq().grouping(groupingId, setContact, newTransid(), succ, fail);
}

void CommManager::refreshCustomGroups() {
  // The phone's own group has the phone's time.
  const quint32 newest = lastTime<CustomGroup>("updateTime", {"sId > %d", 0});
  WSGroupReq::shareReq().refreshCustomGroups(list_times::from(list_times::kContactGroups, newest));
}

quint32 CommManager::createCustomGroup(const QString& name, const QList<Person*>& persons) {
  const auto last = readStored([](ObjectContext& context) {
    return newest<CustomGroup>(context, "orderId", {"sId > %d", 0});
  });
  return WSGroupReq::shareReq().createCustomGroup(name, quint32(Clock::shared().since1970()),
                                                  quint32(last) + 1, idsOf(persons), newTransid());
}

quint32 CommManager::updateCustomGroupInfo(quint32 groupId, const QList<Person*>& persons, quint32 chatId,
                                           Succ succ, Fail fail) {
  ContactGroup group = ContactGroup::withId(groupId);
  group.members = idsOf(persons);
  group.chatId = chatId;
  return update(group, succ, fail);
}

quint32 CommManager::addToCustomGroup(quint32 groupId, const QList<Person*>& persons) {
  ContactGroup group = ContactGroup::withId(groupId);
  for (quint32 id : idsOf(persons)) {
    if (!group.members.contains(id)) group.members.append(id);
  }
  group.members.removeAll(quint32(Accountx::currentAccount()->personId()));
  group.chatId = 0;
  return update(group);
}

quint32 CommManager::removeFromCustomGroup(quint32 groupId, const QList<Person*>& persons) {
  ContactGroup group = ContactGroup::withId(groupId);
  for (quint32 id : idsOf(persons)) group.members.removeAll(id);
  group.chatId = 0;
  return update(group);
}

quint32 CommManager::bindCustomGroup(quint32 groupId, quint32 chatId, Succ succ) {
  ContactGroup group = ContactGroup::withId(groupId);
  group.chatId = chatId;
  return update(group, succ);
}

quint32 CommManager::updateCustomGroupName(const QString& name, quint32 groupId) {
  ContactGroup group = ContactGroup::withId(groupId);
  group.name = name;
  return update(group);
}

quint32 CommManager::deleteCustomGroup(quint32 groupId, quint32 clientTime) {
  if (ContactGroup::withId(groupId).id == 0) return 0;
  return WSGroupReq::shareReq().deleteCustomGroup(groupId, clientTime, newTransid());
}

void CommManager::syncPublicGroup() {
  QList<quint32> ids = readStored([](ObjectContext& context) {
    QList<quint32> ids;
    for (auto& id : context.distinct<PublicGroupChat>("chatId", {"chatState=%d", PublicGroupChat::kMember})) {
      ids.append(quint32(id.integer()));
    }
    return ids;
  });
  WSGroupReq::shareReq().publicGroupSync(
      list_times::from(list_times::kPublicGroups, lastTime<PublicGroupChat>()), ids);
}

void CommManager::publicGroupSync(PublicGroupChat* group) {
  WSGroupReq::shareReq().publicGroupSync(quint32(group->updateTime()), {quint32(group->chatId())});
}

quint32 CommManager::createPublicGroup(const QString& name) {
  return WSGroupReq::shareReq().createPublicGroup(name, newTransid());
}

quint32 CommManager::updatePublicGroup(const QString& name, quint32 groupId, quint16 validateType,
                                       const QString& synopsis) {
  return WSGroupReq::shareReq().updatePublicGroup(name, groupId, validateType, synopsis, newTransid());
}

quint32 CommManager::deletePublicGroup(quint32 groupId) {
  return WSGroupReq::shareReq().deletePublicGroup(groupId, newTransid());
}

quint32 CommManager::addMemberToPublicGroup(quint32 groupId, const QList<Person*>& persons) {
  QList<quint32> ids;
  for (quint32 id : idsOf(persons)) {
    if (id != quint32(Accountx::currentAccount()->personId()) && !ids.contains(id)) ids.append(id);
  }
  return WSGroupReq::shareReq().addMemberToPublicGroup(groupId, ids, newTransid());
}

quint32 CommManager::deleteMemberFromPublicGroup(quint32 groupId, const QList<Person*>& persons, Succ succ,
                                                 Fail fail) {
  return WSGroupReq::shareReq().deleteMemberFromPublicGroup(groupId, idsOf(persons), newTransid(), succ,
                                                            fail);
}

void CommManager::setLevelInPublicGroup(quint32 groupId, quint32 personId, quint16 level) {
  WSGroupReq::shareReq().setLevelInPublicGroup(groupId, personId, level);
}

void CommManager::groupAdminSelect() { WSOtherReq::shareReq().select(151, 0); }

quint32 CommManager::groupQuery(const QString& text, Succ succ, Fail fail) {
  return WSGroupReq::shareReq().groupQuery(text, newTransid(), succ, fail);
}

quint32 CommManager::groupJoinRequest(quint32 groupId, const QString& remark, Succ succ, Fail fail) {
  return WSGroupReq::shareReq().groupJoinRequest(groupId, remark, newTransid(), succ, fail);
}

quint32 CommManager::groupJoinReplyAgree(quint32 requestId, Succ succ, Fail fail) {
  return WSGroupReq::shareReq().groupJoinReply(requestId, false, newTransid(), succ, fail);
}

quint32 CommManager::groupJoinReplyRefuse(quint32 requestId, Succ succ, Fail fail) {
  return WSGroupReq::shareReq().groupJoinReply(requestId, true, newTransid(), succ, fail);
}

void CommManager::sendSingleMediaInvite(quint32 from, quint32 to, quint16 type, Succ succ, Fail fail) {
  WSOrgReq::shareReq().sendSingleMediaInviteFrom(from, to, type, succ, fail);
}

void CommManager::sendSingleMediaAnswer(quint32 from, quint32 to, qint16 actiontype, quint32 ip, quint16 port,
                                        quint16 type, quint32 mSidHigh, quint32 mSidLow) {
  WSOrgReq::shareReq().sendSingleMediaAnswerFrom(from, to, actiontype, ip, port, type, mSidHigh, mSidLow);
}
