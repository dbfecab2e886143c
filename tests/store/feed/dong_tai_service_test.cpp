#include "directory/department.h"
#include "platform/base/main_queue.h"
#include "platform/base/notification_center.h"
#include "platform/base/thread_manager.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/live_results.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/data_handle_factory.h"
#include "protocol/codec/records/trans_ack2.h"
#include "protocol/codec/records/trans_ack3.h"
#include "store/account/system_setting.h"
#include "store/display/display_content_info.h"
#include "store/feed/dong_tai_source.h"
#include "store/feed/feed_store_test.h"
#include "store/feed/message_list.h"
#include "store/feed/records/dongtai_list_sync.h"
#include "store/feed/records/dongtai_message_list_select.h"
#include "store/feed/records/dongtai_message_select.h"
#include "store/feed/records/dongtai_update_list_select.h"
#include "store/feed/records/friend_dongtai_list_select.h"
#include "store/feed/un_recv_dong_tai_list.h"
#include "support/full_disk.h"
#include "support/wire.h"
#include "transfer/file_translation.h"

#include <gmock/gmock.h>

#include <random>

using testing::ElementsAre;
using wire::Counted;

namespace {

class FeedService : public FeedStoreTest {
 protected:
  template <class Record>
  static std::shared_ptr<Record> decoded(quint16 cmd, const QByteArray& body) {
    const QByteArray packet = wire::bytes(wire::S{quint16(12 + body.size())}, wire::S{cmd}, 0U, 0U) + body;
    return std::dynamic_pointer_cast<Record>(
        DataHandleFactory::dataHandleWithPacket(packet, kAppServerContext));
  }
  std::shared_ptr<TransAck3> ack(qint64 transid, quint32 sid, quint32 code) {
    return decoded<TransAck3>(30009, wire::bytes(quint32(transid), sid, code, now()));
  }
  void notices(const QList<DongtaiMessage>& items) {
    const auto packet = std::make_shared<DongtaiMessageSelect>();
    packet->dongtaiMessages = items;
    noticeService.handleDongtaiMessageSelect(packet);
  }
  // "id:state" of each row.
  template <class Row>
  QStringList rows() {
    QStringList texts;
    for (const Row* row : main().find<Row>({}, "sId")) {
      texts << (row->sId() >= feed::kLowestLocalId ? "local" : QString::number(row->sId())) + ':' +
                   QString::number(row->state());
    }
    return texts;
  }
  qint64 waitingComment() { return main().first<DongTaiComment>("state = -1")->sId(); }
};

TEST_F(FeedService, APacketWrittenByHandIsStoredWithAllThatItTells) {
  const quint32 time = now() - 100;
  const QByteArray body =
      wire::bytes(0U, 1U, 70U, 0U, 0U, 2U, time, 1U, Counted{"你好"}, 0U, 0U, 0U, Counted{"121.5"},
                  Counted{"31.2"}, Counted{"上海"}, 1U, 2U, 3U, 1U, 2U, 12U, 345U, 1U, 900U, 5000U, 30U,
                  40U) +
      wire::bytes(4U, 0U, 81U, time + 1, 3U, 0U, 2U, 0U, Counted{"好"}, 1U, 1U, 1U) +  // a reply
      wire::bytes(1U, 82U, time + 2, 3U, 0U, 1U, 83U, time + 3, 1U, 0U) +              // two likes
      wire::bytes(1U, 83U, time + 4, 1U, 1U);                                          // one is taken back
  service.handleDongtaiPacket(decoded<DongtaiPacket>(30015, body));

  const DongTai* post = stored(70);
  ASSERT_TRUE(post);
  EXPECT_THAT((QStringList{post->content(), post->atInfos(), post->position(), post->positionInfo(),
                           post->recvDeptIds()}),
              ElementsAre("你好", "2,3", "121.5,31.2", "上海", "12,345"));
  EXPECT_EQ(post->updateTime(), feed::fromWire(time));
  EXPECT_EQ(post->commentTime(), feed::fromWire(time + 4));
  EXPECT_EQ(feed::picturesOf(70, main()).first()->name(), "70_900");
  EXPECT_THAT(rows<DongTaiComment>(), ElementsAre("81:0", "82:0"));
  EXPECT_EQ(main().first<DongTaiComment>("sId = 81")->replyId(), 2);
  EXPECT_FALSE(decoded<DongtaiPacket>(30015, wire::bytes(0U, 2U) + body.mid(8))) << "its count is too large";
}

// The answers to what the user wrote may come before the pushes, behind them, or never.
TEST_F(FeedService, PushesAndAnswersInAnyOrderLeaveEverythingOnceUnderTheServersId) {
  std::mt19937 chance(7);
  for (int round = 0; round < 24; ++round) {
    SCOPED_TRACE(round);
    push({post(10, 2, "原文", 2)});
    const qint64 postId =
        DongTaiService::sendDongtai({.authorId = 1, .sourceId = 10, .content = "我的"})->sId();
    DongTaiService::sendDongtaiComment(10, 1, 0, {}, "评论", 0, 0);
    const qint64 commentId = waitingComment();
    DongTaiService::sendDongtaiZan(10, 1);

    DongtaiSinglePacket own = post(11, 1, "我的"), quoting = post(13, 3, "");
    own.dongtaiPacketContent->source_sid = 10;
    quoting.dongtaiPacketContent->source_sid = 12;
    std::vector<std::function<void()>> events;
    for (const DongtaiSinglePacket& packet :
         {own,
          quoting,
          post(12, 2, "后到的", 1),
          {.sid = 10, .dongtaiPacketComments = {comment(21, 1, "评论"), like(22, 1)}},
          {.sid = 12, .dongtaiPacketComments = {comment(23, 3, "先到的")}}}) {
      events.insert(events.end(), 2, [this, packet] { push({packet}); });
    }
    if (round % 2 == 0) {
      events.push_back([&] { service.handDongtaiSend(ack(postId, 11, 0)); });
      events.push_back([&] { service.handleDongTaiCommentSend(ack(commentId, 21, 0)); });
      events.push_back([&] { service.handleDongTaiZanSend(ack(commentId - 1, 22, 0)); });
    } else {
      events.push_back([this] {
        signInAgain();
        Accountx::currentAccount()->setPersonId(1);
      });
    }
    std::ranges::shuffle(events, chance);
    for (const auto& event : events) event();

    ASSERT_THAT(rows<DongTai>(), ElementsAre("10:0", "11:0", "12:0", "13:0"));
    ASSERT_THAT(rows<DongTaiComment>(), ElementsAre("21:0", "22:0", "23:0"));
    EXPECT_EQ(DongTaiSource::of(*stored(11))->content(), "原文");
    EXPECT_EQ(DongTaiSource::of(*stored(13))->content(), "后到的");
    EXPECT_EQ(stored(13)->content(), "转发");
    EXPECT_EQ(main().count<DongTaiSource>(), 2);
    EXPECT_EQ(main().count<FileTranslation>(), 3);
    push(
        {{.sid = 10, .state = 1}, {.sid = 11, .state = 1}, {.sid = 12, .state = 1}, {.sid = 13, .state = 1}});
    ASSERT_EQ(
        main().count<DongTaiComment>() + main().count<DongTaiSource>() + main().count<FileTranslation>(), 0);
  }
}

TEST_F(FeedService, AnOldPostWithTheSameWordsIsNotTakenForTheOneThatWaits) {
  DongTaiService::sendDongtai({.authorId = 1, .content = "早"});
  DongtaiSinglePacket yesterday = post(5, 1, "早");
  yesterday.dongtaiPacketContent->create_time -= 86400;
  push({yesterday});
  EXPECT_THAT(rows<DongTai>(), ElementsAre("5:0", "local:-1"));
}

// Its packet has taken the waiting row, and then the answer names another id.
TEST_F(FeedService, TheSameWordsFromAnotherDeviceTakeNothingAway) {
  push({post(10, 2, "原文")});
  const qint64 postId = DongTaiService::sendDongtai({.authorId = 1, .sourceId = 10, .content = "早"})->sId();
  DongTaiService::sendDongtaiComment(10, 1, 0, {}, "评论", 0, 0);
  const qint64 commentId = waitingComment();
  DongtaiSinglePacket other = post(11, 1, "早");
  other.dongtaiPacketContent->source_sid = 10;
  push({other, {.sid = 10, .dongtaiPacketComments = {comment(21, 1, "评论")}}});
  for (int times = 0; times < 2; ++times) {
    service.handDongtaiSend(ack(postId, 12, 0));
    service.handleDongTaiCommentSend(ack(commentId, 22, 0));
    EXPECT_THAT(rows<DongTai>(), ElementsAre("10:0", "11:0", "12:0"));
    EXPECT_THAT(rows<DongTaiComment>(), ElementsAre("21:0", "22:0"));
  }
  EXPECT_EQ(stored(12)->content(), "早");
  EXPECT_EQ(DongTaiSource::of(*stored(12))->content(), "原文");
}

TEST_F(FeedService, WhatIsDeletedBeforeItsAnswerIsDeletedAtTheServer) {
  push({post(10, 2, "原文")});
  const qint64 postId = DongTaiService::sendDongtai({.authorId = 1, .content = "早"})->sId();
  DongTaiService::deleteDongtai(postId);
  DongTaiService::sendDongtaiComment(10, 1, 0, {}, "评论", 0, 0);
  const qint64 commentId = waitingComment();
  DongTaiService::deleteDongtaiComment(*main().first<DongTaiComment>());

  service.handDongtaiSend(ack(postId, 11, 0));
  service.handleDongTaiCommentSend(ack(commentId, 21, 0));
  service.handleDongtaiCommentDel(ack(commentId, quint32(commentId), 4));  // it didn't know that id
  push({post(11, 1, "早"), {.sid = 10, .dongtaiPacketComments = {comment(21, 1, "评论")}}});
  EXPECT_THAT(rows<DongTai>(), ElementsAre("10:0", "11:1"));
  EXPECT_THAT(rows<DongTaiComment>(), ElementsAre("21:1"));
  service.handDongtaiDelSend(ack(11, 11, 0));
  service.handleDongtaiCommentDel(ack(21, 21, 0));
  EXPECT_THAT(rows<DongTai>(), ElementsAre("10:0"));
  EXPECT_THAT(rows<DongTaiComment>(), ElementsAre());
}

TEST_F(FeedService, ALikeThatWasTakenBackAndGivenAgainStays) {
  push({post(10, 2, "原文"), {.sid = 10, .dongtaiPacketComments = {like(50, 1)}}});
  const DongtaiPacketComment first = like(50, 1);
  DongTaiService::cancelZan(10, 1);  // the server doesn't hear of it
  DongTaiService::sendDongtaiZan(10, 1);
  service.handleDongTaiZanSend(ack(waitingComment(), 50, 4));
  EXPECT_THAT(rows<DongTaiComment>(), ElementsAre("50:0"));

  DongTaiService::cancelZan(10, 1);
  service.handleDongtaiCommentDel(ack(50, 50, 0));
  clock.advance(5);
  DongTaiService::sendDongtaiZan(10, 1);
  service.handleDongTaiZanSend(ack(waitingComment(), 51, 0));
  push({{.sid = 10, .dongtaiPacketComments = {first}}});  // late
  EXPECT_THAT(rows<DongTaiComment>(), ElementsAre("51:0"));
}

TEST_F(FeedService, EachCodeOfAnAnswerMeansWhatItDoesForItsRequest) {
  const struct {
    quint32 code;
    QStringList afterComment, afterLike, afterTakingBack, afterDeletion;
  } cases[] = {
      {0, {"50:0"}, {"50:0"}, {}, {}},
      {1, {}, {}, {"50:0"}, {"10:0"}},
      {2, {"gone"}, {"gone"}, {"gone"}, {}},
      {4, {}, {"50:0"}, {}, {"10:0"}},
  };
  bool isTold = false;
  const auto heard = observe(kDongtaiSendFailNotification, [&](const Notification&) { isTold = true; });
  for (const auto& [code, afterComment, afterLike, afterTakingBack, afterDeletion] : cases) {
    SCOPED_TRACE(code);
    isTold = false;
    service.handDongtaiSend(
        ack(DongTaiService::sendDongtai({.authorId = 1, .content = "新"})->sId(), 50, code));
    ManualClock::settle();
    EXPECT_EQ(main().count<DongTai>({"content = %@", QString("新")}), code == 0);
    EXPECT_EQ(isTold, code != 0);
    push({{.sid = 50, .state = 1}});
    const auto outcome = [this](void (DongTaiService::*handler)(const std::shared_ptr<TransAck3>&),
                                const std::shared_ptr<TransAck3>& answer) {
      (service.*handler)(answer);
      const QStringList left =
          stored(10) ? rows<DongTaiComment>() : QStringList(answer->sid == 10 ? "gone" : "unnamed");
      push({{.sid = 10, .state = 1}, post(10, 1, "文")});
      return left;
    };
    push({post(10, 1, "文")});
    DongTaiService::sendDongtaiComment(10, 1, 0, {}, "评论", 0, 0);
    EXPECT_EQ(outcome(&DongTaiService::handleDongTaiCommentSend, ack(waitingComment(), 50, code)),
              afterComment);
    DongTaiService::sendDongtaiZan(10, 1);
    DongTaiService::sendDongtaiZan(10, 1);
    DongTaiService::cancelZan(10, 1);  // too early
    EXPECT_EQ(outcome(&DongTaiService::handleDongTaiZanSend, ack(waitingComment(), 50, code)), afterLike);
    push({{.sid = 10, .dongtaiPacketComments = {like(50, 1)}}});
    DongTaiService::cancelZan(10, 1);
    EXPECT_FALSE(stored(10)->isMyLike());
    EXPECT_EQ(outcome(&DongTaiService::handleDongtaiCommentDel, ack(50, 50, code)), afterTakingBack);
    DongTaiService::deleteDongtai(10);
    push({post(10, 1, "文")});  // while its deletion is under way
    EXPECT_THAT(rows<DongTai>(), ElementsAre("10:1"));
    service.handDongtaiDelSend(ack(10, 10, code));
    EXPECT_EQ(rows<DongTai>(), afterDeletion);
  }
}

TEST_F(FeedService, ListsAnnounceWhatIsMissingAndRemoveWhatIsGone) {
  save([](SaveContext& save) { save.create<SystemSetting>(); });
  push({post(10, 2, "有"), post(11, 2, "删")});
  const QByteArray list = wire::bytes(3U, 12U, 9U, 700U, 0U, 10U, 2U, 500U, 0U, 11U, 2U, 600U, 1U);
  for (int i = 0; i < 2; ++i) service.handDongtaiListSync(decoded<DongtaiListSync>(30013, list));
  EXPECT_THAT(rows<DongTai>(), ElementsAre("10:0"));
  EXPECT_EQ(main().count<UnRecvDongTaiList>(), 1);
  EXPECT_EQ(main().count<Person>("personId = 9"), 1);
  EXPECT_EQ(main().maximum<SystemSetting>("dongTaiListTime").real(), 700);
  EXPECT_THAT(DongTaiService::dongtaisToSelect({3, 4}, 0), ElementsAre(10, 12, 3, 4));
  EXPECT_THAT(DongTaiService::dongtaisToSelect({3}, 9), ElementsAre(12));
  push({post(12, 9, "来了")});
  EXPECT_EQ(main().count<UnRecvDongTaiList>(), 0);
}

TEST_F(FeedService, AnAuthorsListAnnouncesHisPostsAndChangedOnesAreOnlyNoted) {
  push({post(10, 2, "有"), post(11, 2, "删")});
  service.handFriendDongtaiListSelect(decoded<FriendDongtaiListSelect>(
      30023, wire::bytes(2U, 3U, 10U, 500U, 0U, 11U, 600U, 1U, 12U, 700U, 0U)));
  for (const quint32 time : {800U, 900U}) {
    service.handDongtaiUpdateListSelect(
        decoded<DongtaiUpdateListSelect>(30031, wire::bytes(0U, 1U, 20U, time)));
  }
  EXPECT_EQ(DongTai::maxDongTaiId(main()), 10);
  EXPECT_EQ(UnRecvDongTaiList::maxDongTaiId(main()), 12);
  EXPECT_THAT(DongTaiService::dongtaisToSelect({}, 2), ElementsAre(10, 12));
  const auto changed = main().find<UnRecvDongTaiList>("type = 2");
  ASSERT_EQ(changed.size(), 1);
  EXPECT_EQ(changed[0]->updateTime(), feed::fromWire(900));
}

TEST_F(FeedService, WhoHasLeftTakesAllThatHeWroteAlongAndNothingElse) {
  DongtaiSinglePacket his = post(10, 2, "他的", 1), other = post(11, 3, "别人的");
  his.dongtaiPacketComments = {comment(20, 3, "评")};
  other.dongtaiPacketComments = {comment(21, 2, "评"), like(22, 2), comment(23, 1, "留")};
  push({his, other});
  notices({{.sid = 1, .authorId = 2, .dongtaiId = 11}, {.sid = 2, .authorId = 3, .dongtaiId = 10}});
  const double before = stored(11)->commentTime();
  save([](SaveContext& save) { DongTaiService::cleanDongtaiWithContact(2, save); });
  EXPECT_THAT(rows<DongTai>(), ElementsAre("11:0"));
  EXPECT_EQ(stored(11)->commentCountStr() + stored(11)->likeCountStr(), "10");
  EXPECT_GT(stored(11)->commentTime(), before);
  EXPECT_THAT(rows<DongTaiComment>(), ElementsAre("23:0"));
  EXPECT_THAT(rows<MessageList>(), ElementsAre("2:1"));
  EXPECT_EQ(main().count<FileTranslation>(), 0);
}

TEST_F(FeedService, TheRestOfALongPacketDoesNotReachTheNextAccount) {
  // The worker may be through before the main thread has changed the account; then it is tried again.
  for (quint32 round = 0; round < 100; ++round) {
    const auto packet = std::make_shared<DongtaiPacket>();
    for (quint32 sid = 1; sid <= 40; ++sid) packet->dongtaiSinglePackets << post(round * 40 + sid, 2, "内部");
    const auto posts = accountStore().live<DongTai>();
    const auto answers = std::make_shared<LiveResultsDelegate>();
    bool hasBegun = false;
    answers->didChangeContent = [&] {
      if (std::exchange(hasBegun, true)) return;
      runOnMain([] {
        const auto next = std::make_shared<Accountx>();
        next->setAccount("malong@yunshan.com");
        Accountx::setCurrentAccount(next);
        EXPECT_TRUE(DbManager::setupDbWithAccount());
      });
    };
    posts->delegate = answers;
    ThreadManager::executeInBackgroundWithBlock(forThisAccount([&] { service.handleDongtaiPacket(packet); }));
    ManualClock::settle();
    EXPECT_EQ(main().count<DongTai>(), 0);
    signIn("linyue@yunshan.com");
    const int stored = main().count<DongTai>() - int(round * 40);
    ASSERT_GT(stored, 0);
    if (stored < 40) return;
  }
  FAIL() << "No packet was cut off";
}

TEST_F(FeedService, PushesThatMeetAFullDiskAreSavedLaterInTheirOrder) {
  DongtaiPacketComment removal = comment(21, 3, "");
  removal.actionType = 1;
  {
    const FullDisk full;
    QList<DongtaiSinglePacket> posts;
    for (quint32 sid = 1; sid <= 10; ++sid) posts << post(sid, 2, "文");
    posts.last().dongtaiPacketComments = {comment(21, 3, "评"), comment(22, 3, "论")};
    push(posts);
    push({{.sid = 10, .dongtaiPacketComments = {removal}}, {.sid = 3, .state = 1}});
    notices({{.sid = 4, .dongtaiId = 10}});
    const auto list = std::make_shared<DongtaiListSync>();
    list->dongTaiLists.append({11, 2, now(), 0});
    service.handDongtaiListSync(list);
    clock.advance(10);
    ASSERT_EQ(main().count<DongTai>(), 0);
  }
  clock.advance(3);
  EXPECT_EQ(main().count<DongTai>(), 9);
  EXPECT_FALSE(stored(3));
  EXPECT_THAT(rows<DongTaiComment>(), ElementsAre("22:0"));
  EXPECT_THAT(rows<MessageList>(), ElementsAre("4:0"));
  EXPECT_EQ(main().count<UnRecvDongTaiList>("sId = 11"), 1);
}

TEST_F(FeedService, NoticesAreReadMarkedDeletedAndPutBack) {
  noticeService.handleDongtaiMessageListSelect(
      decoded<DongtaiMessageListSelect>(30021, wire::bytes(900U, 1U, 2U, 1U, 0U, 2U, 0U)));
  EXPECT_EQ(main().count<MessageList>(MessageList::listed()), 0) << "they only hold places";
  noticeService.handleDongtaiMessageSelect(
      decoded<DongtaiMessageSelect>(30025, wire::bytes(0U, 3U, 1U, 0U, 3U, now(), 2U, 10U, 20U, 2U, 0U, 1U,
                                                       now(), 3U, 10U, 21U, 3U, 0U, 0U, now(), 3U, 11U, 0U)));
  EXPECT_EQ(main().count<MessageList>(MessageList::unread()), 2);
  noticeService.handleDongtaiMessageListSelect(
      decoded<DongtaiMessageListSelect>(30021, wire::bytes(901U, 2U, 0U)));
  EXPECT_EQ(main().count<MessageList>(MessageList::unread()), 1)
      << "another device has read up to the second";

  DongtaiPacketComment removal = comment(21, 3, "");
  removal.actionType = 1;
  push({post(10, 1, "文"), {.sid = 10, .dongtaiPacketComments = {comment(21, 3, "评"), removal}}});
  EXPECT_THAT(rows<MessageList>(), ElementsAre("1:0", "2:1", "3:0"));

  const auto answer = [this](quint32 transid, quint32 code) {
    noticeService.handleDongtaimessageDelete(decoded<TransAck2>(30029, wire::bytes(transid, code, now())));
  };
  answer(FeedNotices::deleteDongtaiMessage(2), 0);
  const quint32 all = FeedNotices::deleteAllDongtaiMessages();
  notices({{.sid = 4, .dongtaiId = 10}});
  EXPECT_THAT(rows<MessageList>(), ElementsAre("1:3", "3:3", "4:0"));
  answer(all, 1);
  EXPECT_THAT(rows<MessageList>(), ElementsAre("1:0", "3:0", "4:0"));

  QList<DongtaiMessage> dead;
  for (quint32 sid = 100; sid < 205; ++sid) dead.append({.sid = sid, .state = 1, .dongtaiId = 10});
  notices(dead);
  EXPECT_EQ(main().minimum<MessageList>("sId", "state = 1").integer(), 105);
  EXPECT_EQ(main().count<MessageList>("state = 0"), 3);
}

TEST_F(FeedService, APostForDepartmentsIsSeenByThoseAndItsAuthorAlone) {
  for (const quint32 author : {1U, 2U}) {
    DongtaiSinglePacket limited = post(10 + author, author, "限");
    limited.dongtaiPacketContent->recv_type = 1;
    limited.dongtaiPacketContent->recvDepPackets = {{.recv_dep_ids = {12, 7, 345}}};
    push({limited});
  }
  for (const auto& [deptId, sees] : {std::pair(12, 1), {7, 1}, {345, 1}, {34, 0}, {1, 0}, {45, 0}, {0, 0}}) {
    save([id = deptId](SaveContext& save) {
      auto* department = save.create<Department>();
      department->setDeptId(id);
      save.first<Person>("personId = 1")->setDepartment(department);
    });
    EXPECT_EQ(main().count<DongTai>(DongTai::filterPredicate("authorId = 2")), sees) << deptId;
    EXPECT_EQ(main().count<DongTai>(DongTai::filterPredicate("authorId = 1")), 1) << "the user's own";
  }
}

TEST_F(FeedService, AMentionIsNamedOnceItsPersonIsKnown) {
  DongtaiSinglePacket early = post(10, 2, "请看");
  early.dongtaiPacketContent->atids = {{2, 77}};
  push({early});
  EXPECT_FALSE(stored(10)->displayContentInfo()->displayContent.contains("王五"));
  addPerson(77, "王五");
  EXPECT_EQ(stored(10)->displayContentInfo()->displayContent, "请看@王五");
}

TEST_F(FeedService, LocalIdsCountDownAndBeginAgain) {
  UserDefaults::standard().set("kGlobleDongtaiIdKey", 0x80000001U);
  EXPECT_THAT(
      (std::array{DongTai::createDongtaiId(), DongTai::createDongtaiId(), DongTai::createDongtaiId()}),
      ElementsAre(0x80000000, 0xFFFFFFFF, 0xFFFFFFFE));
}

TEST_F(FeedService, TimesAreToldAsPeopleDo) {
  for (const auto& [minutes, text] : {std::pair(-5, "刚刚"),
                                      {0, "刚刚"},
                                      {59, "59分钟前"},
                                      {90, "1小时前"},
                                      {91, "2小时前"},
                                      {1410, "23小时前"},
                                      {1411, "..月..日 ..:.."},
                                      {600000, "....年..月..日 ..:.."}}) {
    EXPECT_TRUE(QRegularExpression(QString("^%1$").arg(text))
                    .match(feed::timeDesc(feed::now() - minutes * 60))
                    .hasMatch())
        << minutes;
  }
}

}  // namespace
