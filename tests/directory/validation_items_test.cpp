#include "api/accountx.h"
#include "directory/records/friends/add_friend_notify_handle.h"
#include "directory/records/friends/add_friend_reply_notify_handle.h"
#include "directory/records/public_groups/group_add_member_request.h"
#include "directory/records/public_groups/group_join_replay_notify.h"
#include "directory/records/public_groups/group_join_reply_result.h"
#include "directory/records/public_groups/group_join_request_notify.h"
#include "directory/records/public_groups/group_join_request_result.h"
#include "platform/objects/save_context.h"
#include "store/conversations/public_group_chat.h"
#include "store/items/validation_chat_detail.h"
#include "store/received_test.h"

// Requests and answers around friends and groups, from their packets to the items of the list.
class ValidationItems : public ReceivedTest {
 protected:
  template <class Record>
  static ValidationChatDetail* item(const Stored<Record>& stored) {
    return dynamic_cast<ValidationChatDetail*>(stored.chat);
  }
  static AddFriendNotifyHandle request(quint32 sid, quint16 state) {
    AddFriendNotifyHandle record;
    record.recvSidLow = sid;
    record.friendid = 2;
    record.state = state;
    record.remark = "我是陈默";
    record.updateTime = kTime;
    return record;
  }
};

TEST_F(ValidationItems, AFriendRequestIsStoredOnceAndOnlyTheNewestStandsInTheList) {
  auto* first = item(receive(request(7, 1), 199));
  ASSERT_TRUE(first);
  EXPECT_EQ(first->content(), "我是陈默");
  EXPECT_EQ(first->detailTextLabelString(), "陈默申请加您为好友");
  EXPECT_EQ(first->logTime(), kLogTime);
  EXPECT_FALSE(receive(request(7, 1), 199).chat);

  auto* second = item(receive(request(8, 0), 199));
  ASSERT_TRUE(second);
  EXPECT_EQ(second->status(), 4);
  EXPECT_FALSE(second->sender()->isFriend());
  // It tells nothing of the user's own list, whose entry may be older and still come.
  EXPECT_EQ(second->sender()->myGroupTime(), 0);
  EXPECT_EQ(first->recentChat()->level(), 1);
  EXPECT_EQ(second->recentChat()->level(), 0);
  EXPECT_EQ(main().count<ValidationChatDetail>(), 2);

  // Who takes the category off the list can still answer later.
  save([](SaveContext& save) { RecentChat::removeAll(kRecentValidation, save); });
  ASSERT_EQ(main().count<RecentChat>(), 1);
  EXPECT_EQ(first->recentChat()->level(), 1);
}

TEST_F(ValidationItems, AnAnswerMakesFriendsAndAFullListIsToldOnce) {
  AddFriendReplyNotifyHandle answer;
  answer.friendid = 2;
  answer.updateTime = kTime;
  const struct {
    quint16 answer;
    qint16 status;
    bool isFriend;
  } cases[] = {{2, 1, false}, {7, 5, false}, {8, 5, false}, {1, 2, true}};
  for (const auto& [state, status, isFriend] : cases) {
    ++answer.recvSidLow;
    answer.mState = state;
    auto* stored = item(receive(answer, 201));
    ASSERT_TRUE(stored);
    EXPECT_EQ(stored->status(), status);
    EXPECT_EQ(stored->partners().value(0)->isFriend(), isFriend);
  }
  EXPECT_EQ(main().count<ValidationChatDetail>(), 3);
}

TEST_F(ValidationItems, ARequestToJoinAGroupWaitsUntilItIsAnswered) {
  GroupJoinRequestNotify request;
  request.recvSidLow = 9;
  request.contactid = 3;
  request.groupid = 500;
  request.reqid = 40;
  EXPECT_FALSE(receive(request, 238).chat) << "nobody knows the group";
  save([](SaveContext& save) { save.create<PublicGroupChat>()->setChatId(500); });
  auto* waiting = item(receive(request, 238));
  ASSERT_TRUE(waiting);
  EXPECT_EQ(waiting->status(), -1);
  EXPECT_EQ(waiting->unReadNum(), 1);

  const struct {
    quint16 replied, state;
    qint16 status;
  } cases[] = {{0, 2, -1}, {0, 5, -1}, {0, 0, 0}, {1, 0, 1}, {1, 1, 0}, {0, 3, 3}, {0, 4, 3}, {0, 6, 4}};
  GroupJoinReplyResult result;
  result.reqid = 40;
  for (const auto& [replied, state, status] : cases) {
    SCOPED_TRACE(state);
    save([&](SaveContext& save) { save.take(waiting)->setStatus(-1); });
    result.update_time = kTime + 60 + state;
    result.replyState = replied;
    result.state = state;
    receive(result, 236);
    EXPECT_EQ(waiting->status(), status);
    EXPECT_EQ(waiting->recentChat()->lastUpdateTime(), kLogTime + 60 + state);
  }
  result.state = 1;
  receive(result, 236);
  EXPECT_EQ(waiting->status(), 4) << "decided is decided";
}

TEST_F(ValidationItems, AnInvitationFetchedLateLeavesTheGroupAsItsListTells) {
  save([](SaveContext& save) {
    auto* group = save.create<PublicGroupChat>();
    group->setChatId(500);
    group->setChatState(1);
    group->setUpdateTime(kTime);
    group->setName("登山与徒步");
  });
  GroupAddMemberRequest invitation;
  invitation.recvSidLow = 11;
  invitation.name = "登山";
  for (const quint32 groupId : {500, 501}) {
    invitation.groupid = groupId;
    ++invitation.recvSidLow;
    ASSERT_TRUE(item(receive(invitation, 237)));
  }
  EXPECT_EQ(main().first<PublicGroupChat>({"chatId = 500"})->name(), "登山与徒步");
  EXPECT_EQ(main().first<PublicGroupChat>({"chatId = 501"})->name(), "登山");
}

TEST_F(ValidationItems, TheAnswerToTheUsersOwnRequestFindsIt) {
  GroupJoinRequestResult sent;
  sent.reqid = 41;
  sent.sid = 500;
  sent.state = 6;
  sent.update_time = kTime;
  auto* own = item(receive(sent, 234));
  ASSERT_TRUE(own);
  EXPECT_FALSE(own->recentChat());
  EXPECT_EQ(receive(sent, 234).chat, own);

  GroupJoinReplayNotify answer;
  answer.recvSidLow = 10;
  answer.reqid = 41;
  answer.groupid = 500;
  answer.operationId = 3;
  auto* told = item(receive(answer, 239));
  ASSERT_TRUE(told);
  EXPECT_EQ(told->detailTextLabelString(), "周一通过了您加入群的请求");
  EXPECT_EQ(told->recentChat()->unReadNum(), 1);
}
