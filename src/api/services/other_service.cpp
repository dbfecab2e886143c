#include "api/services/other_service.h"

#include "api/accountx.h"
#include "api/records/self_state_notify.h"
#include "api/requests/comm_manager.h"
#include "api/shell.h"
#include "directory/contact_info.h"
#include "directory/department.h"
#include "directory/directory_state.h"
#include "directory/domain.h"
#include "directory/person.h"
#include "directory/records/organisation/organization_conf_select_result_vo.h"
#include "directory/records/people/contact_select_single_result.h"
#include "platform/base/main_queue.h"
#include "platform/base/notification_center.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/records/online_list_vo.h"
#include "protocol/codec/records/trans_ack2.h"
#include "store/account/account_store.h"
#include "store/account/mobile_privilege.h"
#include "store/account/system_setting.h"
#include "store/feed/records/get_dongtai_background_result.h"
#include "store/receiving/member_notices.h"
#include "store/records/sync/message_sync_notify.h"
#include "utilities/text.h"

namespace {

constexpr quint32 kUnchanged = 0xFFFFFFFF;

void fill(ContactInfo& info, const ContactSelectSingleResult& card) {
  info.setAddress(card.address);
  info.setCity(card.city);
  info.setCountry(card.country);
  info.setDesp(card.descrip);
  info.setEmail(card.email);
  info.setMobile(card.mobile);
  info.setPost(card.post);
  info.setProvince(card.province);
  info.setSex(qint16(card.sex.toInt()));
  info.setTel(card.tel);
}

// A person whom the directory has not placed yet joins their department, or else their organisation.
void place(SaveContext& save, Person& person, const ContactSelectSingleResult& card) {
  if (!person.department() && !person.domain()) {
    const qint64 department = card.parent_id.toLongLong();
    if (department >= 1) person.setDepartment(save.first<Department>({"deptId = %lld", department}));
    const QString domain = card.account.section('@', 1);
    if (!person.department() && !domain.isEmpty())
      person.setDomain(save.first<Domain>({"name = %@", domain}));
  }
  if (!text::isNullString(person.domainName())) return;
  if (const auto* department = person.department()) {
    person.setDomainName(department->domainName());
  } else if (const auto* domain = person.domain()) {
    person.setDomainName(domain->name());
  }
}

// By the time that screens hear of it another account may have signed in.
template <class Answer>
void postForThisAccount(const QString& name, const std::shared_ptr<Answer>& answer) {
  runOnMain(forThisAccount([name, answer] { postNotification(name, QVariant::fromValue(answer)); }));
}

// Sessions of the source types 0 and 1 are those of computers.
bool isDesktop(quint16 sourceType) { return sourceType <= 1; }

}  // namespace

OtherService::OtherService() {
  answer(83, &OtherService::handleReceiveContactInfo);
  answer(203, &OtherService::handleOrganizationConfSelect);
  answer(165, &OtherService::handleSyncNotify);
  answer(95, &OtherService::handleOnlineListVo);
  answer(93, &OtherService::handleSelfStateNotify);
  answer(228, &OtherService::handleSetDongtaiBackground);
  answer(230, &OtherService::handleGetDongtaiBackground);
  ignore({97});      // that the user's computer has been signed out is for the screen that has asked
  ignore({26, 77});  // belong to connections of their own, with the file and the portrait server
}

void OtherService::handleReceiveContactInfo(const std::shared_ptr<ContactSelectSingleResult>& card) {
  const qint64 personId = card->person_id.toLongLong();
  bool hasNewPicture = false;
  accountStore().save(
      [&](SaveContext& save) {
        auto* person = save.first<Person>({"personId = %lld", personId});
        if (!person) return;
        const bool hasGone = card->type.toInt() == 0;
        if (hasGone) {
          person->setPersonState(qint16(person->storedPersonState() | kStateDeleted));
          person->setUpdateTime(0);  // the list of the deleted has still to tell of him, and of others before
        }
        // Old conversations go on showing who it was.
        if (hasGone && card->name.isEmpty()) return;
        hasNewPicture = person->headPic() != card->avatar;
        person->setAccount(card->account);
        person->setName(card->name);
        person->setRemark(card->remark);
        person->setHeadPic(card->avatar);
        person->setBindMail(card->bindMail);
        person->setBindPhone(card->bindPhone);
        person->setBindNickName(card->bindNickName);
        if (!hasGone && person->updateTime() == 0) {
          // He was made from his id alone, and counted as deleted until something is known of him.
          if (person->storedPersonState() & kStateDeleted) member_notices::nameJoiner(*person, save);
          person->setPersonState(qint16(person->storedPersonState() & ~kStateDeleted));
        }
        auto* info = person->contactInfo();
        if (!info) {
          info = save.create<ContactInfo>();
          person->setContactInfo(info);
        }
        fill(*info, *card);
        place(save, *person, *card);
      },
      [personId](const SaveResult&) { Shell::shared()->reloadPerson(personId); });
  if (hasNewPicture) postNotification(kAccountHeaderImage, personId);
}

void OtherService::handleOrganizationConfSelect(
    const std::shared_ptr<OrganizationConfSelectResultVo>& result) {
  const auto setting = [&](int position) {
    const quint32 value = result->settings.value(position);
    return value == kUnchanged ? 0 : value;
  };
  const auto account = Accountx::currentAccount();
  const int mode = int(setting(1));
  const bool isOther = mode != 0 && mode != account->mode();
  if (setting(0) != 0) account->setProType(int(setting(0)));
  if (isOther) account->setMode(mode);
  if (setting(2) == 2) return runOnMain([] { Shell::shared()->showNoYarrowenWAccess(); });

  if (setting(0) != 0 || isOther) account->saveToFile();
  accountStore().save([&](SaveContext& save) {
    auto* rights = save.first<MobilePrivilege>();
    if (rights && result->settings.size() > 4) rights->setCircleEnable(setting(4) == 1);
    if (auto* settings = save.first<SystemSetting>()) settings->setOrgConfTime(result->updateTime);
  });
}

void OtherService::handleSyncNotify(const std::shared_ptr<MessageSyncNotify>& notice) {
  if (notice->type == 1) CommManager::refreshCustomGroups();
  if (notice->type == 3) CommManager::friendSelect();
  if (notice->type == 4) CommManager::selectNoHint();
}

void OtherService::handleOnlineListVo(const std::shared_ptr<OnlineListVo>& sessions) {
  quint64 desktop = 0;
  for (const auto& session : sessions->list) {
    if (desktop == 0 && isDesktop(session.mSourcetype)) desktop = session.sessionid;
  }
  Accountx::currentAccount()->setPcSessionId(desktop);
  showDesktopSession();
}

void OtherService::handleSelfStateNotify(const std::shared_ptr<SelfStateNotify>& notice) {
  if (!isDesktop(notice->mSourcetype)) return;
  Accountx::currentAccount()->setPcSessionId(notice->mState != 0 ? notice->sessionid : 0);
  showDesktopSession();
}

void OtherService::handleSetDongtaiBackground(const std::shared_ptr<TransAck2>& result) {
  postForThisAccount(kSetDongtaiBackgroundResultNotification, result);
}

void OtherService::handleGetDongtaiBackground(const std::shared_ptr<GetDongtaiBackgroundResult>& result) {
  postForThisAccount(kGetDongtaiBackgroundResultNotification, result);
}

void OtherService::showDesktopSession() {
  runOnMain([] {
    const auto account = Accountx::currentAccount();
    const auto* setting = account->setting();
    unsigned bits = 0;
    if (account->pcSessionId() != 0) {
      bits = setting && setting->serverIsPushPc() == 1 ? Accountx::kDesktopAndPhone : Accountx::kDesktopOnly;
    }
    account->changeType(Accountx::kDesktopAndPhone | Accountx::kDesktopOnly, bits);
  });
}
