#include "api/singleton_object.h"
#include "directory/department.h"
#include "directory/domain.h"
#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "store/account_test.h"

namespace {

// An organisation with departments named after their place: "A" with "A1" and "A2", "A1" with "A1x". Each has
// one person, named after it in small letters.
class Tree : public AccountTest {
 protected:
  Tree() {
    SingletonObject::setQNetWorkStatus(1);
    Accountx::currentAccount()->setMode(2);
    save([](SaveContext& save) {
      auto* domain = save.create<Domain>();
      domain->setName("yunshan.com");
      domain->setState(kStateOpen);
      qint64 id = 0;
      // The account decides about the order.
      for (const char* name : {"A", "B", "A2", "A1", "A1x"}) {
        auto* department = save.create<Department>();
        department->setName(name);
        department->setAccount(name);
        department->setDomainName("yunshan.com");
        department->setState(kStateOpen | kStateGranted);
        auto* father = save.first<Department>({"name = %@", QString(name).chopped(1)});
        department->setParentDepartment(father);
        if (!father) department->setDomain(domain);
        auto* person = save.create<Person>();
        person->setPersonId(++id);
        person->setName(QString(name).toLower());
        person->setDepartment(department);
      }
    });
  }
  Domain* domain() { return main().first<Domain>(); }
  Department* operator[](const char* name) { return main().first<Department>({"name = %@", name}); }
  Person* person(const char* name) { return main().first<Person>({"name = %@", name}); }

  template <class T>
  static QString namesOf(const QList<T*>& objects) {
    QStringList names;
    for (auto* object : objects) names.append(object ? object->valueForKey("name").text() : "-");
    return names.join(' ');
  }
  void setState(const char* name, int state) {
    save([&](SaveContext& save) { save.first<Department>({"name = %@", name})->setState(qint16(state)); });
  }
};

}  // namespace

TEST_F(Tree, CountsTheRowsOfOpenNodes) {
  auto& tree = *this;
  const QList<Department*> top = domain()->sortedDepartments();
  EXPECT_EQ(namesOf(top), "A B");
  EXPECT_EQ(tree["A"]->numOfAllSubNode(), 0);
  tree["A"]->open = tree["A1"]->open = true;
  EXPECT_EQ(tree["A"]->numOfAllSubNode(), 3);
  QList<DirectoryNode*> rows;
  for (int i = 0; i < 6; ++i) rows.append(DirectoryNode::objectWithIndex(i, top));
  EXPECT_EQ(namesOf(rows), "A A1 A1x A2 B -");
  for (int i = 0; i < 5; ++i) EXPECT_EQ(DirectoryNode::indexOfObject(rows[i], top), i);
  EXPECT_EQ(DirectoryNode::indexOfObject(domain(), top), 5) << "not there: behind the last one";
  domain()->open = true;
  EXPECT_EQ(Domain::indexOfObject(tree["A1x"], {domain()}), 3);
  EXPECT_EQ(Domain::indexOfObject(domain(), {domain()}), 0);
  EXPECT_EQ(Domain::indexOfObject(tree["A1x"], {}), 0) << "of no organisation in the list";
  EXPECT_EQ(tree["A"]->objectWithIndex(4), nullptr);
  EXPECT_EQ(tree["A"]->indexOfObject(tree["B"]), -1);
  EXPECT_EQ(namesOf(tree["A1x"]->parentDepts()), "A1 A");
  EXPECT_EQ(tree["A1x"]->rootDomain(), domain());
}

TEST_F(Tree, ShowsInPlaceOfAHiddenDepartmentWhatMayBeSeenInIt) {
  auto& tree = *this;
  EXPECT_EQ(domain()->numOfAllPerson(), 5);
  EXPECT_EQ(domain()->numOfAllOnLinePerson(), 0);  // nobody is a friend
  save([](SaveContext& save) { save.first<Person>()->setIsFriend(true); });
  EXPECT_EQ(domain()->numOfAllOnLinePerson(), 1);
  SingletonObject::setQNetWorkStatus(0);
  EXPECT_EQ(domain()->numOfAllOnLinePerson(), 0);

  setState("A", kStateOpen);
  EXPECT_EQ(namesOf(domain()->sortedDepartments()), "A1 A2 B");
  setState("A1", kStateOpen);
  EXPECT_EQ(namesOf(domain()->sortedDepartments()), "A1x A2 B");
  EXPECT_EQ(tree["A"]->numOfAllPerson(), 2);
  Accountx::currentAccount()->setMode(1);
  EXPECT_EQ(namesOf(domain()->sortedDepartments()), "A B");
}

TEST_F(Tree, GrantsAllOfADepartmentAndKeepsWhatIsBarredInIt) {
  auto& tree = *this;
  setState("A1x", kStateNoChat);
  setState("A2", 0);
  setState("A", 13);
  EXPECT_EQ(tree["A2"]->storedState(), 0);
  setState("A", 12);
  EXPECT_EQ(tree["A2"]->storedState(), 12);
  EXPECT_EQ(tree["A1x"]->storedState(), 12 | kStateNoChat);
}

TEST_F(Tree, SelectsWhatHasAllItsPersonsChosen) {
  auto& tree = *this;
  person("a")->isSelectAble = false;
  person("a2")->setIsSelected(true);
  EXPECT_TRUE(tree["A2"]->isSelected());
  EXPECT_FALSE(tree["A"]->isSelected());
  EXPECT_EQ(namesOf(DirectoryNode::allSubNodesWithIsSelect(false, tree["A"])), "a a1 a1x");

  // A closed section follows a moment later.
  bool isDone = false;
  tree["A1"]->setIsSelected(true, [&] { isDone = true; });
  EXPECT_FALSE(isDone);
  ManualClock::settle();
  EXPECT_TRUE(isDone);
  EXPECT_TRUE(tree["A1x"]->isSelected());
  EXPECT_TRUE(tree["A"]->isSelected());
  EXPECT_FALSE(domain()->isSelected());
  person("b")->setIsSelected(true);
  EXPECT_TRUE(domain()->isSelected());

  person("a1x")->setIsSelected(false);
  for (const char* name : {"A1x", "A1", "A"}) EXPECT_FALSE(tree[name]->isSelected()) << name;
  EXPECT_FALSE(domain()->isSelected());
  EXPECT_TRUE(tree["A2"]->isSelected());
  tree["A2"]->setIsSelected(true, [] { FAIL() << "It is selected already"; });
  ManualClock::settle();
}

TEST_F(Tree, MarksDepartmentsForTheChooser) {
  auto& tree = *this;
  QSet<DirectoryNode*> chosen;
  tree["A1"]->setSelectAllDept(true, &chosen);
  tree["A1"]->setSelectALLOfParenYes(&chosen);
  EXPECT_EQ(chosen, QSet<DirectoryNode*>({tree["A1"], tree["A1x"]}));
  tree["A2"]->setSelectALLOfParenYes(&chosen);
  EXPECT_TRUE(tree["A"]->isSelect);
  EXPECT_FALSE(domain()->isSelect);
  tree["B"]->setSelectALLOfParenYes(&chosen);
  EXPECT_EQ(chosen.size(), 6);
  tree["A1x"]->setSelectALLOfParen(false, &chosen);
  EXPECT_EQ(chosen, QSet<DirectoryNode*>({tree["A2"], tree["B"]}));

  domain()->setSelectAbleByIgnoreArray({person("a"), person("b")});
  EXPECT_FALSE(tree["B"]->isSelect || tree["B"]->isSelectAble());
  EXPECT_TRUE(tree["A"]->isSelectAble());
  tree["A"]->setSelectAll(true);
  EXPECT_FALSE(person("a")->isSelect);
  EXPECT_TRUE(person("a1x")->isSelect);
}
