#include "api/received_answer.h"
#include "api/services/other_service.h"
#include "api/services/setting_service.h"
#include "directory/contact_info.h"
#include "directory/department.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "directory/records/people/contact_select_single_result.h"
#include "platform/base/notification_center.h"
#include "platform/objects/save_context.h"
#include "protocol/session/engine/transaction_list.h"
#include "store/account/mobile_privilege.h"
#include "store/account/system_setting.h"
#include "store/account_test.h"
#include "utilities/data_util.h"

using namespace wire;

namespace {

// What the message server answers, written out by hand where it is more than texts.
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
    receive<SettingService>(171, bytes(id, state, 0u));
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
    receive<SettingService>(89, bytes(0u, 0xFFFF0000 | atComputer));
    return account->type();
  };
  const auto session = [&](quint16 source, quint16 state) {
    receive<OtherService>(93, bytes(S{source}, S{state}, 5u));
    return account->type();
  };
  EXPECT_EQ(push(1), 0U);
  EXPECT_EQ(session(2, 1), 0U);  // another phone
  EXPECT_EQ(session(1, 1), unsigned(Accountx::kDesktopAndPhone));
  EXPECT_EQ(push(2), unsigned(Accountx::kDesktopOnly));
  EXPECT_EQ(account->pcSessionId(), 5u);
  EXPECT_EQ(session(1, 0), 0U);
  receive<OtherService>(95, bytes(3u, S{2}, 6u, S{1}, 7u, S{0}, 8u));
  EXPECT_EQ(account->pcSessionId(), 7u);
  EXPECT_EQ(account->type(), unsigned(Accountx::kDesktopOnly));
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
  OtherService().handleReceiveContactInfo(card);
  ManualClock::settle();
  const auto* person = Accountx::currentAccount()->setupPerson();
  ASSERT_TRUE(person && person->contactInfo() && person->department());
  EXPECT_EQ(person->contactInfo()->mobile(), "138");
  EXPECT_EQ(person->domainName(), "yunshan.com");
  EXPECT_EQ(pictured, 7);

  auto empty = std::make_shared<ContactSelectSingleResult>();
  empty->person_id = "7";
  OtherService().handleReceiveContactInfo(empty);
  EXPECT_TRUE(person->storedPersonState() & kStateDeleted);
  EXPECT_EQ(person->name(), "林月") << "who has gone keeps the name that old conversations show";

  card->person_id = "8";  // nobody we know
  OtherService().handleReceiveContactInfo(card);
  EXPECT_EQ(main().count<Person>(), 1);
}

TEST_F(ResultServices, AnotherModeOfTheDirectoryAsksForAllOfIt) {
  Accountx::saveAllAccount({});
  const auto account = Accountx::currentAccount();
  for (const quint32 mode : {1, 1, 2}) {
    receive<OtherService>(203, bytes(99u, 5u, 0u, mode, 0u, 0u, 1u));
    EXPECT_EQ(account->mode(), int(mode));
    EXPECT_EQ(account->isChangeMode(), mode == 2);
  }
  EXPECT_TRUE(account->mobilePriv()->circleEnable());
  EXPECT_EQ(setting().orgConfTime(), 99);
  EXPECT_EQ(Accountx::getAllAccounts().value(0)->mode(), 2);
}

TEST_F(ResultServices, RightsComeInTheServersOrder) {
  receive<SettingService>(175, bytes(99u, 14u, 0u, 1u, ~0u, 1u, 0u, 1u, 0u, 0u, 0u, 0u, 0u, 0u, 1u,
                                     1u));  // one more than we know
  const auto* rights = Accountx::currentAccount()->mobilePriv();
  EXPECT_TRUE(rights->video() && rights->createMultyChat() && rights->managePublicGroup() &&
              rights->mobileLogin());
  EXPECT_FALSE(rights->audio() || rights->whiteBoard() || rights->createPublicGroup() ||
               rights->circleEnable());
  EXPECT_EQ(rights->updateTime(), 99);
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
