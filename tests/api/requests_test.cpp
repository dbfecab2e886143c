#include "api/received_answer.h"
#include "api/request_log.h"
#include "api/requests/comm_manager.h"
#include "api/requests/ws_ad_req.h"
#include "api/requests/ws_other_req.h"
#include "api/services/other_service.h"
#include "api/services/setting_service.h"
#include "directory/contact_info.h"
#include "directory/custom_group.h"
#include "directory/department.h"
#include "directory/group_service.h"
#include "directory/my_group.h"
#include "directory/organization_service.h"
#include "directory/person.h"
#include "directory/records/contact_groups/grouping_update.h"
#include "directory/records/friends/add_friend_handle.h"
#include "directory/records/people/contact_conf_select_multiple_result.h"
#include "directory/records/people/contact_search_multiple_result.h"
#include "directory/records/people/contact_select_single_result.h"
#include "directory/records/public_groups/group_query_result.h"
#include "platform/base/notification_center.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/save_context.h"
#include "protocol/session/check_connect_operation.h"
#include "protocol/session/engine/transaction_list.h"
#include "service/loopback_client.h"
#include "store/account/mobile_privilege.h"
#include "store/account/system_setting.h"
#include "store/account_test.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/map_info.h"
#include "store/conversations/message_no_hint.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/public_group_chat_detail.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/items/affiche.h"
#include "store/items/broad_cast.h"
#include "store/items/oa_msg.h"
#include "store/items/sys_chat.h"
#include "store/items/validation_chat_detail.h"
#include "transfer/file_translation.h"
#include "utilities/data_util.h"

#include <QFile>
#include <QImage>

using namespace wire;

namespace {

// The user is person 7 of the department 3; 8 and 9 are colleagues, 10 has left.
class Requests : public AccountTest {
 protected:
  Requests() {
    SessionContext::setNetWorkStatus(1);
    Accountx::currentAccount()->setPersonId(7);
    client = LoopbackClient::make(kWServerContext, "linyue");
    client->logIn();
    clock.advance(1);
    save([this](SaveContext& save) { fill(save); });
    log.take();
  }
  ~Requests() override {
    CheckConnectOperation::setIsCanAutoConnect(false);
    CheckConnectOperation::setCurrentUser({});
    client->context.cancelAndWait();
    ManualClock::settle();
  }

  void fill(SaveContext& save) {
    auto* department = save.create<Department>();
    department->setDeptId(3);
    department->setUpdateTime(6000);
    QList<Person*> persons;
    for (int id : {7, 8, 9, 10}) {
      auto* person = save.create<Person>();
      person->setPersonId(id);
      person->setUpdateTime(id == 10 ? 8000 : 5000 + id);
      person->setMyGroupTime(300 + id);
      person->setPersonState(id == 10 ? 1 : 0);
      persons.append(person);
    }
    auto* own = persons[0];
    own->setAccount("linyue@yunshan.com");
    own->setName("林月");
    own->setHeadPic("3");
    own->setDepartment(department);
    auto* card = save.create<ContactInfo>();
    card->setPerson(own);
    card->setSex(2);
    card->setMobile("13900000000");
    card->setCity("杭州");

    auto* setting = save.create<SystemSetting>();
    setting->setLastRecvSid(qint64(5) << 32 | 6);
    setting->setOrgConfTime(11);
    setting->setContactPrivTime(12);
    setting->setContactConfTime(13);
    setting->setReadStateSyncTime(14);
    setting->setServerIsPushPc(1);
    save.create<MobilePrivilege>()->setUpdateTime(15);
    save.create<MessageNoHint>()->setUpdateTime(16);
    save.create<MyGroup>()->setUpdateTime(17);

    auto* friends = save.create<CustomGroup>();  // on the phone only
    friends->setUpdateTime(900000000);
    friends->setOrderId(90);
    auto* group = save.create<CustomGroup>();
    group->setSId(21);
    group->setName("同学");
    group->setClientTime(111);
    group->setOrderId(4);
    group->setChatId(31);
    group->setUpdateTime(18);
    group->setMembers({persons[1], persons[2]});

    auto* joined = save.create<PublicGroupChat>();
    joined->setChatId(40);
    joined->setChatState(1);
    joined->setUpdateTime(19);
    joined->setCreater(persons[1]);
    auto* left = save.create<PublicGroupChat>();
    left->setChatId(41);
    left->setChatState(3);
    left->setUpdateTime(20);

    auto* single = SingleChat::findOrCreateSingleChatWithPartner(persons[1], save);
    auto* group2 = save.create<GroupChat>();
    group2->setChatId(50);
    group2->setCreater(persons[1]);
    group2->setPartners({persons[1], persons[2]});
    message<SingleChatDetail>(save, "text", own)->setSingleChat(single);
    auto* line = message<SingleChatDetail>(save, "line", own);
    line->setSingleChat(single);
    line->setUsbLink(9);
    auto* members = message<GroupChatDetail>(save, "members", own);
    members->setGroupChat(group2);
    members->setAtInfos("3,8|70000,0");
    message<PublicGroupChatDetail>(save, "public", own)->setChat(joined);
    message<BroadCast>(save, "all", own)->setPartners({persons[1], persons[2]});

    auto* request = save.create<ValidationChatDetail>();
    request->setSender(persons[2]);
    request->setGroupsid(5);
  }
  template <class Message>
  static Message* message(SaveContext& save, const QString& text, Person* sender) {
    auto* message = save.create<Message>();
    message->setContent(text);
    message->setSender(sender);
    message->setState(kChatStateSend | kChatStateNO);
    message->setLogTime(100);
    auto* place = save.create<MapInfo>();
    place->setLongitude(120.5);
    place->setLatitude(30.25);
    place->setScale(2);
    place->setLocation("西湖");
    message->setMapInfo(place);
    auto* file = save.create<FileTranslation>();
    file->setFileId(77);
    file->setName("图.png");
    file->setSize(qint64(2) << 32 | 1);
    file->setFilePath("图.png");
    file->setChat(message);
    return message;
  }

  Person* person(int id) { return main().first<Person>({"personId = %d", id}); }
  // A message rather than the conversation that repeats it.
  BaseChat* chat(const char* text) {
    const auto found = main().find<BaseChat>({"content = %@", text});
    const auto message = std::ranges::find_if(found, [](const BaseChat* one) { return one->conversation(); });
    return message != found.end() ? *message : found.value(0);
  }
  FileTranslation* fileOf(const char* text) { return chat(text)->fileTranslations().first(); }
  QList<RequestLog::Request> sent() {
    clock.advance(1);
    return log.take();
  }
  quint32 now() const { return quint32(clock.since1970()); }

  LoopbackService service;
  LoopbackNetwork network{service};
  RequestLog log{network, CommandTable::imServer()};
  std::shared_ptr<LoopbackClient> client;
};

// The fields that are asked for: one key each.
QByteArray keys(quint16 wanted, const QList<int>& fields, int count) {
  QByteArray keys;
  for (int i = 0; i < count; ++i) keys += bytes(S{fields.contains(i) ? wanted : quint16(0)});
  return keys;
}
const QList<int> kDirectoryKeys{0, 1, 4, 5, 6, 7, 8, 19, 20, 21, 22};

QByteArray coordinates() {
  return bytes(Counted{"120.500000"}, Counted{"30.250000"}, Counted{"2.000000"}, Counted{"西湖"});
}

}  // namespace

// Each request, made of the rows above, byte for byte. A transaction id stands at the beginning, and is what
// the operation answers.
TEST_F(Requests, SayWhatIsStored) {
  {
    QFile file(folders::documents() + "/图.png");
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write("1234");
  }
  UserDefaults::standard().set("kContactPrivSelectAllKey-7", true);
  Accountx::currentAccount()->setIsPublicGroupPriv(true);
  const QByteArray attachment = bytes(0u, 77u, 4u, Counted{"图.png"});
  const QList<Person*> colleagues{person(8), person(9)};
  auto* group = main().first<GroupChat>();
  auto* publicGroup = main().first<PublicGroupChat>({"chatId = %d", 40});
  auto* validation = main().first<ValidationChatDetail>();
  const CommManager::Succ succ;
  const CommManager::Fail fail;
  QImage picture(2, 1, QImage::Format_RGB32);
  picture.fill(Qt::red);

  using C = CommManager;
  struct Case {
    const char* name;
    std::function<quint32()> call;
    quint16 cmd;
    QByteArray body;
  };
  const auto plain = [](const auto& call) {
    return [call] {
      call();
      return 0u;
    };
  };
  const Case cases[] = {
      // Messages
      {"text", plain([&] { C::sendBaseChat(chat("text")); }), 74,
       bytes(1u, 7u, 1u, 8u, 0u, Counted{"text"}, 1u) + attachment + bytes(0u)},
      {"to the own computer", plain([&] { C::sendBaseChat(chat("line")); }), 74,
       bytes(9u, 7u, 1u, 7u, 0u, Counted{"line"}, 1u) + attachment + bytes(0u)},
      {"to a chat", plain([&] { C::sendBaseChat(chat("members")); }), 74,
       bytes(2u, 7u, 4u, 8u, 50u, 8u, 9u, 0u, Counted{"members"}, 1u) + attachment +
           bytes(2u, S{3}, 8u, S{4464}, 0u)},
      {"to a public group", plain([&] { C::sendBaseChat(chat("public")); }), 74,
       bytes(5u, 7u, 1u, 40u, 0u, Counted{"public"}, 1u) + attachment + bytes(0u)},
      {"broadcast", plain([&] { C::sendBaseChat(chat("all")); }), 17,
       bytes(3u, 7u, 2u, 8u, 9u, 0u, Counted{"8,9\nall"}, 1u) + attachment + bytes(0u)},
      {"place", plain([&] { C::sendLocationChat(chat("text")); }), 245, bytes(7u, 1u, 8u) + coordinates()},
      {"place to a chat", plain([&] { C::sendLocationChat(chat("members")); }), 245,
       bytes(7u, 2u, 8u, 50u, 2u, 8u, 9u) + coordinates()},
      {"place to a public group", plain([&] { C::sendLocationChat(chat("public")); }), 245,
       bytes(7u, 5u, 40u) + coordinates()},
      {"members added", plain([&] { C::chatAddPartner({person(10)}, group, succ, fail); }), 21,
       bytes(8u, 50u, 3u, 8u, 9u, 7u, 1u, 10u)},
      {"chat left", plain([&] { C::chatExit(group, succ, fail); }), 23, bytes(8u, 50u, 3u, 8u, 9u, 7u)},
      {"file", plain([&] { C::uploadFileWithFileTranslaton(fileOf("text"), {8}); }), 41,
       bytes(7u, 8u, 77u, 2u, 1u, Fixed{"图.png", 1024})},
      {"file to the own computer", plain([&] { C::uploadFileWithFileTranslaton(fileOf("line"), {8}); }), 226,
       bytes(7u, 7u, 77u, 2u, 1u, Fixed{"图.png", 1024})},
      {"file to a chat", plain([&] { C::uploadFileWithFileTranslaton(fileOf("members"), {8, 9}); }), 43,
       bytes(7u, 2u, 8u, 9u, 47u, 3u, 8u, 9u, 7u, 8u, 50u, 77u, 2u, 1u, Counted{"图.png"})},
      {"file to a public group", plain([&] { C::uploadFileWithFileTranslaton(fileOf("public"), {7, 8}); }), 43,
       bytes(7u, 1u, 8u, 35u, 0u, 0u, 40u, 77u, 2u, 1u, Counted{"图.png"})},
      {"file received", plain([&] { C::fileDownloadedFeedback(fileOf("text")); }), 270,
       bytes(7u, 8u, 77u, 2u, 1u, 0u, 0u, 0u, S{0}, S{1}, Fixed{"图.png", 256})},
      {"new messages", plain([] { C::messageListSync(); }), 211, bytes(5u, 6u)},
      {"messages", plain([&] { C::getMessage({3, quint64(1) << 32}, succ, fail); }), 213,
       bytes(2u, LL{3}, LL{quint64(1) << 32})},
      {"read states", plain([] { C::readStateSync(); }), 217, bytes(14u)},
      {"mute", [] { return C::setNoHint(1, {40}); }, 166, bytes(1u, 1u, 40u)},
      {"muted", plain([] { C::selectNoHint(); }), 168, bytes(16u)},

      // Push and the user's computer
      {"push", plain([] { C::openPush(true); }), 84, bytes(2u)},
      {"push, at the computer too", plain([] {
         Accountx::currentAccount()->setPcSessionId(5);
         C::openPush(true);
       }),
       84, bytes(1u)},
      {"no push", plain([] { C::openPush(false); }), 84, bytes(0u)},
      {"push settings", plain([] { C::getPushset(); }), 88, {}},
      {"push at the computer", plain([] { C::setPush(true, false, 6); }), 86, bytes(6u, 0xFFFF0002u)},
      {"no push at all", plain([] { C::setPush(false, true, 6); }), 86, bytes(6u, 0xFFFE0001u)},
      {"computers", plain([] { C::isLoginByPc(); }), 94, {}},
      {"computer signed out", plain([] { C::loginoutByPc(5, 6); }), 96, bytes(6u, 5u)},

      // Directory
      {"switches", plain([&] { C::organazationConfSelect(succ, fail); }), 202, bytes(11u)},
      {"domains", plain([] { C::requestDomainInfo(); }), 78, bytes(0u)},
      {"deleted", plain([] { C::requestDeleteContacts(); }), 67, bytes(8000u)},
      {"directory", plain([] { C::refreshOrganization(); }), 80,
       bytes(5400u, 23u, 1u, 1u) + keys(256, kDirectoryKeys, 23) + bytes(Zeros{2})},
      {"other directories", plain([] { C::refreshOtherOrganization(); }), 80,
       bytes(0u, 20u, 3u, 1u) + keys(256, kDirectoryKeys, 23) + bytes(Zeros{2})},
      {"isolated", plain([] { C::requestIsolationContacts(); }), 57, {}},
      {"visible departments", plain([] { C::requestContactPriv(); }), 124, bytes(12u)},
      {"card", plain([&] { C::getContactInfoSingle(person(8)); }), 82,
       bytes(8u, 23u) + keys(256, {0,  1,  4,  5,  6,  7,  8,  9,  10, 11, 12,
                                   13, 14, 15, 16, 17, 18, 20, 21, 22}, 23) + bytes(Zeros{2})},
      {"own card", plain([&] { C::updateContactInfo("宁波", "city", "contactInfo", succ, fail); }), 11,
       bytes(Ended{"7"}, Ended{"3"}, Ended{"2"}, Ended{"linyue@yunshan.com"}, Ended{"林月"}, Ended{},
             Ended{"3"}, Ended{"2"}, Ended{}, Ended{}, Ended{}, Ended{"13900000000"}, Ended{}, Ended{},
             Ended{}, Ended{"宁波"}, Ended{})},
      {"own remark", plain([&] { C::updateContactInfo("在", "remark", "", succ, fail); }), 11,
       bytes(Ended{"7"}, Ended{"3"}, Ended{"2"}, Ended{"linyue@yunshan.com"}, Ended{"林月"}, Ended{"在"},
             Ended{"3"}, Ended{"2"}, Ended{}, Ended{}, Ended{}, Ended{"13900000000"}, Ended{}, Ended{},
             Ended{}, Ended{"杭州"}, Ended{})},
      {"search", plain([&] { C::contactSearchWithMailBox("lin", "林", succ, fail); }), 206,
       bytes(Fixed{"lin", 260}, Fixed{"林", 256}, Fixed{{}, 256}, 1u, 1u, 0u, 0u, 0u, 20u) +
           keys(1, {0, 1, 4, 5, 6, 7, 8, 9, 10, 19}, 20)},
      {"search by pages", plain([&] { C::contactSearchWithMailBox("lin", {}, 3, succ, fail); }), 206,
       bytes(Fixed{"lin", 260}, Fixed{{}, 256}, Fixed{{}, 256}, 1u, 1u, 2u, 30u, 3u, 20u) +
           keys(1, {0, 1, 4, 5, 6, 7, 8, 9, 10, 19}, 20)},
      {"cover", plain([] { WSOtherReq::shareReq().setDongtaiBackgroundFileId(77, 6, 4); }), 227,
       bytes(6u, 77u, 4u)},
      {"someone's cover", plain([] { WSOtherReq::shareReq().getDongtaiBackgroundContactId(8, 6); }), 229,
       bytes(6u, 8u, 0u)},
      {"advertisements", plain([] { WSAdReq::shareReq().getYWAdMsgSync(1000.9); }), 258, bytes(1000u)},

      // Friends and settings
      {"friends", plain([] { C::friendSelect(); }), 186, bytes(310u)},
      {"new friend", [&] { return C::addFriend(9, 5, "你好", succ, fail); }, 188,
       bytes(9u, 5u, Fixed{"你好", 193}, Zeros{3})},
      {"friend accepted", [&] { return C::addFriendReply(validation, 1, "好", 2, succ, fail); }, 190,
       bytes(9u, 5u, 0u, S{1}, Fixed{"好", 193}, Zeros{1})},
      {"friend deleted", [&] { return C::deleteFriend(9, true, succ, fail); }, 192,
       bytes(9u, S{0}, Zeros{2})},
      {"friend for a while", [&] { return C::tempFriend(9, false, succ, fail); }, 194, bytes(9u, 1u)},
      {"settings", plain([] { C::contactConfSelect(); }), 172, bytes(13u)},
      {"others' settings", plain([&] { C::contactConfSelectMultiple({8, 9}, succ, fail); }), 204,
       bytes(2u, 2u, 8u, 9u)},
      {"changed settings",
       [] { return C::setContactConfig({DataUtil::createContactConf(1, 2), DataUtil::createContactConf(23, 3)}); },
       170,
       bytes(13u, ~0u, ~0u, 1u, 1380u, ~0u, ~0u, ~0u, ~0u, ~0u, ~0u, ~0u, ~0u, ~0u, 1u)},
      {"rights", plain([] { C::privilegeSelect(); }), 174, bytes(15u)},

      // Groupings and groups
      {"groupings", plain([] { C::groupingSelect(); }), 176, bytes(17u)},
      {"new grouping", [&] { return C::groupingCreate(" 同事\t", succ, fail); }, 178,
       bytes(Fixed{"同事", 61}, Zeros{3})},
      {"grouping renamed", [&] { return C::groupingUpdate({{5, 0, "家人", 2}}, succ, fail); }, 180,
       bytes(1u, 5u, Counted{"家人"}, 2u)},
      {"grouping deleted", [&] { return C::groupingDelete({5}, succ, fail); }, 182, bytes(1u, 5u)},
      {"grouping filled", [&] { return C::grouping(5, {8, 9}, succ, fail); }, 184, bytes(5u, 2u, 8u, 9u)},
      {"contact groups", plain([] { C::refreshCustomGroups(); }), 104, bytes(18u)},
      {"new contact group", [&] { return C::createCustomGroup(" 球友 ", colleagues); }, 98,
       bytes(now(), 0u, Ended{"球友"}, Ended{",8,9"}, 5u)},
      {"contact group filled", [&] { return C::updateCustomGroupInfo(21, {person(9)}, 0, succ, fail); }, 100,
       bytes(1u, 111u, 21u, Ended{"同学"}, Ended{"9"}, 4u, 0u)},
      {"contact group renamed", [] { return C::updateCustomGroupName("老同学", 21); }, 100,
       bytes(1u, 111u, 21u, Ended{"老同学"}, Ended{"9"}, 4u, 0u)},  // on top of what was sent before
      {"contact group larger", [&] { return C::addToCustomGroup(21, {person(8), person(7)}); }, 100,
       bytes(1u, 111u, 21u, Ended{"老同学"}, Ended{"9,8"}, 4u, 0u)},
      {"contact group smaller", [&] { return C::removeFromCustomGroup(21, {person(9)}); }, 100,
       bytes(1u, 111u, 21u, Ended{"老同学"}, Ended{"8"}, 4u, 0u)},
      {"contact group with a chat", [] { return C::bindCustomGroup(21, 31); }, 100,
       bytes(1u, 111u, 21u, Ended{"老同学"}, Ended{"8"}, 4u, 31u)},
      {"contact group deleted", [] { return C::deleteCustomGroup(21, 111); }, 102, bytes(1u, 111u, 21u)},
      {"public groups", plain([] { C::syncPublicGroup(); }), 131, bytes(20u, 1u, 40u)},
      {"public group", plain([&] { C::publicGroupSync(publicGroup); }), 131, bytes(19u, 1u, 40u)},
      {"new public group", [] { return C::createPublicGroup(" 读书 "); }, 133,
       bytes(S{1}, Fixed{"读书", 61}, Zeros{769})},
      {"public group changed", [] { return C::updatePublicGroup("读书会", 40, 2, "周五"); }, 136,
       bytes(40u, S{2}, Fixed{"读书会", 61}, Fixed{"周五", 769})},
      {"public group dissolved", [] { return C::deletePublicGroup(40); }, 139, bytes(40u)},
      {"public group invites",
       [&] { return C::addMemberToPublicGroup(40, {person(8), person(7), person(8), person(9)}); }, 142,
       bytes(40u, 2u, 8u, 9u)},
      {"public group left", [&] { return C::deleteMemberFromPublicGroup(40, {person(7)}, succ, fail); }, 145,
       bytes(40u, 1u, 7u)},
      {"level", plain([] { C::setLevelInPublicGroup(40, 8, 2); }), 148, bytes(now(), 40u, 8u, S{2}, Zeros{2})},
      {"administrators", plain([] { C::groupAdminSelect(); }), 151, bytes(0u)},
      {"group search", [&] { return C::groupQuery("读书", succ, fail); }, 231,
       bytes(0u, S{1}, Fixed{"读书", 61}, Zeros{1})},
      {"group search by id", [&] { return C::groupQuery("40", succ, fail); }, 231,
       bytes(40u, S{1}, Fixed{"40", 61}, Zeros{1})},
      {"group search by a number that no group has", [&] { return C::groupQuery("4294967336", succ, fail); },
       231, bytes(0u, S{1}, Fixed{"4294967336", 61}, Zeros{1})},
      {"wish to join", [&] { return C::groupJoinRequest(40, "带上我", succ, fail); }, 233,
       bytes(40u, Fixed{"带上我", 193}, Zeros{3})},
      {"invitation accepted", [&] { return C::groupJoinReplyAgree(6, succ, fail); }, 235,
       bytes(6u, S{0}, Zeros{2})},
      {"invitation refused", [&] { return C::groupJoinReplyRefuse(6, succ, fail); }, 235,
       bytes(6u, S{1}, Zeros{2})},

      // Calls
      {"call", plain([&] { C::sendSingleMediaInvite(7, 8, 1, succ, fail); }), 155,
       bytes(0u, 0u, 0u, 7u, 8u, 0u, S{0}, S{1})},
      {"call answered", plain([] { C::sendSingleMediaAnswer(7, 8, 2, 3, 4, 1, 5, 6); }), 156,
       bytes(5u, 6u, 7u, 8u, 2u, 3u, S{4}, S{1})},
  };
  for (const Case& item : cases) {
    SCOPED_TRACE(item.name);
    // Times are those of the first request.
    clock.setSince1970(1709647630);
    const quint32 transid = item.call();
    const auto requests = sent();
    ASSERT_EQ(requests.size(), 1);
    EXPECT_EQ(requests[0], (RequestLog::Request{item.cmd, transid ? bytes(transid) + item.body : item.body}));
  }

  CommManager::updateAvatar(picture, "png", succ, fail);
  const auto avatar = sent();
  ASSERT_EQ(avatar.size(), 1);
  const QByteArray file = avatar[0].body.mid(4);
  EXPECT_EQ(avatar[0].body.left(4), bytes(quint32(file.size())));
  EXPECT_EQ(QImage::fromData(file, "PNG").pixelColor(1, 0), QColor(Qt::red));
}

TEST_F(Requests, ALongFileNameKeepsItsEnd) {
  save([](SaveContext& save) {
    save.first<SingleChatDetail>({"content = %@", "text"})
        ->fileTranslations()
        .first()
        ->setName(QString(100, u'长') + ".pdf");
  });
  CommManager::fileDownloadedFeedback(fileOf("text"));
  const auto requests = sent();
  ASSERT_EQ(requests.size(), 1);
  EXPECT_EQ(requests[0].body.last(256), bytes(Fixed{QString(76, u'长') + ".pdf", 256}));
}

TEST_F(Requests, CardsAndWhatWasFoundAreReadAsTheServerWritesThem) {
  const auto texts = [](const QStringList& values) {
    QByteArray packet;
    for (const QString& value : values) packet += bytes(Ended{value});
    return packet;
  };
  const QStringList ofPerson{"b@a.cn", "周一", "在路上", "5"}, bound{"b@mail.cn", "138", "小周"};
  const QStringList ofCard{"经理", "b@x.cn", "文三路", "139", "0571", "中国", "浙江", "杭州", "早"};
  receive<OtherService>(83, texts(QStringList{"8", "3", "2"} + ofPerson + QStringList{"1"} + ofCard + bound));
  const Person& colleague = *person(8);
  EXPECT_EQ((QStringList{colleague.account(), colleague.name(), colleague.remark(), colleague.headPic()}),
            ofPerson);
  EXPECT_EQ((QStringList{colleague.bindMail(), colleague.bindPhone(), colleague.bindNickName()}), bound);
  ASSERT_TRUE(colleague.contactInfo());
  const ContactInfo& card = *colleague.contactInfo();
  EXPECT_EQ(card.sex(), 1);
  EXPECT_EQ((QStringList{card.post(), card.email(), card.address(), card.mobile(), card.tel(), card.country(),
                         card.province(), card.city(), card.desp()}),
            ofCard);

  QVariant found;
  std::vector<Observation> heard;
  for (const QString& name :
       {kContactsSearchResultNoti, kGroupQueryResultNotification, kContactConfSelectMultiNotification})
    heard.push_back(observe(name, [&found](const Notification& notice) { found = notice.object; }));
  const QStringList rest{"c@a.cn", "何静", "", "", "2", "", "5"};
  receive<OrganizationService>(207, bytes(1u, Ended{"a.cn"}, 2u) + texts(QStringList{"4", "3", "1"} + rest) +
                                        texts(QStringList{"11", "3", "2"} + rest));
  const auto persons = found.value<std::shared_ptr<ContactSearchMultipleResult>>();
  ASSERT_TRUE(persons && persons->domains.value(0).persons.size() == 1) << "without the department";
  EXPECT_EQ(persons->domains[0].persons[0].id(), 11);
  receive<GroupService>(232, bytes(5u, 1u, 40u, Counted{"读书"}, Counted{"周五"}, S{2}, 9u, Counted{"周一"}));
  const auto groups = found.value<std::shared_ptr<GroupQueryResult>>();
  ASSERT_TRUE(groups && groups->groups.size() == 1);
  const GroupQueryResultOne& group = groups->groups[0];
  EXPECT_EQ((QStringList{group.name, group.synopsis, group.masterName}),
            (QStringList{"读书", "周五", "周一"}));
  EXPECT_EQ(std::tuple(group.sid, group.validateType, group.masterId), std::tuple(40u, 2, 9u));
  receive<SettingService>(205, bytes(2u, 2u, 8u, 1u, 9u, 2u));
  const auto settings = found.value<std::shared_ptr<ContactConfSelectMultipleResult>>();
  ASSERT_TRUE(settings && settings->personConfs.size() == 2);
  EXPECT_EQ(std::tuple(settings->personConfs[1].personId, settings->personConfs[1].value),
            std::tuple(9u, 2u));
}

TEST_F(Requests, AListThatHasChangedElsewhereIsAskedForAgain) {
  for (const auto& [list, cmd] : {std::pair(1, 104), {2, 0}, {3, 186}, {4, 168}}) {
    receive<OtherService>(165, bytes(S{quint16(list)}, Zeros{2}, 9u));
    const auto requests = sent();
    EXPECT_EQ(requests.isEmpty() ? 0 : requests[0].cmd, cmd) << list;
  }
}

TEST_F(Requests, TheServersSettingsLeaveAloneWhatIsNotSet) {
  const quint32 unset = quint32(-1);
  save([](SaveContext& save) { save.first<SystemSetting>()->setKAllowTempChat(true); });
  receive<SettingService>(
      173, bytes(99u, 13u, unset, unset, unset, unset, 0u, unset, 1u, unset, unset, unset, unset, 1u, 0u));
  const SystemSetting& setting = *Accountx::currentAccount()->setting();
  EXPECT_EQ(setting.contactConfTime(), 99);
  EXPECT_TRUE(setting.kAllowTempChat());
  EXPECT_EQ(setting.nodisturbNightEnd(), 1);
  EXPECT_TRUE(setting.isPushShowDetail());
  EXPECT_TRUE(Accountx::currentAccount()->isPublicGroupPriv());
  EXPECT_EQ(Accountx::currentAccount()->setupPerson()->personState(), 16);
}

TEST_F(Requests, TheAnswerFindsWhatWasAsked) {
  const quint32 transid = CommManager::addFriend(9, 5, "你好", {}, {});
  auto asked = TransactionList::getInstance().getTransaction(transid);
  ASSERT_TRUE(asked);
  auto* request = std::any_cast<AddFriendHandle>(&asked->data);
  ASSERT_TRUE(request);
  EXPECT_EQ(request->friendid, 9u);
  EXPECT_EQ(request->transid, transid);
}

TEST_F(Requests, TheRefreshAsksInTheOrderInWhichAnswersBuildOnEachOther) {
  const auto commands = [this] {
    QList<int> commands;
    for (const auto& request : sent()) commands.append(request.cmd);
    return commands;
  };
  const QList<int> always{174, 202, 78, 67, 80, 57, 124, 104, 176, 186, 168, 172, 217, 131, 211, 151};
  CommManager::requestForRefreshForLogin(false);
  EXPECT_EQ(commands(), always);
  client->received.clear();
  CommManager::requestForRefreshForLogin(true);
  EXPECT_EQ(commands(), (QList<int>{88, 94} + always));
  // Every question has its answer.
  clock.advance(5);
  QList<int> answers;
  for (const auto& record : client->received) {
    if (!answers.contains(record->cmd())) answers.append(record->cmd());
  }
  EXPECT_EQ(answers,
            (QList<int>{89, 95, 175, 203, 79, 68, 81, 58, 125, 105, 177, 187, 169, 173, 218, 132, 212, 152}));
}

TEST_F(Requests, EachKindIsReadUnderANumberAndIdsOfItsOwn) {
  save([](SaveContext& save) {
    for (auto* chat : save.find<BaseChat>()) chat->setRecvSid(5);
    save.create<SysChat>()->setRecvSid(5);
    save.create<OAMsg>()->setRecvSid(5);
    save.create<Affiche>()->setRecvSid(5);
    auto* invitation = save.create<ValidationChatDetail>();
    invitation->setValidationType(101);
    invitation->setRecvSid(5);
    auto* calls = save.create<RecentChat>();
    calls->setType(kRecentCallRecord);
    calls->setChat(save.first<SingleChatDetail>());
  });
  const struct {
    StoredObject* read;
    QByteArray kindAndIds;
  } cases[] = {
      {main().first<SingleChat>(), bytes(1u, 1u, 8u)},
      {main().first<GroupChat>(), bytes(2u, 1u, 8u, 50u)},
      {main().first<PublicGroupChat>({"chatId = %d", 40}), bytes(3u, 1u, 40u)},
      {main().first<BroadCast>(), bytes(8u, 1u)},
      {main().first<SysChat>(), bytes(9u, 1u)},
      {main().first<OAMsg>(), bytes(10u, 1u)},
      {main().first<ValidationChatDetail>({"validationType = %d", 0}), bytes(11u, 1u)},
      {main().first<ValidationChatDetail>({"validationType = %d", 101}), bytes(17u, 1u)},
      {main().first<RecentChat>({"type = %d", int(kRecentCallRecord)}), bytes(12u, 1u)},
      {main().first<Affiche>(), {}},  // another server's
      {chat("members"), {}},
  };
  for (const auto& one : cases) {
    CommManager::readStateSet({one.read});
    const auto requests = sent();
    SCOPED_TRACE(one.read->entityName().toStdString());
    if (one.kindAndIds.isEmpty()) {
      EXPECT_TRUE(requests.isEmpty());
    } else {
      EXPECT_EQ(requests, (QList<RequestLog::Request>{{215, bytes(1u) + one.kindAndIds + bytes(LL{5})}}));
    }
  }
}

TEST_F(Requests, NothingIsSentThatTheServerCouldOnlyGetWrong) {
  int failures = 0;
  const auto fail = [&] { ++failures; };
  CommManager::getContactInfoWithPersonId(0);
  CommManager::getMessage({}, {}, {});
  CommManager::readStateSet({chat("text")});
  // The group of all friends exists on the phone only, group 22 nowhere.
  for (quint32 id : {0u, 22u}) {
    EXPECT_EQ(CommManager::updateCustomGroupInfo(id, {person(8)}, 0, {}, {}), 0u);
    EXPECT_EQ(CommManager::updateCustomGroupName("x", id), 0u);
    EXPECT_EQ(CommManager::deleteCustomGroup(id, 1), 0u);
  }
  // Without the stored card its other fields would be wiped.
  save([](SaveContext& save) { save.removeAll(save.find<ContactInfo>()); });
  CommManager::updateContactInfo("宁波", "city", "contactInfo", {}, fail);
  // An empty directory has lost nobody.
  save([](SaveContext& save) { save.removeAll(save.find<Person>({"personId != %d", 7})); });
  CommManager::requestDeleteContacts();
  EXPECT_EQ(sent(), QList<RequestLog::Request>());
  EXPECT_EQ(failures, 1);
}

TEST_F(Requests, TheDirectoryIsAskedForFromALittleEarlierOrAsAWhole) {
  const auto askedFrom = [this] {
    const auto requests = sent();
    return requests.size() == 1 ? qFromBigEndian<quint32>(requests[0].body.constData()) : ~0u;
  };
  // The newest of all but the deleted rows.
  CommManager::refreshOrganization();
  EXPECT_EQ(askedFrom(), 5400u);
  EXPECT_EQ(main().first<SystemSetting>()->orgLastUpdateTime(), 5400);
  // Another directory mode shows other people, until all of them have come.
  Accountx::currentAccount()->setIsChangeMode(true);
  for (int login = 0; login < 2; ++login) {
    CommManager::refreshOrganization();
    EXPECT_EQ(askedFrom(), 0u);
    EXPECT_FALSE(Accountx::currentAccount()->isChangeMode());
  }
  save([](SaveContext& save) { save.first<SystemSetting>()->setIsDirectoryPartial(false); });
  CommManager::refreshOrganization();
  EXPECT_EQ(askedFrom(), 5400u);
}

TEST_F(Requests, NewsOfOnePersonHidesNoOlderChangeOfOthers) {
  const auto askedFrom = [this](void (*ask)()) {
    ask();
    return qFromBigEndian<quint32>(sent().value(0).body.leftJustified(4).constData());
  };
  save([](SaveContext& save) {
    ContactSearchMultipleResultPersonOne{.personId = "99", .account = "new@yunshan.com", .updateTime = "9000"}
        .toPerson(save);
  });
  EXPECT_EQ(askedFrom(CommManager::refreshOrganization), 5400u);

  // Moved to another department just before leaving.
  save([](SaveContext& save) { save.first<Person>({"personId = %d", 9})->setUpdateTime(9000); });
  const auto gone = std::make_shared<ContactSelectSingleResult>();
  gone->person_id = "9";
  OtherService().handleReceiveContactInfo(gone);
  EXPECT_EQ(askedFrom(CommManager::requestDeleteContacts), 8000u);
}

TEST_F(Requests, AMessageKnowsWhatBecameOfIt) {
  QStringList told;
  auto observation = observe(kChatRecvServerTimeNotification, [&](const Notification& notification) {
    told.append(notification.object.value<BaseChat*>()->content());
  });
  save([](SaveContext& save) {
    auto* own = save.first<Person>({"personId = %d", 7});
    auto* chat = save.first<SingleChat>();
    for (const char* text : {"second", "third"})
      message<SingleChatDetail>(save, text, own)->setSingleChat(chat);
    RecentChat::updateOrCreateWithChat(chat, save);
  });
  // Three in one second of the server keep their order.
  const char* texts[] = {"text", "second", "third"};
  const double second = now() - 978307200.;
  for (const char* text : texts) CommManager::sendBaseChat(chat(text));
  ManualClock::settle();
  EXPECT_EQ(told, (QStringList{"text", "second", "third"}));
  double times[] = {0, 0.5, 0.75};
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ(chat(texts[i])->state(), kChatStateSend | kChatStateSucc);
    EXPECT_GT(chat(texts[i])->sendSid(), 0);
    EXPECT_EQ(chat(texts[i])->logTime(), second + times[i]);
  }
  EXPECT_EQ(main().first<SingleChat>()->logTime(), second + 0.75);
  EXPECT_EQ(main().first<SingleChat>()->recentChat()->lastUpdateTime(), second + 0.75);

  SessionContext::setNetWorkStatus(0);
  CommManager::sendBaseChat(chat("members"));
  ManualClock::settle();
  EXPECT_EQ(chat("members")->state(), kChatStateSend | kChatStateFail);
  SessionContext::setNetWorkStatus(1);
  CommManager::sendBaseChat(chat("members"));
  ManualClock::settle();
  EXPECT_EQ(chat("members")->state(), kChatStateSend | kChatStateSucc);
}
