#include "service/loopback_service.h"

#include "protocol/codec/records/mail_box2.h"
#include "protocol/codec/records/servers2.h"
#include "service/accounts/help_page.h"
#include "service/files/portrait.h"
#include "service/notices/notice_history.h"
#include "service/web/map_picture.h"
#include "transfer/avatars/avatar_configuration.h"

#include <QCryptographicHash>

namespace {

QByteArray digest(const QString& password) {
  return QCryptographicHash::hash(password.toUtf8(), QCryptographicHash::Md5).toHex();
}

}  // namespace

LoopbackService::LoopbackService(quint16 firstPort, const QString& host, const QString& password)
    : im(organisation, digest(password)),
      app(organisation, digest(password)),
      mail(organisation, digest(password)),
      attachments(judgeBy(password)),
      fileProxy(judgeBy(password)),
      avatars(judgeBy(password)),
      accounts(http, organisation, im.directory(), digest(password)),
      webMail(http, organisation, mail, digest(password)),
      firstPort_(firstPort),
      host_(host) {
  serveHelpPage(http);
  serveMapPictures(http);
  loginPage.signIn = [this](quint32 personId, const QString& account) {
    const auto* person = organisation.personWithAccount(account);
    if (!person || person->id != personId) return false;
    im.settings().signInComputer(personId);
    return true;
  };
  im.directory().didGetPicture = [this](quint32 personId, const QByteArray& picture, quint32 time) {
    avatars.put(personId, picture, time);
  };
}

StreamServer::Judge LoopbackService::judgeBy(const QString& password) const {
  return [this, right = digest(password)](const QString& account, const QString& digest) {
    return organisation.personWithAccount(account) && digest.toLatin1() == right;
  };
}

StreamServer* LoopbackService::streamServerAt(quint16 port) {
  if (port == avatarPort() || port == AvatarConfiguration::kPort) return &avatars;
  if (port == firstPort_ + 2) return &fileProxy;
  return port == firstPort_ + 3 ? &attachments : nullptr;
}

AttachInfoVo LoopbackService::offerAttachment(quint32 senderId, const QString& name,
                                              const QByteArray& bytes) {
  attachments.files.put(senderId, ++lastFileId_, bytes);
  return {.attachId = lastFileId_, .attachSize = quint32(bytes.size()), .attachNameInServer = name};
}

quint32 LoopbackService::sendFile(quint32 senderId, quint32 receiverId, const QString& name,
                                  const QByteArray& bytes, quint32 time) {
  fileProxy.files.put(senderId, ++lastFileId_, bytes);
  im.chat().sendFile(senderId, receiverId, lastFileId_, quint32(bytes.size()), name, time);
  return lastFileId_;
}

void LoopbackService::givePortraits() {
  for (Organisation::Person person : QList(organisation.persons())) {
    person.avatar = "10000";
    organisation.change(person);
    avatars.put(
        person.id, [id = person.id, isWoman = person.sex == "2"] { return portraitOf(id, isWoman); },
        Organisation::kFounded);
  }
}

void LoopbackService::receive(quint16 port, const QByteArray& datagram, const Answer& answer) {
  switch (port - firstPort_) {
    case 0:
      if (!loginPage.receive(datagram, answer)) answerRoute(datagram, answer);
      return;
    case 1:
      return im.receive(datagram, answer);
    case 2:
      return app.receive(datagram, answer);
    case 3:
      return mail.receive(datagram, answer);
  }
}

void LoopbackService::restart() {
  im.restart();
  app.restart();
  mail.restart();
}

void LoopbackService::answerRoute(const QByteArray& datagram, const Answer& answer) const {
  MailBox2 request;
  if (!request.parseWithData(datagram)) return;
  const bool isTrial = request.cmd() == 262;
  if (request.cmd() != 222 && !isTrial) return;

  Servers2 servers;
  servers.setCmd(isTrial ? 263 : 223);
  servers.message.mSeqNum = request.message.mSeqNum;
  const auto* person = organisation.personWithAccount(request.mMailBox);
  if (person) {
    servers.table = serversFor(person->id);
  } else {
    servers.table.status = 1;
  }
  servers.countFields();
  answer(servers.toData());
}

ServerTable LoopbackService::serversFor(quint32 personId) const {
  ServerTable table;
  table.serverMode = organisation.serverMode;
  table.personId = personId;
  table.orgId = 1;
  // Servers that don't exist here get a port where nobody listens.
  table.servers = QList<ServerEntry>(15, {.host = host_, .port = 1});
  table.servers[0].port = firstPort_ + 1u;
  table.servers[11].port = firstPort_ + 2u;
  table.servers[10].port = firstPort_ + 3u;
  table.servers[3].host = "0";  // no server: the city that clients tell at their login
  table.servers[2].port = firstPort_ + 2u;
  table.servers[9].port = firstPort_ + 3u;
  table.servers[14].host = advertisements.host();
  return table;
}

void LoopbackService::tellHistory(const std::function<void()>& more) {
  const auto idOf = [this](const char* account) {
    return organisation.personWithAccount(QString("%1@%2").arg(account, Organisation::kDomain))->id;
  };
  const quint32 chenmo = idOf("chenmo"), linyue = idOf("linyue"), suqing = idOf("suqing"),
                xiaran = idOf("xiaran"), sunxiaoyu = idOf("sunxiaoyu"), zhangwei = idOf("zhangwei"),
                huangting = idOf("huangting"), zhaoxuemei = idOf("zhaoxuemei"),
                zhouming = idOf("zhoumingyuan"), malong = idOf("malong");
  const quint32 release = im.groups().create(
      "新版本上线协调", "每天 17:30 同步进度", linyue,
      {chenmo, linyue, suqing, xiaran, sunxiaoyu, zhangwei, huangting, malong}, Organisation::kFounded + 1);
  const quint32 badminton =
      im.groups().create("周五羽毛球", "奥体中心 3 号场，19:00", malong,
                         {chenmo, linyue, malong, zhangwei, xiaran}, Organisation::kFounded + 2);
  im.groups().setLevel(release, chenmo, 2);
  // Groups that can be looked for and joined, one for each rule.
  const struct {
    const char *name, *synopsis;
    quint32 createrId;
    quint16 validateType;
  } clubs[] = {{"摄影俱乐部", "每月一次外拍，作品在群里互评。器材不限，手机也欢迎。", xiaran, 0},
               {"读书俱乐部", "隔周四中午，一起读一本书。申请时请写上最近在读的书。", zhaoxuemei, 1},
               {"长跑俱乐部", "本赛季名额已满，明年三月再开放报名。", zhangwei, 2}};
  quint32 id = Organisation::kFounded + 100;
  for (const auto& club : clubs) {
    im.groups().create(club.name, club.synopsis, club.createrId, {suqing, huangting, malong}, ++id);
    im.groups().setValidateType(id, club.validateType);
  }
  im.friends().addContactGroup(chenmo, ++id, "版本评审", {linyue, suqing, zhangwei, huangting});
  im.friends().addContactGroup(chenmo, ++id, "午饭搭子", {suqing, sunxiaoyu});
  im.friends().addContactGroup(linyue, ++id, "项目骨干", {chenmo, zhangwei, huangting, malong});

  // Who began the chat, its number, and everybody in it.
  const QList<quint32> lunch{suqing, Organisation::kFounded + 3, chenmo, linyue, suqing, sunxiaoyu};

  const struct {
    double hoursAgo;
    quint32 senderId;
    quint32 type;  // 1 to a person, 2 to several, 5 to a group
    QList<quint32> receivers;
    const char* text;
  } history[] = {
      {49, zhaoxuemei, 1, {chenmo}, "陈默，新同事下周一入职，麻烦准备一下开发环境。"},
      {48.9, zhaoxuemei, 1, {linyue}, "林总，客户端组的面试安排在周三下午，您方便吗？"},
      {27, malong, 5, {badminton}, "这周五还是老时间，报名的同学在群里说一声 🏸"},
      {26.8, zhangwei, 5, {badminton}, "+1"},
      {26.5, xiaran, 5, {badminton}, "+1，我带一桶新球"},
      {25, suqing, 1, {chenmo}, "消息列表的新设计稿我放到共享盘了，有空看一下"},
      {24.9, suqing, 1, {chenmo}, "重点是未读数和免打扰的样式"},
      {22, xiaran, 1, {linyue}, "图标的最终版已经导出，一共 48 个。"},
      {4, linyue, 5, {release}, "各位，今天 18:00 封版，请大家确认各自模块的状态。"},
      {3.8, zhangwei, 5, {release}, "服务端已就绪，灰度环境也部署好了"},
      {3.5, huangting, 5, {release}, "还剩 2 个一般问题，预计 16:00 前回归完"},
      {3.2, malong, 5, {release}, "监控和告警已经配置完毕"},
      {2.6, suqing, 2, lunch, "中午一起去新开的面馆？🍜"},
      {2.5, sunxiaoyu, 2, lunch, "好，12 点楼下见"},
      {1.5, huangting, 1, {chenmo}, "刚提的那个闪退能重现了，步骤写在单子里"},
      {1.2, sunxiaoyu, 1, {chenmo}, "我看了一下，是空列表的问题，正在改"},
      {0.6, zhouming, 1, {linyue}, "上线后给我发个简报，辛苦了"},
      {0.4, sunxiaoyu, 1, {chenmo}, "改好了，已经提交，帮忙看一下代码 🙏"},
  };
  organisation.addPartnerCompany();
  const quint32 designer = organisation.personWithAccount("guqinghe@qinghe.example")->id;
  const quint32 illustrator = organisation.personWithAccount("ruanxinyi@qinghe.example")->id;
  for (const quint32 user : {chenmo, linyue}) {
    for (const quint32 close : {suqing, zhangwei, designer}) {
      im.friends().befriend(user, close);
      im.friends().befriend(close, user);
    }
  }
  im.post().writeHistory([&] {
    for (const auto& line : history) {
      BaseChatSendVo text;
      text.type = line.type;
      text.recverIds = line.receivers;
      text.context = line.text;
      im.chat().sendText(line.senderId, text, quint32(ServerTime::now() - line.hoursAgo * 3600));
    }
    for (const quint32 user : {chenmo, linyue}) {
      im.friends().tellOfRequest(user, illustrator, "你好，我是青禾设计的阮心怡，负责这次的引导页插画。");
    }
    if (more) more();
    tellNoticeHistory(*this);
  });
}
