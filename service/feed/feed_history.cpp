#include "service/feed/feed_history.h"

#include "service/feed/scenery.h"
#include "service/loopback_service.h"

namespace {

using scenery::Kind;

// In texts "{linyue}" mentions somebody. A comment is "author text", or "author>answered text".
struct Story {
  double hoursAgo;
  const char* author;
  const char* text;
  int pictures = 0;
  Kind kind = Kind::kMountains;
  const char* likes = "";
  QStringList comments = {};
  const char* place = nullptr;
  int quotes = 0;  // the story so many before this one
  QList<quint32> departments = {};
};

const Story kStories[] = {
    {830,
     "zhoumingyuan",
     "同事圈今天开通了。工作里的小进展、生活里的好风景，都欢迎发到这里。",
     1,
     Kind::kCity,
     "hejing linyue suqing zhaoxuemei wangjianguo chenmo zhangwei",
     {"zhaoxuemei 沙发！[/:DAXIAO]", "malong 服务器已就位"}},
    {770,
     "dingling",
     "茶水间换了新的咖啡机，豆子是云南小粒。用完请顺手倒一下渣盒 [/:KAFEI]",
     0,
     {},
     "gaofei liuyang xiaran",
     {"liuyang 终于不用下楼排队了", "gaofei 有燕麦奶吗？", "dingling>gaofei 周三到货"}},
    {700,
     "gaofei",
     "周末去了趟莫干山，凌晨四点半爬起来看日出，值了。",
     6,
     Kind::kMountains,
     "chenmo sunxiaoyu xiaran ouyangruoxi",
     {"xiaran 第二张的颜色太好看了", "chenmo 下次带上我"},
     "浙江省，湖州市，德清县"},
    {640,
     "zhangwei",
     "消息服务迁移完成，高峰期的平均延迟从 180 毫秒降到了 42 毫秒。感谢 {malong} 和 {xujiahui} "
     "连续两个通宵。",
     1,
     Kind::kChart,
     "linyue zhoumingyuan chenmo huangting liuyang",
     {"linyue 漂亮！", "malong 监控曲线终于平了"}},
    {590, "pengbo",
     "客户端组和测试组都在招人，推荐成功有奖金。职位详情见 www.yunshan.example/jobs ，简历请发 "
     "hr@yunshan.example"},
    {520,
     "qianwenjing",
     "华东区提前十天完成季度目标，晚上外滩庆功！",
     3,
     Kind::kCity,
     "wangjianguo shenhao lujiayi zhoumingyuan",
     {"wangjianguo 干得好，华南区加油", "liangzhiqiang>wangjianguo 收到，下周见分晓"},
     "上海市，黄浦区"},
    {505, "wangjianguo", "向华东区学习。", 0, {}, "liangzhiqiang fanxiaomin", {}, nullptr, 1},
    {450,
     "chenmo",
     "今天删掉了三千行代码，测试全部通过。最好的代码就是不用写的代码。",
     0,
     {},
     "linyue sunxiaoyu gaofei zhangwei",
     {"sunxiaoyu 其中两千行是我写的 [/:LIULEI]", "chenmo>sunxiaoyu 它们完成了历史使命"}},
    {400,
     "xiaran",
     "新版启动页的四个方案，大家喜欢哪一张？",
     4,
     Kind::kSea,
     "suqing fengyuchen",
     {"suqing 第一张，干净", "ouyangruoxi 第三张的帆船偏了一个像素", "xiaran>ouyangruoxi ……我去改"}},
    {340, "jiangtao", "提醒：本月报销单请在 25 日前交到财务，发票抬头有疑问请打 021-55501030。"},
    {290,
     "linyue",
     "写给研发中心的几句话：\n一、先把问题想清楚，再动手。\n二、每一次提交都要能独立说明自己。\n三、线上的事"
     "没有小事，出了问题先恢复，再复盘。\n"
     "四、评审是为了代码更好，不是为了证明谁对。\n五、按时下班，好想法大多不是在工位上冒出来的。",
     0,
     {},
     "chenmo zhangwei huangting xujiahui dengkai luoxin",
     {"huangting 第三条建议打印出来贴墙上"},
     nullptr,
     0,
     {102, 103, 104, 105}},
    {240,
     "caimeiling",
     "拜访完客户，顺路看了一眼海。",
     2,
     Kind::kSea,
     "yejunjie liangzhiqiang dingling",
     {},
     "广东省，珠海市，香洲区"},
    {200,
     "luoxin",
     "Found it at last: the crash only happens on the last day of a month, after 23:00. Calendars are hard.",
     0,
     {},
     "huangting dengkai",
     {"dengkai Nice catch! [/:ZAN]"}},
    {150,
     "zhaoxuemei",
     "年度团建圆满结束，两天一夜，三十二个人一个都没少。照片先发九张，其余的在共享盘。",
     9,
     Kind::kMountains,
     "zhoumingyuan hejing linyue chenmo suqing xiaran malong dingling tianyuan pengbo fanxiaomin",
     {"tangyifan 腿到现在还是酸的", "malong 山顶居然有信号，告警一条没漏", "zhoumingyuan 明年去海边"},
     "安徽省，黄山市"},
    {120, "hejing", "已收藏 [/:AIXIN]", 0, {}, "zhaoxuemei", {}, nullptr, 1},
    {96,
     "fanxiaomin",
     "展会第一天，收了两百多张名片。{tangyifan} 的演示被围了三层。",
     3,
     Kind::kCity,
     "wangjianguo suqing tangyifan",
     {"tangyifan 嗓子已经哑了"},
     "广东省，深圳市，福田区"},
    {70,
     "malong",
     "周五羽毛球还差两个人，新手也欢迎，球拍我带 🏸",
     0,
     {},
     "zhangwei xiaran",
     {"sunxiaoyu 算我一个", "liuyang +1"}},
    {46,
     "linyue",
     "新版本的启动时间比上一版快了一半。{chenmo} 和客户端组的同学们辛苦了！",
     2,
     Kind::kChart,
     "zhoumingyuan suqing sunxiaoyu gaofei",
     {"chenmo 还能再快一点", "suqing 用户已经在夸了 [/:ZAN]"}},
    {20,
     "chenmo",
     "下班路上的晚霞。",
     3,
     Kind::kCity,
     "linyue xiaran sunxiaoyu",
     {"xiaran 可以拿来当壁纸吗", "chenmo>xiaran 随便用", "gaofei 居然天没黑就下班了"},
     "上海市，浦东新区"},
    {5,
     "suqing",
     "这个月的用户访谈做完了，被提到最多的一个词是“快”。{linyue} {chenmo} 这是给你们的 [/:XIANHUA]",
     0,
     {},
     "tangyifan fengyuchen zhoumingyuan",
     {"tangyifan 报告下午发给大家"}},
    {0.7,
     "sunxiaoyu",
     "第一次出海，没有晕船，还看到了日落 [/:TAIYANG]",
     6,
     Kind::kSea,
     "ouyangruoxi gaofei xiaran",
     {"ouyangruoxi 好美！在哪里？", "sunxiaoyu>ouyangruoxi 舟山，开车三个小时"},
     "浙江省，舟山市，普陀区"},
};

// Notices that are older have been read.
constexpr double kHoursUnread = 24;

class Teller {
 public:
  explicit Teller(LoopbackService& service) : service_(service), feed_(service.app.feed()) {}

  void tell(const Story& story) {
    const auto time = quint32(ServerTime::now() - story.hoursAgo * 3600);
    const quint32 id = feed_.post(contentOf(story, time));
    postIds_.append(id);
    quint32 later = time;
    for (const QString& name : QString(story.likes).split(' ', Qt::SkipEmptyParts))
      feed_.like(id, idOf(name), later += 90);
    QHash<quint32, quint32> lastCommentOf;
    for (const QString& line : story.comments) {
      const QString names = line.section(' ', 0, 0);
      const quint32 author = idOf(names.section('>', 0, 0));
      DongtaiPacketCommentContent comment;
      comment.content = withoutMentions(line.section(' ', 1), comment.atIds);
      if (names.contains('>')) comment.replyId = idOf(names.section('>', 1));
      comment.replyCommentId = lastCommentOf.value(comment.replyId);
      lastCommentOf[author] = feed_.comment(id, author, comment, later += 240);
    }
    if (story.hoursAgo < kHoursUnread) return;
    for (const auto& person : service_.organisation.persons()) feed_.markRead(person.id);
  }

  void giveCover(const QString& name, Kind kind) {
    const ImagePacket picture = upload(idOf(name), kind, {720, 720});
    service_.covers.set(idOf(name), picture.imageId, picture.imageDataLen);
  }

  quint32 idOf(const QString& name) const {
    return service_.organisation.personWithAccount(name + '@' + Organisation::kDomain)->id;
  }

 private:
  DongtaiPacketContent contentOf(const Story& story, quint32 time) {
    DongtaiPacketContent content{.authorId = idOf(story.author), .create_time = time, .source_type = 1};
    content.content = withoutMentions(story.text, content.atids);
    for (int i = 0; i < story.pictures; ++i)
      content.imagePackets.append(upload(content.authorId, story.kind, {800, 600}));
    if (story.place) {
      content.is_position = 0;
      content.positionPacket = {.longitude = "121.473700", .latitude = "31.230400", .location = story.place};
    }
    if (story.quotes > 0) {
      content.source_sid = postIds_[postIds_.size() - story.quotes];
      content.source_contactid = feed_.postWithId(content.source_sid)->dongtaiPacketContent->authorId;
    }
    if (!story.departments.isEmpty()) content.recvDepPackets = {{.recv_dep_ids = story.departments}};
    return content;
  }

  QString withoutMentions(QString text, QList<AtInfo>& mentions) const {
    for (qsizetype start; (start = text.indexOf('{')) >= 0;) {
      const qsizetype length = text.indexOf('}') - start + 1;
      mentions.append({quint32(start), idOf(text.mid(start + 1, length - 2))});
      text.remove(start, length);
    }
    return text;
  }

  ImagePacket upload(quint32 personId, Kind kind, const QSize& size) {
    const QByteArray file = scenery::jpeg(kind, ++lastFileId_, size);
    service_.attachments.files.put(personId, lastFileId_, file);
    return {lastFileId_, quint32(file.size()), quint32(size.height()), quint32(size.width())};
  }

  LoopbackService& service_;
  FeedDesk& feed_;
  QList<quint32> postIds_;
  quint32 lastFileId_ = 7000;
};

}  // namespace

void tellFeedHistory(LoopbackService& service) {
  Teller teller(service);
  FeedDesk& feed = service.app.feed();
  feed.writeHistory([&] {
    for (const Story& story : kStories) teller.tell(story);
  });
  teller.giveCover("linyue", Kind::kMountains);
  teller.giveCover("chenmo", Kind::kSea);
  teller.giveCover("sunxiaoyu", Kind::kSea);
  teller.giveCover("zhoumingyuan", Kind::kCity);

  feed.didPost = [&service, reader = teller.idOf("sunxiaoyu"),
                  timers = std::make_shared<std::vector<Timer>>()](quint32 postId) {
    if (service.im.hasClient(reader)) return;
    FeedDesk& desk = service.app.feed();
    timers->push_back(Timer::once(4, [&desk, postId, reader] { desk.like(postId, reader); }));
    timers->push_back(Timer::once(
        8, [&desk, postId, reader] { desk.comment(postId, reader, {.content = "赞一个 [/:ZAN]"}); }));
  };
}
