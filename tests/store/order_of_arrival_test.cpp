#include "directory/records/friends/add_friend_notify_handle.h"
#include "directory/records/public_groups/group_join_reply_result.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/records/message_none_sid.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/items/affiche.h"
#include "store/items/service_chat.h"
#include "store/items/service_msg.h"
#include "store/items/validation_chat_detail.h"
#include "store/received_test.h"
#include "store/receiving/affiche_service.h"
#include "store/records/announcements/affiche_select_result.h"
#include "store/records/items/affiche_receipt_remind.h"
#include "store/records/items/oa_rec_vo.h"
#include "store/records/items/yw_team_msg_sync.h"
#include "store/records/messages/base_chat_recv_old_vo.h"
#include "store/records/messages/base_chat_recv_vo.h"
#include "store/records/messages/location_send_vo.h"

#include <numeric>

namespace {

// Live, fetched or acknowledged late: in whatever order things come, the store and its lists end up the same.
class OrderOfArrival : public ReceivedTest {
 protected:
  using Step = ObjectStore::SaveBlock;

  template <class Record>
  static Step stored(const Record& record) {
    return [record](SaveContext& save) { Record(record).persistentInContext(save); };
  }
  static BaseChatRecvVo text(quint64 recvSid, quint32 time, const QString& content) {
    BaseChatRecvVo record;
    record.setEnvelope(recvSid, time, false);
    record.type = 1;
    record.senderId = 2;
    record.recverIds = {1};
    record.context = content;
    return record;
  }

  // Runs the steps in every order, each time with a new conversation and empty lists.
  void inEveryOrder(const std::vector<Step>& steps, const Step& begin, const std::function<void()>& expect) {
    std::vector<int> order(steps.size());
    std::iota(order.begin(), order.end(), 1);
    do {
      SCOPED_TRACE(testing::PrintToString(order));
      save([&](SaveContext& save) {
        save.removeAll(save.find<BaseChat>());
        save.removeAll(save.find<ServiceMsg>());
        begin(save);
        for (const int step : order) steps[step - 1](save);
      });
      expect();
    } while (!HasFailure() && std::ranges::next_permutation(order).found);
  }

  QStringList texts() {
    QStringList contents;
    for (auto* message : main().find<SingleChatDetail>({}, "logTime")) contents.append(message->content());
    return contents;
  }
};

TEST_F(OrderOfArrival, DoesNotDecideInAConversation) {
  BaseChatRecvVo picture = text(12, kTime, "[\\INSPICID:7]看");
  picture.files.resize(1);
  picture.files[0].attachId = 7;
  AfficheReceiptRemind reminder;
  reminder.senderId = 2;
  reminder.sidLow = 14;
  reminder.logTime = kTime + 1;
  LocationSendVo place;
  place.setEnvelope(10, kTime - 1, false);
  place.type = 1;
  place.senderId = 2;
  place.flags = {1};
  const QStringList received = {"[位置]", "一", "[\\INSPICID:7]", "看", "我发布了一条公告，请查收。"};

  for (const bool isLatest : {true, false}) {
    const quint32 ownTime = isLatest ? kTime + 2 : kTime - 2;
    QStringList all = received;
    all.insert(isLatest ? all.size() : 0, "我的");
    const auto write = [](SaveContext& save) {
      auto* partner = save.first<Person>({"personId = %d", 2});
      SingleChat::findOrCreateSingleChatWithPartner(partner, save)
          ->sendText("我的", false, {}, 0, {}, {}, true, save);
    };
    const auto acknowledge = [ownTime](SaveContext& save) {
      MessageNoneSid acknowledgement;
      acknowledgement.sidLow = 5;
      acknowledgement.serverTime = ownTime;
      save.first<SingleChatDetail>({"content = %@", "我的"})->sendSuccWithMessageNone(acknowledgement, save);
    };
    inEveryOrder(
        {stored(text(11, kTime, "一")), stored(picture), stored(reminder), stored(place), acknowledge}, write,
        [&] {
          EXPECT_EQ(texts(), all);
          const auto* chat = main().first<SingleChat>();
          EXPECT_EQ(chat->content(), all.last());
          EXPECT_EQ(chat->sender()->personId(), isLatest ? 1 : 2);
          EXPECT_EQ(chat->logTime(), kLogTime + (isLatest ? 2 : 1));
          EXPECT_EQ(chat->recentChat()->lastUpdateTime(), chat->logTime());
          EXPECT_EQ(chat->recvSid(), 14);
          EXPECT_EQ(chat->unReadNum(), 5);
          EXPECT_EQ(chat->recentChat()->unReadNum(), 5);
        });
  }
}

// The first was on its way until the second had failed.
TEST_F(OrderOfArrival, AnAcknowledgementLeavesWhatFailedLaterBehindIt) {
  save([](SaveContext& save) {
    auto* chat =
        SingleChat::findOrCreateSingleChatWithPartner(save.first<Person>({"personId = %d", 2}), save);
    auto* first = chat->sendText("一", false, {}, 0, {}, {}, true, save);
    first->setLogTime(kLogTime);
    auto* second = chat->sendText("二", false, {}, 0, {}, {}, true, save);
    second->setLogTime(kLogTime + 1);
    second->sendFailDealInContext(save);
    chat->setLogTime(second->logTime());
    MessageNoneSid acknowledgement;
    acknowledgement.sidLow = 5;
    acknowledgement.serverTime = kTime + 2;
    first->sendSuccWithMessageNone(acknowledgement, save);
  });
  EXPECT_EQ(texts(), (QStringList{"一", "二"}));
  EXPECT_EQ(main().first<SingleChat>()->content(), "二") << "is what the list shows";
  EXPECT_TRUE(main().first<SingleChat>()->state() & kChatStateFail);
}

TEST_F(OrderOfArrival, DoesNotDecideAmongTheLinesOfOneSecond) {
  constexpr int kLines = 40;
  const auto expectSorted = [&](const QList<int>& arrival) {
    SCOPED_TRACE(testing::PrintToString(std::vector<int>(arrival.begin(), arrival.end())));
    save([](SaveContext& save) { save.removeAll(save.find<BaseChat>()); });
    QStringList sorted;
    for (const int line : arrival) {
      save(stored(text(100 + line, kTime, QString::number(line).rightJustified(2, '0'))));
      // Of another second, whatever their ids say.
      if (sorted.isEmpty()) save(stored(text(999, kTime - 1, "000")));
      if (sorted.isEmpty()) save(stored(text(1, kTime + 1, "999")));
      sorted.append(QString::number(line).rightJustified(2, '0'));
    }
    sorted.append({"000", "999"});
    sorted.sort();
    EXPECT_EQ(texts(), sorted);
  };
  expectSorted({9, 8, 7, 6, 5, 4, 3, 2, 1});
  expectSorted({5, 1, 9, 3, 7, 2, 8, 4, 6});
  // A fetch cuts through them: the newest come first, the others with the next page.
  for (const int cut : {1, 4, 20, 39}) {
    QList<int> arrival(kLines);
    for (int i = 0; i < kLines; ++i) arrival[i] = (i + cut) % kLines + 1;
    expectSorted(arrival);
  }
}

TEST_F(OrderOfArrival, DoesNotDecideWhichItemStandsForItsCategory) {
  const auto broadcast = [](quint32 sid, quint32 time) {
    BaseChatRecvOldVo record;
    record.setEnvelope(sid, time, false);
    record.type = 3;
    record.senderId = 2;
    record.recverIds = {1};
    record.context = "1\n通知";
    return stored(record);
  };
  const auto systemMessage = [](quint32 sid, quint32 time) {
    BaseChatRecvOldVo record;
    record.setEnvelope(sid, time, false);
    record.type = 4;
    record.recverIds = {1, 2};
    record.style.emplace();
    return stored(record);
  };
  const auto officeNotice = [](quint32 sid, quint32 time) {
    OARecVo record;
    record.setEnvelope(sid, time, false);
    return stored(record);
  };
  const auto request = [](quint32 sid, quint32 time) {
    AddFriendNotifyHandle record;
    record.setEnvelope(sid, time, false);
    record.friendid = 3;
    record.state = 1;
    record.updateTime = time;
    return stored(record);
  };
  struct Case {
    RecentChatType type;
    std::function<Step(quint32 sid, quint32 time)> item;
  };
  for (const auto& [type, item] : {Case{kRecentBroadCast, broadcast}, Case{kRecentSysChat, systemMessage},
                                   Case{kRecentOaMsg, officeNotice}, Case{kRecentValidation, request}}) {
    SCOPED_TRACE(type);
    inEveryOrder(
        {item(20, kTime), item(21, kTime), item(22, kTime + 9), item(23, kTime - 3600)}, [](SaveContext&) {},
        [&, type = type] {
          QList<qint64> sids, levels;
          for (auto* row : main().find<RecentChat>({"type = %d", type}, RecentChat::kNewestFirst)) {
            sids.append(row->chat()->recvSid());
            levels.append(row->level());
          }
          EXPECT_EQ(sids, (QList<qint64>{22, 21, 20, 23}));
          EXPECT_EQ(levels, (QList<qint64>{0, 1, 1, 1}));
        });
  }

  // The newest goes, the next one takes its place. An older request rises when it is answered.
  save([](SaveContext& save) {
    auto* newest = save.first<ValidationChatDetail>({"recvSid = %d", 22});
    save.remove(newest);
    RecentChat::listNewestOfAll(save);
    save.first<ValidationChatDetail>({"recvSid = %d", 23})->setReqid(8);
    save.first<ValidationChatDetail>({"recvSid = %d", 23})->setStatus(-1);
  });
  const auto listed = [&] {
    return main().first<RecentChat>({"type = %d and level = 0", kRecentValidation})->chat()->recvSid();
  };
  EXPECT_EQ(listed(), 21);
  GroupJoinReplyResult answer;
  answer.reqid = 8;
  answer.update_time = kTime + 60;
  save(stored(answer));
  EXPECT_EQ(listed(), 23);
}

TEST_F(OrderOfArrival, DoesNotDecideAboutAnnouncementsAndTheTeamsArticles) {
  const auto article = [](quint32 sid, quint32 time) {
    YWTeamMsgSync list;
    list.ywTeamMsgLists.resize(1);
    list.ywTeamMsgLists[0].sid = sid;
    list.ywTeamMsgLists[0].updatetime = time;
    list.ywTeamMsgLists[0].content = QString::number(sid);
    return stored(list);
  };
  inEveryOrder(
      {article(1, kTime), article(2, kTime), article(3, kTime - 60)}, [](SaveContext&) {},
      [&] {
        const auto* row = main().first<RecentChat>({"type = %d", kRecentService});
        EXPECT_EQ(row->chat()->content(), "2");
        EXPECT_EQ(row->lastUpdateTime(), kLogTime);
      });

  AfficheService service;
  for (const quint32 sid : {5, 7, 6}) {
    auto list = std::make_shared<AfficheSelectResult>();
    list->results.resize(1);
    list->results[0].sid = sid;
    list->results[0].sendTime = kTime + sid;
    list->results[0].senderId = 2;
    service.handleAfficheSelectResult(list);
    ManualClock::settle();
  }
  const auto* row = main().first<RecentChat>({"type = %d and level = 0", kRecentAffiche});
  EXPECT_EQ(row->chat()->sid(), 7);
  EXPECT_EQ(main().count<RecentChat>({"type = %d and level = 1", kRecentAffiche}), 2);
}

}  // namespace
