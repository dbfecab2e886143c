#include "directory/group_service.h"
#include "api/singleton_object.h"
#include "directory/custom_group.h"
#include "directory/my_group.h"
#include "directory/person.h"
#include "directory/records/contact_groups/custom_groups_vo.h"
#include "directory/records/contact_groups/grouping_create.h"
#include "directory/records/contact_groups/grouping_create_result.h"
#include "directory/records/contact_groups/grouping_delete.h"
#include "directory/records/contact_groups/grouping_select_result.h"
#include "directory/records/contact_groups/grouping_set_contact.h"
#include "directory/records/public_groups/group_add_member_notify.h"
#include "directory/records/public_groups/group_add_member_result.h"
#include "directory/records/public_groups/group_create.h"
#include "directory/records/public_groups/group_delete_notify.h"
#include "directory/records/public_groups/group_exit_member_notify.h"
#include "directory/records/public_groups/group_exit_vo.h"
#include "directory/records/public_groups/group_select_result_vo.h"
#include "directory/records/public_groups/group_set_level_notify.h"
#include "directory/records/public_groups/group_trans_ack.h"
#include "directory/records/public_groups/group_update.h"
#include "platform/base/notification_center.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/records/message_trans_ack2.h"
#include "protocol/session/engine/transaction_list.h"
#include "store/account_test.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/public_group_chat_detail.h"
#include "store/conversations/recent_chat.h"
#include "store/items/validation_chat_detail.h"

namespace {

// The user is person 1; 2 to 4 are colleagues.
class Groups : public AccountTest {
 protected:
  Groups() {
    Accountx::currentAccount()->setPersonId(1);
    save([](SaveContext& save) {
      for (int id = 1; id <= 4; ++id) {
        auto* person = save.create<Person>();
        person->setPersonId(id);
        person->setName(QString::number(id));
      }
    });
    for (const QString& name : {kCreateGroup, kUpdateGroup, kDeleteGroup, kChangeGroup}) {
      observations.push_back(observe(name, [this, name](const Notification& notification) {
        const auto map = notification.object.toMap();
        posted.append(map.isEmpty() ? name + notification.object.toString()
                                    : name + map["state"].toString() + ':' + map["sid"].toString());
      }));
    }
  }

  template <class Record>
  void receive(void (GroupService::*handler)(const std::shared_ptr<Record>&), const Record& record) {
    (service.*handler)(std::make_shared<Record>(record));
    ManualClock::settle();
  }
  // The request that an answer with that transaction id belongs to.
  template <class Request>
  static void ask(quint32 transid, const Request& request) {
    TransactionList::getInstance().removeTransaction(transid);
    TransactionList::getInstance().addData(request, transid);
  }
  void acknowledge(void (GroupService::*handler)(const std::shared_ptr<GroupTransAck>&), quint32 transid,
                   quint32 groupId, quint16 state = 0) {
    GroupTransAck result;
    result.transid = transid;
    result.sid = groupId;
    result.state = state;
    result.update_time = 800;
    receive(handler, result);
  }
  void acknowledge(void (GroupService::*handler)(const std::shared_ptr<MessageTransAck2>&), quint32 transid,
                   quint16 state = 0) {
    MessageTransAck2 result;
    result.transid = transid;
    result.state = state;
    result.updateTime = 800;
    receive(handler, result);
  }
  void list(const QList<GroupInfoVo>& groups) {
    GroupSelectResultVo answer;
    answer.groupInfos = groups;
    receive(&GroupService::syncPublicGroup, answer);
    posted.clear();
  }
  static GroupInfoVo info(quint32 id, quint32 owner, const QList<quint32>& admins,
                          const QList<quint32>& members) {
    GroupDetailInfo detail;
    detail.name = "登山";
    detail.synopsis = "周末";
    detail.createrId = owner;
    detail.adminIds = admins;
    detail.partnerIds = members;
    return {.groupId = id, .state = 1, .updateTime = 700, .detail = detail};
  }

  PublicGroupChat* group(qint64 id = 70000) { return main().first<PublicGroupChat>({"chatId = %lld", id}); }
  template <class Group>
  QString membersOf(qint64 id) {
    auto* group = main().first<Group>({"sId = %lld", id});
    return group ? idsOf(group->members()) : "gone";
  }
  static QString idsOf(const QList<Person*>& persons) {
    return Person::getComponentsOfArray(Person::sortPersonArrayNoSelfFirst(persons), "personId", ",");
  }

  GroupService service;
  QStringList posted;
  std::vector<Observation> observations;
};

}  // namespace

TEST_F(Groups, TheListBringsAllThatARenamingSendsBack) {
  list({info(70000, 2, {3}, {1, 2, 3, 9}), {.groupId = 5, .state = 2, .updateTime = 600}});
  EXPECT_EQ(group()->creater()->personId(), 2);
  EXPECT_EQ(idsOf(group()->admins()), "3");
  EXPECT_EQ(idsOf(group()->partners()), "1,2,3,9");  // 9 isn't in the directory
  EXPECT_EQ(group(5)->chatState(), 2);
  EXPECT_EQ(group(5)->updateTime(), 600);

  auto changed = info(70000, 8, {}, {});
  changed.detail->name = "徒步";
  changed.detail->synopsis = "别的";
  changed.detail->validateType = 2;
  list({changed});
  EXPECT_EQ(group()->name(), "徒步");
  EXPECT_EQ(group()->synopsis(), "别的");
  EXPECT_EQ(group()->validateType(), 2);
  EXPECT_EQ(group()->creater(), nullptr);
  EXPECT_TRUE(group()->partners().isEmpty() && group()->admins().isEmpty());
  EXPECT_EQ(group(5)->chatState(), 2);
}

TEST_F(Groups, AnAnswerIsAppliedAsItWasAskedFor) {
  GroupCreate creation;
  creation.name = "登山";
  creation.synopsis = "周末";
  ask(1, creation);
  acknowledge(&GroupService::createPublicGroup, 1, 70000);
  acknowledge(&GroupService::createPublicGroup, 1, 70001);
  EXPECT_EQ(group(70001), nullptr);
  EXPECT_EQ(group()->creater()->personId(), 1);
  EXPECT_EQ(idsOf(group()->partners()), "1");
  // The list came first, and knows who has joined since.
  const QStringList before = posted;
  list({info(70002, 1, {}, {1, 2})});
  posted = before;
  ask(7, creation);
  acknowledge(&GroupService::createPublicGroup, 7, 70002);
  EXPECT_EQ(idsOf(group(70002)->partners()), "1,2");

  GroupUpdate change;
  change.name = "徒步";
  ask(2, change);
  acknowledge(&GroupService::updatePublicGroup, 2, 70000);
  EXPECT_EQ(group()->name(), "徒步");
  ask(3, change);
  acknowledge(&GroupService::updatePublicGroup, 3, 5);
  ask(4, change);
  acknowledge(&GroupService::updatePublicGroup, 4, 70000, 7);
  EXPECT_FALSE(TransactionList::getInstance().getTransaction(4));
  EXPECT_EQ(posted, (QStringList{"kCreateGroup0:70000", "kCreateGroup3:70001", "kCreateGroup0:70002",
                                 "kUpdateGroup0", "kUpdateGroup3", "kUpdateGroup7"}));

  list({info(70000, 1, {2}, {1, 2, 3})});
  GroupExitVo exit;
  exit.personIds = {2, 9};
  ask(5, exit);
  acknowledge(&GroupService::handleGroupExitMember, 5, 70000);
  EXPECT_EQ(idsOf(group()->partners()), "1,3");
  EXPECT_TRUE(group()->admins().isEmpty());

  GroupAddMemberResult invitation;
  invitation.transid = 6;
  invitation.reqid = 11;
  invitation.sid = 70000;
  for (int i = 0; i < 2; ++i) {
    ask(6, exit);
    receive(&GroupService::handleGroupAddMember, invitation);
  }
  EXPECT_EQ(main().count<ValidationChatDetail>({"reqid = 11 and groupsid = 70000"}), 1);
}

TEST_F(Groups, TheConversationSaysWhyItHasEnded) {
  list({info(70000, 2, {}, {1, 2, 3}), info(5, 1, {}, {1, 2})});
  GroupExitMemberNotify left;
  left.groupId = 70000;
  left.updateTime = 900;
  left.partnerIds = {3};
  receive(&GroupService::handleGroupExitMemberNotify, left);
  EXPECT_EQ(idsOf(group()->partners()), "1,2");
  EXPECT_EQ(group()->chatState(), 1);

  // The server's clock is ahead of this computer's.
  const double heard = Clock::shared().since1970() - kSecondsFrom1970To2001 + 3600;
  save([&](SaveContext& save) {
    auto* message = save.create<PublicGroupChatDetail>();
    message->setChat(save.take(group()));
    message->setRecvSid(1);
    message->setLogTime(heard);
  });
  left.partnerIds = {1};
  receive(&GroupService::handleGroupExitMemberNotify, left);
  EXPECT_EQ(idsOf(group()->partners()), "1,2");
  EXPECT_EQ(group()->chatState(), 3);
  EXPECT_EQ(group()->unReadNum(), 1);
  EXPECT_EQ(group()->recentChat()->type(), kRecentPublicGroupChat);
  auto* line = main().first<PublicGroupChatDetail>({"chat = %@ and logTime > %@", group(), heard});
  ASSERT_TRUE(line);
  EXPECT_EQ(line->content(), "您已被管理员移出本群！");
  EXPECT_EQ(line->style(), kNoticeMessageFlag);

  acknowledge(&GroupService::handleDeletePublicGroup, 0, 5);
  EXPECT_EQ(group(5)->chatState(), 2);
  EXPECT_EQ(group(5)->content(), "群：登山已经解散！");
  // The server may tell it twice.
  GroupDeleteNotify end;
  end.groupId = 5;
  receive(&GroupService::handleGroupDeleteNotify, end);
  EXPECT_EQ(group(5)->unReadNum(), 0);
  EXPECT_EQ(main().count<PublicGroupChatDetail>({"chat = %@", group(5)}), 1);

  GroupAddMemberNotify back;
  back.groupId = 70000;
  back.partnerIds = {1};
  receive(&GroupService::handleGroupAddMemberNotify, back);
  EXPECT_EQ(group()->chatState(), 1);
}

TEST_F(Groups, MembersAreCountedAndListedByTheirLevel) {
  SingletonObject::setQNetWorkStatus(1);
  list({info(70000, 3, {}, {2, 3, 4, 99})});  // the directory doesn't know the last one
  const auto listed = [this] { return Person::getComponentsOfArray(group()->sortedPersons(), "name", " "); };
  EXPECT_EQ(listed(), "3 2 4");
  list({info(70000, 3, {4}, {2, 3, 4, 99})});
  EXPECT_EQ(listed(), "3 4 2");
  EXPECT_EQ(group()->creater()->pubilcGroups(), QList{group()});

  save([&](SaveContext& save) {
    const auto members = save.take(group())->partners();
    save.create<CustomGroup>()->setMembers(members);
    save.create<MyGroup>()->setMembers(members);
  });
  const auto counts = [](const auto* section) {
    return std::pair(section->numOfAllPerson(), section->numOfAllOnLinePerson());
  };
  EXPECT_EQ(counts(group()), std::pair(4LL, 4LL));
  EXPECT_EQ(counts(main().first<MyGroup>()), std::pair(4LL, 4LL));
  EXPECT_EQ(counts(main().first<CustomGroup>()), std::pair(3LL, 3LL));
  SingletonObject::setQNetWorkStatus(0);
  EXPECT_EQ(counts(group()), std::pair(4LL, 0LL));
  SingletonObject::setQNetWorkStatus(1);
}

TEST_F(Groups, SomebodyHasOneLevelInAGroup) {
  list({info(70000, 2, {3}, {1, 2, 3})});
  GroupSetLevelNotify notice;
  notice.groupId = 70000;
  const auto levels = [&](quint32 personId, quint16 level) {
    notice.personId = personId;
    notice.level = level;
    receive(&GroupService::handleGroupSetLevelNotify, notice);
    return (group()->creater() ? idsOf({group()->creater()}) : "") + '|' + idsOf(group()->admins());
  };
  EXPECT_EQ(levels(3, 1), "3|");
  EXPECT_EQ(levels(2, 2), "3|2");
  EXPECT_EQ(levels(2, 3), "3|");
  EXPECT_EQ(levels(3, 4), "|");
  EXPECT_EQ(levels(99, 1), "|");
  EXPECT_EQ(idsOf(group()->partners()), "1,2,3");
}

TEST_F(Groups, ContactGroupsFollowTheServer) {
  CustomGroupsVo groups;
  groups.customGroups = {{.sId = 7, .updateTime = 50, .name = "同学", .members = ",2,0,x, 3 ,9"},
                         {.sId = 8, .members = " "}};
  receive(&GroupService::handleReceiveCustomGroups, groups);
  EXPECT_EQ(membersOf<CustomGroup>(7), "2,3,9");
  EXPECT_EQ(membersOf<CustomGroup>(8), "");
  groups.customGroups = {{.sId = 7, .state = 1}, {.sId = 6, .state = 1}};
  receive(&GroupService::handleReceiveCustomGroups, groups);
  EXPECT_EQ(membersOf<CustomGroup>(7), "gone");
  EXPECT_EQ(main().count<CustomGroup>(), 1);
}

TEST_F(Groups, AFriendStandsInOneGroupingAndFallsBackWhenItGoes) {
  const auto select = [this](const QList<GroupingSelectOne>& entries) {
    GroupingSelectResult answer;
    answer.groupings = entries;
    receive(&GroupService::handleSelectGroupingResult, answer);
  };
  select({{.sid = 5, .lastUpdataTime = 50, .groupingName = "a"},
          {.sid = 6, .lastUpdataTime = 50, .groupingName = "b"},
          {.sid = 7, .state = 1, .lastUpdataTime = 50}});
  select({{.sid = 5, .state = 1, .lastUpdataTime = 50}});  // known already
  EXPECT_EQ(main().count<MyGroup>(), 2);

  const auto move = [this](quint32 sid, const QList<quint32>& ids) {
    GroupingSetContact request;
    request.sid = sid;
    request.personIds = ids;
    ask(1, request);
    acknowledge(&GroupService::handleGroupingSetContactResult, 1);
  };
  move(5, {2, 3});
  move(6, {3, 4});
  EXPECT_EQ(membersOf<MyGroup>(5), "2");
  EXPECT_EQ(membersOf<MyGroup>(6), "3,4");

  GroupingCreate creation;
  creation.name = "b";
  ask(2, creation);
  GroupingCreateResult created;
  created.transid = 2;
  created.sid = 9;
  created.orderid = 3;
  receive(&GroupService::handleCreateGroupingResult, created);
  EXPECT_EQ(main().first<MyGroup>({"sId = 6"})->orderId(), 3);

  GroupingDelete deletion;
  deletion.sids = {5, 6};
  ask(3, deletion);
  acknowledge(&GroupService::handleDeleteGroupingResult, 3);
  EXPECT_EQ(main().count<MyGroup>(), 1);
  EXPECT_EQ(membersOf<MyGroup>(0), "2,3,4");
  EXPECT_EQ(main().first<MyGroup>()->updateTime(), 800);  // by the server's clock
}
