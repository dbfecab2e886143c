#include "platform/base/files.h"
#include "platform/objects/save_context.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/feed/dong_tai_service.h"
#include "store/feed/records/dongtai_packet.h"
#include "store/received_test.h"
#include "store/receiving/save_backlog.h"
#include "store/records/messages/base_chat_recv_vo.h"
#include "transfer/file_translation.h"
#include "transfer/records/offline_file_feedback.h"
#include "transfer/records/send_off_line_file.h"
#include "transfer/records/send_off_line_file_group.h"
#include "utilities/files.h"

namespace {

class ReceivedFiles : public ReceivedTest {
 protected:
  static SendOffLineFile notice(quint32 recvSid, const QString& name) {
    SendOffLineFile notice;
    notice.mRecvSidLow = recvSid;
    notice.updateTime = kTime;
    notice.mFrom = 2;
    notice.mTo = 1;
    notice.mFileId = 9;
    notice.mFileSizeHigh = 1;
    notice.mFileSizeLow = 5;
    notice.mFileName = name;
    return notice;
  }
};

}  // namespace

TEST_F(ReceivedFiles, HaveAPlaceOfTheirOwnInTheAccountsFolders) {
  const QString account = "linyue@yunshan.com/";
  files::createFolder(account + "doc");
  files::createFile(account + "doc/report(2).pdf");
  files::createFile(account + "doc/half.txt.tmp");
  struct Case {
    QString sent, shown, path;
  };
  const Case cases[] = {
      {"D:\\docs\\report.pdf", "report.pdf", "doc/report.pdf"},
      {"report.pdf", "report.pdf", "doc/report(1).pdf"},
      {"report.pdf", "report.pdf", "doc/report(3).pdf"},
      {"half.txt", "half.txt", "doc/half(1).txt"},
      {"../../conf/a.plist", "../../conf/a.plist", "other/a.plist"},
      {"a.plist", "a.plist", "other/a(1).plist"},
      {"b.zip.tmp", "b.zip.tmp", "other/b.zip.tmp"},  // where b.zip would arrive
      {"b.zip", "b.zip", "other/b(1).zip"},
      {"a.plist.tmp", "a.plist.tmp", "other/a.plist(1).tmp"},
      {"logs.tar.gz", "logs.tar.gz", "other/logs.tar.gz"},
      {"logs.tar.gz", "logs.tar.gz", "other/logs(1).tar.gz"},  // archive managers go by the whole ending
      {"a.part2.rar", "a.part2.rar", "other/a.part2.rar"},
      {"a.part2.rar", "a.part2.rar", "other/a(1).part2.rar"},
      {"..", "..", "other/file"},
      {"相片.png", "相片.png", "fileImage/相片.png"},
  };
  quint32 recvSid = 0;
  for (const Case& c : cases) {
    SCOPED_TRACE(c.sent.toStdString());
    auto* chat = receive(notice(++recvSid, c.sent), 41).chat;
    ASSERT_TRUE(chat);
    auto* message = main().first<SingleChatDetail>({"recvSid = %lld", recvSid});
    ASSERT_TRUE(message && message->fileTranslations().size() == 1);
    auto* file = message->fileTranslations().first();
    EXPECT_EQ(file->name(), c.shown);
    EXPECT_EQ(file->filePath(), account + c.path);
    EXPECT_EQ(file->size(), (1LL << 32) + 5);
    EXPECT_TRUE(file->unRead());
    ASSERT_EQ(chat->fileTranslations().size(), 1);
    EXPECT_EQ(chat->fileTranslations().first()->filePath(), file->filePath());
  }
  EXPECT_FALSE(receive(notice(recvSid, "again.txt"), 41).chat);
}

TEST_F(ReceivedFiles, StandInTheConversationOfWhoSentThem) {
  auto* chat = receive(notice(1, "a.txt"), 41).chat;
  EXPECT_EQ(chat->unReadNum(), 1);
  EXPECT_EQ(chat->recentChat()->type(), kRecentSingleChat);

  auto own = notice(2, "a.txt");
  own.mFrom = 1;
  own.mTo = 3;
  const auto sent = receive(own, 41);
  EXPECT_TRUE(sent.record->isRead);
  EXPECT_EQ(sent.chat->partners().first()->personId(), 3);
  EXPECT_EQ(sent.chat->unReadNum(), 0);

  own.mRecvSidLow = 3;
  own.mTo = 1;
  auto* dataLine = receive(own, 224).chat;
  EXPECT_EQ(dataLine->recentChat()->type(), kRecentDataLine);
  EXPECT_EQ(dataLine->unReadNum(), 1);
  EXPECT_EQ(main().first<SingleChatDetail>({"recvSid = 3"})->usbLink(), 7);
}

TEST_F(ReceivedFiles, OfOneSecondKeepTheirOrderAndAnAnswerFromTheComputerReadsThem) {
  receive(notice(1, "a.txt"), 41);
  auto* chat = receive(notice(2, "b.txt"), 41).chat;
  EXPECT_EQ(chat->recentChat()->realUnReadNum(), 2);

  auto answer = notice(3, "c.txt");
  std::swap(answer.mFrom, answer.mTo);
  EXPECT_EQ(receive(answer, 41).chat, chat);
  EXPECT_EQ(messages<SingleChatDetail>(), QStringList({"0.0000 ", "0.5000 ", "0.7500 "}));
  EXPECT_EQ(chat->unReadNum(), 0);
  EXPECT_EQ(chat->recentChat()->unReadNum(), 0);
}

// Nine pictures from the phone, and a file from here within the same nine seconds: the receivers saw one of
// the two twice.
TEST_F(ReceivedFiles, OfTheUsersOtherDevicesShareNoIdWithThoseFromHere) {
  const auto receivePicture = [this](quint32 id, quint32 senderId) {
    BaseChatRecvVo message;
    message.recvSid = id;
    message.time = kTime;
    message.type = 1;
    message.senderId = senderId;
    message.recverIds = {senderId == 1 ? 3U : 1U};
    message.context = QString("[\\INSPICID:%1]").arg(id);
    message.files = {AttachInfoVo()};
    message.files[0].attachId = id;
    EXPECT_TRUE(receive(message, 74).chat);
  };
  const auto receiveFile = [this](quint32 id) {
    auto file = notice(id, "a.txt");
    std::swap(file.mFrom, file.mTo);
    file.mFileId = id;
    EXPECT_TRUE(receive(file, 41).chat);
  };
  const auto receiveFileToSeveral = [this](quint32 id) {
    SendOffLineFileGroup file;
    file.mRecvSid = file.fileId = id;
    file.senderId = 1;
    receive(file, 43);
  };
  DongTaiService feed{std::make_shared<SaveBacklog>()};
  const auto receivePost = [&feed](quint32 id) {
    const auto packet = std::make_shared<DongtaiPacket>();
    packet->dongtaiSinglePackets = {
        {.sid = 5, .dongtaiPacketContent = DongtaiPacketContent{.authorId = 1, .imagePackets = {{id}}}}};
    feed.handleDongtaiPacket(packet);
    ManualClock::settle();
  };
  const std::function<void(quint32)> ways[] = {[&](quint32 id) { receivePicture(id, 1); }, receiveFile,
                                               receiveFileToSeveral, receivePost};
  quint32 last = FileTranslation::createFileId();
  for (const auto& receiveFirst : ways) {
    const quint32 first = last + 5;
    receiveFirst(first);
    last = FileTranslation::createFileId();
    EXPECT_GT(last, first + 8);
  }
  receivePicture(last + 100, 2);
  receivePicture(std::numeric_limits<quint32>::max(), 1);
  EXPECT_EQ(FileTranslation::createFileId(), last + 2) << "others, or a clock that is years ahead";
}

TEST_F(ReceivedFiles, OfGroupsKeepTheirOrder) {
  save([](SaveContext& save) { save.create<PublicGroupChat>()->setChatId(50); });
  SendOffLineFileGroup notice;
  notice.updateTime = kTime;
  notice.senderId = 2;
  notice.partnerIds = {1, 2, 3};
  notice.createrId = 3;
  notice.chatId = 40;
  notice.fileName = "a.txt";
  for (notice.mRecvSid = 1; notice.mRecvSid <= 2; ++notice.mRecvSid) EXPECT_TRUE(receive(notice, 43).chat);
  EXPECT_EQ(messages<GroupChatDetail>(), QStringList({"0.0000 ", "0.5000 "}));
  auto* chat = main().first<GroupChat>();
  EXPECT_EQ(chat->partners().size(), 2);
  EXPECT_EQ(chat->recentChat()->unReadNum(), 2);

  notice.senderId = 1;
  EXPECT_FALSE(receive(notice, 43).chat) << "the user's own";
  notice.senderId = 2;
  notice.createrId = 0;
  EXPECT_FALSE(receive(notice, 43).chat) << "a group that isn't stored";
  notice.chatId = 50;
  EXPECT_EQ(receive(notice, 43).chat, main().first<PublicGroupChat>());
}

TEST_F(ReceivedFiles, AreReportedAsReceived) {
  OfflineFileFeedback feedback;
  feedback.fromId = 2;
  feedback.toId = 1;
  feedback.sizeLow = 2048;
  feedback.sidLow = 5;
  feedback.sendTime = kTime;
  feedback.recvType = 1;
  feedback.fileName = "a.txt";
  EXPECT_FALSE(receive(feedback, 270).chat) << "no conversation is made for it";
  auto* chat = receive(notice(1, "b.txt"), 41).chat;
  EXPECT_EQ(receive(feedback, 270).chat, chat);
  EXPECT_EQ(chat->content(), "对方在移动端已成功接收文件“a.txt”(2KB)");
  EXPECT_EQ(chat->style(), "kNoticeMessageFlag+kOfflineFileFeedbackFlag");
  EXPECT_EQ(chat->unReadNum(), 2);
  EXPECT_TRUE(chat->fileTranslations().isEmpty());
  EXPECT_EQ(main().count<FileTranslation>(), 1);
  feedback.sidLow = 6;
  feedback.recvType = 0;
  receive(feedback, 270);
  EXPECT_TRUE(chat->content().startsWith("对方在电脑端"));
}
