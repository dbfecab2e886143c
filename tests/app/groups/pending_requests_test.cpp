#include "api/requests/comm_manager.h"
#include "app/groups/groups_test.h"
#include "chat/screen/chat_view_controller.h"
#include "contacts/groups/naming/create_group_controller.h"
#include "contacts/groups/public_groups/public_group_query_view_controller.h"
#include "contacts/groups/public_groups/validate_message_view_controller.h"
#include "contacts/groups/yw_group_contacts_view_controller.h"
#include "directory/custom_group.h"
#include "directory/my_group.h"
#include "directory/records/friends/add_friend_reply_notify_handle.h"
#include "directory/records/public_groups/group_join_request_notify.h"
#include "platform/objects/object_context.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/public_group_chat.h"
#include "store/items/validation_chat_detail.h"

namespace {

// Servers that take their time, and users who don't.
class PendingRequests : public GroupsTest {
 protected:
  // Until nobody waits any more, on a screen that goes.
  void timeOut() {
    EXPECT_SHOWS("请稍候...");
    phone.advance(17.5);
    EXPECT_HIDES("请稍候...");
    stack()->popToRootViewControllerAnimated(false);
  }
  void answerAfter(quint16 cmd, double seconds) {
    late = cmd;
    lateBy = seconds;
    sent.clear();
  }
  template <class Group>
  static int count(const QString& name) {
    return accountStore().main().count<Group>({"name = %@", name});
  }
  // "周报" of 丁玲, 高飞 and 刘洋.
  void signInWithContactGroup(const QString& person) {
    user = idOf(person);
    service.im.friends().addContactGroup(user, 8000 + user, "周报",
                                         {idOf("dingling"), idOf("gaofei"), idOf("liuyang")});
    signIn(person);
  }
  static CustomGroup* contactGroup() { return accountStore().main().first<CustomGroup>("sId > 0"); }
  std::set<quint32> membersAtServer() { return service.im.friends().contactGroupsOf(user).begin()->second; }

  quint32 user = 0;
};

TEST_F(PendingRequests, WhatIsMadeAgainAfterTheTimeOutIsMadeOnce) {
  signIn("fengyuchen");
  const struct {
    GroupKind kind;
    quint16 request, answer;
    int (*count)(const QString&);
  } cases[] = {{GroupKind::kPublicGroup, 133, 134, count<PublicGroupChat>},
               {GroupKind::kCustomGroup, 98, 99, count<CustomGroup>},
               {GroupKind::kGrouping, 178, 179, count<MyGroup>}};
  for (const auto& [kind, request, answer, count] : cases) {
    SCOPED_TRACE(request);
    const auto create = [&, kind = kind] {
      open(std::make_shared<CreateGroupController>(kind, [](quint32) {}));
      phone.type("读书会");
      tap("确定", 0.5);
    };
    answerAfter(answer, 21);
    create();
    timeOut();
    create();
    EXPECT_SHOWS("请稍候...");
    phone.advance(10);
    EXPECT_HIDES("请稍候...");
    EXPECT_EQ(sent.count(request), 1);
    EXPECT_EQ(count("读书会"), 1);
    late = -1;
    phone.advance(30);
    stack()->popToRootViewControllerAnimated(false);
  }
}

TEST_F(PendingRequests, WhoeverIsAskedTwiceHearsOfItOnce) {
  const quint32 id = service.im.groups().create("徒步", {}, idOf("gaofei"), {idOf("malong")});
  signIn("caimeiling");
  const auto owner = other("gaofei");
  const auto ask = [&] {
    open(std::make_shared<ValidateMessageViewController>(id));
    phone.type("你好");
    tap("发送", 0.5);
  };
  answerAfter(234, 21);
  ask();
  timeOut();
  ask();
  phone.advance(10);
  EXPECT_EQ(owner->all<GroupJoinRequestNotify>().size(), 1);
  EXPECT_FALSE(top<ValidateMessageViewController>()) << "the answer counts for the second screen";
}

TEST_F(PendingRequests, AFriendRequestIsAnsweredOnce) {
  const auto company = service.organisation;
  service.organisation.mode = 2;
  service.organisation.granted = {103};
  signIn("ouyangruoxi");
  const auto asker = other("malong");
  for (const char* words : {"想和你聊聊新版本", "在吗？"}) {
    service.im.friends().tellOfRequest(idOf("ouyangruoxi"), idOf("malong"), words);
  }
  phone.advance(3);
  router::openValidationCard(
      named("马龙"), accountStore().main().first<ValidationChatDetail>({"sender = %@", named("马龙")}));
  phone.advance(1);
  answerAfter(191, 5);
  tap("同意", 2);
  EXPECT_SHOWS("请稍候...");
  tap("同意", 10);
  EXPECT_EQ(asker->all<AddFriendReplyNotifyHandle>().size(), 1);
  const auto asked = accountStore().main().find<ValidationChatDetail>({"sender = %@", named("马龙")});
  EXPECT_EQ(asked.size(), 2);
  for (const auto* each : asked) EXPECT_FALSE(each->isOpen()) << "one answer is for all that he has asked";

  // The card may have been left when the answer comes.
  service.im.friends().tellOfRequest(idOf("ouyangruoxi"), idOf("gaofei"), "你好");
  phone.advance(3);
  auto* request = accountStore().main().first<ValidationChatDetail>({"sender = %@", named("高飞")});
  router::openValidationCard(named("高飞"), request);
  phone.advance(1);
  answerAfter(191, 21);
  tap("同意");
  timeOut();
  EXPECT_TRUE(request->isOpen());
  phone.advance(5);
  EXPECT_FALSE(request->isOpen());
  service.organisation = company;
}

TEST_F(PendingRequests, AChangeOfAContactGroupBuildsOnTheOneUnderWay) {
  signInWithContactGroup("pengbo");
  const auto groupId = quint32(contactGroup()->sId());
  const struct {
    const char* name;
    std::function<void()> make;
    QStringList members = {"丁玲", "刘洋", "田园"};
  } changes[] = {
      {"renamed", [&] { CommManager::updateCustomGroupName("月报", groupId); }},
      {"opened as a chat",
       [&] {
         open(std::make_shared<YWGroupContactsViewController>(YWGroupContactsViewController::kCustomGroups));
         tapBeside("月报");
         ASSERT_TRUE(top<ChatViewController>());
         EXPECT_EQ(top<ChatViewController>()->singleOrGroupChat()->partners().size(), 3);
       }},
      {"somebody removed on another screen",
       [&] {
         open(router::openCustomGroup.make(contactGroup()));
         for (const char* text : {"编辑", "田园", "删除", "确定"}) tap(text, 0.3);
       },
       {"丁玲", "刘洋"}}};
  for (const auto& [name, make, members] : changes) {
    SCOPED_TRACE(name);
    CommManager::addToCustomGroup(groupId, {named("高飞"), named("田园")});
    phone.advance(2);
    answerAfter(101, 5);
    CommManager::removeFromCustomGroup(groupId, {named("高飞")});
    phone.advance(1);
    make();
    phone.advance(15);
    late = -1;
    EXPECT_EQ(namesOf(contactGroup()->members()).size(), members.size());
    std::set<quint32> expected;
    for (const QString& member : members) expected.insert(quint32(named(member)->personId()));
    EXPECT_EQ(membersAtServer(), expected);
    EXPECT_EQ(contactGroup()->name(), "月报");
    stack()->popToRootViewControllerAnimated(false);
  }
}

TEST_F(PendingRequests, TheChatButtonOfAContactGroupBeginsOneConversation) {
  signInWithContactGroup("tianyuan");
  const auto press = [this] {
    open(std::make_shared<YWGroupContactsViewController>(YWGroupContactsViewController::kCustomGroups));
    tapBeside("周报");
    stack()->popToRootViewControllerAnimated(false);
  };
  answerAfter(101, 6);
  press();
  press();
  EXPECT_EQ(accountStore().main().count<GroupChat>(), 1);
  phone.advance(15);
  late = -1;
  CommManager::bindCustomGroup(quint32(contactGroup()->sId()), 0);
  phone.advance(2);
  setOnline(false);
  press();
  press();
  EXPECT_EQ(accountStore().main().count<GroupChat>(), 2);
  setOnline(true);
  phone.advance(10);
  press();
  EXPECT_EQ(accountStore().main().count<GroupChat>(), 2);
}

TEST_F(PendingRequests, ALateAnswerOpensNothingThatWasNotLookedFor) {
  service.im.groups().create("羽毛球", {}, idOf("gaofei"), {});
  service.im.groups().create("乒乓球", {}, idOf("gaofei"), {});
  signIn("wangjianguo");
  open(std::make_shared<PublicGroupQueryViewController>());
  answerAfter(232, 22);
  phone.type("羽毛球");
  phone.key(Qt::Key_Return);
  phone.advance(19);
  late = -1;
  phone.tap({100, 88});
  retype("乒乓球");
  lost = 232;
  phone.key(Qt::Key_Return);
  phone.advance(5);
  EXPECT_TRUE(top<PublicGroupQueryViewController>()) << shown();
  lost = -1;
  phone.advance(10);
  EXPECT_HIDES("羽毛球");
  EXPECT_SHOWS("乒乓球");
}

TEST_F(PendingRequests, AnotherAccountInheritsNone) {
  signIn("fengyuchen");
  lost = 134;
  CommManager::createPublicGroup("读书会");
  phone.advance(1);
  main()->dismissSelfAnimated(false);
  phone.advance(2);
  lost = -1;
  signIn("tangyifan");
  CommManager::createPublicGroup("读书会");
  phone.advance(2);
  EXPECT_EQ(count<PublicGroupChat>("读书会"), 1);
}

}  // namespace
