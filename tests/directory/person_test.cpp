#include "directory/person.h"
#include "api/singleton_object.h"
#include "directory/custom_group.h"
#include "directory/department.h"
#include "directory/directory_state.h"
#include "directory/domain.h"
#include "directory/my_group.h"
#include "directory/own_person.h"
#include "directory/records/people/contact_select_single_result.h"
#include "platform/base/files.h"
#include "platform/base/thread_manager.h"
#include "platform/objects/live_results.h"
#include "platform/objects/save_context.h"
#include "platform/views/tree/image_view.h"
#include "store/account_test.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/single_chat.h"
#include "support/sql_work.h"

#include <thread>

namespace {

class Persons : public AccountTest {
 protected:
  Persons() {
    Accountx::currentAccount()->setPersonId(1);
    SingletonObject::setQNetWorkStatus(1);
    SingletonObject::clearStateCache();
  }
  ~Persons() override { Person::fetchAvatar = {}; }

  static Person* add(SaveContext& save, qint64 id, const QString& name = "x") {
    auto* person = save.create<Person>();
    person->setPersonId(id);
    person->setName(name);
    return person;
  }
  Person* person(qint64 id) { return main().first<Person>({"personId = %lld", id}); }
  static QStringList namesOf(const QList<Person*>& persons) {
    return Person::getComponentsOfArray(persons, "name", ",").split(',');
  }
};

}  // namespace

TEST_F(Persons, WhomTheDirectoryDoesNotKnowGetARowThatListsLeaveOut) {
  save([](SaveContext& save) {
    add(save, 2);
    add(save, 2);  // a row too many must not hide that 3 is missing
    const auto persons = Person::findOrCreateWithIds({1, 2, 3, 1}, save);
    ASSERT_EQ(persons.size(), 4);
    EXPECT_EQ(persons[0]->personId(), 2);
    EXPECT_EQ(persons[2]->personId(), 1);
    auto* unknown = persons[3];
    EXPECT_EQ(unknown->name(), "3");
    EXPECT_EQ(unknown->indexTitle(), "{");
    EXPECT_EQ(unknown->headPic(), "0");
    EXPECT_EQ(unknown->personState(), kStateDeleted);
    EXPECT_EQ(Person::findOrCreateByPersonId(3, save), unknown);
    EXPECT_NE(Person::findOrCreateByPersonId(4, save), nullptr);
  });
  EXPECT_EQ(main().count<Person>(), 5);
}

TEST_F(Persons, AreBarredWithWhatTheyStandIn) {
  save([](SaveContext& save) {
    auto* top = save.create<Department>();
    auto* below = save.create<Department>();
    below->setParentDepartment(top);
    top->setState(kStateNoFiles | kStateDeleted);
    add(save, 1)->setDepartment(below);
    add(save, 2)->setDepartment(below);
    add(save, 3);
  });
  EXPECT_EQ(person(1)->personState(), 0);
  EXPECT_EQ(person(2)->personState(), kStateNoFiles);
  EXPECT_EQ(person(3)->personState(), 0);
  Accountx::currentAccount()->setMode(1);
  EXPECT_EQ(person(2)->department()->state(), kStateNoFiles | kStateOpen | kStateGranted);
  EXPECT_EQ(person(2)->department()->storedState(), 0);
  EXPECT_EQ(person(2)->personState(), kStateNoFiles);
}

TEST_F(Persons, ChangeTheirLetterWithTheirNameWhoeverRenamesThem) {
  save([](SaveContext& save) { add(save, 2, "周一"); });
  auto* shown = person(2);
  EXPECT_EQ(shown->indexTitle(), "Z");
  std::thread([] {
    accountStore().save([](SaveContext& save) { save.first<Person>()->setName("anna"); });
  }).join();
  ManualClock::settle();
  EXPECT_EQ(shown->name(), "anna");
  EXPECT_EQ(shown->indexTitle(), "A");
}

TEST_F(Persons, LeaveTheListsTheyWereRemovedFrom) {
  save([](SaveContext& save) {
    auto* department = save.create<Department>();
    auto* group = save.create<PublicGroupChat>();
    group->setChatState(1);
    auto* custom = save.create<CustomGroup>();
    for (int id : {2, 3, 4}) {
      auto* person = add(save, id);
      person->setDepartment(department);
      group->addPartners(person);
      custom->addMembers(person);
    }
  });
  auto* department = main().first<Department>();
  auto* group = main().first<PublicGroupChat>();
  auto* custom = main().first<CustomGroup>();
  for (MemberSection* section : std::initializer_list<MemberSection*>{department, group, custom}) {
    EXPECT_EQ(section->sortedPersons().size(), 3);
    section->selectedNodes = {person(2), person(3)};
  }
  save([](SaveContext& save) {
    auto* person = save.first<Person>({"personId = 2"});
    person->setDepartment(nullptr);
    save.first<PublicGroupChat>()->removePartners(person);
    save.first<CustomGroup>()->setMembers({add(save, 5)});
  });
  EXPECT_EQ(department->sortedPersons().size(), 2);
  EXPECT_EQ(group->sortedPersons().size(), 2);
  EXPECT_EQ(custom->sortedPersons(), QList<Person*>{person(5)});
  EXPECT_EQ(department->selectedNodes, QSet<StoredObject*>{person(3)});
  EXPECT_EQ(group->selectedNodes, QSet<StoredObject*>{person(3)});
  EXPECT_TRUE(custom->selectedNodes.isEmpty());

  save([](SaveContext& save) { save.first<Person>({"personId = 3"})->setPersonState(kStateDeleted); });
  EXPECT_EQ(department->sortedPersons(), QList<Person*>{person(4)});
  EXPECT_EQ(group->sortedPersons(), QList<Person*>{person(4)});
  EXPECT_EQ(group->numOfAllPerson(), 2);
}

TEST_F(Persons, AreSortedByNameWithTheUserFirst) {
  save([](SaveContext& save) {
    auto* group = save.create<PublicGroupChat>();
    group->setCreater(add(save, 4, "陈默"));
    group->setAdmins({add(save, 1, "Zhao"), add(save, 3, "Bo")});
    add(save, 2, "an");
    add(save, 5, "An");
    group->setPartners(save.find<Person>());
  });
  const auto persons = main().find<Person>({}, "personId");
  EXPECT_EQ(namesOf(Person::sortPersonArrayNoSelfFirst(persons)),
            QStringList({"An", "an", "Bo", "陈默", "Zhao"}));
  EXPECT_EQ(namesOf(Person::sortPersonArray(persons)), QStringList({"Zhao", "An", "an", "Bo", "陈默"}));
  auto* group = main().first<PublicGroupChat>();
  EXPECT_EQ(namesOf(Person::sortPersonArray(persons, group)),
            QStringList({"陈默", "Bo", "Zhao", "An", "an"}));
  EXPECT_EQ(namesOf(group->sortedPersons()), QStringList({"陈默", "Bo", "Zhao", "An", "an"}));
  save([](SaveContext& save) {
    save.first<PublicGroupChat>()->removeAdmins(save.first<Person>({"personId = 3"}));
  });
  EXPECT_EQ(namesOf(group->sortedPersons()), QStringList({"陈默", "Zhao", "An", "an", "Bo"}));
  EXPECT_EQ(person(4)->groupLevelStringInGroupChat(group), "群主");
  EXPECT_EQ(person(1)->groupLevelStringInGroupChat(group), "我、管理员");
  EXPECT_EQ(person(2)->groupLevelStringInGroupChat(group), "");
  EXPECT_EQ(person(4)->publicGroupStateInGroupChat(nullptr), 3);
}

TEST_F(Persons, AreFoundByNameBeforeTheyAreFoundByAccount) {
  save([](SaveContext& save) {
    add(save, 2, "Bo")->setAccount("li@a.cn");
    add(save, 3, "Lili");
    add(save, 4, "liang");
    add(save, 5, "Jo");
  });
  EXPECT_EQ(namesOf(Person::sortPersonArray(main().find<Person>(), QString("li"))),
            QStringList({"liang", "Lili", "Bo", "Jo"}));
}

TEST_F(Persons, StandByTheThousandUnderTheirLetters) {
  const QString names = "陈林周吴王李赵钱孙郑冯安高";
  save([&](SaveContext& save) {
    for (int i = 0; i < 10000; ++i) {
      add(save, i + 2, i % 50 == 0 ? QString::number(i) : names[i % names.size()] + QString::number(i));
    }
  });
  const SqlWork work;
  const auto list = accountStore().live<Person>({"(personState & %d) = 0", kStateDeleted}, "indexTitle,name",
                                                {.sectionKey = "indexTitle"});
  QStringList letters;
  for (auto& section : list->sections()) letters.append(section.title);
  EXPECT_EQ(letters.join(""), "ACFGLQSWZ{");
  EXPECT_EQ(list->count(), 10000);
  EXPECT_EQ(list->at(9, 0)->name(), "0");
  EXPECT_LT(work.steps(), 10000 * 30);
}

TEST_F(Persons, AreOnlineUnlessTheyAreTheUser) {
  save([](SaveContext& save) {
    add(save, 1)->setState(3);
    add(save, 2)->setState(0);
  });
  EXPECT_EQ(person(2)->state(), 3);
  EXPECT_EQ(person(2)->statusImageView(), nullptr);
  const struct {
    int heard;
    int state;
    double badge;
  } cases[] = {{0, 3, 0}, {1, 1, 24}, {2, 2, 28}};
  for (auto& c : cases) {
    SingletonObject::updateStateWithState(c.heard, 1);
    EXPECT_EQ(person(1)->state(), c.state);
    const auto badge = person(1)->statusImageView();
    EXPECT_EQ(badge ? badge->frame().width() : 0, c.badge);
  }
  SingletonObject::updateStateWithState(1, 2);
  save([](SaveContext& save) { save.first<Person>({"personId = 1"})->setState(0); });
  EXPECT_FALSE(person(1)->isOnline());
  EXPECT_FALSE(SingletonObject::getStateWithId(2));
}

TEST_F(Persons, HearAtOnceOfTheirOwnPresenceAndRights) {
  save([](SaveContext& save) {
    add(save, 1)->setState(3);
    save.first<Person>()->setPersonState(kStateNoFiles);
  });
  ASSERT_TRUE(Accountx::currentAccount()->setupPerson());
  for (const qint16 state : {0, 3, 0}) {
    own_person::setPresence(state);
    own_person::setMayWrite(state != 0);
    const int rights = state != 0 ? kStateNoFiles : kStateNoFiles | kStateNoChat;
    EXPECT_EQ(person(1)->state(), state);
    EXPECT_EQ(person(1)->personState(), rights);
    // A message that is written now.
    accountStore().save([state](SaveContext& save) {
      own_person::storePresence(save);
      EXPECT_EQ(Accountx::currentAccount()->personIn(save)->state(), state);
    });
    // Meanwhile others are heard of.
    SingletonObject::updateStateWithState(1, 2);
    ManualClock::settle();
    EXPECT_EQ(person(1)->storedState(), state);
    EXPECT_EQ(person(1)->storedPersonState(), rights);
    EXPECT_EQ(SingletonObject::getStateWithId(2), 1);
  }
}

TEST_F(Persons, TellTheirDepartmentFromTheTopDown) {
  save([](SaveContext& save) {
    auto* domain = save.create<Domain>();
    domain->setShowName("Partner");
    Department* father = nullptr;
    for (const char* name : {"Head office", "Sales", "East"}) {
      auto* department = save.create<Department>();
      department->setName(name);
      if (!father) {
        department->setDomain(domain);
        department->setDomainName("yunshan.com");
      }
      department->setParentDepartment(father);
      father = department;
    }
    add(save, 2)->setDepartment(father);
    add(save, 3)->setDomain(domain);
    add(save, 4);
  });
  EXPECT_EQ(person(2)->departmentString(), "Head office -> Sales -> East");
  EXPECT_EQ(person(3)->departmentString(), "");  // with one organisation its name says nothing
  EXPECT_EQ(person(4)->departmentString(), "");
  save([](SaveContext& save) {
    save.create<Domain>();
    save.first<Department>({"name = %@", "Head office"})->setDomainName("partner.cn");
  });
  EXPECT_EQ(person(2)->departmentString(), "Partner -> Head office -> Sales -> East");
  EXPECT_EQ(person(3)->departmentString(), "Partner");
  EXPECT_EQ(person(2)->lastDeptString(), "East");
  EXPECT_EQ(person(3)->lastDeptString(), "Partner");
}

TEST_F(Persons, AreContactsByTheOrganisationOrAsFriends) {
  struct Case {
    int mode;
    bool isFriend;
    int state;
    bool isContact;
    bool isManual;
  };
  const Case cases[] = {{1, true, 0, true, false},
                        {2, true, kStateOpen, true, true},
                        {2, true, kStateOpen | kStateGranted, true, false},
                        {2, false, kStateOpen, false, false},
                        {2, false, kStateOpen | kStateGranted, true, false}};
  save([&](SaveContext& save) {
    for (const Case& c : cases) {
      Accountx::currentAccount()->setMode(c.mode);
      auto* department = save.create<Department>();
      department->setState(qint16(c.state));
      auto* person = add(save, 2);
      person->setDepartment(department);
      person->setIsFriend(c.isFriend);
      EXPECT_EQ(person->isFriendForOrgMode(), c.isContact);
      EXPECT_EQ(person->isManualFriend(), c.isManual);
    }
  });
}

TEST_F(Persons, ShowTheirPictureAndFetchANewerOneOrALostOne) {
  save([](SaveContext& save) {
    add(save, 2)->setHeadPic("3");
    add(save, 3)->setHeadPic("no such picture");
    add(save, 4)->setHeadPic("10000");
  });
  const auto pixels = [](const Image& image) { return image.toQImage(1); };
  const QImage standard = pixels(person(3)->originalAvatar());
  EXPECT_FALSE(standard.isNull());
  EXPECT_NE(pixels(person(2)->originalAvatar()), standard);

  QList<qint64> fetched;
  Person::fetchAvatar = [&](const QString&, qint64 id) { fetched.append(id); };
  EXPECT_EQ(pixels(person(4)->originalAvatar()), standard);
  ThreadManager::getInstance().otherOperQueue().waitUntilFinished();
  EXPECT_EQ(fetched, QList<qint64>{4});

  const QString folder = Accountx::currentAccount()->accountPath() + "/head";
  QDir().mkpath(folder);
  QImage own(60, 60, QImage::Format_RGB32);
  own.fill(Qt::red);
  ASSERT_TRUE(own.save(folder + "/4.png"));
  save([](SaveContext& save) {
    auto* person = save.first<Person>({"personId = 4"});
    person->setSAvatarTime(5);
    person->setLAvatarTime(5);
  });
  EXPECT_EQ(person(4)->originalAvatar().size(), QSizeF(60, 60));
  ThreadManager::getInstance().otherOperQueue().waitUntilFinished();
  EXPECT_EQ(fetched.size(), 1);

  ASSERT_TRUE(QFile::remove(folder + "/4.png"));
  EXPECT_EQ(pixels(person(4)->originalAvatar()), standard);
  ThreadManager::getInstance().otherOperQueue().waitUntilFinished();
  EXPECT_EQ(fetched.size(), 2);
}

TEST_F(Persons, HaveAFeedHeaderAsWideAsTheScreenOnlyWhenOneIsNamedAndThere) {
  save([](SaveContext& save) {
    add(save, 2)->setDongTaiBackImg("sea");
    add(save, 3)->setDongTaiBackImg(" \t\n");
    add(save, 4)->setDongTaiBackImg("lost");
  });
  const QString folder = Accountx::currentAccount()->accountPath() + "/circle/headerImage";
  QDir().mkpath(folder);
  QImage wide(1280, 640, QImage::Format_RGB32);
  wide.fill(Qt::red);
  ASSERT_TRUE(wide.save(folder + "/2.png") && wide.save(folder + "/3.png"));
  EXPECT_EQ(person(2)->dongTaiHeaderImg().size(), QSizeF(320, 160));
  EXPECT_TRUE(person(3)->dongTaiHeaderImg().isNull());
  EXPECT_TRUE(person(4)->dongTaiHeaderImg().isNull());
}

TEST_F(Persons, AreMadeOfTheUsersOwnCard) {
  ContactSelectSingleResult card;
  card.account = "linyue@yunshan.com";
  card.person_id = "1";
  card.name = "林月";
  save([&](SaveContext& save) {
    add(save, 900)->setAccount(card.account);  // the server has given the account another id
    card.persistentInContext(save);
  });
  ASSERT_EQ(main().count<Person>(), 1);
  EXPECT_EQ(person(1)->name(), "林月");
  EXPECT_EQ(person(1)->domainName(), "yunshan.com");
  EXPECT_EQ(person(1)->storedState(), 3);
}
