#include "api/records/message_push_set.h"
#include "api/records/privilege_select_result.h"
#include "api/records/self_state_notify.h"
#include "api/services/other_service.h"
#include "api/services/setting_service.h"
#include "directory/contact_info.h"
#include "directory/department.h"
#include "directory/person.h"
#include "directory/records/organisation/organization_conf_select_result_vo.h"
#include "directory/records/people/contact_conf_result.h"
#include "directory/records/people/contact_select_single_result.h"
#include "platform/base/notification_center.h"
#include "platform/objects/save_context.h"
#include "protocol/session/engine/transaction_list.h"
#include "store/account/mobile_privilege.h"
#include "store/account/system_setting.h"
#include "store/account_test.h"
#include "utilities/data_util.h"

namespace {

class ResultServices : public AccountTest {
 protected:
  ResultServices() {
    Accountx::currentAccount()->setPersonId(7);
    save([](SaveContext& save) {
      save.create<SystemSetting>();
      save.create<MobilePrivilege>();
      save.create<Person>()->setPersonId(7);
    });
  }
  const SystemSetting& setting() { return *Accountx::currentAccount()->setting(); }

  SettingService settings;
  OtherService others;
};

}  // namespace

TEST_F(ResultServices, AChangeOfSettingsIsStoredWhenTheServerHasAcceptedIt) {
  int refreshes = 0;
  const auto heard = observe(kRefreshSettings, [&](const Notification&) { ++refreshes; });
  for (const quint32 state : {0, 1}) {
    const quint32 id = TransactionList::createTransId();
    TransactionList::getInstance().addData(
        QList<ContactConf>{DataUtil::createContactConf(1, 2), DataUtil::createContactConf(22, 3),
                           DataUtil::createContactConf(24, 4), DataUtil::createContactConf(1, 5)},
        id);
    auto result = std::make_shared<ContactConfResult>();
    result->transid = id;
    result->state = state;
    settings.handleSetContactConf(result);
    ManualClock::settle();
    EXPECT_EQ(setting().kNodisturbNight(), state == 1);
    EXPECT_EQ(refreshes, int(state) + 1);
  }
  EXPECT_EQ(setting().nodisturbNightStart(), 22);
  EXPECT_EQ(setting().nodisturbNightEnd(), 24);
  EXPECT_TRUE(setting().messageSync());
  EXPECT_FALSE(setting().isPushShowDetail());  // has a position of its own
}

TEST_F(ResultServices, TheUsersComputerShowsInTheAccountsState) {
  const auto account = Accountx::currentAccount();
  const auto push = [&](quint32 atComputer) {
    auto result = std::make_shared<MessagePushSet>();
    result->state = 0xFFFF0000 | atComputer;
    settings.handlePushset(result);
    ManualClock::settle();
    return account->type();
  };
  const auto session = [&](quint16 source, quint16 state) {
    auto notice = std::make_shared<SelfStateNotify>();
    notice->mSourcetype = source;
    notice->mState = state;
    notice->sessionid = 5;
    others.handleSelfStateNotify(notice);
    ManualClock::settle();
    return account->type();
  };
  EXPECT_EQ(push(1), 0U);
  EXPECT_EQ(session(2, 1), 0U);  // another phone
  EXPECT_EQ(session(1, 1), unsigned(Accountx::kDesktopAndPhone));
  EXPECT_EQ(push(2), unsigned(Accountx::kDesktopOnly));
  EXPECT_EQ(session(1, 0), 0U);
}

TEST_F(ResultServices, ACardCompletesItsPerson) {
  save([](SaveContext& save) {
    auto* department = save.create<Department>();
    department->setDeptId(3);
    department->setDomainName("yunshan.com");
  });
  auto card = std::make_shared<ContactSelectSingleResult>();
  card->person_id = "7";
  card->parent_id = "3";
  card->type = "2";
  card->account = "linyue@yunshan.com";
  card->name = "林月";
  card->avatar = "10000";
  card->mobile = "138";
  qint64 pictured = 0;
  const auto heard = observe(kAccountHeaderImage,
                             [&](const Notification& notice) { pictured = notice.object.toLongLong(); });
  others.handleReceiveContactInfo(card);
  ManualClock::settle();
  const auto* person = Accountx::currentAccount()->setupPerson();
  ASSERT_TRUE(person && person->contactInfo() && person->department());
  EXPECT_EQ(person->contactInfo()->mobile(), "138");
  EXPECT_EQ(person->domainName(), "yunshan.com");
  EXPECT_EQ(pictured, 7);

  card->person_id = "8";  // nobody we know
  others.handleReceiveContactInfo(card);
  EXPECT_EQ(main().count<Person>(), 1);
}

TEST_F(ResultServices, AnotherModeOfTheDirectoryAsksForAllOfIt) {
  Accountx::saveAllAccount({});
  const auto account = Accountx::currentAccount();
  auto result = std::make_shared<OrganizationConfSelectResultVo>();
  for (const quint32 mode : {1, 1, 2}) {
    result->settings = {0, mode, 0, 0, 1};
    others.handleOrganizationConfSelect(result);
    ManualClock::settle();
    EXPECT_EQ(account->mode(), int(mode));
    EXPECT_EQ(account->isChangeMode(), mode == 2);
  }
  EXPECT_TRUE(account->mobilePriv()->circleEnable());
  EXPECT_EQ(Accountx::getAllAccounts().value(0)->mode(), 2);
}

TEST_F(ResultServices, RightsComeInTheServersOrder) {
  auto result = std::make_shared<PrivilegeSelectResult>();
  result->values = {0, 1, quint32(-1), 1, 0, 1, 0, 0, 0, 0, 0, 0, 1, 1};  // one more than we know
  settings.handlePrivilegeSelect(result);
  const auto* rights = Accountx::currentAccount()->mobilePriv();
  EXPECT_TRUE(rights->video() && rights->createMultyChat() && rights->managePublicGroup() &&
              rights->mobileLogin());
  EXPECT_FALSE(rights->audio() || rights->whiteBoard() || rights->createPublicGroup() ||
               rights->circleEnable());
}

TEST_F(ResultServices, AccountsOfOlderVersionsAreTakenOverOnce) {
  const QString old = folders::documents() + "/accountPlist.plist",
                own = folders::conf() + "/accountPlist.plist";
  Accountx::currentAccount()->saveToFile();
  Accountx::waitUntilSaved();
  ASSERT_TRUE(QFile::rename(own, old));
  EXPECT_TRUE(Accountx::getAllAccounts().isEmpty());
  Accountx::moveToAccountxPlist();
  ASSERT_EQ(Accountx::getAllAccounts().size(), 1);

  ASSERT_TRUE(QFile::copy(own, old));
  Accountx::saveAllAccount({});
  Accountx::moveToAccountxPlist();
  EXPECT_TRUE(Accountx::getAllAccounts().isEmpty()) << "what is newer stays";
}
