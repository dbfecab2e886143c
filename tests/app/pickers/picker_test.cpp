#include "app/groups/groups_test.h"
#include "chat/forward/yw_transmit_root_controller.h"
#include "chat/info/chat_members.h"
#include "contacts/groups/members/member_picker.h"
#include "contacts/pickers/select_contacts_view_controller.h"
#include "directory/custom_group.h"
#include "directory/department.h"
#include "directory/domain.h"
#include "platform/objects/save_context.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/people/person_cell.h"
#include "ui_kit/people/search/person_search.h"
#include "ui_kit/people/selected_grid_view.h"
#include "ui_kit/people/tree/section_view.h"

#include <QRandomGenerator>

namespace {

template <class Wanted>
void collect(View& view, std::vector<Wanted*>& found) {
  if (view.isHidden()) return;
  if (auto* wanted = dynamic_cast<Wanted*>(&view)) found.push_back(wanted);
  for (const auto& subview : view.subviews()) collect(*subview, found);
}
template <class Wanted>
std::vector<Wanted*> allIn(View& view) {
  std::vector<Wanted*> found;
  collect(view, found);
  return found;
}

QList<Person*> everybodyIn(const DirectoryNode& node) {
  QList<Person*> persons = node.leafNodes();
  for (const auto* department : node.sortedSubDepartments()) persons += everybodyIn(*department);
  return persons;
}

class Picker : public GroupsTest {
 protected:
  void SetUp() override {
    signIn("hejing");
    delegate->willSelectObjs = YWSelectedDelegate::withinLimit("群成员最多支持");
    delegate->didFinishSelect = [this](YWSelectedManager&, const QList<Person*>& persons) {
      handed = persons;
      if (takes) stack()->popToRootViewControllerAnimated(true);
      return takes;
    };
  }
  void openPicker(ContactPicker picker) {
    picker.delegate = delegate;
    picker.title = "选择联系人";
    open(router::pickContacts.make(picker));
  }
  static YWSelectedManager& manager() { return top<PickerPage>()->manager(); }
  static QList<DirectoryNode*> nodes() {
    QList<DirectoryNode*> all;
    for (auto* domain : accountStore().main().find<Domain>()) all.append(domain);
    for (auto* department : accountStore().main().find<Department>()) all.append(department);
    return all;
  }
  static Department* department(const QString& name) {
    return accountStore().main().first<Department>({"name = %@", name});
  }
  void expectNoMarks() {
    for (const auto* node : nodes())
      EXPECT_TRUE(!node->isSelected() && !node->isSelect && node->selectedNodes.isEmpty());
    for (const auto* person : accountStore().main().find<Person>()) EXPECT_TRUE(person->isSelectAble);
  }

  const std::shared_ptr<YWSelectedDelegate> delegate = std::make_shared<YWSelectedDelegate>();
  std::optional<QList<Person*>> handed;
  bool takes = true;
};

TEST_F(Picker, TreeListAndSearchFillOneStripInTheOrderOfChoosing) {
  openPicker({.ignoreObjs = {named("何静")}});
  EXPECT_SHOWS("确定(0)");
  tap("总经理办公室");
  tap("周明远");
  tap("何静");
  phone.keepPicture("picker_tree");
  tap("全部");
  EXPECT_SHOWS("确定(1)");
  tap("蔡美玲");
  phone.keepPicture("picker_all");
  back();
  tap("群组搜索");
  phone.type("苏轼");
  phone.advance(0.5);
  EXPECT_SHOWS("无结果！");
  phone.key(Qt::Key_Backspace);
  phone.advance(0.5);
  EXPECT_HIDES("无结果！");
  tap("苏晴");
  phone.keepPicture("picker_search");
  tap("取消");
  EXPECT_EQ(top<PickerPage>()->gridView()->numberOfItems(), 4);

  takes = false;
  tap("确定(3)");
  EXPECT_EQ(namesOf(*handed), QStringList({"周明远", "蔡美玲", "苏晴"}));
  EXPECT_EQ(manager().selectedObjs().size(), 3);
  takes = true;
  tap("确定(3)");
  expectNoMarks();
}

TEST_F(Picker, ASearchGoesOnAfterALookAtSomebodysCard) {
  openPicker({});
  tap("群组搜索");
  phone.type("苏");
  phone.advance(0.5);
  tap("苏晴");
  phone.tap({30, 92});  // the picture
  phone.advance(1);
  EXPECT_EQ(top()->className(), "ContactInfoViewController");
  phone.keepPicture("picker_card");
  back();
  phone.keepPicture("picker_search_again");
  EXPECT_SHOWS("苏晴");
  phone.type("轼");
  phone.advance(0.5);
  EXPECT_SHOWS("无结果！");
  tap("取消");
  EXPECT_SHOWS("确定(1)");
  tap("全部");
  back();
  EXPECT_FALSE(top<PickerPage>()->search().controller().isActive());
}

TEST_F(Picker, OneNameIsTypedAfterTheOtherAlsoWhenTheyAreTickedByKeys) {
  openPicker({});
  tap("群组搜索");
  const auto enter = [this](const char* name) {
    phone.type(name);
    phone.advance(0.5);
    phone.key(Qt::Key_Return);
  };
  for (const char* name : {"苏晴", "周明远", "苏晴"}) enter(name);
  phone.key(Qt::Key_Return);
  EXPECT_EQ(namesOf(manager().selectedObjs()), QStringList({"苏晴", "周明远"})) << "nobody was unticked";
  phone.key(Qt::Key_Down);
  phone.key(Qt::Key_Return);
  enter("晓");  // two have it
  EXPECT_EQ(namesOf(manager().selectedObjs()), QStringList("周明远"));
}

TEST_F(Picker, WhoIsChosenStaysWhileAnotherChatIsAnswered) {
  ChatMembers::pickForNewChat();
  phone.advance(1);
  tap("总经理办公室");
  tap("周明远");
  router::openChatWithPerson(named("苏晴"));
  phone.advance(1);
  ASSERT_EQ(top()->className(), "ChatViewController");
  back();
  tap("确定(1)");
  ASSERT_EQ(top()->className(), "ChatViewController");
  back();
  EXPECT_EQ(stack()->viewControllers().size(), 1) << "the choice has been used";
}

TEST_F(Picker, APortraitThatArrivesLaterReachesTheStrip) {
  service.givePortraits();
  main()->refresh();
  phone.advance(3);
  openPicker({});
  ASSERT_EQ(named("彭博")->lAvatarTime(), 0);
  manager().changeSelectedWithObject(named("彭博"), true);
  manager().changeGridView(*top<PickerPage>()->gridView(), true);
  phone.advance(3);
  ASSERT_NE(named("彭博")->lAvatarTime(), 0);

  const QImage shown = phone.picture();
  top<PickerPage>()->gridView()->reloadData();
  phone.advance(0.1);
  EXPECT_EQ(shown.copy(0, shown.height() / 2, shown.width(), shown.height() / 2),
            phone.picture().copy(0, shown.height() / 2, shown.width(), shown.height() / 2));
}

TEST_F(Picker, WhatWouldPassTheLimitIsRefusedAsAWhole) {
  openPicker({.ignoreObjs = {named("何静"), named("田园")}, .limit = 5, .selectedObjs = {named("苏晴")}});
  SelectedGridView& strip = *top<PickerPage>()->gridView();
  tapBeside("产品设计部");  // three more
  EXPECT_SHOWS("群成员最多支持5人！");
  EXPECT_SHOWS("确定(1)");
  EXPECT_FALSE(department("产品设计部")->isSelected());
  phone.advance(2);

  tapBeside("总经理办公室");  // two more, beside one who is locked
  EXPECT_SHOWS("确定(3)");
  EXPECT_TRUE(department("总经理办公室")->isSelected());
  EXPECT_EQ(strip.numberOfItems(), 3) << "no empty place";

  phone.tapView(*strip.cellForItem(1));
  phone.advance(1);
  EXPECT_SHOWS("确定(2)");
  EXPECT_FALSE(department("总经理办公室")->isSelected());
  EXPECT_EQ(strip.numberOfItems(), 3);
  phone.tapView(*strip.cellForItem(2));
  EXPECT_SHOWS("确定(2)");
}

TEST_F(Picker, ADepartmentWhoseTickedPeopleHaveLeftItIsNotTickedForTheNext) {
  accountStore().save([](SaveContext& save) {
    auto* made = save.create<Department>();
    made->setName("法务部");
    made->setDomainName(Organisation::kDomain);
    made->setDomain(save.first<Domain>());
  });
  Department* const legal = department("法务部");
  Department* const design = department("产品设计部");
  const auto move = [this](const QString& name, Department* to) {
    accountStore().save([&](SaveContext& save) { save.take(named(name))->setDepartment(save.take(to)); });
    phone.advance(0.5);
  };
  move("苏晴", legal);
  openPicker({});
  tapBeside("法务部");
  EXPECT_TRUE(legal->isSelected());
  move("苏晴", design);
  move("夏然", legal);
  EXPECT_FALSE(legal->isSelected());
  tapBeside("法务部");
  EXPECT_EQ(namesOf(manager().selectedObjs()), QStringList({"苏晴", "夏然"}));
  back();
  move("夏然", design);
  accountStore().save([&](SaveContext& save) { save.remove(save.take(legal)); });
}

TEST_F(Picker, HasRoomForAsManyOthersAsTheConversationTakes) {
  const auto expectRoom = [](const YWSelectedManager& picked, int others) {
    EXPECT_FALSE(picked.isOutOfLimitAfterAddCount(others));
    EXPECT_TRUE(picked.isOutOfLimitAfterAddCount(others + 1));
  };
  ChatMembers::pickForNewChat();
  phone.advance(1);
  expectRoom(manager(), 199);
  open(router::forwardText.make("你好"));
  expectRoom(*top<YWTransmitRootController>()->manager(), 199);
  MemberPicker members(*top());
  members.openForCustomGroup({named("苏晴"), named("田园")}, {}, {});
  phone.advance(1);
  expectRoom(manager(), 197);
}

TEST_F(Picker, AGroupOfTheOrganisationAloneTakesNobodyFromAnother) {
  accountStore().save([](SaveContext& save) {
    auto* partner = save.create<Domain>();
    partner->setName("partner.example");
    partner->setOrderId(99);
    auto* outsider = Person::findOrCreateByPersonId(7001, save);
    outsider->setName("Aaron");
    outsider->setDomainName("partner.example");
    outsider->setPersonState(0);
  });
  for (const int groupId : {20000, 20001}) {
    accountStore().save([groupId](SaveContext& save) { save.create<PublicGroupChat>()->setChatId(groupId); });
    MemberPicker members(*top());
    members.openForPublicGroup(*accountStore().main().first<PublicGroupChat>({"chatId = %d", groupId}), {},
                               {});
    phone.advance(1);
    tap("全部");
    EXPECT_EQ(phone.shows("Aaron"), groupId == 20001);
    back();
    back();
  }
  accountStore().save([](SaveContext& save) {
    save.remove(save.first<Domain>({"name = %@", QString("partner.example")}));
    save.remove(save.first<Person>("personId = 7001"));
    save.removeAll(save.find<PublicGroupChat>("chatId = 20000 or chatId = 20001"));
  });
}

TEST_F(Picker, GroupsAreChosenAsAWholeOrMemberByMember) {
  service.im.friends().addContactGroup(idOf("hejing"), 7001, "会务组", {idOf("dingling"), idOf("pengbo")});
  service.im.groups().create("年会筹备", {}, idOf("pengbo"), {idOf("hejing"), idOf("tianyuan")});
  Shell::shared()->refresh();
  phone.advance(2);
  openPicker({.ignoreObjs = {named("何静")}});
  tap("群组");
  tap("联系组");
  tap("群");
  tap("年会筹备");
  tapBeside("会务组");
  EXPECT_EQ(namesOf(manager().selectedObjs()), QStringList({"丁玲", "彭博"}));
  tap("田园");
  phone.keepPicture("picker_groups");
  EXPECT_TRUE(
      manager().markOf(accountStore().main().first<PublicGroupChat>({"name = %@", "年会筹备"})).isSelect);
  tapBeside("年会筹备");
  EXPECT_EQ(namesOf(manager().selectedObjs()), QStringList{"丁玲"});
  back();
  EXPECT_SHOWS("确定(1)");
}

TEST_F(Picker, APickerAboveAnotherLeavesItsMarksAlone) {
  openPicker({.ignoreObjs = {named("何静")}});
  tapBeside("产品设计部");
  openPicker({.ignoreObjs = {named("苏晴")}});
  EXPECT_FALSE(department("产品设计部")->isSelected());
  EXPECT_TRUE(named("何静")->isSelectAble);
  back();
  EXPECT_TRUE(department("产品设计部")->isSelected());
  EXPECT_FALSE(named("何静")->isSelectAble);
  EXPECT_TRUE(named("苏晴")->isSelectAble);
}

TEST_F(Picker, WhereOnlyFriendsAreContactsStrangersAreNotOffered) {
  main()->dismissSelfAnimated(false);
  phone.advance(1);
  signIn("liuyang");
  Accountx::currentAccount()->setMode(2);
  accountStore().save([](SaveContext& save) {
    for (auto* department : save.find<Department>()) department->setState(0);
    save.take(named("田园"))->setIsFriend(true);
  });
  openPicker({.showGroup = false});
  EXPECT_FALSE(phone.viewShowing("群组"));
  tap("全部");
  EXPECT_SHOWS("刘洋");
  EXPECT_SHOWS("田园");
  EXPECT_HIDES("蔡美玲");
}

TEST_F(Picker, AsATabItHasNeitherStripNorButtonNorRowsOfGroups) {
  const auto shared = std::make_shared<YWSelectedManager>();
  openPicker({.manager = shared, .isTransMsgSelect = true});
  tapBeside("产品设计部");
  EXPECT_EQ(shared->selectedObjs().size(), 4);
  EXPECT_FALSE(top<PickerPage>()->gridView());
  EXPECT_HIDES("确定");
  EXPECT_EQ(top<PickerPage>()->tableView()->tableHeaderView()->height(), 56);
}

// The test keeps its own list of who is chosen, by what each tap should mean.
TEST_F(Picker, AfterAnySeriesOfTicksMarksStripCountAndResultAgree) {
  // A department without people must not keep those above it from being ticked.
  accountStore().save([](SaveContext& save) {
    auto* empty = save.create<Department>();
    empty->setName("筹备组");
    empty->setDomainName(Organisation::kDomain);
    empty->setParentDepartment(save.take(department("研发中心")));
  });
  for (const quint32 seed : {1, 2}) {
    SCOPED_TRACE(seed);
    QRandomGenerator random(seed);
    const QList<Person*> locked{named("何静"), named("高飞"), named("沈浩")};
    const qint64 limit = seed == 1 ? YWSelectedManager::kNoLimit : 15;
    QList<Person*> chosen;
    const auto isTicked = [&](const QList<Person*>& persons) {
      return !persons.isEmpty() && std::ranges::all_of(persons, [&](Person* each) {
        return chosen.contains(each) || locked.contains(each);
      });
    };
    const auto toggle = [&](QList<Person*> persons) {
      if (isTicked(persons))
        return void(chosen.removeIf([&](Person* each) { return persons.contains(each); }));
      persons.removeIf([&](Person* each) { return chosen.contains(each) || locked.contains(each); });
      if (chosen.size() + locked.size() + persons.size() <= limit) return void(chosen += persons);
      phone.advance(1.5);  // the refusal goes
    };
    const auto anyOf = [&]<class T>(std::vector<T*> views, double top) -> T* {
      std::erase_if(views, [&](T* view) {
        const QPointF middle = ScreenDriver::middleOf(*view);
        const View* touched = view->window()->hitTest({150, middle.y()});
        return view->height() == 0 || middle.y() < top || !touched || !touched->isDescendantOf(view);
      });
      return views.empty() ? nullptr : views[random.bounded(quint32(views.size()))];
    };

    openPicker({.ignoreObjs = locked, .limit = limit});
    for (int step = 0; step < 90; ++step) {
      PickerPage& page = *top<PickerPage>();
      TableView& table = *page.tableView();
      const bool isTree = top<SelectContactsViewController>();
      const int kind = random.bounded(12);
      if (kind == 0) {
        table.setContentOffset({0, 0});
        phone.settle();
        isTree ? tap("全部") : back();
      } else if (kind == 1) {
        table.setContentOffset({0, 0});
        phone.settle();
        Person* person = accountStore().main().first<Person>({"personId = %d", 1001 + random.bounded(32)});
        phone.tapText("群组搜索");
        phone.advance(0.4);
        phone.type(person->name());
        phone.advance(0.1);
        phone.tap({150, 92});
        toggle({person});
        for (auto* hit : allIn<PersonCell>(*page.search().results().view())) {
          EXPECT_EQ(hit->isSelect(), isTicked({hit->person()}));
        }
        tap("取消", 0.4);
      } else if (kind == 2 && !chosen.isEmpty()) {
        const int item = random.bounded(int(chosen.size()));
        page.gridView()->scrollToItem(item, ScrollPosition::kMiddle, false);
        phone.advance(0.4);
        phone.tapView(*page.gridView()->cellForItem(item));
        chosen.removeAt(item);
      } else {
        table.setContentOffset(table.restingOffset({0, random.bounded(table.contentSize().height())}));
        phone.settle();
        if (auto* header = kind < 8 ? anyOf(allIn<SectionView>(table), 64) : nullptr) {
          const auto persons = everybodyIn(*static_cast<DirectoryNode*>(header->deptOrDomain()));
          phone.tap({kind < 5 ? 150.0 : 298.0, ScreenDriver::middleOf(*header).y()});
          if (kind >= 5) toggle(persons);
        } else if (auto* cell = anyOf(allIn<PersonCell>(table), 64)) {
          Person* person = cell->person();
          phone.tap({kind % 2 ? 200 : ScreenDriver::middleOf(*cell->accessoryView()).x(),
                     ScreenDriver::middleOf(*cell).y()});
          toggle({person});
        }
      }
      phone.advance(0.4);

      ASSERT_EQ(namesOf(manager().selectedObjs()), namesOf(chosen)) << "step " << step << " of kind " << kind;
      ASSERT_TRUE(phone.viewShowing(QString("确定(%1)").arg(chosen.size()))) << shown();
      ASSERT_EQ(top<PickerPage>()->gridView()->numberOfItems(),
                chosen.size() + (chosen.size() + locked.size() < limit));
      for (const auto* node : nodes()) ASSERT_EQ(node->isSelected(), isTicked(everybodyIn(*node)));
      for (auto* cell : allIn<PersonCell>(*top<PickerPage>()->tableView())) {
        ASSERT_EQ(cell->isSelect(), isTicked({cell->person()}));
        ASSERT_EQ(cell->isSelectAble(), !locked.contains(cell->person()));
      }
      for (auto* header : allIn<SectionView>(*top<PickerPage>()->tableView())) {
        ASSERT_EQ(header->isSelect(),
                  isTicked(everybodyIn(*static_cast<DirectoryNode*>(header->deptOrDomain()))));
      }
    }
    if (seed == 1) {
      tapRightItem();
      EXPECT_EQ(handed, chosen);
    }
    while (top<PickerPage>()) back();
    expectNoMarks();
  }
  accountStore().save([](SaveContext& save) { save.remove(save.take(department("筹备组"))); });
}

TEST_F(Picker, DepartmentsTickThoseAboveAndBelowAndOnlyConfirmingTells) {
  std::optional<QList<DirectoryNode*>> told;
  DepartmentPicker picker{.didConfirm = [&](const auto& nodes) { told = nodes; }};
  open(router::pickDepartments.make(picker));
  tap("确定");
  EXPECT_FALSE(told) << "nothing is chosen";
  tap("市场销售部");
  tapBeside("华南区");
  router::openChatWithPerson(named("苏晴"));
  phone.advance(1);
  back();
  tapBeside("华东区");
  phone.keepPicture("departments");
  tap("确定");
  ASSERT_TRUE(told);
  EXPECT_EQ(*told,
            (QList<DirectoryNode*>{department("华南区"), department("华东区"), department("市场销售部")}));
  expectNoMarks();

  picker.superRecvDepts = *std::exchange(told, {});
  open(router::pickDepartments.make(picker));
  EXPECT_TRUE(department("市场销售部")->isSelect);
  for (const char* name : {"总经理办公室", "研发中心", "产品设计部", "人力行政部"}) tapBeside(name);
  EXPECT_TRUE(accountStore().main().first<Domain>()->isSelect);
  tap("研发中心");
  tapBeside("测试组");
  EXPECT_FALSE(department("研发中心")->isSelect || accountStore().main().first<Domain>()->isSelect);
  back();
  EXPECT_FALSE(told);
  expectNoMarks();
}

}  // namespace
