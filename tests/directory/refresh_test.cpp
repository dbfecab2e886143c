#include "api/requests/comm_manager.h"
#include "api/requests/ws_chat_req.h"
#include "api/services/setting_service.h"
#include "directory/custom_group.h"
#include "directory/department.h"
#include "directory/directory_state.h"
#include "directory/domain.h"
#include "directory/group_service.h"
#include "directory/my_group.h"
#include "directory/organization_service.h"
#include "directory/person.h"
#include "directory/records/organisation/domain_group_vo.h"
#include "directory/records/people/contact_update_vo.h"
#include "platform/objects/save_context.h"
#include "protocol/session/dispatch/ws_recv_operation_factory.h"
#include "service/loopback_client.h"
#include "service/sessions/loopback_network.h"
#include "store/account/system_setting.h"
#include "store/account_test.h"
#include "store/conversations/public_group_chat.h"
#include "support/sql_work.h"

namespace {

// 林悦 of the loopback service's company signs in with an empty store.
class RefreshAfterLogin : public AccountTest {
 protected:
  RefreshAfterLogin() {
    SessionContext::setNetWorkStatus(1);
    signIn("linyue@yunshan.example");
    save([](SaveContext& save) { save.create<SystemSetting>(); });
    Accountx::currentAccount()->setPersonId(kUser);
    client = LoopbackClient::make(kWServerContext, "linyue");
    client->context.configure(CommandTable::imServer(), &WSRecvOperationFactory::operationWithCmd,
                              {std::make_shared<SettingService>(), std::make_shared<GroupService>(),
                               std::make_shared<OrganizationService>()},
                              [](SessionContext&, const SessionUserPtr& user, bool clears) {
                                WSChatReq::shareReq().login(user->name(), user->password(), "127.0.0.1",
                                                            LoopbackService::kPort + 1, 19, 2, "device", 0,
                                                            true, false, clears, 0);
                              });
  }
  ~RefreshAfterLogin() override {
    client->context.cancelAndWait();
    ManualClock::settle();
  }

  void refresh() {
    CommManager::requestForRefreshForLogin(true);
    clock.advance(30);
  }
  qint64 visiblePersons() {
    auto* company = main().first<Domain>();
    return company ? company->numOfAllPerson() : 0;
  }

  static constexpr quint32 kUser = 1003;
  LoopbackService service;
  LoopbackNetwork network{service};
  std::shared_ptr<LoopbackClient> client;
};

}  // namespace

TEST_F(RefreshAfterLogin, BringsPeopleFriendsAndGroups) {
  const quint32 group = service.im.groups().create("登山", "周末", 1004, {kUser, 1004, 1005});
  client->logIn();
  clock.advance(1);
  CommManager::addFriend(1004, 0, "你好", {}, {});
  clock.advance(30);
  refresh();
  EXPECT_EQ(visiblePersons(), 32);
  auto* user = Accountx::currentAccount()->person();
  ASSERT_TRUE(user);
  EXPECT_EQ(user->departmentString(), "研发中心");
  auto* colleague = main().first<Person>({"personId = 1004"});
  EXPECT_TRUE(colleague->isFriend());
  EXPECT_EQ(main().first<CustomGroup>({"sId = 0"})->members(), QList{colleague});
  auto* chat = main().first<PublicGroupChat>({"chatId = %u", group});
  ASSERT_TRUE(chat);
  EXPECT_EQ(chat->partners().size(), 3);

  // The server tells of a change, and only that is fetched.
  client->send<ContactUpdateVo>(11, [](auto& card) { card.remark = "在路上"; });
  clock.advance(30);
  EXPECT_EQ(user->remark(), "在路上");
  EXPECT_EQ(main().count<Person>(), 32);
}

// By a server that is slow with the directory.
TEST_F(RefreshAfterLogin, WhatIsToldOfPeopleBeforeTheyComeCountsForThemToo) {
  service.organisation.isolatedPersons = {1005};
  service.organisation.granted = {103};
  client->logIn();
  clock.advance(1);
  CommManager::requestIsolationContacts();
  CommManager::requestContactPriv();
  clock.advance(1);
  CommManager::refreshOrganization();
  clock.advance(5);
  EXPECT_TRUE(main().first<Person>({"personId = 1005"})->personState() & kStateNoChat);
  EXPECT_TRUE(main().first<Department>({"deptId = 103"})->state() & kStateGranted);
}

TEST_F(RefreshAfterLogin, WhatChangedElsewhereIsStillAskedForAfterOwnChanges) {
  client->logIn();
  clock.advance(1);
  refresh();
  // Another device does this while no list comes.
  service.im.friends().addContactGroup(kUser, 7001, "同学", {1004});
  service.im.friends().befriend(kUser, 1005);
  const quint32 group = service.im.groups().create("登山", "周末", 1004, {kUser, 1004});
  clock.advance(10);
  CommManager::createCustomGroup("同事", {});
  CommManager::createPublicGroup("新群");
  CommManager::addFriend(1006, 0, "", {}, {});
  clock.advance(5);
  ASSERT_TRUE(main().first<CustomGroup>({"name = %@", "同事"}));
  refresh();
  EXPECT_TRUE(main().first<CustomGroup>({"sId = 7001"}));
  EXPECT_TRUE(main().first<Person>({"personId = 1005"})->isFriend());
  EXPECT_TRUE(main().first<PublicGroupChat>({"chatId = %u", group}));
}

TEST_F(RefreshAfterLogin, APartnerCompanyIsAskedForUntilItHasComeAndItsFriendsComeBack) {
  const auto partners = [this] { return main().find<Person>({"domainName != %@", Organisation::kDomain}); };
  client->logIn();
  clock.advance(1);
  client->send<ContactUpdateVo>(11, [](auto& card) { card.remark = "在路上"; });
  refresh();
  ASSERT_TRUE(partners().isEmpty());
  service.organisation.addPartnerCompany();
  network.fate = [](bool isFromClient, const QByteArray& datagram) {
    const auto header = Messagex::fastParseWithData(datagram);
    return !isFromClient && header && header->mCmd == 81 ? LoopbackNetwork::Copies{}
                                                         : LoopbackNetwork::Copies{0};
  };
  CommManager::requestDomainInfo();
  clock.advance(2);
  EXPECT_EQ(main().count<Domain>(), 2);
  EXPECT_TRUE(partners().isEmpty());
  network.fate = nullptr;
  client->logIn();
  clock.advance(1);
  refresh();
  ASSERT_FALSE(partners().isEmpty());

  const qint64 id = partners().first()->personId();
  service.im.friends().befriend(kUser, quint32(id));
  refresh();
  ASSERT_TRUE(main().first<Person>({"personId = %lld", id})->isFriend());
  const auto receive = [](const QStringList& domains) {
    auto group = std::make_shared<DomainGroupVo>();
    group->gId = 1;
    for (const auto& domain : domains) group->domainsVo.append({domain, domain});
    OrganizationService().updateDomainGroupWithDomainGroupVo(group);
  };
  receive({Organisation::kDomain});
  clock.advance(5);
  EXPECT_FALSE(main().first<Person>({"personId = %lld", id})->isFriend());
  refresh();
  EXPECT_TRUE(main().first<Person>({"personId = %lld", id})->isFriend());
}

TEST_F(RefreshAfterLogin, APartnerCompanyThatJoinsDuringTheDayComesWhole) {
  const auto change = [this](const char* remark) {
    client->send<ContactUpdateVo>(11, [remark](auto& card) { card.remark = remark; });
    clock.advance(100);
  };
  client->logIn();
  clock.advance(1);
  refresh();
  change("在路上");
  service.organisation.addPartnerCompany();
  // The device hears that something has changed, and asks what: of the partner that is nothing.
  change("到了");
  const auto* partner = main().first<Domain>({"name != %@", Organisation::kDomain});
  ASSERT_TRUE(partner);
  EXPECT_EQ(partner->showName(), "青禾设计");
  EXPECT_EQ(partner->numOfAllPerson(), 4);
}

TEST_F(RefreshAfterLogin, ALargeCompanyComesWhole) {
  service.organisation.grow(500, 10000);
  client->logIn();
  clock.advance(1);
  const SqlWork work;
  refresh();
  EXPECT_LT(work.steps(), 10000 * 300);
  EXPECT_EQ(visiblePersons(), 10000);
}
