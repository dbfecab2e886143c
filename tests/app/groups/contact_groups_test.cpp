#include "api/requests/comm_manager.h"
#include "app/groups/groups_test.h"
#include "chat/screen/chat_view_controller.h"
#include "contacts/groups/contact_groups/select_custom_group_controller.h"
#include "contacts/groups/contact_groups/select_my_group_controller.h"
#include "contacts/groups/group_contacts_delegate_object.h"
#include "contacts/groups/members/group_list_controller.h"
#include "contacts/groups/naming/create_group_controller.h"
#include "contacts/groups/naming/rename_group_controller.h"
#include "contacts/groups/yw_group_contacts_view_controller.h"
#include "directory/custom_group.h"
#include "directory/directory_state.h"
#include "directory/group_service.h"
#include "directory/my_group.h"
#include "directory/organization_service.h"
#include "directory/records/contact_groups/delete_custom_groups_vo.h"
#include "directory/records/friends/add_friend_reply_handle.h"
#include "directory/records/friends/friend_result_handle.h"
#include "platform/objects/live_results.h"
#include "platform/objects/save_context.h"
#include "platform/views/editing/clipboard.h"
#include "platform/views/editing/text_input.h"
#include "store/account/mobile_privilege.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/status/hp_progress_hud.h"

#include <QInputMethodEvent>

namespace {

using Groups = std::map<QString, std::set<quint32>>;

class ContactGroups : public GroupsTest {
 protected:
  // With one group, "周报", of 丁玲, 高飞 and 刘洋.
  void signInWithGroup(const QString& person) {
    user = idOf(person);
    service.im.friends().addContactGroup(user, 8000 + user, "周报",
                                         {idOf("dingling"), idOf("gaofei"), idOf("liuyang")});
    signIn(person);
  }
  void openList() {
    open(std::make_shared<YWGroupContactsViewController>(YWGroupContactsViewController::kCustomGroups));
  }
  static CustomGroup* group() { return accountStore().main().first<CustomGroup>({"name = %@", "周报"}); }
  Groups atServer() { return service.im.friends().contactGroupsOf(user); }
  void swipeAway(const QString& name) {
    const double y = ScreenDriver::middleOf(*phone.viewShowing(name)).y();
    phone.drag({280, y}, {150, y});
    phone.advance(0.4);
    phone.tap({290, y});
    phone.advance(0.3);
    tap("确定", 0.3);
  }

  quint32 user = 0;
};

TEST_F(ContactGroups, AGroupIsMadeFilledRenamedAndDeleted) {
  user = idOf("dengkai");
  signIn("dengkai");
  openList();
  EXPECT_SHOWS("您还没有联系组");
  phone.keepPicture("contact_groups_empty");
  tap("管理");
  sent.clear();
  tap("创建联系组");
  phone.type("回归测试");
  phone.keepPicture("create_group");
  tap("确定", 1.5);
  pick({"罗欣", "黄婷"});
  tap("确定(2)", 1.5);
  EXPECT_EQ(atServer(), (Groups{{"回归测试", {idOf("luoxin"), idOf("huangting")}}}));
  phone.keepPicture("manage_groups");

  tap("回归测试");
  phone.keepPicture("rename_alert");
  tap("确定");
  EXPECT_SHOWS("该组名称已经存在！");
  phone.advance(2);
  tap("回归测试");
  retype("   ");
  tap("确定");
  EXPECT_SHOWS("输入名称不能为空！");
  tap("确定");
  tap("回归测试");
  retype(" 一二三四五六七八九十一二三四五六七八九十");
  phone.key(Qt::Key_Return);
  phone.advance(1.5);
  const QString renamed = "一二三四五六七八九十一二三四五六七八九";
  EXPECT_EQ(atServer(), (Groups{{renamed, {idOf("luoxin"), idOf("huangting")}}}));

  tap("完成");
  EXPECT_HIDES("您还没有联系组");
  tap(renamed);
  EXPECT_SHOWS("罗欣");
  phone.keepPicture("contact_groups");
  tap("管理");
  tapBeside(renamed, 24);
  tap("确定", 1.5);
  EXPECT_HIDES(renamed);
  EXPECT_EQ(atServer(), Groups());
  sent.removeIf([](quint16 cmd) { return cmd < 98 || cmd > 102; });
  EXPECT_EQ(sent, QList<quint16>({98, 100, 100, 102}));
}

TEST_F(ContactGroups, RefusedOrOfflineTheScreenKeepsShowingWhatTheServerHas) {
  signInWithGroup("luoxin");
  const Groups before = atServer();
  openList();
  tap("管理");
  service.im.friends().refusal = 2;
  tap("周报");
  retype("月报");
  tap("确定", 1);
  tapBeside("周报", 24);
  tap("确定", 1);
  EXPECT_SHOWS("周报");
  EXPECT_HIDES("请稍候");
  tap("创建联系组");
  phone.type("季报");
  tap("确定");
  EXPECT_SHOWS("执行失败");
  EXPECT_SHOWS("请输入联系组名称");
  phone.advance(2);
  back();
  tapBeside("周报");
  swipeAway("高飞");
  phone.advance(1);
  EXPECT_SHOWS("周报（3人）");
  phone.keepPicture("group_members");

  service.im.friends().refusal = 0;
  tap("添加成员");
  pick({"田园"});
  setOnline(false);
  tap("确定(1)");
  EXPECT_SHOWS("当前网络不可用，请检查您的网络设置！");
  phone.advance(3);
  EXPECT_SHOWS("确定(1)");
  back();
  swipeAway("高飞");
  EXPECT_SHOWS("当前网络不可用，请检查您的网络设置！");
  EXPECT_SHOWS("高飞");
  EXPECT_EQ(atServer(), before);
}

TEST_F(ContactGroups, OfflineNoGroupOrGroupingIsMadeRenamedOrDeleted) {
  signInWithGroup("luoxin");
  const Groups before = atServer();
  openList();
  tap("管理");
  setOnline(false);
  tap("周报");
  retype("月报");
  tap("确定", 20);
  tapBeside("周报", 24);
  tap("确定", 20);
  EXPECT_SHOWS("周报");
  tap("创建联系组");
  phone.type("季报");
  tap("确定", 20);
  EXPECT_SHOWS("季报");  // still in its field
  back();
  EXPECT_HIDES("季报");
  EXPECT_EQ(atServer(), before);
  tap("完成");

  Person* person = named("江涛");
  open(std::make_shared<SelectMyGroupController>(person, QString()));
  tap("添加到新分组");
  phone.type("球友");
  tap("确定", 20);
  EXPECT_HIDES("球友");
  EXPECT_FALSE(HPProgressHUD::isVisible());
  EXPECT_TRUE(person->getMyGroups().isEmpty());
}

TEST_F(ContactGroups, ScreensOfTheManagementCountAsOpenLikeAllOthers) {
  signInWithGroup("shenhao");
  openList();
  // "完成" comes to lie where "管理" is.
  phone.doubleTap({298, 42});
  phone.advance(1);
  ASSERT_TRUE(phone.shows("联系组管理")) << shown();

  tapBeside("周报");
  tap("刘洋", 1.5);
  EXPECT_SHOWS("139 0000");  // it has come after the card
  tap("消息");
  ASSERT_TRUE(top<ChatViewController>());
  EXPECT_EQ(main()->openConversation(), top<ChatViewController>()->singleOrGroupChat());
}

TEST_F(ContactGroups, NobodyWaitsForOneThatAnotherDeviceHasDeleted) {
  for (const quint32 id : {8998, 8999})
    service.im.friends().addContactGroup(idOf("hejing"), id, id == 8998 ? "年报" : "月报", {});
  signInWithGroup("hejing");
  const auto device = other("hejing");
  const auto deleteElsewhere = [&](const QString& name) {
    const auto id = quint32(accountStore().main().first<CustomGroup>({"name = %@", name})->sId());
    device->send<DeleteCustomGroupsVo>(102, [id](auto& request) { request.groupsList = {{0, id}}; });
    phone.advance(2);
    EXPECT_FALSE(atServer().contains(name));
  };
  openList();
  tap("管理");
  tapBeside("月报");
  EXPECT_SHOWS("月报（0人）");
  deleteElsewhere("月报");
  EXPECT_SHOWS("联系组管理");
  tapBeside("年报");
  tap("添加成员");
  deleteElsewhere("年报");
  back();
  phone.advance(0.5);
  EXPECT_SHOWS("联系组管理");
  tap("周报");
  deleteElsewhere("周报");
  retype("季报");
  tap("确定");
  EXPECT_HIDES("请稍候...");
}

TEST_F(ContactGroups, WhoeverHasLeftAndComesBackStandsInThemAgain) {
  signInWithGroup("luoxin");
  phone.advance(3);
  const Organisation company = service.organisation;
  const quint32 returning = idOf("gaofei");
  service.organisation.remove(returning);
  main()->refresh();
  phone.advance(3);
  EXPECT_EQ(group()->numOfAllPerson(), 2);

  service.organisation = company;
  service.im.directory().change(*company.personWithId(returning));
  phone.advance(3);
  EXPECT_EQ(group()->numOfAllPerson(), 3);
  CommManager::addToCustomGroup(quint32(group()->sId()), {named("黄婷")});
  phone.advance(1);
  EXPECT_TRUE(atServer()["周报"].contains(returning));
}

TEST_F(ContactGroups, TwoQuickRemovalsRemoveBoth) {
  signInWithGroup("pengbo");
  openList();
  tap("管理");
  tapBeside("周报");
  late = 101;
  lateBy = 5;
  swipeAway("高飞");
  swipeAway("刘洋");
  EXPECT_SHOWS("周报（3人）");
  phone.advance(15);
  EXPECT_SHOWS("周报（1人）");
  EXPECT_EQ(atServer(), (Groups{{"周报", {idOf("dingling")}}}));
}

TEST_F(ContactGroups, MarkedMembersGoAtOnceAndComeBackUnlessTheServerAgrees) {
  signInWithGroup("jiangtao");
  open(router::openCustomGroup.make(group()));
  const auto remove = [this](const QString& name) {
    tap("编辑", 0.1);
    tap(name, 0.1);
    tap("删除", 0.3);
    tap("确定", 0.3);
    EXPECT_HIDES(name);
  };
  lost = 100;
  remove("丁玲");
  phone.advance(17);
  EXPECT_SHOWS("丁玲");
  phone.advance(40);
  lost = -1;
  phone.advance(40);

  late = 101;
  lateBy = 5;
  remove("高飞");
  remove("刘洋");
  EXPECT_HIDES("高飞");
  phone.advance(15);
  EXPECT_SHOWS("丁玲");
  EXPECT_HIDES("高飞");
  EXPECT_EQ(atServer(), (Groups{{"周报", {idOf("dingling")}}}));
}

TEST_F(ContactGroups, TheChatButtonBindsOneChatWhichServesUntilItIsLeft) {
  signInWithGroup("tianyuan");
  openList();
  sent.clear();
  for (const bool may : {false, true}) {
    accountStore().save([may](SaveContext& save) { save.first<MobilePrivilege>()->setCreateMultyChat(may); });
    tapBeside("周报");
    EXPECT_EQ(phone.shows("您未开通多人会话权限"), !may);
    if (!may) tap("确定");
  }
  ASSERT_TRUE(top<ChatViewController>());
  auto* chat = static_cast<GroupChat*>(top<ChatViewController>()->singleOrGroupChat());
  EXPECT_EQ(group()->chatId(), chat->chatId());
  tapRightItem();
  tap("邀请加入会话");
  tap("确定(3)", 1.5);  // the same as before
  back();
  tapBeside("周报");
  EXPECT_EQ(top<ChatViewController>()->singleOrGroupChat(), chat);
  EXPECT_EQ(sent.count(100), 1);

  // Who has left the company: the server keeps him in the group, other members don't write to him any more.
  accountStore().save([chat](SaveContext& save) {
    auto* gone = save.take(named("高飞"));
    gone->setPersonState(kStateDeleted);
    save.take(chat)->removePartners(gone);
  });
  back();
  tapBeside("周报");
  EXPECT_EQ(top<ChatViewController>()->singleOrGroupChat(), chat);

  tapRightItem();
  tap("退出会话", 1.5);
  EXPECT_TRUE(top<YWGroupContactsViewController>());
  EXPECT_EQ(group()->chatId(), 0);
}

// What is written to the group must not reach whoever was only asked into that chat.
TEST_F(ContactGroups, AChatWithOtherMembersNoLongerServesItsGroup) {
  signInWithGroup("luoxin");
  enum { kUnwritten, kWritten, kFromConversations };
  for (const int way : {kUnwritten, kWritten, kFromConversations}) {
    SCOPED_TRACE(way);
    openList();
    tapBeside("周报");
    ASSERT_GT(group()->chatId(), 0);
    if (way != kUnwritten) {
      phone.type("周报发了吗");
      phone.key(Qt::Key_Return);
      phone.advance(1);
    }
    if (way == kFromConversations) {
      auto* chat = top<ChatViewController>()->singleOrGroupChat();
      stack()->popToRootViewControllerAnimated(false);
      router::openChat(chat);
      phone.advance(1);
    }
    tapRightItem();
    tap("邀请加入会话");
    pick({"邓凯"});
    tap(way == kUnwritten ? "确定(4)" : "确定(1)", 2);
    EXPECT_THAT(namesOf(top<ChatViewController>()->singleOrGroupChat()->partners()),
                testing::Contains(QString("邓凯")));
    ASSERT_EQ(group()->chatId(), 0);
    stack()->popToRootViewControllerAnimated(false);
  }

  // A server that never heard of it gives the group its chat back.
  const auto* crowded = accountStore().main().first<GroupChat>({"partners contains %@", named("邓凯")});
  ASSERT_TRUE(crowded);
  accountStore().save([&](SaveContext& save) { save.take(group())->setChatId(crowded->chatId()); });
  openList();
  tapBeside("周报");
  EXPECT_THAT(namesOf(top<ChatViewController>()->singleOrGroupChat()->partners()),
              testing::UnorderedElementsAre("丁玲", "高飞", "刘洋"));
}

TEST_F(ContactGroups, AChatThatWasBoundElsewhereIsStoredAndOpenedWithoutARequest) {
  signInWithGroup("tianyuan");
  accountStore().save([](SaveContext& save) { save.take(group())->setChatId(4711); });
  openList();
  sent.clear();
  tapBeside("周报");
  ASSERT_TRUE(top<ChatViewController>());
  const auto* chat = static_cast<GroupChat*>(top<ChatViewController>()->singleOrGroupChat());
  EXPECT_EQ(chat->chatId(), 4711);
  EXPECT_THAT(namesOf(chat->partners()), testing::UnorderedElementsAre("丁玲", "高飞", "刘洋"));
  EXPECT_FALSE(sent.contains(100));
}

TEST_F(ContactGroups, ANameIsCheckedBeforeItIsSent) {
  signInWithGroup("shenhao");
  open(std::make_shared<CreateGroupController>(GroupKind::kCustomGroup, nullptr));
  TextField& field = *top<GroupNameController>()->inputTextField();
  phone.type("  ");
  EXPECT_FALSE(top<GroupNameController>()->navRightItem()->isEnabled());
  phone.type("周报 ");
  phone.key(Qt::Key_Return);
  phone.advance(0.5);
  EXPECT_SHOWS("该组名称已经存在！");
  EXPECT_FALSE(sent.contains(98));
  phone.advance(2);

  // What is pasted is refused when too long; what was composed is cut, between characters.
  const QString tooLong = QString(19, u'组') + "😀" + QString(9, u'组');
  field.setText({});
  clipboard::setText(tooLong);
  phone.key(Qt::Key_V, Qt::ControlModifier);
  EXPECT_EQ(field.text(), "");
  QInputMethodEvent commit;
  commit.setCommitString(tooLong);
  field.textInput()->inputMethodEvent(commit);
  EXPECT_EQ(field.text(), QString(19, u'组'));

  const auto setRight = [](bool may) {
    accountStore().save(
        [may](SaveContext& save) { save.first<MobilePrivilege>()->setCreatePublicGroup(may); });
  };
  setRight(false);
  open(std::make_shared<CreateGroupController>(GroupKind::kPublicGroup, nullptr));
  phone.type("读书");
  phone.key(Qt::Key_Return);
  phone.advance(0.5);
  EXPECT_SHOWS("您没有创建群权限。");
  EXPECT_FALSE(sent.contains(133));
  setRight(true);
}

TEST_F(ContactGroups, ANameThatCameTooLongIsNotCutWhileItIsEdited) {
  const QString name = "二〇二六年华东华南两区联合市场推广与客户回访";
  service.im.groups().create(name, {}, idOf("liangzhiqiang"), {});
  signIn("liangzhiqiang");
  auto* group = accountStore().main().first<PublicGroupChat>({"name = %@", name});
  open(std::make_shared<RenameGroupController>(GroupKind::kPublicGroup, group));
  phone.key(Qt::Key_End);
  phone.key(Qt::Key_Backspace);
  EXPECT_EQ(top<GroupNameController>()->inputTextField()->text(), name.chopped(1));
  sent.clear();
  phone.key(Qt::Key_Return);
  phone.advance(0.5);
  EXPECT_SHOWS("输入名称长度错误！");
  EXPECT_FALSE(sent.contains(136));
}

TEST_F(ContactGroups, WhoeverAgreesLaterGoesIntoTheGroupThatWasChosen) {
  signInWithGroup("tangyifan");
  const auto asked = other("jiangtao");
  open(std::make_shared<ViewController>());  // the card
  const auto chooser = std::make_shared<SelectCustomGroupController>(named("江涛"), "选择联系组");
  chooser->answerWithSelectedCustomGroup = [](CustomGroup*) {};
  open(chooser);
  tap("周报");
  tap("完成", 4);
  EXPECT_EQ(atServer()["周报"].size(), 3);
  asked->send<AddFriendReplyHandle>(190, [this](auto& reply) {
    reply.friendid = user;
    reply.mState = 1;
  });
  phone.advance(2);
  EXPECT_TRUE(atServer()["周报"].contains(idOf("jiangtao")));
}

TEST_F(ContactGroups, AFriendGoesIntoTheChosenGroupOnlyByTheirOwnResult) {
  signInWithGroup("lujiayi");
  open(std::make_shared<ViewController>());  // the card
  const auto chooser = std::make_shared<SelectCustomGroupController>(named("江涛"), "选择联系组");
  CustomGroup* told = nullptr;
  chooser->answerWithSelectedCustomGroup = [&](CustomGroup* group) { told = group; };
  open(chooser);
  tap("周报");
  EXPECT_EQ(told, group());
  tap("我的联系人");
  EXPECT_FALSE(told);
  tap("周报");
  phone.keepPicture("choose_contact_group");
  lost = 189;
  tap("完成");
  EXPECT_TRUE(sent.contains(188));
  const auto answer = [this](const QString& person) {
    const auto result = std::make_shared<FriendResultHandle>();
    result->friendid = idOf(person);
    postNotification(kAddFriendResult, QVariant::fromValue(result));
    phone.advance(0.5);
  };
  answer("pengbo");
  EXPECT_SHOWS("请稍候...");
  EXPECT_FALSE(sent.contains(100));
  answer("jiangtao");
  EXPECT_SHOWS("添加成功");
  phone.advance(3);
  EXPECT_EQ(stack()->viewControllers().size(), 1);
  EXPECT_EQ(atServer()["周报"].size(), 4);
  EXPECT_TRUE(accountStore().main().first<CustomGroup>("sId = 0")->members().contains(named("江涛")));
}

TEST_F(ContactGroups, AGroupMadeInTheChooserIsChosenAndGetsTheFriend) {
  signInWithGroup("tianyuan");
  open(std::make_shared<ViewController>());  // the card
  open(std::make_shared<SelectCustomGroupController>(named("江涛"), "选择联系组"));
  tap("添加到新联系组");
  phone.type("球友");
  tap("确定", 1.5);
  ASSERT_TRUE(top<SelectCustomGroupController>());
  service.im.friends().friendResult = 0;
  tap("完成", 4);
  service.im.friends().friendResult.reset();
  EXPECT_EQ(atServer()["球友"], std::set{idOf("jiangtao")});
  EXPECT_EQ(atServer()["周报"].size(), 3);
}

TEST_F(ContactGroups, AnAdditionRightAfterARemovalDoesNotBringTheRemovedBack) {
  signInWithGroup("pengbo");
  openList();
  tap("管理");
  tapBeside("周报");
  lost = 101;
  swipeAway("高飞");
  tap("添加成员");
  pick({"田园"});
  lost = -1;
  tap("确定(1)", 2);
  EXPECT_EQ(atServer()["周报"], (std::set{idOf("dingling"), idOf("liuyang"), idOf("tianyuan")}));
  EXPECT_SHOWS("田园");
  EXPECT_HIDES("高飞");
}

TEST_F(ContactGroups, AHitOpensItsChatAndItsPictureTheMembersOrTheCard) {
  signInWithGroup("malong");
  CommManager::createPublicGroup("上线协调");
  phone.advance(2);
  const auto setRight = [](bool may) {
    accountStore().save([may](SaveContext& save) { save.first<MobilePrivilege>()->setCreateMultyChat(may); });
  };
  const struct {
    QString typed;
    double x;
    QString opens;
    bool mayChat = true;
  } cases[] = {{"周报", 30, "GroupListController"},
               {"上线协调", 30, "GroupListController"},
               {"丁玲", 30, "ContactInfoViewController"},
               {"马龙", 150, "ContactInfoViewController"},
               {"上线协调", 150, "ChatViewController"},
               {"周报", 150, "ChatViewController"},
               {"周报", 150, "YWGroupContactsViewController", false}};
  for (const auto& [typed, x, opens, mayChat] : cases) {
    SCOPED_TRACE(qPrintable(typed));
    stack()->popToRootViewControllerAnimated(false);
    setRight(mayChat);
    openList();
    tap("群组搜索");
    phone.type(typed);
    phone.advance(0.5);
    phone.tap({x, 136});
    phone.advance(1);
    EXPECT_EQ(top()->className(), opens);
    EXPECT_EQ(phone.shows("您未开通多人会话权限"), !mayChat);
  }
  tap("确定");
}

TEST_F(ContactGroups, APictureOpensTheCardOfWhomItShowsAlsoInARowThatWasUsedBefore) {
  signIn("yejunjie");
  open(GroupListController::withPersons(accountStore().main().find<Person>(), false));
  const auto list = ref(top<GroupListController>());
  TableView& table = *list->tableView();
  table.setContentOffset(table.restingOffset({0, table.contentSize().height()}));
  phone.settle();
  const QString last = list->personList().last()->name();
  phone.tap({30, ScreenDriver::middleOf(*phone.viewShowing(last)).y()});
  phone.advance(1);
  EXPECT_EQ(top()->className(), "ContactInfoViewController");
  EXPECT_SHOWS(last);
}

TEST_F(ContactGroups, PersonsWithoutAGroupAreTakenOffTheListAlone) {
  signIn("yejunjie");
  accountStore().save([](SaveContext& save) { save.take(named("田园"))->setPersonState(kStateDeleted); });
  open(GroupListController::withPersons({named("江涛"), named("马龙"), named("丁玲"), named("田园")}, true));
  const auto list = ref(top<GroupListController>());
  tapRightItem();
  tap("马龙");
  sent.clear();
  tapRightItem();
  EXPECT_SHOWS("确认删除成员？");
  tap("确定");
  EXPECT_EQ(namesOf(list->personList()), QStringList({"丁玲", "江涛"}));
  EXPECT_FALSE(sent.contains(100));
  EXPECT_SHOWS("编辑");

  TableView& table = *list->tableView();
  const auto groups = accountStore().live<CustomGroup>();
  EXPECT_FALSE(PeopleDataSource::withLists<GroupContactsDelegateObject>(table, {groups, groups}));
  EXPECT_TRUE(PeopleDataSource::withLists<GroupContactsDelegateObject>(table, {groups}));
}

TEST_F(ContactGroups, AGroupingMadeOnTheSpotTakesThePersonAndCanBeRenamed) {
  signIn("yejunjie");
  Person* person = named("江涛");
  const auto groupings = [person] {
    QStringList names;
    for (const auto* grouping : person->getMyGroups()) names.append(grouping->name());
    return names;
  };
  const auto create = [this](const QString& name) {
    tap("添加到新分组");
    phone.type(name);
    tap("确定");
  };
  open(std::make_shared<SelectMyGroupController>(person, QString()));
  create(QString(25, 'x'));
  EXPECT_SHOWS("输入名称长度错误！");
  tap("确定");
  create("财务");
  create("球友");
  EXPECT_EQ(groupings(), QStringList{"球友"});
  service.im.friends().refusal = 2;
  tap("财务");
  EXPECT_SHOWS("执行失败");
  EXPECT_EQ(groupings(), QStringList{"球友"});
  service.im.friends().refusal = 0;
  phone.advance(2);
  tap("财务");
  EXPECT_EQ(groupings(), QStringList{"财务"});
  phone.keepPicture("choose_grouping");

  // With somebody who takes the answer, the choice is only reported.
  const auto asking = std::make_shared<SelectMyGroupController>(named("高飞"), "选择分组");
  QStringList reported;
  asking->answerWithSelectedMyGroup = [&](MyGroup* grouping) { reported << grouping->name(); };
  asking->setSelectedMyGroupName("球友");
  open(asking);
  sent.clear();
  tap("球友");
  tap("财务");
  EXPECT_EQ(reported, (QStringList{"球友", "财务"}));
  EXPECT_FALSE(sent.contains(184));
  back();

  // The id of a contact group that was made elsewhere moves nobody.
  sent.clear();
  postNotification(kCreateGroup, QVariantMap{{"state", 0}, {"sid", 4711}});
  phone.advance(1);
  EXPECT_FALSE(sent.contains(184));

  open(std::make_shared<RenameGroupController>(GroupKind::kGrouping, person->getMyGroups().first()));
  retype("报销");
  tap("确定", 1.5);
  EXPECT_SHOWS("移动分组");
  EXPECT_SHOWS("报销");
  CommManager::groupingDelete({quint32(person->getMyGroups().first()->sId())}, {}, {});
  phone.advance(1);
  EXPECT_HIDES("报销");
}

}  // namespace
