#include "app/restless/busy_company.h"

#include "platform/base/files.h"
#include "service/feed/scenery.h"

#include <QBuffer>
#include <QPainter>
#include <QPdfWriter>
#include <QProcess>

namespace {

const QSize kPhotoSize(320, 240);

QByteArray someFilm() {
  QProcess encoder;
  encoder.start("ffmpeg", QProcess::splitCommand(u"-v error -nostdin -f lavfi -i testsrc2=96x54:5:2 -pix_fmt "
                                                 "yuv420p -movflags frag_keyframe -f mp4 -"));
  encoder.waitForFinished(-1);
  return encoder.readAllStandardOutput();
}

QByteArray someDocument() {
  QBuffer file;
  file.open(QIODevice::WriteOnly);
  QPdfWriter writer(&file);
  QPainter painter(&writer);
  writer.newPage();
  painter.fillRect(0, 0, writer.width(), writer.height() / 2, Qt::red);
  painter.end();
  return file.data();
}

}  // namespace

BusyCompany::BusyCompany(LoopbackService& service, TestPhotoLibrary& library, quint32 userId, Dice& dice)
    : service_(service),
      user_(userId),
      dice_(dice),
      photo_(scenery::jpeg(scenery::Kind::kSea, 1, kPhotoSize)) {
  const QByteArray film = someFilm();
  library.addData("海.jpg", photo_);
  library.addData("片.mp4", film);
  library.add("旅行/湖.png", TestPhotoLibrary::plain({40, 900}, Qt::blue));
  library.addData("旅行/坏.png", "no picture");
  files_ = {{"手册.pdf", someDocument()}, {"海.jpg", photo_},     {"片.mp4", film},
            {"坏.mp4", "no film"},        {"坏.pdf", "%PDF-1.4"}, {"歌.mp3", "no song"},
            {"页.html", "<p>页"},         {"../空.txt", ""},      {"预算.xlsx", QByteArray(70'000, 'x')}};

  samples_.emplace(service, library.path()).teachColleague();
  service.givePortraits();
  service.tellHistory([this] { samples_->tellHistory(); });
  service.im.settings().signInComputer(user_);
  groups_ = {Organisation::kFounded + 1, Organisation::kFounded + 2};
  for (int count = 0; count < 20; ++count) post();
}

void BusyCompany::doSomething() {
  switch (dice_.below(16)) {
    case 0:
    case 1:
      return samples_->send(SampleMessages::Kind(dice_.below(SampleMessages::kPlace + 1)), somebody().id,
                            user_);
    case 2:
      return sendFile();
    case 3:
      return post();
    case 4:
    case 5:
      return answerPost();
    case 6:
      return announce();
    case 7:
      return changeDirectory();
    case 8:
      return changeGroups();
    case 9:
      return changeFriends();
    case 10:
      return dice_.oneIn(3) ? service_.im.settings().signOutComputer(user_)
                            : service_.im.settings().signInComputer(user_);
    default:
      write();
  }
}

QString BusyCompany::someText() {
  static const QStringList kPieces = {"好",
                                      "收到，马上处理。",
                                      "陈",
                                      "俱乐部",
                                      "照片",
                                      "a",
                                      " ",
                                      "\n",
                                      "@",
                                      "😀",
                                      "[/:ZAN]",
                                      "مرحبا بالعالم",
                                      "13812345678",
                                      "hr@yunshan.example",
                                      " http://127.0.0.1:1/a ",
                                      "The quick brown fox jumps over the lazy dog, twice. ",
                                      "今天下午三点在大会议室讨论新版本的发布计划，请各位提前准备好材料。"};
  QString text;
  for (int count = dice_.oneIn(10) ? 30 : 1 + dice_.below(3); count > 0; --count)
    text += dice_.oneOf(kPieces);
  return text;
}

QString BusyCompany::someCode() {
  const Organisation::Person& person = somebody();
  switch (dice_.below(5)) {
    case 0:
      return QString("http://127.0.0.1:1/qr?account=%1&id=%2").arg(person.account).arg(person.id);
    case 1:
      return QString("%1|%2|||||%3").arg(person.name, person.account).arg(person.id);
    case 2:
      return QString("新人|new%1@%2|||||%1").arg(9000 + dice_.below(5)).arg(Organisation::kDomain);
    case 3:
      return service_.loginPage.text(service_.routePort());
    default:
      return someText().left(60);
  }
}

QString BusyCompany::someAddress() {
  const Organisation::Person& person = somebody();
  return QString("yarrowenw://card?%1&%2").arg(person.account).arg(person.id);
}

const Organisation::Person& BusyCompany::somebody() {
  // Mostly the same few, so that it often happens to the one whose screen is open.
  const auto& persons = service_.organisation.persons();
  for (;;) {
    const Organisation::Person& person = persons[dice_.below(dice_.oneIn(3) ? persons.size() : 8)];
    if (person.id != user_) return person;
  }
}

void BusyCompany::write() {
  const quint32 sender = somebody().id;
  BaseChatSendVo text;
  text.type = dice_.oneOf({1, 1, 1, 2, 3, 5, 5});
  text.context = someText();
  text.recverIds = {user_};
  if (text.type == 2) text.recverIds = {sender, Organisation::kFounded + 4, sender, user_, somebody().id};
  if (text.type == 3) text.context.prepend(QString("%1\n").arg(user_));
  if (text.type == 5) text.recverIds = {dice_.oneOf(groups_)};
  if (text.type == 5 && dice_.oneIn(3)) text.atInfos = {{{0, user_}}};
  if (text.type != 3 && dice_.oneIn(5)) {  // a picture among the words, or one that the server has lost
    text.files = {service_.offerAttachment(dice_.oneIn(4) ? 1 : sender, "photo", photo_)};
    text.context += QString("[\\INSPICID:%1]").arg(text.files.first().attachId);
  }
  for (int count = dice_.oneIn(30) ? 25 : 1; count > 0; --count) service_.im.chat().sendText(sender, text);
}

void BusyCompany::sendFile() {
  const auto [name, bytes] = dice_.oneOf(files_);
  service_.sendFile(somebody().id, user_, name, bytes);
}

void BusyCompany::post() {
  FeedDesk& feed = service_.app.feed();
  DongtaiPacketContent content{
      .authorId = dice_.oneIn(5) ? user_ : somebody().id, .source_type = 1, .content = someText()};
  for (int count = dice_.oneOf({0, 0, 1, 1, 4, 9}); count > 0; --count) {
    const AttachInfoVo file = service_.offerAttachment(content.authorId, {}, photo_);
    content.imagePackets.append(
        {file.attachId, file.attachSize, quint32(kPhotoSize.height()), quint32(kPhotoSize.width())});
  }
  if (dice_.oneIn(4)) content.atids = {{0, user_}};
  if (dice_.oneIn(4)) {
    content.is_position = 0;
    content.positionPacket = {
        .longitude = "121.473700", .latitude = "31.230400", .location = "上海市，黄浦区"};
  }
  const DongtaiSinglePacket* quoted = dice_.oneIn(5) ? feed.postWithId(feed.lastPostId()) : nullptr;
  if (quoted && quoted->dongtaiPacketContent) {
    content.source_sid = feed.lastPostId();
    content.source_contactid = quoted->dongtaiPacketContent->authorId;
  }
  feed.post(content);
}

void BusyCompany::answerPost() {
  FeedDesk& feed = service_.app.feed();
  const quint32 postId = feed.lastPostId() - dice_.oneOf({0, 0, 1, 2, 3});
  if (dice_.oneIn(5)) return feed.removePost(postId);
  if (dice_.oneIn(2)) {
    feed.like(postId, somebody().id);
  } else {
    feed.comment(postId, somebody().id, {.replyId = dice_.oneIn(2) ? user_ : 0, .content = someText()});
  }
}

void BusyCompany::announce() {
  AnnouncementDesk& desk = service_.app.announcements();
  const Organisation::Person& sender = somebody();
  const QString title = someText(), html = "<p>" + someText();
  switch (dice_.below(5)) {
    case 0:
      return service_.im.chat().sendOaNotice(user_, "费用报销", sender.name, title, html);
    case 1:
      return service_.mail.deliver(user_, sender.name, title, someText());
    case 2:
      if (!announcements_.isEmpty()) desk.remove(announcements_.takeLast());
      return;
    default:
      const auto [name, bytes] = dice_.oneOf(files_);
      const AttachInfoVo file = service_.offerAttachment(sender.id, {}, bytes);
      announcements_.append(desk.publish(
          sender.id, {.isNeedReply = dice_.oneIn(2),
                      .title = title,
                      .htmlContent = html,
                      .content = someText(),
                      .files = {{.fileId = file.attachId, .fileName = name, .fileSize = file.attachSize}}}));
  }
}

void BusyCompany::changeDirectory() {
  Organisation& organisation = service_.organisation;
  Organisation::Person person = somebody();
  if (dice_.oneIn(6) && organisation.persons().size() > 20) {
    organisation.remove(person.id);
    person = somebody();
  }
  if (dice_.oneIn(2)) person.departmentId = dice_.oneOf(organisation.departments()).id;
  if (dice_.oneIn(3)) person.name = dice_.oneOf({"欧阳若曦", "Alexandra Montgomery-Smith", "李", "7 号"});
  person.remark = someText();
  person.friendCheck = 1 + dice_.below(3);
  service_.im.directory().change(person);
}

void BusyCompany::changeGroups() {
  GroupDesk& desk = service_.im.groups();
  if (dice_.oneIn(4)) {
    const quint32 owner = somebody().id;
    groups_.append(desk.create(someText().left(10), someText(), owner, {owner, user_, somebody().id}));
  }
  const quint32 group = dice_.oneOf(groups_);
  if (const QList<quint32> members = desk.members(group); !members.isEmpty()) {
    desk.setLevel(group, dice_.oneIn(2) ? user_ : dice_.oneOf(members), quint16(1 + dice_.below(3)));
  }
}

void BusyCompany::changeFriends() {
  FriendDesk& desk = service_.im.friends();
  if (dice_.oneIn(2)) return desk.tellOfRequest(user_, somebody().id, someText(), dice_.oneIn(2));
  desk.befriend(user_, somebody().id, dice_.oneIn(2));
}
