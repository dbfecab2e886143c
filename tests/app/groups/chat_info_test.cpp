#include "app/groups/groups_test.h"
#include "chat/info/chat_members.h"
#include "chat/info/mutiply_chat_info_controller.h"
#include "chat/info/single_chat_info_controller.h"
#include "chat/screen/chat_view_controller.h"
#include "contacts/pickers/picker_page.h"
#include "directory/organization_service.h"
#include "directory/records/friends/friend_result_handle.h"
#include "platform/objects/save_context.h"
#include "platform/views/controls/switch.h"
#include "store/account/mobile_privilege.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/message_no_hint.h"
#include "store/conversations/public_group_chat.h"
#include "store/records/members/chat_exit_vo.h"
#include "store/records/messages/base_chat_send_vo.h"
#include "support/wire.h"

namespace {

class ChatInfo : public GroupsTest {
 protected:
  static BaseChat* chat() { return top<ChatViewController>()->singleOrGroupChat(); }
  static QStringList partners() { return namesOf(Person::sortPersonArrayNoSelfFirst(chat()->partners())); }
  void startChat(const QStringList& names) {
    ChatMembers::pickForNewChat();
    phone.advance(1);
    pick(names);
    tapRightItem();
  }
  void write(const QString& text) {
    phone.type(text);
    phone.key(Qt::Key_Return);
    phone.advance(1);
  }
  Switch& muteSwitch() {
    return dynamic_cast<Switch&>(*phone.viewShowing("消息提醒")->enclosing<TableViewCell>()->accessoryView());
  }
};

TEST_F(ChatInfo, TheAlertSwitchShowsWhatTheServerHas) {
  service.im.groups().create("值班", {}, idOf("malong"), {idOf("tangyifan")});
  signIn("tangyifan");
  auto* group = accountStore().main().first<PublicGroupChat>({"name = %@", "值班"});
  open(router::openChat.make(group));
  tapRightItem();
  tapBeside("群消息提醒", 280);
  EXPECT_TRUE(MessageNoHint::isNoHintWithBaseChat(group));
  stack()->popToRootViewControllerAnimated(false);

  startChat({"夏然"});
  const BaseChat* single = chat();
  tapRightItem();
  phone.keepPicture("single_info");
  tapBeside("消息提醒", 280);
  EXPECT_TRUE(MessageNoHint::isNoHintWithBaseChat(single));
  EXPECT_FALSE(muteSwitch().isOn());

  lost = 166;
  tapBeside("消息提醒", 280);
  EXPECT_TRUE(muteSwitch().isOn());
  phone.advance(17);
  EXPECT_FALSE(muteSwitch().isOn());
}

TEST_F(ChatInfo, AChatWithOneGrowsIntoOneOfSeveralWhoseWayBackPassesThePickers) {
  signIn("xiaran");
  startChat({"苏晴"});
  tapRightItem();
  tap("发起多人会话");
  tap("确定(0)");
  EXPECT_SHOWS("没有可选择的联系人");
  tap("确定");
  pick({"高飞", "田园"});

  const auto allow = [](bool may) {
    accountStore().save([may](SaveContext& save) { save.first<MobilePrivilege>()->setCreateMultyChat(may); });
  };
  allow(false);
  tap("确定(2)");
  EXPECT_SHOWS("您未开通多人会话权限，不能发起多人会话。");
  tap("确定");
  allow(true);
  tap("确定(2)");
  EXPECT_EQ(partners(), QStringList({"高飞", "苏晴", "田园"}));

  // Nobody knows of it yet: members can still be taken out, and the server is not told.
  tapRightItem();
  tap("邀请加入会话");
  pick({"田园"});
  tap("确定(2)");
  EXPECT_EQ(partners(), QStringList({"高飞", "苏晴"}));
  EXPECT_FALSE(sent.contains(21));

  write("评审改到三点");
  tapRightItem();
  tap("邀请加入会话");
  pick({"高飞", "邓凯"});
  tap("确定(1)", 1.5);
  EXPECT_SHOWS("多人会话(4人)");
  EXPECT_SHOWS("邓凯加入了会话");
  back();
  EXPECT_EQ(stack()->viewControllers().size(), 1);
}

TEST_F(ChatInfo, WhoeverHasBeenPickedIsFoundAgainBeforeAnythingIsWritten) {
  signIn("xiaran");
  startChat({"高飞", "田园"});
  back();
  tap("夏然(3人)");
  EXPECT_EQ(partners(), QStringList({"高飞", "田园"}));
  back();
  startChat({"田园", "高飞"});  // the same again, not a second one
  tapRightItem();
  tap("退出会话", 1.5);
  EXPECT_HIDES("夏然(3人)");

  startChat({"高飞", "田园"});
  tapRightItem();
  tap("邀请加入会话");
  pick({"田园"});
  tap("确定(1)");
  EXPECT_EQ(partners(), QStringList({"高飞"}));
  back();
  EXPECT_SHOWS("消息");
  EXPECT_HIDES("夏然(3人)");
}

TEST_F(ChatInfo, AChatIsKeptAsAContactGroupAndLeftOnlyWhenTheServerKnows) {
  signIn("zhaoxuemei");
  startChat({"丁玲", "彭博"});
  write("入职安排");
  auto* several = static_cast<GroupChat*>(chat());
  tapRightItem();
  EXPECT_SHOWS("3人");
  phone.keepPicture("several_info");
  tap("参与人列表");
  EXPECT_SHOWS("赵雪梅");
  EXPECT_HIDES("编辑");
  back();

  tap("保存到联系组");
  phone.type("入职");
  tap("确定");
  EXPECT_SHOWS("保存成功！");
  phone.advance(2);
  EXPECT_TRUE(top<MutiplyChatInfoController>());
  EXPECT_EQ(service.im.friends().contactGroupsOf(idOf("zhaoxuemei"))["入职"],
            std::set({idOf("dingling"), idOf("pengbo")}));

  lost = 23;
  tap("退出会话", 22.3);
  EXPECT_SHOWS("连接服务器失败！");
  EXPECT_FALSE(several->exit());
  lost = -1;
  phone.advance(30);
  tap("退出会话", 1.5);
  EXPECT_TRUE(several->exit());
  EXPECT_EQ(stack()->viewControllers().size(), 1);
}

TEST_F(ChatInfo, AChatLeftMeanwhileOnTheComputerClosesWithWhatWasOpenedAboveIt) {
  signIn("dingling");
  const auto below = std::make_shared<ViewController>();
  startChat({"赵雪梅", "彭博"});
  write("周会");
  auto* several = static_cast<GroupChat*>(chat());
  const auto screens = stack()->viewControllers();
  stack()->setViewControllers({screens.front(), below, screens.back()}, false);
  tapRightItem();
  const auto leave = [&](quint64 sid, qint64 chatId) {
    using namespace wire;
    const quint32 user = idOf("dingling"), time = 1'709'647'700;
    ClientSession& session = *service.im.sessionsOf(user)[0];
    session.push(214, bytes(7u, time, LL{sid}, 1u, S{36}, S{23}, Zeros{20}, user, quint32(chatId), user));
    session.push(123);
    phone.advance(1);
  };
  leave(1ULL << 40, several->chatId() + 1);
  EXPECT_TRUE(top<MutiplyChatInfoController>());
  leave(1ULL << 41, several->chatId());
  EXPECT_TRUE(several->exit());
  EXPECT_EQ(top(), below.get());
}

TEST_F(ChatInfo, ItClosesWhenTheUserLeavesOnTheComputerButNotWhenAnotherDoes) {
  signIn("dingling");
  startChat({"赵雪梅", "高飞"});
  write("周会");
  const auto chatId = quint32(static_cast<GroupChat*>(chat())->chatId());
  tapRightItem();
  const auto leave = [&](quint32 sid, quint32 person) {
    const quint32 user = idOf("dingling");
    service.im.sessionsOf(user)[0]->push(23, wire::bytes(1024u, sid, 1'709'647'700u, user, chatId, person));
    phone.advance(2);
  };
  leave(1, idOf("gaofei"));
  EXPECT_TRUE(top<MutiplyChatInfoController>());
  leave(2, idOf("dingling"));
  EXPECT_EQ(stack()->viewControllers().size(), 1u);
}

TEST_F(ChatInfo, TheOpenChatCountsMembersOfWhomOnlyAnOrdinaryMessageTells) {
  signIn("dingling");
  startChat({"赵雪梅", "高飞"});
  write("周会");
  EXPECT_SHOWS("多人会话(3人)");
  BaseChatSendVo text;
  text.type = 2;
  text.recverIds = {idOf("dingling"), quint32(static_cast<GroupChat*>(chat())->chatId()),
                    idOf("dingling"), idOf("zhaoxuemei"),
                    idOf("gaofei"),   idOf("xiaran")};
  text.context = "夏然也在";
  service.im.chat().sendText(idOf("gaofei"), text);
  phone.advance(1);
  EXPECT_SHOWS("多人会话(4人)");
}

TEST_F(ChatInfo, ASingleOtherMemberCanBeWrittenToAndNobodyCannot) {
  signIn("dingling");
  startChat({"赵雪梅", "高飞"});
  write("周会");
  const auto chatId = quint32(static_cast<GroupChat*>(chat())->chatId());
  const auto leaves = [&](const QString& person) {
    const auto client = other(person);
    client->send<ChatExitVo>(23, [&](auto& exit) {
      exit.creatId = idOf("dingling");
      exit.chatId = chatId;
      exit.partnerIds = {idOf("dingling"), idOf("zhaoxuemei"), idOf("gaofei")};
    });
    phone.advance(1);
  };
  const auto sentTexts = [] {
    return accountStore().main().count<GroupChatDetail>({"(state & %d) > 0", kChatStateSend});
  };
  leaves("gaofei");
  write("就我们两个了");
  EXPECT_EQ(sentTexts(), 2) << shown();
  leaves("zhaoxuemei");
  write("还有人吗");
  EXPECT_EQ(sentTexts(), 2);
  EXPECT_SHOWS("会话中没有其他成员，是否添加？");
}

TEST_F(ChatInfo, TheLateWayBackAfterANewFriendHitsNoOtherScreen) {
  signIn("zhoumingyuan");
  startChat({"关昊"});
  tapRightItem();
  const auto result = std::make_shared<FriendResultHandle>();
  postNotification(kAddFriendResult, QVariant::fromValue(result));
  open(std::make_shared<ViewController>());
  phone.advance(3);
  EXPECT_EQ(stack()->viewControllers().size(), 5);
  back();
  postNotification(kAddFriendResult, QVariant::fromValue(result));
  phone.advance(3);
  EXPECT_EQ(stack()->viewControllers().size(), 1);
}

}  // namespace
