#include "service/notices/notice_history.h"

#include "service/loopback_service.h"
#include "service/notices/scenery.h"
#include "store/records/items/yw_team_msg_sync.h"

namespace {

quint32 hoursAgo(double hours) { return quint32(ServerTime::now() - hours * 3600); }

quint32 idOf(const LoopbackService& service, const QString& name) {
  return service.organisation.personWithAccount(name + '@' + Organisation::kDomain)->id;
}

void announce(LoopbackService& service) {
  const quint32 sender = idOf(service, "zhaoxuemei");
  const auto offer = [&](const QByteArray& bytes) {
    const AttachInfoVo file = service.offerAttachment(sender, {}, bytes);
    return AffiCheContentFile{file.attachId, file.attachSize};
  };
  service.app.announcements().publish(
      sender,
      {.isNeedReply = 1,
       .title = "办公区网络升级通知",
       .htmlContent = "<p>本周六 9:00 至 12:00 "
                      "升级办公区网络，期间无线网络和打印机暂停使用。</p><p>如需加班，请提前联系运维组。</p>",
       .content = "本周六上午升级办公区网络。"},
      hoursAgo(52));

  const AffiCheContentFile lake = offer(sceneryOf({900, 500}, 200));
  const AffiCheContentFile map = offer(sceneryOf({1500, 900}, 130).leftJustified(1'200'000, '\0'));
  const AffiCheContentFile plan =
      offer("秋季团建行程\n\n周五 08:00 公司楼下集合\n周五 11:30 到达，午餐\n周六 16:00 返程\n");
  service.app.announcements().publish(
      sender,
      {.title = "关于组织千岛湖秋季团建活动的通知",
       .htmlContent =
           QString(
               "<p>各位同事：</p><p>为感谢大家在新版本中的付出，公司将于下周五、周六组织<b>千岛湖两日团建</"
               "b>。</p>"
               "<img src='cid:%1' width='900' height='500'>"
               "<table border='1' width='600' cellpadding='4'><tr><th>时间<th>安排<th>负责人"
               "<tr><td>周五上午<td>集合出发<td>赵雪梅<tr><td>周五下午<td>环湖骑行<td>马龙"
               "<tr><td>周六上午<td>登岛徒步<td>夏然</table><p>徒步路线的全景如下，图片较大，点击后下载：</p>"
               "<img src='cid:%2'><p>请阅读后点击右上角的按钮回执。</p><p align='right'>人事行政部</p>")
               .arg(lake.fileId)
               .arg(map.fileId),
       .content = "下周五、周六组织千岛湖两日团建。",
       .contentFiles = {lake, map},
       .files = {{.fileId = plan.fileId, .fileName = "团建行程.txt", .fileSize = plan.fileSize}}},
      hoursAgo(5));
}

// Clients never ask for articles, and would store them twice: only one without data gets the old ones.
void offerArticles(LoopbackService& service) {
  static const struct {
    const char *title, *summary, *text;
    int hue;
  } kArticles[] = {
      {"欢迎使用 YarrowenW", "消息、通讯录、公告和邮件，都在一个窗口里。",
       "在“消息”中与同事交谈，在“通讯录”中按部门找人。公司的公告、OA 消息和新邮件也会出现在消息列表里。",
       205},
      {"三个让沟通更省心的小技巧", "免打扰、@ 提醒和手势密码，你都用上了吗？",
       "在会话信息中关闭提醒，消息照收不误；在群里输入 @ "
       "可以提醒某位同事；设置手势密码后，离开座位也不必担心。",
       20}};
  for (const auto& article : kArticles) {
    const QString path = QString("/team/%1").arg(article.hue);
    service.http.serve(path + ".jpg", "image/jpeg", sceneryOf({560, 312}, article.hue));
    service.http.answer(path, [&article, path](const HttpServer::Request&) {
      return HttpServer::html(
          QString("<!doctype html><title>%1</title><body style='margin:15px;line-height:1.7'>"
                  "<h3>%1</h3><img src='%2.jpg' width='100%'><p>%3</p>")
              .arg(article.title, path, article.text));
    });
  }
  service.app.announcements().didMeetNewClient = [&service,
                                                  told = std::set<quint32>()](quint32 personId) mutable {
    if (!told.insert(personId).second) return;
    YWTeamMsgSync list;
    for (const auto& article : kArticles) {
      const QString address = service.http.url(QString("/team/%1").arg(article.hue)).toString();
      const auto sid = quint32(list.ywTeamMsgLists.size() + 1);
      list.ywTeamMsgLists.append({.updatetime = hoursAgo(72 - 21 * sid),
                                  .sid = sid,
                                  .content = article.title,
                                  .summary = article.summary,
                                  .imgUrl = address + ".jpg",
                                  .url = address});
    }
    list.setCmd(255);
    list.countFields();
    service.im.push({personId}, list);
  };
}

}  // namespace

void tellNoticeHistory(LoopbackService& service) {
  announce(service);
  offerArticles(service);
  service.advertisements.offer(1, sceneryOf({640, 1136}, 210));
  service.advertisements.offer(2, sceneryOf({600, 100}, 160));

  BaseChatSendVo broadcast;
  broadcast.type = 3;
  broadcast.recverIds = {idOf(service, "chenmo"), idOf(service, "linyue")};
  broadcast.context =
      QString("%1,%2\n今晚 22:00 例行维护，预计 30 分钟。\n期间消息可能延迟，请提前保存工作。")
          .arg(broadcast.recverIds[0])
          .arg(broadcast.recverIds[1]);
  service.im.chat().sendText(idOf(service, "malong"), broadcast, hoursAgo(7));
  for (const quint32 user : std::as_const(broadcast.recverIds)) {
    service.im.chat().sendOaNotice(user, "费用报销", "赵雪梅", "差旅报销单已通过审批",
                                   "<p>您提交的差旅报销单（上海，3 天）已通过审批。</p><p>金额 "
                                   "<b>2,380.00</b> 元，将在三个工作日内到账。</p>",
                                   hoursAgo(6));
    service.im.chat().sendSystemMessage(
        user, "请定期修改密码", "您的登录密码已使用超过 90 天。为保障帐号安全，请尽快更换。", hoursAgo(30));
    service.mail.deliver(user, "黄婷", "新版本测试报告",
                         "本轮回归共执行用例 412 条，全部通过。遗留的两个一般问题已排入下个版本。");
  }
}
