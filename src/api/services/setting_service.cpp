#include "api/services/setting_service.h"

#include "api/accountx.h"
#include "api/records/message_push_set.h"
#include "api/records/privilege_select_result.h"
#include "api/services/other_service.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "directory/records/people/contact_conf_result.h"
#include "directory/records/people/contact_conf_select.h"
#include "directory/records/people/contact_conf_select_multiple_result.h"
#include "platform/base/main_queue.h"
#include "platform/base/notification_center.h"
#include "platform/objects/save_context.h"
#include "protocol/session/engine/transaction_list.h"
#include "store/account/account_store.h"
#include "store/account/mobile_privilege.h"
#include "store/account/system_setting.h"
#include "utilities/data_util.h"

namespace {

// Each position changes its own setting and nothing else.
void store(SystemSetting& setting, int position, qint64 value) {
  const int hours = int(value / 60);
  switch (position) {
    case contact_conf::kTempChat:
      if (value == 1 || value == 2) setting.setKAllowTempChat(value == 2);
      break;
    case contact_conf::kNight:
      if (value == 1 || value == 2) setting.setKNodisturbNight(value == 1);
      break;
    case contact_conf::kNightStart:
      setting.setNodisturbNightStart(qint16(std::max(hours % 24, 0)));
      break;
    case contact_conf::kNightEnd:
      setting.setNodisturbNightEnd(qint16(std::max(hours % 25, 1)));
      break;
    case contact_conf::kMessageSync:
      if (value >= 0) setting.setMessageSync(value != 0);
      break;
    case contact_conf::kHidesPushText:
      if (value >= 0) setting.setIsPushShowDetail(value == 0);
      break;
    default:
      break;
  }
}

void storeBit(Person& person, int bit, bool isSet) {
  const int bits = person.personState();
  person.setPersonState(qint16(isSet ? bits | bit : bits & ~bit));
}

void handleContactConf(const std::shared_ptr<ContactConfSelectResultVo>& settings) {
  const auto account = Accountx::currentAccount();
  accountStore().save([&](SaveContext& save) {
    auto* setting = save.first<SystemSetting>();
    auto* person = account->personIn(save);
    if (!setting) return;
    setting->setContactConfTime(settings->update_time);
    for (int position = 0; position < settings->contactConfs.size(); ++position) {
      const auto value = qint32(settings->contactConfs[position]);
      if (value == -1) continue;  // not set
      store(*setting, position, value);
      if (position == contact_conf::kCreatesGroups) account->setIsPublicGroupPriv(value == 1);
      if (position == contact_conf::kMayNotWrite && person) storeBit(*person, kStateNoChat, value == 1);
      if (position == contact_conf::kMayNotSendFiles && person) storeBit(*person, kStateNoFiles, value == 1);
    }
  });
  account->saveToFile();
}

}  // namespace

SettingService::SettingService() {
  answer(171, &SettingService::handleSetContactConf);
  answer(173, handleContactConf);
  answer(205, &SettingService::handleContactConfSelectMultiple);
  answer(89, &SettingService::handlePushset);
  answer(175, &SettingService::handlePrivilegeSelect);
}

void SettingService::handleSetContactConf(const std::shared_ptr<ContactConfResult>& result) {
  const auto asked = TransactionList::getInstance().getTransaction(result->transid);
  const auto* items = asked ? std::any_cast<QList<ContactConf>>(&asked->data) : nullptr;
  if (items && result->state == 1) {
    accountStore().save([&](SaveContext& save) {
      auto* setting = save.first<SystemSetting>();
      if (!setting) return;
      for (const auto& item : *items) store(*setting, item.position, item.value);
    });
  }
  postNotification(kRefreshSettings);
}

void SettingService::handleContactConfSelectMultiple(
    const std::shared_ptr<ContactConfSelectMultipleResult>& result) {
  runOnMain([result] { postNotification(kContactConfSelectMultiNotification, QVariant::fromValue(result)); });
}

void SettingService::handlePushset(const std::shared_ptr<MessagePushSet>& push) {
  const auto atComputer = qint16(push->state & 0xFFFF);
  if (atComputer != 1 && atComputer != 2) return;
  accountStore().save([&](SaveContext& save) {
    if (auto* setting = save.first<SystemSetting>()) setting->setServerIsPushPc(atComputer);
  });
  OtherService::showDesktopSession();
}

void SettingService::handlePrivilegeSelect(const std::shared_ptr<PrivilegeSelectResult>& rights) {
  // As the server counts them.
  static constexpr void (MobilePrivilege::*kSetters[])(const bool&) = {
      &MobilePrivilege::setAudio,
      &MobilePrivilege::setVideo,
      &MobilePrivilege::setWhiteBoard,
      &MobilePrivilege::setCreateMultyChat,
      &MobilePrivilege::setCreatePublicGroup,
      &MobilePrivilege::setManagePublicGroup,
      &MobilePrivilege::setCreateVote,
      &MobilePrivilege::setSendBroadcast,
      &MobilePrivilege::setManageAffiche,
      &MobilePrivilege::setPublishCircleNews,
      &MobilePrivilege::setDeleteCircleNews,
      &MobilePrivilege::setCircleEnable,
      &MobilePrivilege::setMobileLogin,
  };
  accountStore().save([&](SaveContext& save) {
    auto* own = save.first<MobilePrivilege>();
    if (!own) own = save.create<MobilePrivilege>();
    own->setUpdateTime(rights->updateTime);
    size_t position = 0;
    for (const quint32 value : rights->values) {
      if (position == std::size(kSetters)) break;
      const auto setter = kSetters[position++];
      if (value <= 1) (own->*setter)(value == 1);
    }
  });
}
