#include "directory/organization_service.h"
#include "api/singleton_object.h"
#include "directory/custom_group.h"
#include "directory/department.h"
#include "directory/domain.h"
#include "directory/domain_group.h"
#include "directory/my_group.h"
#include "directory/person.h"
#include "directory/records/friends/friend_select.h"
#include "directory/records/organisation/domain_group_vo.h"
#include "directory/records/organisation/domains_detail_info_vo.h"
#include "directory/records/organisation/isolation_id_vo.h"
#include "directory/records/people/contact_priv.h"
#include "directory/records/people/contact_search_multiple_result.h"
#include "directory/records/people/contact_states_vo.h"
#include "directory/records/people/delete_contacts_vo.h"
#include "directory/records/people/single_contact_state_vo.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/database.h"
#include "platform/objects/save_context.h"
#include "store/account/system_setting.h"
#include "store/account_test.h"
#include "store/conversations/group_chat.h"
#include "support/sql_work.h"
#include "support/wire.h"

#include <thread>

namespace {

PersonVo department(int id, int parentId, const QString& name = "d") {
  return {.personId = QString::number(id),
          .parentId = QString::number(parentId),
          .type = "1",
          .account = QString::number(id),
          .name = name,
          .updateTime = "500"};
}

PersonVo person(int id, int departmentId, const QString& name = "x") {
  return {.personId = QString::number(id),
          .parentId = QString::number(departmentId),
          .type = "2",
          .account = QString("%1@yunshan.com").arg(id),
          .name = name,
          .updateTime = QString::number(1000 + id)};
}

// The user is person 1 of yunshan.com.
class DirectoryLoading : public AccountTest {
 protected:
  DirectoryLoading() {
    Accountx::currentAccount()->setPersonId(1);
    Accountx::currentAccount()->setMode(2);
    setSeesAll(false);
    save([](SaveContext& save) {
      save.create<SystemSetting>();
      auto* user = save.create<Person>();
      user->setPersonId(1);
      user->setDomainName("yunshan.com");
    });
  }
  ~DirectoryLoading() override { setSeesAll(false); }

  static void setSeesAll(bool seesAll) {
    UserDefaults::standard().set("kContactPrivSelectAllKey-1", seesAll);
  }

  template <class Record>
  void receive(void (OrganizationService::*handler)(const std::shared_ptr<Record>&), const Record& record) {
    (service.*handler)(std::make_shared<Record>(record));
    ManualClock::settle();
  }
  void load(const QList<PersonVo>& rows, const QString& domain = "yunshan.com") {
    DomainsDetailInfoVo directory;
    directory.domains = {{.domain = domain, .personVos = rows}};
    receive(&OrganizationService::updateOrganizationWithDomainsDetailInfoVo, directory);
  }
  void group(quint32 id, const QStringList& domains) {
    DomainGroupVo group;
    group.gId = id;
    for (const auto& domain : domains) group.domainsVo.append({domain, domain.toUpper()});
    receive(&OrganizationService::updateDomainGroupWithDomainGroupVo, group);
  }
  void bar(quint32 type, const QList<quint32>& ids) {
    IsolationIdVo barred;
    barred.type = type;
    barred.ids = ids;
    receive(&OrganizationService::updateContactsWithIsolationIdVo, barred);
  }
  void grant(const QList<quint32>& departments) {
    ContactPriv granted;
    granted.updateTime = 77;
    granted.deptAccounts = departments;
    receive(&OrganizationService::updateContactsWithContactPriv, granted);
  }
  void drop(const QList<quint32>& ids, quint32 time) {
    DeleteContactsVo deleted;
    deleted.updateTime = time;
    deleted.ids = ids;
    receive(&OrganizationService::deleteContactsWithDeleteContactsVo, deleted);
  }

  Person* personWithId(qint64 id) { return main().first<Person>({"personId = %lld", id}); }
  Department* departmentWithId(qint64 id) { return main().first<Department>({"deptId = %lld", id}); }
  Domain* domain(const QString& name = "yunshan.com") { return main().first<Domain>({"name = %@", name}); }
  // "1:0 2:4": the stored states of the departments.
  QString states() {
    QStringList states;
    for (auto* department : main().find<Department>({}, "deptId")) {
      states.append(QString("%1:%2").arg(department->deptId()).arg(department->storedState()));
    }
    return states.join(' ');
  }

  OrganizationService service;
};

}  // namespace

TEST_F(DirectoryLoading, RowsFindTheirPlaceWhateverTheirOrder) {
  load({person(2, 20),
        department(20, 10, "客户端"),
        department(10, 0, "研发"),
        person(3, 0),
        person(4, 99),
        person(1, 10, "林悦"),
        {.personId = "5", .type = "3"},
        {.personId = "", .type = "2"}});
  EXPECT_EQ(main().count<Person>(), 4);
  EXPECT_EQ(personWithId(2)->departmentString(), "研发 -> 客户端");
  EXPECT_EQ(personWithId(2)->updateTime(), 1002);
  EXPECT_EQ(personWithId(2)->domain(), nullptr);
  for (int id : {3, 4}) EXPECT_EQ(personWithId(id)->domain(), domain());
  EXPECT_EQ(departmentWithId(10)->domain(), domain());
  EXPECT_EQ(departmentWithId(20)->domain(), nullptr);
  EXPECT_EQ(Accountx::currentAccount()->person()->name(), "林悦");

  // Later answers name only what has changed.
  load({person(2, 10)});
  EXPECT_EQ(personWithId(2)->department(), departmentWithId(10));
  EXPECT_EQ(main().count<Person>(), 4);
}

TEST_F(DirectoryLoading, DepartmentsThatAreTheirOwnAncestorsComeToTheTop) {
  load({department(1, 1), department(2, 0), department(3, 2), department(4, 3), person(9, 4)});
  load({department(2, 4), department(5, 6), department(6, 5)});  // a later change closes a ring
  grant({0});
  EXPECT_EQ(domain()->subDepts().size(), 3);
  EXPECT_EQ(domain()->numOfAllPerson(), 1);
  for (auto* each : main().find<Department>()) EXPECT_EQ(each->rootDomain(), domain());
}

TEST_F(DirectoryLoading, DepartmentsMayChangePlacesWithTheirParents) {
  load({department(1, 0), department(2, 1), department(3, 0), person(9, 2)});
  grant({0});
  const auto top = [this] {
    QList<qint64> ids;
    for (auto* each : domain()->sortedDepartments()) ids.append(each->deptId());
    return ids;
  };
  EXPECT_EQ(top(), QList<qint64>({1, 3}));
  // Between the two rows each is the other's parent.
  load({department(1, 2), department(2, 0)});
  EXPECT_EQ(top(), QList<qint64>({2, 3}));
  EXPECT_EQ(departmentWithId(1)->rootDepartment(), departmentWithId(2));

  auto first = department(3, 0);
  first.account = "0";
  load({first});
  EXPECT_EQ(top(), QList<qint64>({3, 2}));
}

TEST_F(DirectoryLoading, PresenceIsHeardOfEverybodyAndKeptOfTheUser) {
  using namespace wire;
  load({person(9, 0)});
  // At the computer, away from it, on the phone; nobody ends the list.
  ContactStatesVo all;
  const QByteArray body = bytes(1u, 0x202u, 9u, 0x201u, 8u, 0x200u, 0u, 0u, 7u, 2u);
  ByteReader reader(body);
  ASSERT_TRUE(all.parse(reader));
  SingletonObject::updateStateWithState(3, 6);
  receive(&OrganizationService::updateAllPersonStateWithContactStatesVo, all);
  EXPECT_EQ(SingletonObject::getStatesCache(), (std::map<qint64, int>{{1, 3}, {8, 2}, {9, 1}}));
  EXPECT_EQ(personWithId(9)->state(), 3);

  SingleContactStateVo one;
  one.contactState = {.contactId = 1, .pcState = 1};
  receive(&OrganizationService::updateContactStateWithSingleContactStateVo, one);
  EXPECT_EQ(personWithId(1)->storedState(), 1);
  SingletonObject::clearStateCache();
}

TEST_F(DirectoryLoading, ListsFollowAPersonsNameAndHisComingFromThePlaceholder) {
  save([](SaveContext& save) {
    const auto members = Person::findOrCreateWithIds({8, 9}, save);
    save.create<CustomGroup>()->setMembers(members);
    save.create<MyGroup>()->setMembers(members);
  });
  const auto* group = main().first<CustomGroup>();
  const auto* grouping = main().first<MyGroup>();
  EXPECT_TRUE(group->sortedPersons().isEmpty());
  EXPECT_EQ(grouping->sortedPersons().first()->personId(), 8);
  load({person(8, 0, "张三"), person(9, 0, "李四")});
  EXPECT_EQ(group->sortedPersons().size(), 2);
  EXPECT_EQ(grouping->sortedPersons().first()->personId(), 9);
}

TEST_F(DirectoryLoading, ReadsRowsAsTheAccountsServersWriteThem) {
  using namespace wire;
  const auto row = [](const QString& id) {
    return bytes(Ended{id}, Ended{"0"}, Ended{"2"}, Ended{"a"}, Ended{"名"}, Ended{""}, Ended{"0"},
                 Ended{"5"}, Ended{"m@x.cn"}, Ended{"139"}, Ended{"nick"});
  };
  Accountx::currentAccount()->setServerMode(2);
  DomainsDetailInfoVo directory;
  ASSERT_TRUE(directory.parseWithData(bytes(1u, Ended{"yunshan.com"}, 2u) + row("8") + row("9")));
  receive(&OrganizationService::updateOrganizationWithDomainsDetailInfoVo, directory);
  EXPECT_EQ(personWithId(9)->bindPhone(), "139");

  DomainGroupVo group;
  ASSERT_TRUE(
      group.parseWithData(bytes(5u, Ended{"集团"}, Ended{"备注"}, 1u, Ended{"yunshan.com"}, Ended{"云山"})));
  receive(&OrganizationService::updateDomainGroupWithDomainGroupVo, group);
  ASSERT_TRUE(domain());
  EXPECT_EQ(domain()->showName(), "云山");
  EXPECT_EQ(domain()->domainGroup()->name(), "集团");

  DomainGroupVo numberAlone;
  ASSERT_TRUE(numberAlone.parseWithData(bytes(7u)));
  receive(&OrganizationService::updateDomainGroupWithDomainGroupVo, numberAlone);
  EXPECT_TRUE(domain());
}

TEST_F(DirectoryLoading, TheUsersRowIsKnownByTheLoginNameWhenTheIdHasChanged) {
  Accountx::currentAccount()->setServerMode(1);
  Accountx::currentAccount()->setName("7@yunshan.com");
  load({person(7, 0, "林悦")});
  EXPECT_EQ(main().count<Person>(), 1);
  EXPECT_EQ(Accountx::currentAccount()->personId(), 7);
  EXPECT_EQ(Accountx::currentAccount()->person()->name(), "林悦");
}

TEST_F(DirectoryLoading, WhoeverWasDeletedComesBackFree) {
  load({department(10, 0), department(11, 10), person(2, 10)});
  bar(1, {2});
  save([this](SaveContext& save) {
    auto* group = save.create<CustomGroup>();
    group->setSId(5);
    group->addMembers(save.take(personWithId(2)));
  });
  drop({2, 10}, 9000);
  EXPECT_EQ(personWithId(2)->personState(), kStateDeleted | kStateNoChat);
  EXPECT_EQ(personWithId(2)->updateTime(), 9000);
  EXPECT_EQ(personWithId(2)->department(), nullptr);
  EXPECT_TRUE(personWithId(2)->customGroups().isEmpty());
  EXPECT_EQ(departmentWithId(11)->parentDepartment(), nullptr);
  EXPECT_EQ(states(), "10:1 11:0");

  load({department(10, 0), person(2, 10)});
  EXPECT_EQ(personWithId(2)->personState(), 0);
  EXPECT_EQ(personWithId(2)->department(), departmentWithId(10));
  EXPECT_EQ(states(), "10:0 11:0");
}

TEST_F(DirectoryLoading, TheTimeOfADeletionIsKeptWhenNobodyKnewTheDeleted) {
  drop({}, 8000);
  EXPECT_EQ(main().count<Person>(), 1);
  drop({50, 51}, 9000);
  drop({52}, 9500);
  EXPECT_EQ(main().count<Person>(), 2);
  EXPECT_EQ(personWithId(-1)->updateTime(), 9500);
  EXPECT_EQ(personWithId(-1)->personState(), kStateDeleted);
}

TEST_F(DirectoryLoading, EachListOfBarredOnesReplacesTheOneBefore) {
  load({department(10, 0), person(2, 0), person(3, 0), person(4, 10)});
  bar(1, {1, 2, 77});
  bar(3, {3});
  bar(1, {3});
  EXPECT_EQ(personWithId(1)->personState(), 0);
  EXPECT_EQ(personWithId(2)->personState(), 0);
  EXPECT_EQ(personWithId(3)->personState(), kStateNoChat | kStateNoFiles);
  bar(2, {10});
  EXPECT_EQ(personWithId(4)->personState(), kStateNoChat);

  // The id 0 alone is the user, an empty list nobody at all.
  bar(3, {0});
  EXPECT_EQ(personWithId(1)->personState(), kStateNoFiles);
  EXPECT_EQ(personWithId(3)->personState(), kStateNoChat | kStateNoFiles);
  bar(3, {});
  EXPECT_EQ(personWithId(1)->personState(), 0);
  EXPECT_EQ(personWithId(3)->personState(), kStateNoChat);
}

TEST_F(DirectoryLoading, WhoStandsInABarredDepartmentIsFreeAgainWithIt) {
  load({department(10, 0), department(20, 10), person(2, 20)});
  bar(2, {10});
  bar(3, {2});
  bar(4, {20});
  EXPECT_EQ(personWithId(2)->personState(), kStateNoChat | kStateNoFiles);
  EXPECT_EQ(states(), "10:2 20:16");
  bar(4, {});
  bar(3, {});
  EXPECT_EQ(personWithId(2)->personState(), kStateNoChat);
  bar(2, {});
  EXPECT_EQ(personWithId(2)->personState(), 0);
}

TEST_F(DirectoryLoading, TheUserSeesTheDepartmentsThatAreGranted) {
  load({department(10, 0), department(20, 10), department(30, 20), department(40, 0), person(2, 30)});
  bar(2, {30});
  EXPECT_TRUE(domain()->sortedDepartments().isEmpty());
  grant({20});
  // What is barred stays so.
  EXPECT_EQ(states(), "10:4 20:12 30:14 40:0");
  EXPECT_EQ(domain()->storedState(), kStateOpen);
  EXPECT_EQ(domain()->sortedDepartments(), QList{departmentWithId(20)});
  EXPECT_EQ(main().first<SystemSetting>()->contactPrivTime(), 77);
  EXPECT_FALSE(OrganizationService::seesAllDepartments());

  grant({0});
  EXPECT_EQ(states(), "10:12 20:12 30:14 40:12");
  EXPECT_EQ(domain()->storedState(), kStateOpen | kStateGranted);
  EXPECT_TRUE(OrganizationService::seesAllDepartments());
  load({department(50, 0)});
  EXPECT_EQ(departmentWithId(50)->storedState(), kStateOpen | kStateGranted);

  grant({});
  EXPECT_EQ(states(), "10:0 20:0 30:2 40:0 50:0");
  EXPECT_EQ(domain()->storedState(), 0);

  bar(4, {20});
  grant({20});
  EXPECT_EQ(states(), "10:4 20:28 30:14 40:0 50:0");
}

TEST_F(DirectoryLoading, AnOrganisationThatLeavesTakesItsPeopleOutOfGroupsAndFriends) {
  group(3, {"b.com", "yunshan.com", "c.com"});
  load({person(2, 0)});
  load({person(20, 0)}, "b.com");
  load({person(30, 0)}, "c.com");
  EXPECT_EQ(domain()->orderId(), -1);
  EXPECT_EQ(domain()->showName(), "YUNSHAN.COM");
  EXPECT_EQ(domain("c.com")->orderId(), 2);
  save([](SaveContext& save) {
    const auto persons = save.find<Person>();
    for (auto* person : persons) person->setIsFriend(true);
    save.create<CustomGroup>()->setMembers(persons);
    save.create<GroupChat>()->setPartners(persons);
  });

  group(3, {"yunshan.com", "c.com"});
  EXPECT_EQ(domain("b.com"), nullptr);
  EXPECT_FALSE(personWithId(20)->isFriend());
  EXPECT_TRUE(personWithId(30)->isFriend());
  EXPECT_EQ(main().first<CustomGroup>()->members().size(), 3);
  EXPECT_EQ(main().first<GroupChat>()->partners().size(), 4);

  group(0, {});
  EXPECT_EQ(main().find<Domain>(), QList{domain()});
  EXPECT_EQ(main().first<CustomGroup>()->members().size(), 2);
  EXPECT_EQ(main().first<GroupChat>()->partners().size(), 3);  // b.com had left before
  EXPECT_TRUE(personWithId(2)->isFriend());
}

TEST_F(DirectoryLoading, FriendsFollowTheNewestEntryAndStandInOneGrouping) {
  load({person(2, 0), person(3, 0)});
  save([](SaveContext& save) {
    for (int id : {0, 5, 6}) save.create<MyGroup>()->setSId(id);
  });
  const auto grouping = [this](int id) { return main().first<MyGroup>({"sId = %d", id})->members(); };
  const auto tell = [this](const QList<FriendSelectNormalOne>& friends,
                           const QList<FriendSelectDeletedOne>& deleted = {}) {
    FriendSelect record;
    record.normalPersons = friends;
    record.deletedPersons = deleted;
    receive(&OrganizationService::handleFriendSelectResult, record);
  };
  tell({{2, 100, 5}, {3, 100, 0}, {9, 100, 5}});
  EXPECT_EQ(grouping(5), (QList{personWithId(2), personWithId(9)}));
  EXPECT_EQ(personWithId(9)->personState(), kStateDeleted);  // not in the directory yet
  EXPECT_EQ(main().first<CustomGroup>({"sId = 0"})->members().size(), 3);

  tell({{2, 100, 6}, {3, 101, 6}}, {{9, 101}});
  EXPECT_EQ(grouping(5).size(), 2);
  EXPECT_EQ(grouping(6), QList{personWithId(3)});
  EXPECT_TRUE(grouping(0).isEmpty());
  EXPECT_FALSE(personWithId(9)->isFriend());
  load({person(3, 0)});
  EXPECT_TRUE(personWithId(3)->isFriend());
}

TEST_F(DirectoryLoading, SomebodyFoundByASearchBecomesAStoredPerson) {
  load({department(10, 0), person(2, 10, "陈默")});
  const auto found = [this](const QString& id, const QString& parentId, const QString& account) {
    const ContactSearchMultipleResultPersonOne row{.personId = id,
                                                   .parentId = parentId,
                                                   .account = account,
                                                   .name = "何静",
                                                   .sex = "2",
                                                   .updateTime = "5"};
    accountStore().save([&](SaveContext& save) { row.toPerson(save); });
    return personWithId(id.toInt());
  };
  EXPECT_EQ(found("2", "10", "")->name(), "陈默");
  EXPECT_EQ(found("x", "10", ""), nullptr);
  EXPECT_EQ(found("3", "10", "")->department(), departmentWithId(10));
  EXPECT_EQ(found("4", "11", "he@yunshan.com")->domain(), domain());
  EXPECT_EQ(found("5", "11", "he@x@yunshan.com")->domain(), nullptr);
  EXPECT_EQ(main().count<Person>(), 5);
}

TEST_F(DirectoryLoading, ALargeDirectoryIsMarkedAsPartialUntilItsLastRowIsStored) {
  const auto change = [](const char* sql) {
    Database file;
    ASSERT_TRUE(file.open(accountStore().path(), false) && file.run(sql));
  };
  const auto isPartial = [this] { return main().first<SystemSetting>()->isDirectoryPartial(); };
  QList<PersonVo> rows, others;
  for (int id = 1; id <= 1300; ++id) rows.append(person(id, 7));
  rows.append(department(7, 0));  // behind its persons
  for (int id = 2001; id <= 2600; ++id) others.append(person(id, 0));

  change(
      "CREATE TRIGGER refusal BEFORE INSERT ON ZPERSON WHEN NEW.ZPERSONID = 1200 "
      "BEGIN SELECT RAISE(ABORT, 'no'); END");
  load(rows);
  EXPECT_TRUE(isPartial());
  load(others, "other.com");
  EXPECT_TRUE(isPartial());

  change("DROP TRIGGER refusal");
  DomainsDetailInfoVo whole;
  whole.domains = {{.domain = "other.com", .personVos = others},
                   {.domain = "yunshan.com", .personVos = rows}};
  receive(&OrganizationService::updateOrganizationWithDomainsDetailInfoVo, whole);
  EXPECT_FALSE(isPartial());
  EXPECT_EQ(main().count<Person>({"department.deptId = 7 and domainName = %@", "yunshan.com"}), 1300);
  EXPECT_EQ(main().count<Person>({"domain.name = %@", "other.com"}), 600);
}

TEST_F(DirectoryLoading, TenThousandPeopleKeepNobodyWaiting) {
  DomainsDetailInfoVo directory;
  directory.setCmd(81);
  QList<PersonVo> rows;
  for (int id = 1; id <= 500; ++id) rows.append(department(id, id <= 20 ? 0 : id / 20, "部门"));
  for (int id = 1; id <= 10000; ++id) rows.append(person(100000 + id, 1 + id % 500, "欧阳若曦"));
  directory.domains = {{.domain = "yunshan.com", .personVos = rows}};
  directory.countFields();

  const auto load = [&] {
    const SqlWork loading;
    std::thread([&] {
      service.updateOrganizationWithDomainsDetailInfoVo(std::make_shared<DomainsDetailInfoVo>(directory));
    }).join();
    EXPECT_LT(loading.steps(), 10000 * 300);  // the store has one writer, and a tap may have to wait for it
    const SqlWork merging;
    ManualClock::settle();
    EXPECT_LT(merging.steps(), 10000 * 100);  // on the main thread, while somebody scrolls
  };
  load();
  // All of it once more, changed, while the screens know everybody.
  EXPECT_EQ(main().find<Person>().size(), 10001);
  for (auto& row : directory.domains[0].personVos) row.updateTime = "9999";
  load();
  EXPECT_EQ(main().count<Person>(), 10001);
}
