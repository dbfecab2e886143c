#include "all_records.h"
#include "directory/records/organisation/domain_group_vo.h"
#include "support/wire.h"

#include <gtest/gtest.h>

namespace {

template <class Record>
qsizetype length() {
  const QByteArray packet = Record().toData();
  EXPECT_EQ(Messagex::fastParseWithData(packet)->mLen, packet.size());
  return packet.size();
}

QByteArray hex(QByteArray spaced) { return spaced.replace(' ', ""); }

}  // namespace

// The lengths that the servers expect in the headers.
TEST(SentRecords, HaveTheLengthThatTheServerExpects) {
  EXPECT_EQ(length<MessageAck>(), 16);
  EXPECT_EQ(length<MailBox2>(), 268);
  EXPECT_EQ(length<LoginHandle>(), 432);
  EXPECT_EQ(length<AppLogin>(), 424);
  EXPECT_EQ(length<MServerLogin>(), 420);
  EXPECT_EQ(length<TransSid>(), 20);
  EXPECT_EQ(length<MessagePushSet>(), 20);
  EXPECT_EQ(length<EnforceLogout>(), 20);
  EXPECT_EQ(length<SendOffLineFile>(), 1056);
  EXPECT_EQ(length<OfflineFileFeedback>(), 304);
  EXPECT_EQ(length<TempFriendHandle>(), 24);
  EXPECT_EQ(length<SingleMediaInvite>(), 40);
  EXPECT_EQ(length<SingleMediaAnswer>(), 40);
  EXPECT_EQ(length<OrganizationConfSelect>(), 16);
  EXPECT_EQ(length<ContactSelectSingleVo>(), 68);
  EXPECT_EQ(length<ContactConfSelect>(), 16);
  EXPECT_EQ(length<AddFriendHandle>(), 220);
  EXPECT_EQ(length<AddFriendReplyHandle>(), 224);
  EXPECT_EQ(length<DeleteFriendHandle>(), 24);
  EXPECT_EQ(length<GroupJoinRequest>(), 216);
  EXPECT_EQ(length<GroupJoinReplay>(), 24);
  EXPECT_EQ(length<GroupingCreate>(), 80);
  EXPECT_EQ(length<GroupCreate>(), 848);
  EXPECT_EQ(length<GroupUpdate>(), 852);
  EXPECT_EQ(length<GroupDelete>(), 20);
  EXPECT_EQ(length<GroupSetLevel>(), 28);
  EXPECT_EQ(length<GroupQuery>(), 84);

  MessageSyncRequest request;
  request.contextIdentifier = kWServerContext;
  EXPECT_EQ(request.toData().size(), 20);
  request.contextIdentifier = kPXWServerContext;
  EXPECT_EQ(request.toData().size(), 24);

  // All keys go out, whatever the count before them says.
  ContactSelectMultiple others;
  others.munm = 20;
  others.mKey = QList<quint16>(23, 256);
  EXPECT_EQ(others.toData().size(), 76);
  ContactSearchMultiple search;
  search.keys = QList<quint16>(20, 1);
  EXPECT_EQ(search.toData().size(), 848);
}

TEST(SentRecords, ATextGoesOutWithItsReceiversAndMentions) {
  BaseChatSendVo text;
  text.setCmd(74);
  text.type = 1;
  text.senderId = 5;
  text.recverIds = {7};
  text.context = "hi";
  text.countFields();
  QByteArray packet = text.packets().first();
  Messagex::stamp(packet, 10, 0x01020304);
  EXPECT_EQ(packet.toHex(),
            hex("002e 004a 0000000a 01020304 00000001 00000005 00000001 00000007 00000000 00000002 6869"
                "00000000 00000000"));

  text.atInfos = YWChatInfo::parseWithString("3,1024|bad|70000,0|");
  text.countFields();
  EXPECT_EQ(text.toData().last(16).toHex(), hex("00000002 0003 00000400 1170 00000000"));
  EXPECT_EQ(AtInfo::convertToInfoStringWithAtInfos({{3, 1024}, {10, 0}}), "3,1024|10,0");
}

TEST(ReceivedRecords, APushedTextCarriesItsIdAndTime) {
  const QByteArray packet = QByteArray::fromHex(
      "003a004a00000003010203044e000000000000006553f100"
      "0000000100000005000000010000000700000000000000026869"
      "0000000000000000");
  const auto chat = std::dynamic_pointer_cast<BaseChatRecvVo>(
      DataHandleFactory::dataHandleWithPacket(packet, kWServerContext));
  ASSERT_TRUE(chat);
  EXPECT_EQ(chat->recvSid, 78u);
  EXPECT_EQ(chat->time, 1700000000u);
  EXPECT_EQ(chat->recverIds, QList<quint32>{7});
  EXPECT_EQ(chat->context, "hi");
}

// A fetched message is what its sender sent, behind what the server keeps beside it.
TEST(ReceivedRecords, AFetchedMessageTakesIdAndTimeFromItsEnvelope) {
  const auto fetch = [](quint32 kind, quint32 isRead, const QByteArray& wrapped) {
    ByteWriter packet;
    packet.writeData(Messagex::messageWithCMD(214).toData());
    packet.writeInt32(kind);
    packet.writeInt32(1700000000);
    packet.writeLong(0x0000000500000007);
    packet.writeInt32(isRead);
    packet.writeData(wrapped);
    const auto record = DataHandleFactory::dataHandleWithPacket(packet.take(), kWServerContext);
    return record ? std::static_pointer_cast<MessageGet>(record)->message : nullptr;
  };

  BaseChatSendVo text;
  text.type = 1;
  text.context = "hi";
  text.countFields();
  const auto chat = std::dynamic_pointer_cast<BaseChatRecvVo>(fetch(1, 1, text.toData()));
  ASSERT_TRUE(chat);
  EXPECT_EQ(chat->context, "hi");
  EXPECT_EQ(chat->recvSid, 0x0000000500000007u);
  EXPECT_EQ(chat->time, 1700000000u);
  EXPECT_TRUE(chat->isRead);
  EXPECT_FALSE(std::dynamic_pointer_cast<BaseChatRecvVo>(fetch(1, 2, text.toData()))->isRead);

  SendOffLineFile file;
  file.isPushed = true;
  file.setCmd(224);
  file.mFileName = "报告.pdf";
  const auto notice = std::dynamic_pointer_cast<SendOffLineFile>(fetch(14, 0, file.toData()));
  ASSERT_TRUE(notice);
  EXPECT_EQ(notice->cmd(), 224);
  EXPECT_EQ(notice->mFileName, "报告.pdf");
  EXPECT_EQ(notice->mRecvSidHigh, 5u);
  EXPECT_EQ(notice->mRecvSidLow, 7u);

  AddFriendNotifyHandle request;
  request.setCmd(199);
  request.friendid = 9;
  const auto friendRequest = std::dynamic_pointer_cast<AddFriendNotifyHandle>(fetch(11, 0, request.toData()));
  ASSERT_TRUE(friendRequest);
  EXPECT_EQ(friendRequest->friendid, 9u);
  EXPECT_EQ(friendRequest->recvSid(), 0x0000000500000007u);

  EXPECT_FALSE(fetch(13, 0, {})) << "no record, and no failure";
}

TEST(ReceivedRecords, AListThatWasCutOffKeepsItsWholeEntries) {
  MessageListSync list;
  list.setCmd(212);
  list.messageListSyncType = {{.type = 2}, {.type = 8}};
  MessageChat group{.createrId = 3, .chatId = 40, .sids = {{1, 11, 0}, {2, 12, 0}}, .type = 2};
  list.messageListSyncType[0].chats = {group, group};
  list.messageListSyncType[1].chats = {{.sids = {{3, 13, 1}}, .type = 8}};
  list.countFields();
  const QByteArray packet = list.packets().first();
  const struct {
    qsizetype cut;
    QList<QList<qsizetype>> sids;  // how many, by kind and conversation
  } cases[] = {
      {0, {{2, 2}, {1}}},
      {1, {{2, 2}, {}}},
      {29, {{2, 1}}},
      {90, {{1}}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.cut);
    const auto read = std::dynamic_pointer_cast<MessageListSync>(
        DataHandleFactory::dataHandleWithPacket(packet.chopped(c.cut), kWServerContext));
    ASSERT_TRUE(read);
    QList<QList<qsizetype>> sids;
    for (const MessageListSyncType& kind : read->messageListSyncType) {
      sids.append(QList<qsizetype>());
      for (const MessageChat& chat : kind.chats) sids.last().append(chat.sids.size());
    }
    EXPECT_EQ(sids, c.sids);
  }
}

TEST(ReceivedRecords, ReadStatesNameAConversationByTheIdsOfItsKind) {
  ReadStateSet set;
  set.setCmd(215);
  set.addReadStateWithType(1, 7, 0, 100);
  set.addReadStateWithType(2, 3, 40, 500);
  set.addReadStateWithType(1, 8, 0, 101);
  set.addReadStateWithType(8, 0, 0, 102);
  EXPECT_EQ(set.count, 3u);
  EXPECT_EQ(set.toData().size(), 4 + (8 + 2 * 12) + (8 + 16) + (8 + 8));
  const auto read = std::dynamic_pointer_cast<ReadStateSet>(
      DataHandleFactory::dataHandleWithPacket(set.packets().first(), kWServerContext));
  ASSERT_TRUE(read);
  ASSERT_EQ(read->readStates.size(), 3);
  EXPECT_EQ(read->readStates[0].chatReadStates[1].personId, 8u);
  EXPECT_EQ(read->readStates[1].chatReadStates[0].chatId, 40u);
  EXPECT_EQ(read->readStates[1].chatReadStates[0].recvSid, 500u);
}

TEST(ReceivedRecords, AnswersWithoutDetailsEndEarly) {
  GroupSelectResultVo groups;
  groups.setCmd(132);
  groups.groupInfos = {{.groupId = 1, .state = 2, .updateTime = 9},
                       {.groupId = 2, .state = 1, .updateTime = 9}};
  groups.groupInfos[1].detail.emplace().name = "项目组";
  groups.countFields();
  const auto read = std::dynamic_pointer_cast<GroupSelectResultVo>(
      DataHandleFactory::dataHandleWithPacket(groups.packets().first(), kWServerContext));
  ASSERT_TRUE(read);
  EXPECT_FALSE(read->groupInfos[0].detail);
  ASSERT_TRUE(read->groupInfos[1].detail);
  EXPECT_EQ(read->groupInfos[1].detail->name, "项目组");

  // Taken for a group without members, another number than 0 would cost the user all organisations.
  for (const quint32 number : {0u, 7u}) {
    const auto nothing = std::dynamic_pointer_cast<DomainGroupVo>(DataHandleFactory::dataHandleWithPacket(
        Messagex::messageWithCMD(79, 16).toData() + wire::bytes(number), kWServerContext));
    ASSERT_TRUE(nothing) << "no other organisations";
    EXPECT_EQ(nothing->gId, 0u);
  }
}

TEST(SentRecords, AWholePostIsAskedForWithoutATime) {
  DongtaiSelect select;
  select.transId = 5;
  select.dongtaiSelectMsgs = {{12, 1, 100}, {13, 2, 200}};
  select.countFields();
  EXPECT_EQ(select.toData(), wire::bytes(5u, 2u, 12u, 1u, 13u, 2u, 200u));
}

TEST(SentRecords, NoticesAreAskedForByIdsAndAPersonsPostsByTime) {
  DongtaiMessageListSend notices;
  notices.transId = 5;
  notices.ids = {12, 13};
  notices.countFields();
  EXPECT_EQ(notices.toData(), wire::bytes(5u, 2u, 12u, 13u));

  FriendDongtaiListQuery posts;
  posts.contactid = 8;
  posts.updateTime = 100;
  EXPECT_EQ(posts.toData().mid(Messagex::kSize), wire::bytes(8u, 100u));
}

TEST(ReceivedRecords, APostComesWithItsContentOrOnlyWithWhatHappenedToIt) {
  using namespace wire;
  const QByteArray body =
      bytes(5u, 2u) +
      // The first was deleted. The second is for two departments, has a picture, a like and a comment.
      bytes(12u, 1u, 1u, 0u) +
      bytes(13u, 0u, 0u, 8u, 100u, 1u, Counted{"早"}, 0u, 0u, 1u, 0u, 1u, 2u, 3u, 7u, 1u, 77u, 4000u, 20u,
            10u) +
      bytes(2u, 1u, 5u, 101u, 9u, 0u) + bytes(0u, 6u, 102u, 9u, 0u, 0u, 0u, Counted{"好"}, 0u);
  DongtaiPacket packet;
  ASSERT_TRUE(packet.parseWithData(body));
  ASSERT_EQ(packet.dongtaiSinglePackets.size(), 2);
  EXPECT_FALSE(packet.dongtaiSinglePackets[0].dongtaiPacketContent);
  const DongtaiSinglePacket& post = packet.dongtaiSinglePackets[1];
  ASSERT_TRUE(post.dongtaiPacketContent);
  EXPECT_EQ(post.dongtaiPacketContent->recvDepPackets[0].recv_dep_ids, (QList<quint32>{3, 7}));
  EXPECT_EQ(post.dongtaiPacketContent->imagePackets[0].imageId, 77u);
  ASSERT_EQ(post.dongtaiPacketComments.size(), 2);
  EXPECT_EQ(post.dongtaiPacketComments[1].content.content, "好");
  EXPECT_EQ(packet.toData(), body);
}

TEST(ReceivedRecords, MailTellsSenderAndTitleAsBase64) {
  using namespace wire;
  const QByteArray mail = bytes(Counted{"linyue"}, Counted{"m1"}, Counted{"6ZmI6buY"}, Counted{"?"});
  const auto notice = std::dynamic_pointer_cast<MailNotify>(DataHandleFactory::dataHandleWithPacket(
      Messagex::measured(Messagex::messageWithCMD(8).toData() + bytes(quint32(mail.size())) + mail),
      kMServerContext));
  ASSERT_TRUE(notice);
  EXPECT_EQ(notice->mailNotifyContent.mailSid, "m1");
  EXPECT_EQ(notice->mailNotifyContent.getSenderName(), "陈默");
  EXPECT_EQ(notice->mailNotifyContent.getTitle(), "");

  MailPushMessage list;
  ASSERT_TRUE(list.parseWithData(bytes(1u, 19u, 2u, 1u) + mail + bytes(1u) + mail));
  EXPECT_EQ(list.mailNotifyDetails[0].mailNotifys[1].mailNotifyContent.getSenderName(), "陈默");
}

TEST(ReceivedRecords, ALoginAnswerTellsTheLastLoginTheDirectoryAndTheCode) {
  using namespace wire;
  const auto read = [](quint16 cmd, const QString& context, const QByteArray& body) {
    return DataHandleFactory::dataHandleWithPacket(
        Messagex::measured(Messagex::messageWithCMD(cmd).toData() + body), context);
  };
  const QByteArray code = bytes(Fixed{"2309737967", 33}, Zeros{3});
  const auto im =
      std::dynamic_pointer_cast<LoginResult>(read(4, kWServerContext, bytes(1u, 1700000000u, 2u) + code));
  ASSERT_TRUE(im);
  EXPECT_EQ(std::tuple(im->mAck, im->lastLoginTime, im->orgType, im->securityCode),
            std::tuple(1u, 1700000000u, 2u, "2309737967"));
  const auto app =
      std::dynamic_pointer_cast<AppLoginResult>(read(30003, kAppServerContext, bytes(1u) + code));
  ASSERT_TRUE(app);
  EXPECT_EQ(std::tuple(app->mAck, app->securityCode), std::tuple(1u, "2309737967"));
}

TEST(ReceivedRecords, OfTheAppServerMayBeABareHeader) {
  const QByteArray packet = Messagex::messageWithCMD(30005, 12).toData();
  const auto record = DataHandleFactory::dataHandleWithPacket(packet, kAppServerContext);
  ASSERT_TRUE(std::dynamic_pointer_cast<BareHeader>(record));
  EXPECT_EQ(record->cmd(), 30005);
}

TEST(ReceivedRecords, ThatNoCommandBringsCanBeRead) {
  using namespace wire;
  GroupTransAck2 answer;
  ASSERT_TRUE(answer.parseWithData(Messagex::messageWithCMD(143, 32).toData() +
                                   bytes(5u, 6u, 7u, S{1}, Zeros{2}, 100u)));
  EXPECT_EQ(answer.transid, 5u);
  EXPECT_EQ(answer.reqid, 6u);
  EXPECT_EQ(answer.sid, 7u);
  EXPECT_EQ(answer.state, 1u);
  EXPECT_EQ(answer.update_time, 100u);

  QByteArray person;
  for (const char* value : {"8", "10", "2", "hejing@yunshan.com", "何静", "", "", "2", "", "5"}) {
    person += bytes(Ended{value});
  }
  ContactSearchMultipleResult2 page;
  ASSERT_TRUE(page.parseWithData(bytes(1u, 30u, 2u) + person));
  EXPECT_EQ(page.numOfCurrentPage, 30u);
  EXPECT_EQ(page.pageNum, 2u);
  EXPECT_EQ(page.persons.at(0).name, "何静");
  EXPECT_EQ(page.persons.at(0).updateTime, "5");

  QByteArray contact;
  for (int field = 0; field < 20; ++field) contact += bytes(Ended{QString::number(field)});
  ContactsVo contacts;
  ASSERT_TRUE(contacts.parseWithData(bytes(2u) + contact + contact));
  EXPECT_EQ(contacts.contacts.at(1).contactId, "0");
  EXPECT_EQ(contacts.contacts.at(1).email, "11");
  EXPECT_EQ(contacts.contacts.at(1).updateTime, "19");
  EXPECT_EQ(contacts.toData(), bytes(2u) + contact + contact);

  DomainSVo domain;
  ASSERT_TRUE(domain.parseWithData(bytes(Ended{"yunshan.com"}, Ended{"10.0.0.1"})));
  EXPECT_EQ(domain.ip, "10.0.0.1");
  DomainGVo name;
  ASSERT_TRUE(name.parseWithData(bytes(Ended{"yunshan.com"})));
  EXPECT_EQ(name.domain, "yunshan.com");
}
