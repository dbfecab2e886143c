#include "api/requests/affiche_req.h"
#include "api/router.h"
#include "app/notices/notices_test.h"
#include "notices/announcements/affi_che_detail_view_controller.h"
#include "notices/oa/oa_message_detail_view_controller.h"
#include "platform/device/desktop.h"
#include "platform/objects/save_context.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controls/spinner.h"
#include "platform/views/tree/window_stack.h"
#include "service/notices/scenery.h"
#include "store/account/system_setting.h"
#include "store/items/affiche.h"
#include "store/items/oa_msg.h"
#include "store/items/sys_chat.h"
#include "store/receiving/affiche_service.h"
#include "store/records/announcements/affiche_receipt_remind_send.h"
#include "store/records/announcements/send_affi_che_msg.h"
#include "support/full_disk.h"
#include "support/wire.h"
#include "transfer/file_translation.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "ui_kit/web/html_body_table.h"

#include <gmock/gmock.h>
#include <QClipboard>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QGuiApplication>
#include <QMimeData>
#include <QProcess>
#include <QScopedValueRollback>

using namespace wire;

namespace {

class Announcements : public NoticesTest {
 protected:
  quint32 publish(const AffiCheMsgContent& content) {
    published.append(desk.publish(sender, content));
    phone.advance(1);
    return published.last();
  }
  AffiCheContentFile offer(const QByteArray& bytes) {
    return {service.offerAttachment(sender, {}, bytes).attachId, quint32(bytes.size())};
  }
  void receive(quint16 cmd, const QByteArray& body) {
    service.app.sessionsOf(own).at(0)->push(cmd, body);
    phone.advance(1);
  }
  static Affiche* stored(quint32 sid) { return store().first<Affiche>({"sid = %u", sid}); }
  HtmlBodyTable& show(quint32 sid) { return open<AffiCheDetailViewController>(stored(sid)).tableView(); }
  // The first reading stores how wide its parts are to be, which the next one begins with.
  void readTwice(quint32 sid, const std::function<void(WebView& page)>& check) {
    for (int reading = 0; reading < 2 && !HasFatalFailure(); ++reading) {
      check(show(sid).webView());
      EXPECT_TRUE(comesTrue([&] { return stored(sid)->htmlContent().startsWith("<head>"); }));
      back();
    }
  }
  struct Body {
    QString markup, condition;
  };
  void fits(const std::vector<Body>& bodies) {
    for (const auto& [markup, condition] : bodies) {
      const quint32 sid = publish({.title = "通知", .htmlContent = markup + "<p id=end>完"});
      readTwice(sid, [&](WebView& page) {
        ASSERT_TRUE(comesToHold(page, "window.end && document.documentElement.scrollWidth == 320"));
        valueOf(page,
                "all = name => [...document.querySelectorAll(name)], boxOf = e => e.getBoundingClientRect(), "
                "linesOf = e => e.getClientRects().length, 0");
        EXPECT_EQ(valueOf(page, condition), "true") << markup.toStdString();
      });
    }
  }
  static bool offersReceipt() { return top()->navigationItem()->rightItems().at(0)->isEnabled(); }

  AnnouncementDesk& desk = service.app.announcements();
  const quint32 sender = idOf("zhaoxuemei");
  QList<quint32> published;
};

const QString kHostile = R"(<p id=text>正文</p><script>document.title = 'ran'; text.remove()</script>
  <img src=x onerror="document.title = 'ran'"><img id=local src="file://%1"><iframe src="file://%1"></iframe>
  <iframe srcdoc="<script>parent.document.title = 'ran'</script>"></iframe><object data="file://%1"></object>)";

// In HTML, without a file.
const QString kPhoto =
    "src=\"data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' width='1080' height='720'/>\"";
const QString kIsWhole = "all('i').every(e => linesOf(e) == 1)";

QString repeated(const QString& markup, const QStringList& texts) {
  QString all;
  for (const QString& text : texts) all += markup.arg(text);
  return all;
}

}  // namespace

TEST_F(Announcements, ListsAndNoticesAsWrittenOnTheWireAreApplied) {
  const auto live = [&](quint32 sid, quint32 time, const QString& file) {
    return bytes(L{sid}, L{time}, L{0}, sender, L{0}, L{2}, L{5}, L{6}, Counted{"放假"}, Counted{"<p>三天"},
                 Counted{"三天"}, L{1}, L{11}, L{100}, L{1}, L{13}, Counted{file}, L{200});
  };
  constexpr quint32 kThen = 1'500'000'000;
  const auto* setting = store().first<SystemSetting>();
  sounds = 0;
  receive(32008, bytes(L{4}) + live(7000, kThen, "a.doc") + bytes(L{9000}, L{kThen + 9}, L{1}) +
                     live(8000, kThen + 1, "../../" + QString(300, u'长') + ".txt") +
                     live(7000, kThen + 20, "b"));
  ASSERT_EQ(store().count<Affiche>(), 2);
  EXPECT_EQ(sounds, 1);
  EXPECT_EQ(setting->afficheLastSyncTime(), kThen + 9);
  EXPECT_EQ(stored(7000)->logTime(), kThen - 978'307'200);
  EXPECT_EQ(stored(7000)->htmlContent(), "<p>三天");
  EXPECT_EQ(listed(kRecentAffiche)->realUnReadNum(), 2);
  QStringList paths;
  for (const auto* file :
       store().find<FileTranslation>("type = 'afficheAttach' or type = 'afficheImage'", "filePath:YES")) {
    paths.append(QDir(Accountx::currentAccount()->accountPath()).relativeFilePath(file->absolutePath()));
    EXPECT_LE(QFileInfo(paths.last()).fileName().toUtf8().size(), 251);
  }
  ASSERT_EQ(paths.size(), 4);
  EXPECT_EQ(paths[0], "affiche/att/7000-13_a.doc");
  EXPECT_TRUE(paths[1].startsWith("affiche/att/8000-13_长") && paths[1].endsWith(".txt"));
  EXPECT_EQ(paths[2], "affiche/contentImage/7000-11");

  receive(32012, bytes(L{2}, L{7000}, L{50}, L{1}, sender, L{8000}, L{40}, L{2}, sender, own));
  EXPECT_EQ(setting->afficheLastReceiptTime(), 40);
  EXPECT_TRUE(stored(8000)->isReceipted());
  receive(32014, bytes(L{7000}, sender, L{60}));
  EXPECT_FALSE(stored(7000)->isReceipted());
  receive(32014, bytes(L{7000}, own, L{70}));
  EXPECT_TRUE(stored(7000)->isReceipted());
  receive(32020, bytes(L{1}, L{7000}, L{4'000'000'000}));
  EXPECT_EQ(listed(kRecentAffiche)->realUnReadNum(), 1);
  receive(32018, bytes(L{8000}));
  EXPECT_EQ(listed(kRecentAffiche)->realUnReadNum(), 0);

  AfficheService::syncAffiche();
  phone.advance(1);
  EXPECT_EQ(sent(32007).last().left(4), bytes(S{24}, S{32007}));
  EXPECT_EQ(sent(32007).last().mid(12), bytes(L{kThen + 9}, L{70}, L{4'000'000'000}));

  receive(32006, bytes(L{8000}, L{1}));
  EXPECT_EQ(listed(kRecentAffiche)->chat(), stored(7000)) << "the others can still be reached";
  EXPECT_EQ(store().count<FileTranslation>("type = 'afficheAttach'"), 1);
}

TEST_F(Announcements, WhatHappenedWhileSheWasAwayIsRightAfterTheNextLogin) {
  const quint32 read = publish({.title = "一"}), removed = publish({.title = "二"});
  signOut();
  desk.remove(removed);
  desk.markRead(read, own);
  desk.giveReceipt(read, own);
  const quint32 fresh = publish({.title = "三"});
  published.append(desk.publish(own, {.title = "自己的"}));
  signIn("linyue");
  phone.advance(3);
  EXPECT_FALSE(stored(removed));
  ASSERT_TRUE(stored(read) && stored(fresh) && stored(published.last()));
  EXPECT_TRUE(stored(read)->isReceipted());
  EXPECT_EQ(stored(fresh)->unReadNum(), 1);
  EXPECT_EQ(listed(kRecentAffiche)->realUnReadNum(), 1);
  show(published.last());
  EXPECT_FALSE(offersReceipt()) << "nobody confirms his own";
  back();

  AfficheReq::shareReq().deleteAfficheWithSid(fresh);  // not hers
  lost = {32006};
  AfficheReq::shareReq().deleteAfficheWithSid(published.last());
  phone.advance(1);
  EXPECT_TRUE(stored(fresh));
  EXPECT_FALSE(stored(published.last()));
}

TEST_F(Announcements, WhatWasReadElsewhereMeanwhileIsNotAnnouncedWhenTheConnectionIsBack) {
  for (const bool isAllRead : {true, false}) {
    setNetwork(false);
    phone.advance(30);
    if (!isAllRead) desk.publish(sender, {.title = "未读"});
    desk.markRead(desk.publish(sender, {.title = "已读"}), own);
    sounds = 0;
    setNetwork(true);
    phone.advance(60);
    ASSERT_EQ(store().count<Affiche>("title = '已读' and unReadNum = 0"), isAllRead ? 1 : 2);
    EXPECT_EQ(sounds, isAllRead ? 0 : 1);
  }
}

TEST_F(Announcements, OneByASenderOfWhomTheDirectoryDoesNotTellNamesHim) {
  const QScopedValueRollback company(service.organisation);
  service.organisation.grow(0, int(service.organisation.persons().size()) + 1);
  Organisation::Person office = service.organisation.persons().last();
  office.name = "总经理办公室";
  service.organisation.change(office);
  const quint32 sid = desk.publish(office.id, {.title = "放假"});
  phone.advance(1);
  show(sid);
  EXPECT_TRUE(phone.shows("总经理办公室"));
}

// What is pushed before the answer must not move the time from which is asked.
TEST_F(Announcements, OneThatWasMissedComesThoughTheConnectionOrTheProgramEndsBeforeTheAnswer) {
  for (const bool programEnds : {false, true}) {
    signOut();
    const quint32 missed = desk.publish(sender, {.title = "错过的"});
    lost = {32007};
    signIn("linyue");
    phone.advance(3);
    EXPECT_TRUE(stored(publish({.title = "新的"})));
    programEnds ? signOut() : setNetwork(false);
    phone.advance(20);
    lost.clear();
    programEnds ? signIn("linyue") : setNetwork(true);
    phone.advance(60);
    EXPECT_TRUE(stored(missed)) << programEnds;
  }
}

TEST_F(Announcements, OneThatIsTakenBackWhileItIsReadLeavesNoEmptyRow) {
  publish({.title = "留下的"});
  const quint32 removed = publish({.title = "撤回的"});
  go({"更多", "消息管理", "电子公告", "撤回的"});
  desk.remove(removed);
  phone.advance(1);
  back();
  EXPECT_TRUE(phone.shows("留下的"));
  EXPECT_FALSE(phone.shows("2001-01-01"));
}

TEST_F(Announcements, OneThatIsTakenBackBringsNoneBackThatWasCleared) {
  publish({.title = "旧的"});
  go({"电子公告"});
  tapRightItem();
  go({"确认"});
  back();
  ASSERT_FALSE(listed(kRecentAffiche));
  const quint32 removed = publish({.title = "写错的"});
  ASSERT_TRUE(listed(kRecentAffiche));
  desk.remove(removed);
  phone.advance(1);
  EXPECT_FALSE(listed(kRecentAffiche));
}

TEST_F(Announcements, OneThatCameWhileTheDiskWasFullIsNotPassedOverByTheNext) {
  {
    const FullDisk full;
    publish({.title = "一"});
  }
  ASSERT_FALSE(stored(published[0]));
  publish({.title = "二"});
  EXPECT_TRUE(stored(published[0]) && stored(published[1]));
}

TEST_F(Announcements, ReceiptsAndReadMarksThatMetAFullDiskFollowTheirAnnouncements) {
  const quint32 open = publish({.title = "一"});
  show(open);
  {
    const FullDisk full;
    tapRightItem();
    go({"确定"});
    EXPECT_FALSE(offersReceipt());
    desk.giveReceipt(publish({.title = "二"}), own);
    desk.markRead(published.last(), own);
    phone.advance(4);
  }
  ASSERT_FALSE(stored(open)->isReceipted() || stored(published.last()));
  phone.advance(4);
  EXPECT_TRUE(stored(open)->isReceipted());
  ASSERT_TRUE(stored(published.last()));
  EXPECT_TRUE(stored(published.last())->isReceipted());
  EXPECT_EQ(stored(published.last())->unReadNum(), 0);
}

TEST_F(Announcements, ThoseRemovedWhileTheDiskWasFullGoAndDoNotComeBack) {
  const quint32 old = publish({.title = "一"});
  {
    const FullDisk full;
    desk.remove(publish({.title = "二"}));
    desk.remove(old);
    phone.advance(1);
  }
  ASSERT_TRUE(stored(old));
  publish({.title = "三"});
  phone.advance(4);
  EXPECT_EQ(store().count<Affiche>(), 1);
  EXPECT_TRUE(stored(published.last()));
}

TEST_F(Announcements, AnOpenOneOutlastsAnUnansweredReceiptAndGoesWithTheLogout) {
  const quint32 sid = publish({.title = "通知", .htmlContent = "<p id=text>正文"});
  const auto page = weak(&show(sid).webView());
  ASSERT_TRUE(comesToHold(*page.lock(), "window.text"));
  lost = {32009};
  tapRightItem();
  go({"确定"});
  for (int i = 0; i < 40 && !phone.shows("回执发送失败"); ++i) phone.advance(0.5);
  EXPECT_TRUE(phone.shows("回执发送失败"));
  phone.advance(1);
  go({"确定"});
  EXPECT_TRUE(offersReceipt());
  signOut();
  EXPECT_TRUE(page.expired());
  EXPECT_FALSE(HPProgressHUD::isVisible());
}

TEST_F(Announcements, AReceiptThatIsAnsweredLateTakesItsWarningBack) {
  show(publish({.title = "通知", .htmlContent = "正文"}));
  lost = {32010};
  tapRightItem();
  go({"确定"});
  for (int i = 0; i < 40 && !phone.shows("回执发送失败"); ++i) phone.advance(0.5);
  ASSERT_TRUE(phone.shows("回执发送失败"));
  lost.clear();
  phone.advance(5);
  EXPECT_FALSE(offersReceipt());
  EXPECT_FALSE(phone.shows("回执发送失败"));
}

// A click on a desktop notice opens another screen below the question.
TEST_F(Announcements, AReceiptConfirmedAboveAnotherScreenIsOverWithItsAnswer) {
  show(publish({.title = "通知", .htmlContent = "正文"}));
  tapRightItem();
  main()->navigationController()->pushViewController(std::make_shared<ViewController>(), false);
  phone.advance(1);
  go({"确定"});
  EXPECT_EQ(sent(32009).size(), 1);
  EXPECT_FALSE(HPProgressHUD::isVisible());
}

TEST_F(Announcements, TheirListShowsTheNewestHundredWhileMoreArriveAndLeadsToEach) {
  signOut();
  for (int i = 1; i <= 99; ++i) desk.publish(sender, {.title = QString("第%1号").arg(i)});
  signIn("linyue");
  phone.advance(3);
  go({"电子公告"});
  TableView& list = *phone.viewShowing("第99号")->enclosing<TableView>();
  for (const char* title : {"第100号", "第101号", "第102号"}) {
    publish({.title = title});
    EXPECT_EQ(list.numberOfRows(0), 100);
    EXPECT_TRUE(phone.shows(title));
  }
  desk.remove(published.last());
  phone.advance(1);
  EXPECT_EQ(list.numberOfRows(0), 100);
  EXPECT_FALSE(phone.shows("第102号"));
  go({"第101号"});
  EXPECT_TRUE(on<AffiCheDetailViewController>());
}

TEST_F(Announcements, ReadingIsToldOnceAndAReceiptGoesOutOnce) {
  const quint32 sid = publish({.title = "通知", .htmlContent = "正文"});
  show(sid);
  go({"赵雪梅"});
  back();
  ASSERT_EQ(sent(32015).size(), 1);
  EXPECT_EQ(sent(32015)[0].mid(16), bytes(sid));

  desk.receiptAnswer = 1;
  tapRightItem();
  go({"确定"});
  EXPECT_FALSE(HPProgressHUD::isVisible());
  ASSERT_TRUE(offersReceipt());
  desk.receiptAnswer = 0;
  tapRightItem();
  go({"取消"});
  tapRightItem();
  go({"确定"});
  EXPECT_FALSE(offersReceipt());
  ASSERT_EQ(sent(32009).size(), 2);
  EXPECT_EQ(sent(32009)[1].left(2) + sent(32009)[1].mid(16), bytes(S{20}, sid));
  back();

  // Given on another device while the question stands.
  const quint32 other = publish({.title = "另一条"});
  show(other);
  tapRightItem();
  desk.giveReceipt(other, own);
  phone.advance(1);
  go({"确定"});
  EXPECT_FALSE(offersReceipt());
  EXPECT_FALSE(phone.shows("回执发送失败"));
  EXPECT_EQ(sent(32009).size(), 2);
  desk.remove(other);  // under her eyes
  phone.advance(1);
  back();
}

TEST_F(Announcements, SmallPicturesComeByThemselvesLargeOnesWhenAskedForAndBothStay) {
  const auto small = offer(sceneryOf({800, 300}, 200).leftJustified(1'048'576, '\0'));
  const auto large = offer(sceneryOf({1920, 600}, 100).leftJustified(1'048'577, '\0'));
  const QString words = "关于组织千岛湖秋季团建活动以及有关安全事项的通知";
  const quint32 sid = publish(
      {.title = words,
       .htmlContent =
           QString(
               "<img id=a src='cid:%1' width=800 height=300><img id=b src='cid:%2' width=1920>"
               "<style>body{width:900px}td{white-space:nowrap}</style><p style='white-space: nowrap'>%3"
               "<p><span style='white-space:pre;'>%3 %3</span>"
               "<table id=c style='margin-left:-30pt'><tr><td><table width=600><tr><td>表</table></table>"
               "<table style='table-layout:fixed;width:0px'><col width=300><col width=300><tr><td>甲</table>"
               "<table border=1 width=900><tr><td nowrap>周五上午在公司楼下集合出发<td>%3</table>")
               .arg(small.fileId)
               .arg(large.fileId)
               .arg(QString(60, 'w')),
       .contentFiles = {small, large}});
  WebView* page = &show(sid).webView();
  const View &title = *phone.viewShowing(words), &name = *phone.viewShowing("赵雪梅");
  EXPECT_LE(title.frame().bottom(), name.frame().top()) << "a title of several lines covers nothing";
  ASSERT_TRUE(comesToHold(*page, "a.naturalWidth == 800 && b.naturalWidth > 0"));
  EXPECT_EQ(valueOf(*page, "b.naturalWidth < 400 && document.documentElement.scrollWidth"), "320");
  EXPECT_EQ(valueOf(*page, "c.getBoundingClientRect().left"), "12");
  keepPicture(*page, "announcement-waiting");
  click(*page, "#b");
  ASSERT_TRUE(comesToShow("图片大小超过1M，确定要下载？"));
  phone.advance(1);
  phone.tapText("确定");
  back();  // it arrives behind her back
  WebView::forgetVisits();
  page = &show(sid).webView();
  EXPECT_TRUE(comesToHold(*page, "a.naturalWidth == 800 && b.naturalWidth == 960 && b.width > 280"));
  EXPECT_TRUE(comesTrue([&] {
    return stored(sid)->htmlContent().startsWith("<head>") && !stored(sid)->htmlContent().contains("href");
  }));
  EXPECT_EQ(stored(sid)->htmlContent().count("<meta"), 1) << "nothing is added with each reading";
  keepPicture(*page, "announcement-pictures");
  back();

  for (const auto* file : store().find<FileTranslation>("type = 'afficheImage'"))
    QFile::remove(file->absolutePath());
  page = &show(sid).webView();
  ASSERT_TRUE(comesToHold(*page, "a.naturalWidth == 800 && b.naturalWidth > 0 && b.naturalWidth < 400"));
  click(*page, "#b");
  EXPECT_TRUE(comesToShow("图片大小超过1M，确定要下载？")) << "one that has gone since can be fetched again";
}

// Many addresses only lead on to another, which may be one for the desktop. Here all are "http:".
TEST_F(Announcements, ALinkThatLeadsOnToAnotherProgramOrAFileOpensItAndLeavesTheTextAlive) {
  service.http.answer("/secure/portal", [](const HttpServer::Request&) {
    return HttpServer::Response{.status = 302, .headers = {{"Location", "/portal"}}};
  });
  service.http.answer("/secure/slow", [](const HttpServer::Request&) {
    return HttpServer::Response{.delivery = HttpServer::Response::kNever};
  });
  service.http.answer("/secure/form.txt", [](const HttpServer::Request&) {
    return HttpServer::Response{.body = "报名表", .headers = {{"Content-Disposition", "attachment"}}};
  });
  const auto large = offer(sceneryOf({1920, 600}, 100).leftJustified(1'048'577, '\0'));
  const QString link = "<p><a id=%1 href='" + service.http.url("/secure/").toString() + "%2'>%1</a>";
  HtmlBodyTable& table = show(publish(
      {.title = "通知",
       .htmlContent = link.arg("portal", "portal") + link.arg("form", "form.txt") + link.arg("slow", "slow") +
                      QString("<p><img id=poster src='cid:%1'>").arg(large.fileId),
       .contentFiles = {large}}));
  const auto answer = table.loads.shouldStartLoad;
  table.loads.shouldStartLoad = [answer](WebView& page, QUrl url, WebNavigationType type) {
    if (url.path().startsWith("/secure")) url.setScheme("https");
    return answer(page, url, type);
  };
  WebView& page = table.webView();
  ASSERT_TRUE(comesToHold(page, "window.poster && poster.naturalWidth > 0"));
  click(page, "#portal");
  EXPECT_TRUE(comesTrue([&] { return !handedOver.isEmpty(); }));
  EXPECT_EQ(handedOver, QStringList{service.http.url("/portal").toString()});
  click(page, "#form");
  ASSERT_TRUE(comesToShow("报名表"));
  phone.advance(1);
  phone.key(Qt::Key_Escape);
  phone.advance(1);

  click(page, "#poster");
  ASSERT_TRUE(comesToShow("图片大小超过1M，确定要下载？"));
  phone.advance(1);
  phone.tapText("确定");
  EXPECT_TRUE(comesToHold(page, "poster.naturalWidth == 960"));

  click(page, "#slow");
  EXPECT_TRUE(comesTrue([&] {
    return std::ranges::any_of(page.subviews(), [](const auto& view) {
      const auto* sign = dynamic_cast<Spinner*>(view.get());
      return sign && sign->isAnimating();
    });
  })) << "its reader sees that something comes";
}

TEST_F(Announcements, ALongPosterIsAsSharpAsTheScreen) {
  const auto poster = offer(sceneryOf({1080, 4000}, 100));
  WebView& page = show(publish({.title = "海报",
                                .htmlContent = QString("<img id=poster src='cid:%1'>").arg(poster.fileId),
                                .contentFiles = {poster}}))
                      .webView();
  EXPECT_TRUE(comesToHold(page, "poster.naturalWidth == 640 && poster.width == 296"));
}

TEST_F(Announcements, DatesNumbersAndIconsInThemStayWholeWhileTheyFit) {
  const QString roster =
      "<img id=icon height=18 src=\"data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' width='900' "
      "height='300'/>\"><table border=1 width=600><tr><td id=phone>13812345678<td>2027/01/01"
      "<td>zhangwei.of.operations@yunshan.example<td>负责机房巡检，发现异常立即联系运维组</table>";
  const auto linesOfNumber = [&](const QString& body) {
    WebView& page = show(publish({.title = "值班安排", .htmlContent = body})).webView();
    EXPECT_TRUE(comesToHold(page, "window.phone && document.documentElement.scrollWidth == 320"));
    EXPECT_TRUE(comesToHold(page, "icon.width == 54"));
    return valueOf(page,
                   "(r => (r.selectNodeContents(phone), r.getClientRects().length))(document.createRange())")
        .toInt();
  };
  EXPECT_EQ(linesOfNumber(roster), 1);
  back();
  EXPECT_EQ(linesOfNumber(roster + "<table><tr><td>意见<td><textarea cols=80></textarea></table>"), 1);
  back();
  const QString icon = roster.left(roster.indexOf("<table"));
  EXPECT_EQ(
      linesOfNumber(
          icon + "<table><tr><td id=phone>2027-01-01<td>张伟、李娜、王强、赵雪梅、陈默、林悦、苏晴</table>"),
      1);
  back();
  EXPECT_EQ(linesOfNumber(icon + "<table border=1><tr><td>1<td>研发中心<td>差旅费<td id=phone>120,000.00" +
                          QString("<td>131,244.00").repeated(5) + "<td>超支系去杭州出差</table>"),
            1)
      << "the fields between them go first";
  back();
  EXPECT_EQ(
      linesOfNumber(icon + "<table border=1><tr><td>第1期<td>2027-01-13 至 01-14<td><ul><li id=phone>心肺复苏"
                           "<li>气道异物梗阻</ul><td>生产一车间、生产二车间、仓储物流中心</table>"),
      1);
  back();
  const auto columns = [](int count) {
    return "<table><tr><td id=phone>20270101" + QString("<td>20270101").repeated(count - 1) + "</table>";
  };
  EXPECT_EQ(linesOfNumber(icon + columns(8)), 1) << "a table shrinks first";
  back();
  EXPECT_GT(linesOfNumber(icon + columns(16)), 1);
}

TEST_F(Announcements, AMouseThatChoosesWhatAFormSaysDoesNotLeadBack) {
  WebView& page =
      show(publish({.title = "访客接待", .htmlContent = "<input id=unit value='one two three'>"})).webView();
  click(page, "body");
  const auto notice = top();
  ASSERT_TRUE(comesTrue([&] {
    const double line = valueOf(page, "unit.getBoundingClientRect().top + 10").toDouble();
    using Phase = Touch::Phase;
    const std::pair<Phase, double> way[] = {
        {Phase::kBegan, 16}, {Phase::kMoved, 90}, {Phase::kMoved, 250}, {Phase::kEnded, 250}};
    for (const auto& [phase, x] : way) {
      WindowStack::shared().touch(Touch::kMouse, phase, page.convert(QPointF(x, line), nullptr),
                                  phone.clock.uptime());
      phone.advance(0.02);
      valueOf(page, "0");  // the page has heard of it
    }
    return top() != notice || valueOf(page, "`${getSelection()}`") == "one two three";
  }));
  EXPECT_EQ(top(), notice);
}

TEST_F(Announcements, DatesHoursAndPhoneNumbersWithinTheTextOfATableStayWhole) {
  const auto row = [](const QString& when) {
    return "<tr><td>清点各仓库库存并与财务账核对，差异超过 1% 的商品须重新盘点<td>仓储物流部<td>" + when +
           "<td>盘点表双方签字，差异说明归档";
  };
  const quint32 sid = publish(
      {.title = "重点工作分工",
       .htmlContent = "<table id=plan border=1 cellpadding=5 width=700>" + row("2027-01-04~2027-01-08") +
                      row("2027-01-11 至 2027-01-15") + row("周二下午（14:00-15:30）") +
                      row("李小姐 0574-87651234 转 806") +
                      "</table><table><tr><td><textarea id=remark>2027-01-04 前回复</textarea></table>"});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.plan && document.documentElement.scrollWidth == 320"));
    EXPECT_EQ(valueOf(page, R"((() => {
      const number = document.createRange(), lines = [];
      const texts = document.createTreeWalker(plan, NodeFilter.SHOW_TEXT);
      while (texts.nextNode()) {
        const text = texts.currentNode;
        for (const {0: {length}, index} of text.data.matchAll(/[\d:]+(-[\d:]+)+/g)) {
          number.setStart(text, index);
          number.setEnd(text, index + length);
          lines.push(number.getClientRects().length);
        }
      }
      return lines.join();
    })())"),
              "1,1,1,1,1,1");
    EXPECT_EQ(valueOf(page, "remark.value"), "2027-01-04 前回复");
  });
}

TEST_F(Announcements, WhatWordProcessorsPutAroundTheTextsOfARosterTakesNoRoomFromThemAtEachReading) {
  for (const QString look : {"margin:0cm -5.35pt", "margin-right:-.05pt", "text-indent:24pt"}) {
    const auto row = [&](const QStringList& texts) {
      const QString cell = "<td style='padding:0cm 5.4pt'><p style='font-size:10.5pt;" + look + "'>";
      return "<tr>" + cell + texts.join(cell);
    };
    const quint32 sid =
        publish({.title = "人员名单",
                 .htmlContent = "<table id=roster border=1>" +
                                row({"序号", "姓名", "性别", "出生年月", "学历", "联系电话"}) +
                                row({"1", "欧阳振华", "男", "1985.06", "本科", "13812345678"}) + "</table>"});
    readTwice(sid, [&](WebView& page) {
      ASSERT_TRUE(comesToHold(page, "window.roster && document.documentElement.scrollWidth == 320"));
      EXPECT_EQ(valueOf(page,
                        "(r => [...roster.querySelectorAll('p')].filter(p => (r.selectNodeContents(p), "
                        "r.getClientRects().length > 1)).length)(document.createRange())"),
                "0")
          << look.toStdString();
      EXPECT_GE(valueOf(page, "roster.style.zoom || 1").toDouble(), 0.7) << look.toStdString();
    });
  }
}

TEST_F(Announcements, TheDutiesOfAPostHaveRoomBesideItsNames) {
  const quint32 sid = publish(
      {.title = "岗位职责分工",
       .htmlContent =
           "<table id=posts border=1 cellpadding=5 width=900><tr><td width=80>综合管理部<td width=100>"
           "行政专员<td width=80>黄婷<td>1.办公用品采购、入库及发放，每月盘点；2.公司车辆调度、保养及年检；"
           "3.会议室预订及设备维护；4.来访客人接待，订餐订票订房；5.员工活动的策划和组织。<td>周小雨</"
           "table>"});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.posts && document.documentElement.scrollWidth == 320"));
    EXPECT_LE(valueOf(page, R"((text => {
                text.selectNodeContents(posts.rows[0].cells[3]);
                return text.getClientRects().length;
              })(document.createRange()))")
                  .toInt(),
              10);
  });
}

TEST_F(Announcements, TablesShrinkBeforeTheyBreakNamesAndNumbersAtEachReading) {
  const auto row = [](const QStringList& texts) {
    const QString cell = "<td style='padding:0 7px;word-break:break-all'><p style='font-size:16px'>";
    return "<tr class=firstRow>" + cell + texts.join(cell);
  };
  const quint32 sid = publish(
      {.title = "班车安排",
       .htmlContent = "<table id=buses>" + row({"线路", "发车时间", "途经站点", "所属部门", "司机", "电话"}) +
                      row({"1号线", "07:30", "西湖文化广场—武林门—黄龙体育中心—公司", "综合行政", "欧阳振华",
                           "13812345678"}) +
                      "</table>"});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.buses && document.documentElement.scrollWidth == 320"));
    const QStringList lines =
        valueOf(page,
                "(r => [...buses.querySelectorAll('p')].map(p => (r.selectNodeContents(p), "
                "r.getClientRects().length)).join())(document.createRange())")
            .split(',');
    ASSERT_EQ(lines.size(), 12);
    EXPECT_LE(lines[8].toInt(), 6) << "a long text has room for some words";
    EXPECT_EQ(lines.count("1"), 11) << lines.join(',').toStdString();
    EXPECT_EQ(valueOf(page, "getComputedStyle(buses.rows[1].cells[0]).borderTopStyle"), "solid");
  });
}

TEST_F(Announcements, NamesInAWideTableStandOnALineBelowTheirHeadingsAtEachReading) {
  const auto row = [](const QStringList& texts) { return "<tr><td>" + texts.join("<td>"); };
  const quint32 sid = publish(
      {.title = "考核成绩",
       .htmlContent = "<table id=results border=1 width=1100><tr><td colspan=11>2026年考核成绩" +
                      row({"姓名", "工号", "科室", "手卫生理论", "手卫生操作", "穿脱防护服", "锐器伤处置",
                           "医废分类", "总分", "排名", "是否补考"}) +
                      row({"欧阳娜娜", "YS1009", "护理部", "83", "92", "90", "84", "95", "423", "10", "否"}) +
                      "</table><table id=roster border=1 cellspacing=0 width=900>" +
                      row({"序号", "姓名", "部门", "联系电话", "体检日期", "时间段", "地点", "备注"}) +
                      row({"10001", "阿不都热依木", "信息技术中心运维二组", "13800009998", "2027-01-05",
                           "08:30-10:00", "市第一人民医院体检中心", "空腹"}) +
                      "</table><table id=duty border=1 width='100%'>" +
                      row(QStringList(7, "1日<br>李晓敏<br>陈文静")) + "</table><table id=scores border=1>" +
                      row({"科室", "医疗质量与安全", "护理质量评价", "病历书写合格率", "患者满意度调查",
                           "院感控制考核", "总分"}) +
                      row({"急诊医学科", "93", "90", "97.0%", "95%", "91", "466.0"}) + "</table>"});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.results && document.documentElement.scrollWidth == 320"));
    EXPECT_EQ(valueOf(page,
                      "(r => [...results.rows[2].cells].map(c => (r.selectNodeContents(c), "
                      "r.getClientRects().length)).join())(document.createRange())"),
              "1,1,1,1,1,1,1,1,1,1,1");
    EXPECT_EQ(valueOf(page,
                      "(r => (r.selectNodeContents(roster.rows[1].cells[1]), r.getClientRects().length))"
                      "(document.createRange())"),
              "1");
    EXPECT_GE(valueOf(page, "results.style.zoom || 1").toDouble(), 0.55) << "and can be read";
    EXPECT_GE(valueOf(page, "Math.min(duty.style.zoom || 1, scores.style.zoom || 1)").toDouble(), 0.8)
        << "neither names below each other nor headings are long texts";
  });
}

TEST_F(Announcements, AWideTableInANewsletterLeavesItsTextLargeAndKeepsNamesWholeAtEachReading) {
  const auto roster = [](const QString& id) {
    const auto row = [](const QStringList& texts) { return "<tr><td>" + texts.join("<td>"); };
    return "<table border=1 cellpadding=7 width=700 id=" + id + ">" +
           row({"姓名", "部门", "工号", "入职日期", "手机", "邮箱"}) +
           row({"欧阳振华", "仓储物流中心", "YS20190034", "2019-03-04", "13812345678",
                "ouyang.zhenhua@yunshan.example"}) +
           "</table>";
  };
  const quint32 sid =
      publish({.title = "人事简报",
               .htmlContent =
                   "<table width='100%' bgcolor=#f4f4f4><tr><td align=center><table width=640 bgcolor=white>"
                   "<tr><td height=80 bgcolor=#c00000>人事简报<tr><td width=640 style='padding:30px 40px'>"
                   "<p id=text>各部门：</p>" +
                   roster("inLetter") +
                   "</table></table><table width=960><tr><td width=90 bgcolor=#eeeeff>通知公告<td>" +
                   roster("besideList") +
                   "</table><div style='border:1px solid red;padding:15px;letter-spacing:1.5px'>" +
                   roster("inCard") + "</div>"});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.inCard && document.documentElement.scrollWidth == 320"));
    EXPECT_EQ(valueOf(page, "!!text.closest('table[style*=zoom]')"), "false");
    EXPECT_EQ(valueOf(page,
                      "[inLetter, besideList, inCard].map(table => [0, 4].map(i => (r => "
                      "(r.selectNodeContents(table.rows[1].cells[i]), r.getClientRects().length))"
                      "(document.createRange()))).join()"),
              "1,1,1,1,1,1")
        << "names and numbers";
  });
}

TEST_F(Announcements, ATableGivesUpItsWideFieldsBeforeItsTextBecomesSmallAtEachReading) {
  const auto row = [](const QStringList& texts) {
    const QString cell = "<td style='padding:12px 16px'>";
    return "<tr>" + cell + texts.join(cell);
  };
  const quint32 sid =
      publish({.title = "请假申请",
               .htmlContent = "<table id=request border=1 width='100%' style='font-size:14px'>" +
                              row({"申请人", "欧阳若曦", "所属部门", "产品设计部"}) +
                              row({"申请日期", "2027-01-04", "单据编号", "QJ202701040017"}) + "</table>"});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.request && document.documentElement.scrollWidth == 320"));
    EXPECT_GE(valueOf(page, "request.style.zoom || 1").toDouble(), 0.85);
  });
}

TEST_F(Announcements, APaySlipOfOneLongLineIsReadFromTopToBottomAtEachReading) {
  const QStringList amounts{"12,000.00", "1,500.00", "3,200.00", "480.00",   "440.00",   "17,620.00",
                            "960.00",    "240.00",   "60.00",    "1,440.00", "3,432.60", "14,187.40"};
  const quint32 sid = publish(
      {.title = "工资条",
       .htmlContent =
           "<table width='100%'><tr><td><table id=slip border=1 width=1400><col width=72 span=13>"
           "<tr><td colspan=13>2026年12月工资条<tr bgcolor=yellow><td rowspan=2>姓名<td colspan=5>应发项目"
           "<td rowspan=2>应发合计<td colspan=4>扣款项目<td rowspan=2>扣款合计<td rowspan=2>实发工资"
           "<tr bgcolor=yellow><td>基本工资<td>岗位工资<td>绩效工资<td>加班费<td>餐补<td>养老保险<td>医疗保险"
           "<td>失业保险<td>公积金<tr><td>张伟<td>" +
           amounts.join("<td>") + "<tr><td colspan=13>如有疑问请联系人力资源部<tr style='display:none'>" +
           QString("<td width=72>").repeated(13) +
           "</table></table><table id=small border=1 style='font-size:12px'><tr><th>工号<th>姓名<th>基本工资"
           "<th>岗位津贴<th>绩效奖金<th>加班费<th>养老保险<th>医疗保险<th>失业保险<th>公积金<th>个税"
           "<th>实发工资<tr><td>10086<td>林悦<td>18,000.00<td>1,500.00<td>2,300.00<td>450.00<td>-640.00"
           "<td>-160.00<td>-140.00<td>-960.00<td>-125.50<td>10,324.50</table>"});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.slip && document.documentElement.scrollWidth == 320"));
    EXPECT_EQ(valueOf(page,
                      "[...slip.rows].filter(r => r.offsetHeight).map(({cells}) => [...cells].map(c => "
                      "c.innerText).join(' ')).join()"),
              "2026年12月工资条,姓名 张伟,应发项目 基本工资 12,000.00,岗位工资 1,500.00,绩效工资 3,200.00,"
              "加班费 480.00,餐补 440.00,应发合计 17,620.00,扣款项目 养老保险 960.00,医疗保险 240.00,"
              "失业保险 60.00,公积金 1,440.00,扣款合计 3,432.60,实发工资 14,187.40,如有疑问请联系人力资源部");
    EXPECT_EQ(valueOf(page,
                      "[...new Set([...slip.rows].filter(r => r.offsetHeight).map(({cells}) => "
                      "cells[cells.length - 1].getBoundingClientRect().right))].length"),
              "1")
        << "the columns are whole";
    EXPECT_EQ(valueOf(page, "small.rows.length"), "12") << "rather than in very small letters";
    EXPECT_EQ(valueOf(page, "getComputedStyle(slip.rows[3].cells[0]).backgroundColor"), "rgb(255, 255, 0)");
    EXPECT_EQ(valueOf(page, "slip.closest('td').closest('table').style.zoom || 1"), "1");
    EXPECT_EQ(valueOf(page, HtmlBodyTable::fittingScript() + "\nslip.rows.length"), "16")
        << "it runs again when pictures come late";
  });
}

// Portals lay their pages out in tables, where one such width made all letters too small to read.
TEST_F(Announcements, TextsOfAFixedWidthBreakTheirLinesInTablesToo) {
  const QString text = QString("各车间每班巡检两次，发现异常立即报告。").repeated(3);
  const quint32 sid =
      publish({.title = "节前检查",
               .htmlContent =
                   "<style>.content{width:960px}</style><table width='100%'><tr><td align=center>"
                   "<div style='width:800px'>" +
                   text + "<hr width=600><span id=label style='display:inline-block;width:60px'>电话</span>" +
                   "<table style='width:450px' width='100%'><tr><td>" + text + "</table></div></table>" +
                   "<table><tr><td>部门<td><div class=content>" + text + "</div><td>备注</table>"});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.label && document.documentElement.scrollWidth == 320"));
    EXPECT_EQ(valueOf(page, "[...document.querySelectorAll('table')].map(each => each.style.zoom).join('')"),
              "");
    EXPECT_EQ(valueOf(page, "label.offsetWidth"), "60");
  });
}

TEST_F(Announcements, ATableStaysOnItsColouredCardAndWithinItsFrameAtEachReading) {
  const quint32 sid = publish(
      {.title = "元旦放假通知",
       .htmlContent =
           "<div style='background:#c00;padding:30px'><div id=card style='background:#fff8e8;padding:30px'>"
           "<table id=days border=1 width='100%' style='font-size:24px'><tr><td>周五<td>周六<td>周日<td>周一"
           "<tr><td>放假<td>放假<td>放假<td>上班</table></div></div>"
           "<div style='padding:30px'><div id=frame style='overflow-x:auto'><table width=800><tr><td>部门"
           "<td>值班员<td>联系电话<td>日期<tr><td>市场营销中心<td>欧阳文轩<td>13800138000<td>2027-01-06"
           "</table></div></div>"});
  readTwice(sid, [&](WebView& page) {
    EXPECT_TRUE(comesToHold(page,
                            "window.days && days.getBoundingClientRect().right * (days.style.zoom || 1) < "
                            "card.getBoundingClientRect().right - 15"));
    EXPECT_TRUE(comesToHold(page, "frame.scrollWidth <= frame.clientWidth")) << "which would cut it off";
  });
}

TEST_F(Announcements, ALongValueInTheFirstLineOfAFormIsNotSetLikeAHeadingAtEachReading) {
  const auto row = [](const QStringList& texts) {
    return "<tr><td bgcolor=#e7f3fc>" + texts.join("<td bgcolor=#e7f3fc>");
  };
  const quint32 sid = publish(
      {.title = "年假结转申请单",
       .htmlContent = "<table border=1 width=870>" +
                      row({"申请人<td>林悦", "所属部门<td id=department>产品研发中心/客户端一组",
                           "申请日期<td>2026-12-30"}) +
                      row({"剩余天数<td>4.5", "结转天数<td>3.0", "有效期至<td>2027-03-31"}) + "</table>"});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.department && document.documentElement.scrollWidth == 320"));
    EXPECT_LE(valueOf(page,
                      "(r => (r.selectNodeContents(department), r.getClientRects().length))"
                      "(document.createRange())")
                  .toInt(),
              2);
  });
}

TEST_F(Announcements, WhatWasPlacedOnPaperOrHasMarginsStaysOnTheScreenAtEachReading) {
  const quint32 sid =
      publish({.title = "放假通知",
               .htmlContent = "<p id=office style='text-indent:256pt;font-size:16pt'>人力资源部"
                              "<p id=date style='margin-left:10cm'>2027年1月1日"
                              "<p id=signature style='text-align:right;margin-right:64pt;font-size:16pt'>"
                              "云杉科技有限公司办公室"
                              "<p id=sealed align=right style='margin-right:64pt;font-size:16pt'>"
                              "云杉科技有限公司办公室"
                              "<p id=deep style='padding-left:400px'>" +
                              QString("各部门安排好值班。").repeated(4) +
                              "<figure id=figure style='width:100%'><table><tr><td>值班表</table></figure>"
                              "<table id=table style='margin-left:40px;width:100%'><tr><td>值班表</table>"
                              "<style>html{min-width:1200px}.note{margin-left:60px;width:600px}</style>"
                              "<p id=note class=note>" +
                              QString("各部门安排好值班。").repeated(4) + "<p id=union>" +
                              QString(26, u'\u3000') + "工会<p id=blank>" + QString(99, u'\u00a0') +
                              QString("<blockquote style='margin:0 0 0 40px'>").repeated(12) +
                              "<p id=indented>人事行政部" + QString("</blockquote>").repeated(12) +
                              "<p id=present style='margin-left:128pt;text-indent:-128pt;font-size:16pt'>"
                              "参加人员：总经理、各部门负责人、安全员"
                              "<p id=beyond style='margin:0cm -31.5pt'>" +
                              QString("各部门安排好值班。").repeated(4) +
                              "<p id=near style='text-indent:32pt'>特此通知。"});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.near"));
    valueOf(page, "textOf = e => (r => (r.selectNodeContents(e), r))(document.createRange()), 0");
    EXPECT_EQ(
        valueOf(
            page,
            "[office, date, signature, sealed, union].map(e => textOf(e).getClientRects().length).join()"),
        "1,1,1,1,1");
    EXPECT_EQ(valueOf(page,
                      "[office, date, union, deep, figure, table, note, beyond].filter(e => "
                      "Math.max(e.getBoundingClientRect()"
                      ".right, textOf(e).getBoundingClientRect().right) > 308).map(e => e.id).join()"),
              "");
    EXPECT_EQ(valueOf(page, "textOf(deep).getBoundingClientRect().left < 120"), "true");
    EXPECT_EQ(valueOf(page, "textOf(indented).getBoundingClientRect().right < 308"), "true");
    EXPECT_EQ(valueOf(page, "textOf(present).getBoundingClientRect().left"), "12");
    EXPECT_EQ(valueOf(page, "getComputedStyle(near).textIndent"), "42.6667px") << "as it was";
  });
}

TEST_F(Announcements, NothingIsCutOffOfAPageMadeForPaperOrAWideWindow) {
  const QString body = R"(
    <table id=paper style="margin:0cm 0cm 0cm -42.3pt;width:20cm">%1</table>
    <table id=sheet style="width: 0px; table-layout: fixed">%1</table>
    <table id=page style="display:block;overflow:auto">%1</table>
    <table id=month>%2</table>
    <div dir=rtl><table width=1100>%1</table></div>
    <section style="display:flex"><section style="flex:0 0 0%"><b id=number style="font-size:40px">01</b></section>
      <section style="flex:100 100 0%">时间与地点</section></section>
    <div style="width:794px;padding:96px 120px"><p id=fields>会议由总经理主持，各部门负责人参加。</div>
    <section style="overflow:auto"><section style="width:200%;max-width:200% !important;display:flex">
      <p id=pushed style="width:50%">一号楼<p style="width:50%">二号楼</section></section>
    <div style="display:flex"><p style="flex:none;width:250px">左<p id=row style="flex:none">右边的文字</div>
    <div style="display:grid;grid-template-columns:repeat(4,minmax(140px,1fr));gap:16px">
      <p>会议室<p>报告厅<p>食堂<p id=card>班车</div>
    <div style="display:flex"><p id=guests style="flex:1">各部门负责人、安全员<p style="width:400px">请准时参加</div>
    <div style="display:flex"><span>时间：</span><span id=time style="flex:none">2027年1月8日（星期五）下午14:00—17:00</span></div>
    <div style="display:flex"><div style="flex:1"><table id=duty><tr><td>欧阳娜娜<td>13812345678<td>2027-01-08</table></div>
      <div style="flex:1"><table id=staff><tr><td>研发中心<td>120<td>赵雪梅</table></div></div>
    <div style="position:relative;width:650px;height:60px"><img id=seal width=60 height=60
      style="position:absolute;left:500px" src="data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7"></div>
    <div style="position:relative;height:20px"><div style="position:absolute;left:350px;width:200px">三楼报告厅</div>
      <div id=placed style="position:absolute;left:240px;width:200px">联系人：王芳</div></div>
    <p id=moved style="position:relative;left:250px">人力资源部
    <p id=folded style="display:-webkit-box;-webkit-box-orient:vertical;-webkit-line-clamp:1;overflow:hidden">
      各部门安排好值班。各部门安排好值班。各部门安排好值班。各部门安排好值班。
    <p id=low style="font-size:28px;line-height:14px">关于开展安全生产月活动的通知
    <ol style="padding:0" start=12><li id=point>佩戴安全帽</ol>
    <ul style="padding:0;margin-left:30px"><li id=roomy>系紧下颏带</ul>
    <p id=bar style="position:fixed;bottom:0">版权所有<p id=end>完
    <img id=line width=600 height=2
      src="data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7">)";
  const QString cell = "<td style='padding:0 7px'><p style='font-size:16px'>设备名称";
  const quint32 sid = publish({.title = "设备巡检",
                               .htmlContent = body.arg("<tr>" + cell.repeated(7),
                                                       "<tr><td>欧阳静怡" + QString("<td>早").repeated(31))});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.line"));
    valueOf(page, "textOf = e => (r => (r.selectNodeContents(e), r))(document.createRange()), 0");
    EXPECT_EQ(
        valueOf(page,
                "[...document.querySelectorAll('p,table')].filter(e => (({left, right}, zoom) => left < 0 || "
                "right * zoom > 320)(textOf(e).getBoundingClientRect(), e.closest('table')?.style.zoom || 1))"
                ".map(e => e.id).join()"),
        "");
    EXPECT_EQ(
        valueOf(page,
                "[...document.querySelectorAll('td p')].filter(e => textOf(e).getClientRects().length > 1)"
                ".length"),
        "0")
        << "large letters shrink before names break";
    EXPECT_EQ(valueOf(page,
                      "fields.offsetWidth > 200 && pushed.offsetWidth > 200 && folded.offsetHeight > 40 && "
                      "low.offsetHeight > 56 && line.height == 2 && number.offsetHeight < 70"),
              "true");
    EXPECT_EQ(valueOf(page,
                      "[seal, placed].every(e => e.getBoundingClientRect().right <= innerWidth) && "
                      "placed.offsetTop >= placed.previousElementSibling.offsetHeight"),
              "true");
    EXPECT_EQ(valueOf(page,
                      "guests.offsetWidth > 140 && time.getBoundingClientRect().right <= innerWidth && "
                      "staff.getBoundingClientRect().top >= duty.getBoundingClientRect().bottom"),
              "true");
    EXPECT_EQ(valueOf(page, "[point, roomy].map(each => textOf(each).getBoundingClientRect().left).join()"),
              "42,42")
        << "room for its number";
    EXPECT_EQ(valueOf(page, "bar.getBoundingClientRect().bottom <= end.getBoundingClientRect().top"), "true");
  });
}

TEST_F(Announcements, CardsStepsAndLargeNumbersSideBySideKeepRoomForTheirWordsAtEachReading) {
  const auto row = [](const QString& look, const QString& column, const QStringList& texts) {
    QString markup = "<div style='" + look + "'>";
    for (const QString& text : texts) markup += "<div style='" + column + "'><p>" + text + "</div>";
    return markup + "</div>";
  };
  const QStringList menu{"红烧狮子头、蒜蓉西兰花、番茄蛋汤", "酸菜鱼、蒜蓉西兰花、米饭", "宫保鸡丁、米饭"};
  const QStringList steps{"填写申请", "部门审批", "财务复核", "出纳付款", "归档"};
  const QStringList numbers{"1,286", "98.6%", "32.5%", "1,024"};
  const QStringList amounts{"1,286单", "386万元", "32.5元", "1,024人"};
  const QString labels = R"(
    <div><b style="float:left;width:120px">请假事由</b><div style="margin-left:130px">探亲</div></div>
    <div style="display:flex;justify-content:space-between"><b>物品</b><i>笔记本电脑（14英寸，32G内存）两台</i></div>
    <div id=end style="display:flex"><b>通知</b><i style="flex:1;padding:0 5px">请全体员工完成线上培训。</i></div>)";
  const quint32 sid =
      publish({.title = "本周菜单",
               .htmlContent = row("display:flex;flex-wrap:wrap", "flex:0 0 33.3%;padding:0 35px", menu) +
                              row("display:flex", "width:calc(33% - 4px);padding:0 35px", menu) +
                              row("display:flex", "padding:12px 20px", steps) +
                              row("display:grid;grid-template-columns:repeat(4,1fr)", "padding:12px", menu) +
                              row("overflow:hidden", "float:left;width:23%;margin:1%;padding:12px", menu) +
                              row("display:flex", "flex:1;font-size:30px", numbers) +
                              row("display:flex", "flex:1;font-size:30px", amounts) +
                              row("", "display:inline-block;width:24%;font-size:30px", numbers) + labels});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.end && document.documentElement.scrollWidth == 320"));
    valueOf(page,
            "boxesOf = e => (r => (r.selectNodeContents(e), r.getClientRects()))(document.createRange()), 0");
    EXPECT_EQ(valueOf(page,
                      "[...document.querySelectorAll('p')].filter(p => boxesOf(p).length > "
                      "Math.ceil(p.textContent.length / 6))"
                      ".map(p => p.textContent).join()"),
              "");
    EXPECT_EQ(
        valueOf(
            page,
            "[...document.querySelectorAll('b')].map(b => [b, b.nextElementSibling].map(e => boxesOf(e)[0]))"
            ".every(([label, text]) => label.top == text.top && label.right + 5 <= text.left)"),
        "true")
        << "a label stands beside its text";
  });
}

TEST_F(Announcements, WhatWasMadeForAWideWindowHasRoomForItsWordsAtEachReading) {
  const auto line = [&](const QString& look, const QStringList& texts) {
    return "<div style='" + look + "'>" + repeated("<div style='width:20%'><i>%1</i></div>", texts) +
           "</div>";
  };
  const QStringList roster[] = {{"序号", "姓名", "部门", "联系电话", "值班日期"},
                                {"1", "欧阳振华", "仓储物流中心", "13812345678", "2027-01-05"}};
  const QString blanks = QString("&nbsp;").repeated(70);
  const QString budget =
      "<table border=1 width=900><tr>" +
      repeated("<td>%1", {"序号", "姓名", "部门", "日期", "金额", "状态", "联系电话", "项目名称"}) + "<tr>" +
      repeated("<td>%1", {"1", "司马光远", "质量保障部", "2027-01-11", "135,672.00", "进行中", "13812345678",
                          "客户管理系统"}) +
      "</table>";
  const QString dishes = repeated("<td><b>%1</b>", {"红烧狮子头", "番茄鸡蛋汤", "清炒西兰花", "红烧狮子头",
                                                    "番茄鸡蛋汤", "清炒西兰花", "香菇滑鸡块"});
  const QString isOfColumns =
      kIsWhole + " && all('i').every((e, k, es) => boxOf(e).top == boxOf(es[k - k % 5]).top)";
  fits({
      {QString("<ul><li>").repeated(8) + "<i>各部门安排好值班</i>" + QString("</ul>").repeated(8),
       "linesOf(all('i')[0]) < 4"},
      {QString("<blockquote style='margin:0 0 0 .8ex;border-left:1px solid;padding-left:1ex'>").repeated(30) +
           "<i>各部门安排好值班</i>" + QString("</blockquote>").repeated(30),
       "linesOf(all('i')[0]) < 4"},
      {"<div style='background:#eee;padding:40px'><div "
       "style='background:white;padding:40px'><p>放假通知</div></div>",
       "all('p')[0].offsetWidth > 200"},
      {"<div style='display:flex;gap:24px'>" +
           repeated("<div style='flex:1;padding:24px'><h3><i>%1</i></h3></div>",
                    {"Documentation", "Infrastructure"}) +
           "</div>",
       kIsWhole},
      {"<div style='display:table;width:100%;table-layout:fixed'>" +
           repeated("<div style='display:table-cell;font-size:26px'><i>%1</i></div>",
                    {"1,286", "3,860.5", "98.6%", "+32.5%"}) +
           "</div>",
       kIsWhole},
      {line("display:flex", roster[0]) + line("display:flex", roster[1]), isOfColumns},
      {"<div style='display:grid;grid-template-columns:repeat(5,1fr)'>" +
           repeated("<div><i>%1</i></div>", roster[0] + roster[1]) + "</div>",
       isOfColumns},
      {"<p align=center>" + repeated("<a href='#' style='display:inline-block;width:160px;margin:0 10px;"
                                     "background:#1890ff'>%1</a>",
                                     {"同意", "不同意", "转交"}),
       "all('a').every((e, k, es) => !k || boxOf(e).top > boxOf(es[k - 1]).bottom + 4)"},
      {"<div style='position:relative;padding:20px'><b style='position:absolute;right:0;top:0;padding:4px "
       "12px'>紧急"
       "</b><h3 style='margin:0'>关于2027年春节放假安排的通知</h3></div>",
       "boxOf(all('b')[0]).bottom <= boxOf(all('h3')[0]).top + 2"},
      {"<style>div *{position:absolute;left:30px;margin:0}</style><div "
       "style='position:relative;height:200px'>"
       "<h2 style='top:20px'>技术大会</h2><p "
       "style='top:70px'>主题：构建稳定、安全、高效的企业信息平台，赋能业务增长</p>"
       "<b style='top:110px'>1月20日，上海国际会议中心</b></div>",
       "boxOf(all('h2')[0]).bottom <= boxOf(all('p')[0]).top + 2 && "
       "boxOf(all('p')[0]).bottom <= boxOf(all('b')[0]).top + 2"},
      {"<table width=640><tr><td>A餐<td><i>¥ 15.00</i><td>B餐<td><i>¥ "
       "12.00</i><td>备注：持工牌享补贴，外来人员按原价"
       "收取</table>",
       kIsWhole},
      {"<div style='position:relative;padding-left:140px'><b "
       "style='position:absolute;left:0;width:110px'>01-04 09:30"
       "</b><i>快件已签收，签收人：前台，感谢使用</i></div>",
       "boxOf(all('b')[0]).right <= boxOf(all('i')[0]).left"},
      {"<label style='display:inline-block;width:60px;padding:0 8px'><i>部门：</i></label><a "
       "style='display:inline-block;width:64px;padding:8px 20px'><i>查看详情</i></a><span "
       "style='display:inline-block;width:16px;padding:0 4px;font-size:12px'><i>99</i></span>",
       kIsWhole},
      // The days of a calendar stand below their names.
      {repeated("<b style='float:left;width:30px;padding:4px'>%1</b>", {"日", "一"}) + "<br clear=all>" +
           repeated("<b style='float:left;width:30px;padding:4px'><a><i>%1</i></a></b>", {"3", "4"}),
       "boxOf(all('b')[3]).left == boxOf(all('b')[1]).left"},
      {repeated("<b style='display:inline-block;width:56px;padding:6px 8px'>%1</b>", {"发起人", "部门经理"}),
       "all('b').every(e => boxOf(e).height < 70)"},
      {"<b style='box-sizing:content-box;display:inline-block;width:80px;padding:20px'>98.6%<br>准时交付</b>"
       "<b style='box-sizing:border-box;float:left;width:40px;padding:10px'>年度总结</b>",
       "all('b').map(e => boxOf(e).width).join() == '120,40'"},
      {"<style>*{box-sizing:border-box}</style><b "
       "style='display:inline-block;width:60px;padding:12px'>重要通知</b>",
       "boxOf(all('b')[0]).width == 60"},
      {"<style>*{box-sizing:border-box}</style><b "
       "style='display:inline-block;width:16px;padding:2px;font-size:12px'><i>12</i></b><div "
       "style='display:inline-block;width:90px;padding:15px;font-size:26px'><i>98.6%</i><p "
       "style='font-size:14px'>客户满意度</div>",
       kIsWhole},
      {"<div style='display:flex'><div style='flex:1;padding:10px'><table width=600><tr><td "
       "style='padding:20px'><i>关于调整作息时间的通知</i></table></div><div "
       "style='width:200px'>查看详情，立即报名"
       "</div></div>",
       kIsWhole},
      // Of a number or a date on a coloured ground, what goes beyond that may be white on white.
      {"<b style='display:inline-block;width:11px;padding:2px 6px'>2</b>",
       "all('b')[0].scrollWidth <= all('b')[0].clientWidth"},
      {"<div style='padding:12px;font-size:18px'>关于做好年度员工体检工作的<b "
       "style='float:right;font-size:12px'>2026-11-02</b></div>",
       "boxOf(all('b')[0]).bottom <= boxOf(all('div')[0]).bottom"},
      {"<table border=1><tr><td>公示<td><b style='display:inline-block;width:70px;padding:0 "
       "8px'>2026-11-02</b>"
       "<td><b style='display:block;width:80px'>021-55550188-8102</b><td>马龙</table>",
       "all('b').every(e => e.scrollWidth <= e.clientWidth)"},
      {"<label style='display:inline-block;width:100px;text-align:right'><i>申请人</i></label><input "
       "size=40>",
       "boxOf(all('i')[0]).left == 12"},
      {"<b style='float:left;width:100px'>部门</b><i style='float:left;width:450px'>产品研发中心</i><br "
       "clear=all>",
       "boxOf(all('b')[0]).top == boxOf(all('i')[0]).top"},
      {"<p style='float:left;width:450px;background:#eee'><b style='display:block;width:62%'>62%</b>",
       "boxOf(all('b')[0]).width > 150"},
      {"<table border=1>" +
           repeated("<tr><td>莫干山露营<td><div style='width:300px;background:#eee'><b "
                    "style='display:block;background:#69c;%1'>65%</b></div>",
                    {"width:195px", "width:65%", "width:105px"}) +
           "</table>",
       "boxOf(all('b')[0]).width > 45 && boxOf(all('b')[1]).width == boxOf(all('b')[0]).width && "
       "boxOf(all('b')[2]).width < 0.6 * boxOf(all('b')[0]).width"},
      {repeated("<div><s style='display:inline-block;width:80px'>满意</s><b "
                "style='display:inline-block;width:%1px;background:#3c6'>5%</b></div>",
                {"300", "150", "20"}) +
           "<p style='width:640px;background:#fff'><u style='display:block;width:300px;background:#eee'><img "
           "width=300 " +
           kPhoto + "></u>",
       "boxOf(all('b')[0]).width == 2 * boxOf(all('b')[1]).width && boxOf(all('u')[0]).width > 250 && "
       "boxOf(all('b')[0]).height == boxOf(all('b')[2]).height"},
      {"<div style='display:flex;align-items:flex-end'>" +
           repeated("<b style='width:60px;height:%1px;margin:0 20px;background:#39f'>%1</b>",
                    {"120", "180", "60", "90"}) +
           "</div><div style='display:flex'>" +
           repeated("<s style='width:60px;margin:0 20px'>%1季度</s>", {"一", "二", "三", "四"}) +
           "</div><p style='float:left;width:120px;padding:10px;font-size:28px'><i>1,286,000</i></p>",
       "boxOf(all('b')[0]).height == 120 && " + kIsWhole},
      {"<pre>各部门：\n    请按时提交材料。\n" + QString(40, ' ') + "行政部\n" + QString(38, ' ') +
           "2027年1月1日</pre>",
       "all('pre')[0].offsetHeight < 5 * parseFloat(getComputedStyle(all('pre')[0]).lineHeight)"},
      {"<div style='display:flex;position:relative'><b style='width:180px'>¥50</b><i style='flex:1'>"
       "员工内购会专享券，满二百元可用</i><a style='position:absolute;right:0;top:0'>立即领取</a></div>"
       "<div style='display:flex'><u style='flex:0 0 300px;height:90px;background:#ccc'></u>"
       "<p style='flex:1'>比赛分男单、女单、混双三个项目</div>",
       "boxOf(all('i')[0]).width > 200 && boxOf(all('u')[0]).width > 250"},
      {"<div style='column-count:3'><p>各部门请于本周五前提交年度预算，逾期将影响一季度经费拨付。</div>"
       "<pre>编号    科目        余额        状态    经办\n"
       "1001    库存现金    12,340.00   相符    黄婷</pre>"
       "<p><b style='float:right'>2026-12-31</b><a>关于2027年元旦放假及值班安排的通知</a>"
       "<p style='text-align:right;padding-right:4em;font-size:24px'><i>云山集团股份有限公司</i>",
       "all('p')[0].getClientRects()[0].width > 130 && "
       "all('pre')[0].offsetHeight < 3 * parseFloat(getComputedStyle(all('pre')[0]).lineHeight) && "
       "all('a')[0].getClientRects()[0].right < boxOf(all('b')[0]).left - 5 && " +
           kIsWhole},
      // In newsletters empty cells are margins, or a letterhead stands beside its date.
      {"<table width=640><tr><td width=20>&nbsp;<td><table width='100%'><tr><td><p>各位同事：" + budget +
           "</table><td width=20>&nbsp;</table><table width=640><tr><td>云杉科技<td align=right>2027-01-04"
           "<tr><td colspan=2><table width='100%'><tr><td>" +
           budget + "</table></table>",
       "!all('p')[0].closest('[style*=zoom]')"},
      {"<table width=700><tr><td style='padding:30px 50px'><table width=600 cellpadding=20>"
       "<tr><td><p>各位同事：<table width='100%' "
       "border=1><tr><td>节日<td>放假时间<td>调休上班日期<td>放假天数"
       "<tr><td>春节<td>2月5日（除夕）至2月11日（初六）<td>1月31日（周日）、2月14日（周日）<td>7天</table>"
       "</table></table>",
       "!all('p')[0].closest('[style*=zoom]')"},
      // What has no room side by side there stands below each other, in letters of the usual size.
      {"<table width='95%'><tr><td><h1 style='font-size:40px'><i>春季运动会开始报名</i></h1>"
       "<tr><td><pre>"
       "编号    科目        余额        状态    经办\n1001    库存现金    12,340.00   相符    黄婷</pre>"
       "<tr><td><table width=600><tr><td width=200><p>排名以回款金额计算，每周一更新。<td width=20>&nbsp;<td>"
       "<table border=1>" +
           repeated(
               "<tr><td>%1<td>仓储物流中心<td><i>2027-01-11</i><td><i>135,672.00</i><td><i>13812345678</i>",
               {"司马光远", "欧阳振华"}) +
           "</table></table></table>",
       "!all('p')[0].closest('[style*=zoom]') && boxOf(all('p')[0]).width > 200 && "
       "all('pre')[0].offsetHeight < 3 * parseFloat(getComputedStyle(all('pre')[0]).lineHeight) && " +
           kIsWhole},
      // The dishes of a week, and ten columns on a card within another.
      {"<table border=1 style='font-size:15px'>" +
           repeated("<tr><td rowspan=2>%1<td>主荤" + dishes + "<tr><td>素菜" + dishes,
                    {"早餐", "午餐", "晚餐"}) +
           "<tr><td colspan=9 style='font-size:12px'>联系电话：8021</table>",
       "all('b').every(e => linesOf(e) < 4)"},
      {"<div style='background:#eee;padding:20px'><div style='background:#fff;padding:24px'><table "
       "border=1>" +
           repeated(
               "<tr><td>%1<td>完成订单中心压力测试并输出报告<td><i>13812345678</i><td><i>¥94,604.54</i>"
               "<td><i>83.5%</i><td>智能网关控制器<td><i>YS-2591-A</i><td>休<td><i>12,645.86</i><td>已完成",
               {"1", "2", "3", "4", "5", "6", "7"}) +
           "</table></div></div>",
       kIsWhole},
      {"<table width=650 cellpadding=20><tr><td><hr width=600><p "
       "style='margin-left:400px'><i>2027年1月4日</i><p><i>" +
           blanks + "人力资源部</i></table><div style='padding:20px'><i>" + blanks + "人力资源部</i></div>",
       kIsWhole},
  });
}

TEST_F(Announcements, PhotosArticlesAndTablesMadeForAWideWindowAreFittedAtEachReading) {
  const auto slice = [](int width, int height, int ownHeight = 0) {
    return QString(
               "<img width=%1 height=%2 src=\"data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' "
               "width='%1' height='%3'/>\">")
        .arg(width)
        .arg(height)
        .arg(ownHeight ? ownHeight : height);
  };
  const QString item =
      "<div style='display:flex'><img width=180 height=120 style='margin-right:16px' "
      "src=\"data:image/svg+xml,"
      "<svg xmlns='http://www.w3.org/2000/svg' width='180' height='120'/>\"><div><h3>%1</h3></div></div>";
  fits({
      {repeated(item, {"停水通知", "新一代协同平台完成架构升级并通过验收"}),
       "boxOf(all('img')[0]).width == boxOf(all('img')[1]).width && boxOf(all('img')[1]).width < 130 && "
       "boxOf(all('h3')[1]).left > 100"},
      {"<div style='display:flex'><img width=240 style='margin-right:16px' " + kPhoto +
           "><div style='flex:1'><b>新一代协同平台完成架构升级并通过验收</b></div></div>",
       "boxOf(all('b')[0]).top < boxOf(all('img')[0]).bottom"},
      {repeated("<div style='display:flex'><span style='width:140px'>会议</span><b>%1</b></div>",
                {"三楼", "各部门负责人、项目经理、仓储物流中心全体主管"}),
       "boxOf(all('b')[0]).left == boxOf(all('b')[1]).left"},
      {"<div style='display:flex'><div style='width:160px;margin-right:24px'><img " + kPhoto +
           ">王建国</div><p style='flex:1'>" + QString("各位同事，新年好！").repeated(20) + "</div>",
       "boxOf(all('p')[0]).width > 250"},
      {"<div style='overflow:hidden'><img width=200 style='float:left' " + kPhoto +
           "><p style='margin-left:215px'>停水通知</div>",
       "boxOf(all('p')[0]).left == 12"},
      {"<div style='display:flex'><svg width=20 height=20></svg><p>" +
           QString("请在OA系统中提出申请。").repeated(3) + "</div>",
       "boxOf(all('svg')[0]).width == 20"},
      // Articles tell this of each of their parts.
      {QString(
           "<section style='%1;display:flex;justify-content:space-between'><b style='%1'>供稿：人力资源部</b>"
           "<i style='%1'>编辑：李娜</i></section>")
           .arg("max-width:100% !important"),
       "boxOf(all('b')[0]).top == boxOf(all('i')[0]).top"},
      {"<img style='width:677px !important;height:451px !important' " + kPhoto + ">",
       "boxOf(all('img')[0]).height < 200"},
      {"<img style='height:40px;width:auto' " + kPhoto + "><img height=40 style='max-width:100%' " + kPhoto +
           "><img style='WIDTH: 600px; HEIGHT: 400px' " + kPhoto +
           "><img height=120 style='max-height:30px' " + kPhoto + "><img style='width:200px;height:10px' " +
           QString(kPhoto).replace("1080", "9").replace("720", "9") + ">",
       "all('img').map(e => Math.round(boxOf(e).height)).join() == '40,40,197,30,10'"},
      {"<section style='display:flex'>" +
           repeated("<section style='flex:none;width:33.33%;text-align:center'><p><b>%1</b></section>",
                    {"1,286人", "98.6%", "3.52亿元"}),
       "all('b').every(e => boxOf(e).top == boxOf(all('b')[0]).top)"},
      {"<section style='display:flex'><section style='width:60%'><img style='width:100%' " + kPhoto +
           "></section><section style='width:40%'><p>健步走队伍沿苏堤缓缓前行</section></section>",
       "boxOf(all('img')[0]).width > 170"},
      {repeated("<section style='display:flex'><section style='flex:1'><img style='width:100%' " + kPhoto +
                    "></section><b style='width:30px;writing-mode:vertical-rl'>%1</b><svg width=8 "
                    "height=8></svg></section>",
                {"", "活动现场"}),
       "all('img').every(e => boxOf(e).width > 250)"},
      {"<div style='width:600px;height:400px'><img width=600 height=400 " + kPhoto + "></div>",
       "boxOf(all('div')[0]).height < 210"},
      {"<div style='display:grid;grid-template-columns:repeat(3,300px)'>" +
           QString("<div><img style='width:300px;height:200px;object-fit:cover' " + kPhoto + "></div>")
               .repeated(3) +
           "</div>",
       "Math.abs(boxOf(all('img')[0]).width / boxOf(all('img')[0]).height - 1.5) < 0.1"},
      // The slices of a poster, with the column of small pictures that holds its lines apart.
      {"<table width=801 cellpadding=0 cellspacing=0><tr><td colspan=3>" + slice(800, 200) + "<td>" +
           slice(1, 200, 1) + "<tr><td>" + slice(500, 300) + "<td>" + slice(150, 300) + "<td>" +
           slice(150, 300) + "<td>" + slice(1, 300, 1) + "</table>",
       "((top, ...others) => others.every(({top: y, height}) => Math.abs(y - top.bottom) < 2 && "
       "Math.abs(height - others[0].height) < 2))(...[0, 2, 3, 4].map(i => boxOf(all('img')[i])))"},
      // Photos are none, however large their files.
      {"<table><tr><td>" + slice(960, 720) + "<td>" + slice(240, 240) + "</table>",
       "boxOf(all('img')[1]).width > 80"},
      {"<table width='100%' cellpadding=0><tr><td width='50%'>" + slice(960, 720) + "<td width='50%'>" +
           slice(240, 180) + "</table>",
       "Math.abs(boxOf(all('img')[0]).width - boxOf(all('img')[1]).width) < 2"},
      {"<table width=640 cellpadding=0 cellspacing=0><tr><td width=300>" + slice(300, 200) +
           "<td width=40><td width=300>" + slice(300, 200) + "</table>",
       "boxOf(all('img')[1]).left - boxOf(all('img')[0]).right > 4"},
      // Forms draw short labels out.
      {"<table border=1><tr>" +
           repeated("<td style='padding:0 5.4pt'><i>%1</i>",
                    {"姓　　名", "欧阳晓琳", "性 别", "女", "出生年月", "1990年5月"}) +
           "<tr>" +
           repeated("<td style='padding:0 5.4pt'><i>%1</i>",
                    {"联&nbsp; 系&nbsp; 人", "陈　默", "籍　　贯", "杭州", "政治面貌", "群众"}) +
           "</table>",
       kIsWhole + " && (all('table')[0].style.zoom || 1) > 0.8"},
      {"<table border=1 width=600><tr><td width=30 rowspan=2>工 作 经 历<td>单位<td>职务<tr><td>" +
           QString("云杉科技有限公司").repeated(4) + "<td>经理</table>",
       "boxOf(all('td')[0]).width < 40"},
      // Word processors set the size of their letters within each cell.
      {"<table border=1><tr>" +
           repeated("<td style='padding:0 5.4pt'><p style='font-size:14pt'><i>%1</i>",
                    {"1", "欧阳振华", "330106198801011234", "13812345678"}) +
           "</table>",
       kIsWhole},
      {"<table border=1><tr>" +
           repeated("<td style='padding:0 5.4pt'><p style='font-size:12pt'><i>%1</i>",
                    {"春节假期", "2月5日（周五）至11日（周四）", "1月31日（周日）、2月14日（周日）",
                     "共放假7天"}) +
           "</table>",
       "all('i').every(e => linesOf(e) <= 3)"},
      {"<table border=1><tr>" +
           repeated("<td style='padding:0 5.4pt'><i>%1</i>",
                    {"1月12日", "14:00—16:00", "信息安全与保密", "外聘讲师", "三楼会议室"}) +
           "</table>",
       "linesOf(all('i')[1]) == 1"},
      {"<table border=1><tr>" +
           repeated("<td style='padding:0 5.4pt'><i>%1</i>",
                    {"ZC-2023-00128", "杭州云帆信息技术有限公司", "欧阳振华"}) +
           "</table>",
       "linesOf(all('i')[0]) == 1"},
      {repeated("<div style='display:flex'><b style='flex-shrink:0'>①</b><div style='%1'><i>请登录 "
                "https://oa.yunshan.example/portal/notice/detail?id=20270104&category=holiday "
                "填报，或写信至hr.service@yunshan.example。</i></div></div>",
                {"", "word-break:break-all"}),
       "all('b').every((e, k) => boxOf(e).right <= boxOf(all('i')[k]).left)"},
      // Mail addresses go on with their domain, and are copied as they were written.
      {"<table border=1 cellpadding=4>" +
           repeated("<tr><td>欧阳振华<td>仓储物流中心<td>13812345678<td><i>%1@yunshan.example</i>",
                    {"ouyangzhenhua", "lina"}) +
           "<tr><td colspan=4><textarea>lina@yunshan.example</textarea></table>",
       "new Set([...all('i')[0].getClientRects()].map(line => line.bottom)).size == 2 && "
       "all('textarea')[0].value == 'lina@yunshan.example' && "
       "(getSelection().selectAllChildren(all('i')[0]), `${getSelection()}`) == "
       "'ouyangzhenhua@yunshan.example'"},
      // Style sheets of guides and office systems let no line end, where the browser scrolls.
      {"<style>pre{word-wrap:normal;overflow:auto}pre>code{white-space:pre}b{word-break:keep-all;word-wrap:"
       "normal}"
       ".box{white-space:nowrap}u{display:inline-block;width:130px;overflow:hidden}</style>"
       "<pre><code>systemctl restart erp.service && journalctl -fu erp.service</code></pre>"
       "<b>保持词语完整的段落没有标点所以浏览器找不到可以换行的地方</b>"
       "<table width=650><tr><td>合同金额：<td><u class=box>1,280,000.00</u><td>签订日期：<td><u "
       "class=box>2027-01-04</u>"
       "<tr><td>说明<td colspan=3><p class=box>" +
           QString("逾期交付的，每日按合同金额支付违约金。").repeated(4) + "</table>",
       "all('code,b').every(e => boxOf(e).right < 312) && all('u').every(e => boxOf(e).height < 25) && "
       "(all('table')[0].style.zoom || 1) >= 0.8"},
      {"<p style='font-size:50px;line-height:1.2'><b>云杉科技股份有限公司文件</b></p>"
       "<img width=400 height=300 alt='' src='file:///C:/Temp/clip_image001.png'>",
       "boxOf(all('p')[0]).height < 80"},
      {"请注意，<u style='padding:5px'>春节放假调休共8天，2月14日（星期日）照常上班</u>。",
       "boxOf(all('u')[0]).left == 12 && linesOf(all('u')[0]) == 2"},
  });
}

TEST_F(Announcements, SignaturesAndTextsBesideFloatingBoxesStandOnWholeLinesAtEachReading) {
  const QString signature =
      "<div style='text-align:right'><div style='display:inline-block;margin-right:84px;font-size:21px'>"
      "<i>云杉科技集团有限公司</i></div></div><p style='margin-left:55%;font-size:20px'>"
      "<i>云杉科技集团有限公司</i><p id=moved><span>" +
      QString("&nbsp;").repeated(60) + "</span><i>人力资源部</i>";
  // What follows them in lines of its own takes none of their room.
  const QString others =
      "<div>" + QString("&nbsp;").repeated(90) + "<i>人力资源部</i><p>" +
      QString("请准时参加。").repeated(12) + "</div><p>" + QString("&emsp;").repeated(20) +
      "<i>行政部</i><table width='100%'><tr><td width='60%'><td><i>云杉科技集团有限公司</i></table>";
  const QString box =
      "<div style='float:right;width:260px;margin-left:20px'>成立时间：2003年<br>总部：杭州</div><p>" +
      QString("各部门请认真组织学习。").repeated(5);
  const QString portrait =
      "<div style='display:flex'><img width=48 height=48 src=\"data:image/svg+xml,<svg "
      "xmlns='http://www.w3.org/2000/svg' width='48' height='48'/>\"><div>" +
      QString("请准时参加。").repeated(12) + "</div></div>";
  const QString steps =
      "<ol><li data-list=ordered>检查水管<li data-list=bullet class=ql-indent-1>茶水间"
      "<li data-list=ordered>关闭电源</ol>";
  fits(
      {{signature, kIsWhole + " && moved.offsetHeight < 30 && boxOf(all('i')[2]).left > 150"},
       {others, kIsWhole + " && all('i').every(e => boxOf(e).left > 120)"},
       {"<style>.p3{text-indent:3.8in}.p4{margin-left:3.5in}</style><p class=p3><i>安全环保部</i><p class=p4>"
        "<i>2027年1月3日</i><p style='FONT-SIZE: 16pt; TEXT-INDENT: 272pt'><i>云杉市教育局</i>",
        kIsWhole + " && all('i').every(e => boxOf(e).left > 120 && boxOf(e).right < 320)"},
       {box + portrait + steps,
        "boxOf(all('p')[0]).height < 120 && boxOf(all('img')[0]).height == 48 && all('li')[2].value == 2"}});
}

TEST_F(Announcements, WhatWasPlacedByHandCoversNothingAndIsWholeAtEachReading) {
  const QString isWhole =
      "all('img,b,i').every(e => boxOf(e).right < 310 && boxOf(e).bottom <= boxOf(end).top) && ";
  const QString seal =
      "<p style='text-align:right;margin-right:32pt;font-size:16pt'><span "
      "style='position:relative;z-index:%1'>"
      "<span style='position:absolute;left:371px;top:-62px;width:160px;height:160px'><img width=160 " +
      kPhoto + "></span></span><i>云杉科技有限公司</i>";
  const QString line =
      "<div style='position:absolute;%1;white-space:nowrap'><i>各部门：请准时参加消防演练</i></div>";
  fits({
      {repeated(seal, {"251658240", "-251657216"}) + "<p style='text-indent:2em'><img width=554 " + kPhoto +
           ">",
       isWhole + kIsWhole},
      // Pages made from printed ones cut off what they have no room for.
      {"<div style='position:relative;width:595px;height:842px;overflow:hidden'>" +
           repeated(line, {"left:90px;top:60px", "left:90px;top:90px", "left:400px;top:330px"}) + "</div>",
       isWhole + "all('i').every((e, k, es) => !k || boxOf(e).top >= boxOf(es[k - 1]).bottom - 2)"},
      {"<div style='position:relative;width:960px;height:540px'><i "
       "style='position:absolute;left:60px;top:130px;"
       "width:400px'>完成仓储系统升级</i><img style='position:absolute;left:520px;top:130px;width:380px' " +
           kPhoto + "></div>",
       isWhole + "boxOf(all('i')[0]).bottom <= boxOf(all('img')[0]).top + 2"},
      {"<div style='position:relative;width:720px'><img width=200 style='position:absolute;left:0;top:0' " +
           kPhoto + "><div style='margin-left:230px'><i>云杉科技有限公司</i></div></div>",
       isWhole + "boxOf(all('img')[0]).bottom <= boxOf(all('i')[0]).top + 2"},
      {"<div style='position:relative;width:1000px;height:667px'><img style='position:absolute;left:0;top:0;"
       "width:100%' " +
           kPhoto +
           "><b style='position:absolute;left:600px;top:500px;font-size:30px'>1月20日，三楼报告厅</b></div>",
       "(({left, right, bottom}, zoom) => left * zoom > 150 && right * zoom < 308 && "
       "bottom * zoom < boxOf(all('img')[0]).bottom)(boxOf(all('b')[0]), all('b')[0].style.zoom)"},
      // There is room for a few large words on a picture.
      {"<div style='position:relative;width:900px'><img width=900 " + kPhoto +
           "><b style='position:absolute;left:30px;top:30px;font-size:24px'>安全生产月</b></div>",
       "boxOf(all('b')[0]).width > 110 && !all('b')[0].style.zoom"},
      {"<img width=160 style='position:absolute;z-index:251659264' " + kPhoto + ">",
       "boxOf(all('img')[0]).width == 160"},
      {"<div style='position:relative;height:160px'><img width=80 style='position:absolute;bottom:-40px' " +
           kPhoto + "></div>",
       "boxOf(all('div')[0]).height == 160"},
      {"<p style='position:relative'>附注：<i style='position:absolute;top:0'>" +
           QString("准时参加<br>").repeated(7) + "</i>",
       "boxOf(all('i')[0]).bottom < boxOf(document.documentElement).bottom + 1"},
      {"<table width=600><tr><td width=300></td><td style='position:relative'><i>云杉科技有限公司</i>"
       "<img width=80 style='position:absolute;left:0' " +
           kPhoto + "></td></table>",
       "boxOf(all('i')[0]).height < 30 && boxOf(all('td')[0]).right <= 308"},
      {"<div style='margin-left:380px;position:relative'><i>云杉科技有限公司</i>"
       "<img width=80 style='position:absolute;left:70px' " +
           kPhoto + "></div>",
       "boxOf(all('i')[0]).height < 30 && boxOf(all('i')[0]).right <= 308"},
      {"<p>附注</p><div style='position:absolute;left:-1981px;top:2100px;width:1px;height:1px'>附注</div>",
       "boxOf(document.documentElement).height < 200"},
      {"<div style='box-sizing:content-box;width:600px;padding:0 "
       "20px'><i>各部门：请准时参加消防演练</i></div>",
       "boxOf(all('div')[0]).right <= 308"},
  });
}

TEST_F(Announcements, FieldsPicturesAndDrawingsKeepTheirUseOnANarrowPage) {
  const QString image =
      R"(src="data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7")";
  const QString body = R"(
    <table border=1 width=900><tr><td width=120>事由<td id=reason><input readonly size=60
        value="关于采购会议室投影设备及配套幕布、线缆等共计十二项的申请（第二次修订）">
      <tr><td>意见<td><textarea id=opinion readonly rows=1>同意。请财务按照预算科目列支，并于本月底之前完成付款。
        采购部负责验收，验收单复印件交综合办公室归档备查。</textarea></table>
    <table width=950><tr><td width=120 nowrap>用车人<td><input id=user size=12><td nowrap>随行人员<td><input size=30>
      <tr><td>开始时间<td><input size=20><td>结束时间<td><input size=20></table>
    <p id=story><img id=photo width=220 height=160 align=left %1>各部门同事踊跃参加，展示了良好的精神风貌。</p>
    <div style="display:flex"><span id=number>10.</span><p style="width:100%">各部门同事踊跃参加，展示了良好的精神风貌。</div>
    <table id=poster width=750 height=900 cellpadding=0 cellspacing=0><tr><td><img width=750 height=300 %1></table>
    <svg id=plan width=600 height=80><rect width=600 height=80 /></svg>
    <img id=map width=750 height=300 usemap="#places" %1><map name=places>
      <area coords="0,0,375,300" href="#story"><area id=right coords="375,0,750,300" href="#end"></map><p id=end>完)";
  const quint32 sid = publish({.title = "用车", .htmlContent = QString(body).replace("%1", image)});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.end"));
    EXPECT_EQ(valueOf(page,
                      "[reason.firstElementChild, opinion].every(e => e.value.length > 30 && "
                      "e.scrollHeight <= e.clientHeight && e.scrollWidth <= e.clientWidth)"),
              "true");
    EXPECT_EQ(valueOf(page, "user.offsetWidth"), "80");
    EXPECT_EQ(
        valueOf(page,
                "(r => (r.selectNodeContents(number), r.getClientRects().length))(document.createRange())"),
        "1");
    EXPECT_EQ(valueOf(page, "[getComputedStyle(photo).float, poster.offsetHeight].join()"), "none,300");
    EXPECT_EQ(valueOf(page,
                      "plan.getBBox().width == 600 && plan.clientHeight < 50 && "
                      "plan.viewBox.baseVal.width"),
              "600");
    EXPECT_TRUE(comesToHold(
        page,
        "(({left, top, width}) => document.elementFromPoint(left + width * 0.6, top + 20).id == 'right')"
        "(map.getBoundingClientRect())"));
  });
}

TEST_F(Announcements, TheBoxOfAnOptionStandsBeforeItsWordsWhereverTheLineEndsAtEachReading) {
  QString body;
  for (int letters = 14; letters < 20; ++letters) {
    const QString before = "<p>" + QString(letters, u'餐');
    body += before + "<label><input type=radio> 素食</label>" + before +
            "<input type=checkbox> <label>加辣</label><p><input type=radio>" + QString(letters * 3, u'a');
  }
  const quint32 sid = publish({.title = "订餐", .htmlContent = body + "<p id=end>完"});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.end"));
    EXPECT_EQ(valueOf(page,
                      "[...document.querySelectorAll('label')].filter(({lastChild, parentElement}) => {"
                      "  const words = document.createRange();"
                      "  words.setStart(lastChild, lastChild.length - 2);"
                      "  words.setEnd(lastChild, lastChild.length - 1);"
                      "  const box = parentElement.querySelector('input').getBoundingClientRect();"
                      "  return words.getBoundingClientRect().top > box.bottom; }).length"),
              "0");
    EXPECT_EQ(valueOf(page, "document.querySelectorAll('p > br + [type=radio], br + br').length"), "0")
        << "no line is left empty";
  });
}

TEST_F(Announcements, AListLeftUnfoldedInAFormIsFoldedAtTheNextReading) {
  const quint32 sid =
      publish({.title = "报名", .htmlContent = R"(<style>#list{display:block;height:40px}</style>
    <select id=list><option>一号楼<option>二号楼<option>三号楼</select><p id=end>完)"});
  WebView& page = show(sid).webView();
  ASSERT_TRUE(comesToHold(page, "window.end"));
  ASSERT_TRUE(comesTrue([&] { return stored(sid)->htmlContent().startsWith("<head>"); }));
  ASSERT_TRUE(comesTrue([&] {  // a page that has just come may not hear it yet
    phone.tap(page.convert(QPointF(30, 30), nullptr));
    return valueOf(page, "list.size") == "3";
  }));
  phone.advance(1);
  valueOf(page, "0");
  phone.advance(1);
  back();
  EXPECT_TRUE(comesToHold(show(sid).webView(), "window.end && list.size == 0"));
}

TEST_F(Announcements, TheLastChoiceOfALongListInAFormCanBeReachedByTheWheel) {
  const QString choices = QString("<option>部门").repeated(20);
  const quint32 sid =
      publish({.title = "会签",
               .htmlContent = "<select id=one>" + choices + "</select><p><select id=all multiple size=4>" +
                              choices + "</select><p style='height:900px' id=end>完"});
  HtmlBodyTable& table = show(sid);
  WebView& page = table.webView();
  ASSERT_TRUE(comesToHold(page, "window.end"));
  EXPECT_EQ(valueOf(page, "all.scrollHeight <= all.clientHeight"), "true");
  click(page, "#one");
  ASSERT_TRUE(comesToHold(page, "one.size == 6"));
  const QPointF top = page.convert(QPointF(), nullptr);
  EXPECT_TRUE(comesTrue([&] {
    phone.wheel(top + QPointF(30, 40), {0, -300});
    // A wheel that never rests stays with the part of the page where it began.
    constexpr int kRest = 600;
    QElapsedTimer resting;
    for (resting.start(); resting.elapsed() < kRest;) {
      if (valueOf(page, "one.scrollTop + one.clientHeight >= one.scrollHeight - 1") == "true") return true;
    }
    return false;
  }));
  EXPECT_EQ(page.convert(QPointF(), nullptr), top);
  EXPECT_TRUE(comesTrue([&] {
    phone.wheel(top + QPointF(250, 200), {0, -100});
    phone.advance(1);
    return table.contentOffset().y() > 0;
  })) << "who goes on to read has done with the list";
  EXPECT_EQ(valueOf(page, "one.size"), "0");
}

TEST_F(Announcements, AFieldShowsAllThatIsWrittenInItAndIsAsBeforeAtTheNextReading) {
  const quint32 sid =
      publish({.title = "报名", .htmlContent = "<textarea id=remark rows=2></textarea><p id=end>完"});
  QStringList heights;
  for (int reading = 0; reading < 2; ++reading) {
    WebView& page = show(sid).webView();
    ASSERT_TRUE(comesToHold(page, "window.end"));
    ASSERT_TRUE(comesTrue([&] { return stored(sid)->htmlContent().startsWith("<head>"); }));
    heights.append(valueOf(page, "remark.offsetHeight"));
    click(page, "#remark");
    ASSERT_TRUE(comesTrue([&] { return page.textInput(); }));
    for (int line = 0; line < 9; ++line) phone.key(Qt::Key_Return);
    ASSERT_TRUE(comesToHold(page, "remark.value.length == 9"));
    EXPECT_EQ(valueOf(page, "remark.scrollHeight <= remark.clientHeight"), "true") << "nothing scrolls it";
    phone.advance(1);
    back();
  }
  EXPECT_EQ(heights[0], heights[1]);
}

TEST_F(Announcements, PicturesInTablesAndBesideTextLeaveItReadableAtEachReading) {
  const auto photo = offer(sceneryOf({640, 640}, 100));
  const QString image = QString("<img width=%2 height=%2 src='cid:%1'").arg(photo.fileId),
                wide = image.arg(600);
  const QString portrait = "<td width='33%'>" + image.arg(200) + "><br>欧阳建国";
  const QString goods = "<td width=160>" + image.arg(150) + "><td width=160>员工价：1,799元";
  const quint32 sid = publish({.title = "表彰决定",
                               .htmlContent = "<table id=portraits width='100%'><tr>" + portrait.repeated(3) +
                                              "</table><table id=shop width=640><tr>" + goods.repeated(2) +
                                              "</table><p>" + wide +
                                              " id=floating align=left hspace=12><br clear=all>"
                                              "<p><span style='position:absolute;z-index:251658240'>" +
                                              wide + " id=above></span><p id=text>特此通知。",
                               .contentFiles = {photo}});
  for (int reading = 0; reading < 2; ++reading) {
    WebView& page = show(sid).webView();
    ASSERT_TRUE(comesToHold(page, "window.text && [...document.images].every(i => i.naturalWidth == 640)"));
    EXPECT_EQ(valueOf(page, "portraits.style.zoom"), "");
    EXPECT_EQ(valueOf(page, "(shop.style.zoom || 1) > 0.8 && shop.querySelector('img').width > 60"), "true");
    EXPECT_EQ(valueOf(page, "floating.getBoundingClientRect().right <= 308"), "true");
    EXPECT_EQ(valueOf(page, "above.getBoundingClientRect().bottom <= text.getBoundingClientRect().top"),
              "true");
    EXPECT_TRUE(comesTrue([&] { return stored(sid)->htmlContent().startsWith("<head>"); }));
    back();
    WebView::forgetVisits();
  }
}

// As labels, step numbers, buttons and the dots of a table of contents mostly do.
TEST_F(Announcements, WhatHasAWidthOfItsOwnKeepsItWithinALinkOrAMarkedSentenceAtEachReading) {
  const quint32 sid = publish(
      {.title = "报名",
       .htmlContent =
           "<p><span style='font-size:14px'><span id=label style='display:inline-block;width:80px'>"
           "姓名</span>林悦</span>"
           "<p><a href='#rules'>总则<span id=dots style='mso-tab-count:1 dotted'>" +
           QString(60, '.') +
           "</span>1</a><p id=rules>"
           "<a href='#'><img id=portrait align=left width=100 height=130 src='data:image/svg+xml,"
           "<svg xmlns=\"http://www.w3.org/2000/svg\"/>'></a>工作认真负责，现予以表彰。"
           "<p><span><table id=box width=200><tr><td><table><tr><td>序号<td>名称</table></table></span>"
           "<p><b id=amounts>" +
           QString("<i style='display:inline-block;width:24%;font-size:20px'>12,000.00</i>").repeated(4)});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.amounts"));
    EXPECT_EQ(valueOf(page,
                      "[label, dots, box, amounts.firstChild].map(part => part.offsetWidth) + "
                      "getComputedStyle(portrait).float"),
              "80,48,200,142left");
  });
}

// Away from the office, or when years have passed.
TEST_F(Announcements, ALetterheadThatCannotBeFetchedLeavesTheTextReadableAndMayComeBack) {
  const quint32 sid =
      publish({.title = "放假通知",
               .htmlContent = QString("<table id=letter width=700><tr><td><img id=head src='%1' "
                                      "width=700 height=90><tr><td>放假八天</table>"
                                      "<p><img id=face src='x.png' style='width:36px;height:36px'>赵雪梅")
                                  .arg(service.http.url("/head.jpg").toString())});
  for (const bool hasCome : {false, true}) {
    if (hasCome) service.http.serve("/head.jpg", "image/jpeg", sceneryOf({700, 90}, 100));
    WebView& page = show(sid).webView();
    ASSERT_TRUE(
        comesToHold(page, "window.head && head.complete && document.documentElement.scrollWidth == 320"));
    EXPECT_TRUE(comesToHold(page, "(letter.style.zoom || 1) == 1 && head.offsetWidth > 280"));
    EXPECT_TRUE(comesToHold(page, hasCome ? "!head.matches('[data-gone]')" : "head.matches('[data-gone]')"));
    EXPECT_TRUE(comesToHold(page, "face.offsetHeight < 40"));
    EXPECT_TRUE(comesTrue([&] { return stored(sid)->htmlContent().startsWith("<head>"); }));
    back();
  }
}

TEST_F(Announcements, PortraitsFillTheirRoundFramesAtEachReadingAndWidePicturesAreWhole) {
  const auto photo = offer(sceneryOf({300, 600}, 100));
  const QString image = QString("<img src='cid:%1' style='object-fit:cover;").arg(photo.fileId);
  const QString round = "width:64px;height:64px;border-radius:50%'";
  const quint32 sid = publish(
      {.title = "欢迎新同事",
       .htmlContent = "<p>" + image + round + " id=face><div id=frame style='overflow:hidden;" + round + ">" +
                      image + "width:100%'></div><p>" + image + "width:100%;height:90px' id=banner>",
       .contentFiles = {photo}});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.banner && [...document.images].every(i => i.naturalWidth == 300)"));
    EXPECT_EQ(valueOf(page, "[face, frame, banner].map(part => part.offsetHeight).join()"), "64,64,592");
  });
}

TEST_F(Announcements, APointThatComesAsAFileAndIsDrawnOutToALineIsThinAtEachReading) {
  const auto point = offer(sceneryOf({1, 1}, 100));
  const quint32 sid =
      publish({.title = "简报",
               .htmlContent = QString("<img id=line src='cid:%1' width=600 height=4>").arg(point.fileId),
               .contentFiles = {point}});
  readTwice(sid, [this](WebView& page) {
    EXPECT_TRUE(comesToHold(page, "window.line && line.naturalWidth == 1 && line.offsetHeight == 4"));
  });
}

TEST_F(Announcements, LinesOfAFixedHeightGrowWithTheirText) {
  const QString line = "<p id=%1 style='height:30px;line-height:30px;margin:0'>%2";
  WebView& page =
      show(publish({.title = "简报",
                    .htmlContent = line.arg("first", QString("新版客户端发布，").repeated(4)) +
                                   line.arg("next", "第二条") +
                                   "<div id=hidden style='height:1px;overflow:hidden'>预览文字</div>"
                                   "<table><tr><td><div id=cell style='max-height:26px;overflow:hidden;"
                                   "font-size:12px;line-height:17px'>3#注塑机<br>更换模具</div></table>"}))
          .webView();
  ASSERT_TRUE(comesToHold(page, "window.hidden"));
  EXPECT_EQ(valueOf(page, "[first, next, hidden, cell].map(line => line.offsetHeight).join()"), "60,30,1,34");
}

TEST_F(Announcements, TheDateAtTheEndOfALineStaysWithItsTitleAtEachReading) {
  QString lines;
  for (const char* title :
       {"公司召开2026年度工作总结暨表彰大会", "停水通知", "新一代平台完成架构升级并通过验收"}) {
    lines += QString(
                 "<li style='height:30px;line-height:30px'><a href='#'><b style='float:left'>%1</b>"
                 "<span style='float:right'>2026-12-30</span></a>")
                 .arg(title);
  }
  const quint32 sid = publish({.title = "本周要闻", .htmlContent = "<ul id=news>" + lines + "</ul>"});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.news"));
    EXPECT_TRUE(
        comesToHold(page,
                    "[...news.children].every(line => line.querySelector('span').getBoundingClientRect()"
                    ".bottom <= line.getBoundingClientRect().bottom)"));
  });
}

TEST_F(Announcements, ButtonsOfSeveralLinesDoNotCoverEachOtherAtEachReading) {
  QString buttons;
  for (const char* name : {"同意", "不同意", "转交他人", "查看详情"})
    buttons += QString("<a href='#' style='padding:10px 24px;background:#1890ff'>%1</a> ").arg(name);
  const quint32 sid = publish({.title = "待审批", .htmlContent = "<p id=choices>" + buttons});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.choices"));
    EXPECT_TRUE(comesToHold(page,
                            "(([first, , , last]) => last.top >= first.bottom)"
                            "([...choices.children].map(button => button.getBoundingClientRect()))"));
  });
}

TEST_F(Announcements, HeadingsAndLinesMeantForPaperAreReadAtAGlanceAtEachReading) {
  const quint32 sid =
      publish({.title = "公文",
               .htmlContent =
                   "<p id=sender align=center style='line-height:80pt'><b><span style='font-size:55pt;"
                   "letter-spacing:-2pt'>云杉科技有限公司文件</span></b>"
                   "<p id=subject><span style='font-size:36pt'>关于开展</span><span style='font-size:36pt'>"
                   "2027年度全员安全生产大检查的通知</span>"
                   "<p id=short style='font-size:60px'>放假通知"
                   "<p id=first><span style='font-size:60px'>亲</span>爱的同事们，感谢大家一年来的支持。"
                   "<p id=contact style='text-align:justify'>邮箱：personnel.department@yunshan.example"
                   "<p id=label style='width:80px;text-align:justify;text-align-last:justify'>姓名"});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.label"));
    valueOf(page,
            "widthOf = (e, count) => (r => (r.setStart(e.firstChild, 0), r.setEnd(e.firstChild, count), "
            "r.getBoundingClientRect().width))(document.createRange()), 0");
    EXPECT_EQ(valueOf(page, "sender.offsetHeight < 60 && widthOf(sender.querySelector('span'), 10) > 250"),
              "true");
    EXPECT_EQ(valueOf(page,
                      "[...subject.children, short, first.firstChild].map(e => getComputedStyle(e).fontSize)"
                      ".join()"),
              "24px,24px,60px,60px");
    EXPECT_EQ(valueOf(page, "widthOf(contact, 3) < 50 && widthOf(label, 2) > 70"), "true");
  });
}

TEST_F(Announcements, WhatIsMadeForAWholeScreenOrHasItsOwnScrollBarIsReadInOnePiece) {
  HtmlBodyTable& table = show(
      publish({.title = "年会",
               .htmlContent = "<style>html,body{height:100%}body{min-height:100vh;padding:20px}"
                              ".list{max-height:15vh;overflow:auto}.h-100vh{color:red}</style>"
                              "<div style='min-height:calc(50vh - 1px)'>100vh</div><div id=list class=list>" +
                              QString("<p>节目").repeated(9) + "</div><p id=end class=h-100vh>人事行政部"}));
  WebView& page = table.webView();
  ASSERT_TRUE(comesToHold(page, "window.end"));
  EXPECT_TRUE(comesToHold(page, "document.body.getBoundingClientRect().bottom <= innerHeight"))
      << "it grows for ever";
  EXPECT_EQ(valueOf(page, "list.scrollHeight == list.clientHeight && list.clientHeight > 200"), "true");
  EXPECT_EQ(valueOf(page, "end.previousSibling.previousSibling.innerText + getComputedStyle(end).color"),
            "100vhrgb(255, 0, 0)");
}

TEST_F(Announcements, BulletsAndTicksOfWordProcessorsAreNoLetters) {
  const quint32 sid =
      publish({.title = "会议安排",
               .htmlContent =
                   "<p id=text><span style='font-family:Wingdings;mso-bidi-font-family:Wingdings'>l"
                   "<span style='font:7.0pt \"Times New Roman\"'>l </span></span>会议 \uf0d8"
                   "<span style='font-family:Wingdings'>\uf0d8</span>"
                   "<span style='font-family:\"Wingdings 2\"'>R是 £否</span><font face=Wingdings>ü</font>"});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.text"));
    EXPECT_EQ(valueOf(page, "text.innerText"), "●l 会议 \uf0d8➢☑是 □否✓");
  });
}

TEST_F(Announcements, PointsThatTellTheirLevelOnlyByNameAreNumberedByIt) {
  const quint32 sid =
      publish({.title = "流程",
               .htmlContent = "<ol id=list><li>一<li class=ql-indent-1>甲<li class=ql-indent-1>乙"
                              "<li class=ql-indent-2>子<li>二<li class=ql-indent-1>甲</ol>"
                              "<ol id=plain><li value=4>四<li>五</ol>"});
  readTwice(sid, [&](WebView& page) {
    ASSERT_TRUE(comesToHold(page, "window.plain"));
    EXPECT_EQ(
        valueOf(
            page,
            "[...list.children].map(point => getComputedStyle(point).listStyleType + point.value).join()"),
        "decimal1,lower-alpha1,lower-alpha2,lower-roman1,decimal2,lower-alpha1");
    EXPECT_EQ(valueOf(page,
                      "list.children[3].offsetLeft > list.children[1].offsetLeft &&"
                      " list.children[1].offsetLeft > list.children[0].offsetLeft"),
              "true");
    EXPECT_EQ(valueOf(page, "plain.outerHTML.match(/value/g).length"), "1");
  });
}

TEST_F(Announcements, APictureComesToTheOpenPageAfterALongBreakAndNobodyWaitsForOneThatHasGone) {
  const auto picture = offer(sceneryOf({800, 300}, 200));
  const quint32 sid =
      publish({.title = "团建",
               .htmlContent =
                   QString("<img id=a src='cid:%1' width=800><img id=gone src='cid:1'>").arg(picture.fileId),
               .contentFiles = {picture, {1, 5000}}});
  service.attachments.setFaults({.refusesLogin = true});
  WebView& page = show(sid).webView();
  EXPECT_TRUE(comesToHold(page, "a.naturalWidth > 0 && a.naturalWidth < 800"));
  EXPECT_EQ(valueOf(page, "window.ring = a.src; gone.src == ring"), "true");
  phone.advance(60);
  service.attachments.setFaults({});
  phone.advance(30);
  EXPECT_TRUE(comesToHold(page, "a.naturalWidth == 800 && gone.src != ring"));
}

TEST_F(Announcements, WhatIsBeingReadStaysInPlaceWhenPicturesComeAboveIt) {
  const auto picture = offer(sceneryOf({800, 800}, 200));
  const QString image = QString("<img src='cid:%1'>").arg(picture.fileId);
  const QString text = "<p>集合出发。";
  for (const QString& pictures :
       {image, image + QString("环湖骑行。").repeated(150),
        "<table width=1200><tr><td>" + image + "<td>" + image + "<td>" + image + "</table>"}) {
    service.attachments.setFaults({.refusesLogin = true});
    const quint32 sid = publish({.title = "团建",
                                 .htmlContent = "<div id=above>" + pictures + "</div>" + text.repeated(9) +
                                                "<p id=read>环湖骑行。" + text.repeated(20),
                                 .contentFiles = {picture}});
    HtmlBodyTable& table = show(sid);
    WebView& page = table.webView();
    ASSERT_TRUE(comesToHold(
        page, "[...document.images].every(each => each.naturalWidth > 0 && each.naturalWidth < 800)"))
        << "what stands for the picture";
    ASSERT_TRUE(comesTrue([&] { return table.webViewHeight() > 1000; }));
    ASSERT_TRUE(comesToHold(page, "read.knownEdges?.[0] == read.getBoundingClientRect().top"));
    table.setContentOffset({0, 500});
    const auto place = [&] {
      return valueOf(page, "read.getBoundingClientRect().top").toDouble() - table.contentOffset().y();
    };
    const double before = place(), height = valueOf(page, "above.offsetHeight").toDouble();
    service.attachments.setFaults({});
    phone.advance(30);
    ASSERT_TRUE(comesToHold(page, QString("above.offsetHeight > %1").arg(height + 30)));
    EXPECT_TRUE(comesTrue([&] { return std::abs(place() - before) < 1; })) << place() - before;
    back();
  }
}

TEST_F(Announcements, APictureWhoseServerNeverAnswersHoldsUpNeitherTheOthersNorTheTables) {
  service.http.answer("/gone.png", [](const HttpServer::Request&) {
    return HttpServer::Response{.delivery = HttpServer::Response::kNever};
  });
  const auto picture = offer(sceneryOf({300, 200}, 200));
  const QString body =
      QString("<img id=own src='cid:%1'><table id=costs width=1100><tr>").arg(picture.fileId) +
      QString("<td>1,234,567.00").repeated(7) + "</table><img src='%1'>";
  WebView& page = show(publish({.title = "费用公示",
                                .htmlContent = body.arg(service.http.url("/gone.png").toString()),
                                .contentFiles = {picture}}))
                      .webView();
  const auto isWhole = std::make_shared<bool>();
  EXPECT_TRUE(comesTrue([&] {
    phone.advance(0.1);
    page.evaluate("own.naturalWidth == 300 && costs.style.zoom < 1",
                  [isWhole](const QString& answer) { *isWhole = answer == "true"; });
    return *isWhole;
  }));
  EXPECT_TRUE(page.isLoading());
}

TEST_F(Announcements, AFormInOneIsAnsweredThereAndTheWayBackLeadsToThePlaceInTheText) {
  service.http.answer("/join", [](const HttpServer::Request&) {
    return HttpServer::Response{.status = 302, .headers = {{"Location", "/thanks"}}};
  });
  service.http.serve(
      "/thanks", "text/html",
      "<p id=thanks><a id=help href='/help'>谢谢</a><button id=end onclick='window.close()'>关闭"
      "</button><button id=on onclick=\"location = '/seats'\">选座</button>" +
          QByteArray("<p>报名成功").repeated(99));
  service.http.serve("/seats", "text/html", "<button id=back onclick='history.back()'>上一步");
  HtmlBodyTable& table = show(publish(
      {.title = "年会报名",
       .htmlContent =
           "<p style='height:1500px'>通知<form method=post action='" + service.http.url("/join").toString() +
           "'><input name=seats value=2><button id=join>报名</button></form><p style='height:900px'>"}));
  WebView& page = table.webView();
  ASSERT_TRUE(comesTrue([&] { return table.webViewHeight() > 2400; }));
  table.setContentOffset({0, 1400});
  phone.advance(1);
  for (const bool endsItself : {false, true}) {
    click(page, "#join");
    ASSERT_TRUE(comesToHold(page, "window.thanks"));
    EXPECT_TRUE(
        std::ranges::any_of(service.http.requests, [](const auto& each) { return each.body == "seats=2"; }));
    handedOver.clear();
    EXPECT_TRUE(comesTrue([&] {  // a page that has just come may not hear it yet
      click(page, "#help");
      return !handedOver.isEmpty();
    }));
    ASSERT_TRUE(comesTrue([&] {  // a late click on the link stops what has begun
      valueOf(page, "window.on && on.click(); 0");
      return valueOf(page, "!!window.back") == "true";
    }));
    valueOf(page, "back.click(); 0");
    ASSERT_TRUE(comesToHold(page, "window.thanks"));
    if (endsItself) {
      valueOf(page, "end.click(); 0");
    } else {
      phone.tapText("消息");
    }
    EXPECT_TRUE(comesToHold(page, "window.join"));
    EXPECT_TRUE(comesTrue([&] { return table.contentOffset().y() == 1400; })) << table.contentOffset().y();
    phone.advance(1);
  }
  phone.tapText("消息");
  phone.advance(1);
  EXPECT_FALSE(dynamic_cast<AffiCheDetailViewController*>(top().get()));
}

TEST_F(Announcements, TheWayBackFromALinkLeadsToThePlaceInTheTextAlsoBelowPictures) {
  service.http.serve("/thanks", "text/html", "<p id=thanks>谢谢");
  const auto picture = offer(sceneryOf({300, 400}, 200));
  const quint32 sid =
      publish({.title = "排班表",
               .htmlContent =
                   QString("<p>通知<p><img id=plan src='cid:%1'><p><img src='cid:%1'><p><img src='cid:%1'>"
                           "<form action='%2'><button id=join>换班</button></form><p style='height:200px'>")
                       .arg(picture.fileId)
                       .arg(service.http.url("/thanks").toString()),
               .contentFiles = {picture}});
  HtmlBodyTable& table = show(sid);
  WebView& page = table.webView();
  ASSERT_TRUE(comesTrue([&] { return table.webViewHeight() > 1400; }));
  phone.advance(1);
  for (const double place : {1e6, 1000.0}) {
    table.setContentOffset(table.restingOffset({0, place}));
    const double before = table.contentOffset().y();
    phone.advance(1);
    click(page, "#join");
    ASSERT_TRUE(comesToHold(page, "window.thanks"));
    phone.tapText("消息");
    ASSERT_TRUE(comesToHold(page, "window.plan && plan.height > 300"));
    // A text that is fitted late moves by up to a line, and its reader with it.
    EXPECT_TRUE(comesTrue([&] { return std::abs(table.contentOffset().y() - before) < 20; }))
        << table.contentOffset().y() << " for " << before;
    phone.advance(2);
  }
}

TEST_F(Announcements, WhatIsWrittenInTheirFormsOrThoseOfOtherNoticesIsThereAgainWhenItsServerRefusesIt) {
  service.http.answer("/refuse", [](const HttpServer::Request&) {
    return HttpServer::Response{.status = 500, .contentType = "text/html", .body = "<p id=sorry>"};
  });
  const QString form = "<p style='height:900px'>意见<form method=post action='" +
                       service.http.url("/refuse").toString() +
                       "'><textarea id=reason></textarea><button id=send>提交</button></form>"
                       "<p style='height:900px'>";
  const auto sendInVain = [&](HtmlBodyTable& table, double place) {
    WebView& page = table.webView();
    ASSERT_TRUE(comesTrue([&] { return table.webViewHeight() > place + 1000; }));
    table.setContentOffset({0, place});
    phone.advance(1);
    ASSERT_TRUE(comesTrue([&] {  // a page that has just come may not hear them yet
      click(page, "#reason");
      return page.textInput();
    }));
    phone.type("a");
    for (int time = 0; time < 2; ++time) {
      ASSERT_TRUE(comesToHold(page, "window.reason && reason.value == 'a'"));
      EXPECT_TRUE(comesTrue([&] { return table.contentOffset().y() == place; })) << table.contentOffset().y();
      phone.advance(1);
      click(page, "#send");
      ASSERT_TRUE(comesToHold(page, "window.sorry"));
      phone.tapText("消息");
      phone.tapText("消息");  // a double click
    }
    ASSERT_TRUE(comesToHold(page, "window.reason && reason.value == 'a'"));
    phone.advance(1);
    phone.tapText("消息");
    phone.advance(1);
    EXPECT_EQ(top(), main()) << "who doesn't want to try again leaves";
  };
  service.im.chat().sendOaNotice(own, "审批", "赵雪梅", "待办", form);
  phone.advance(1);
  sendInVain(open<OAMessageDetailViewController>(store().first<OAMsg>()).tableView(), 800);
  const auto picture = offer(sceneryOf({300, 400}, 200));
  sendInVain(show(publish({.title = "报名",
                           .htmlContent = QString("<img src='cid:%1'>").arg(picture.fileId) + form,
                           .contentFiles = {picture}})),
             1190);
}

TEST_F(Announcements, AnAttachmentIsFetchedAndOpenedOrSaidToBeMissing) {
  QString opened;
  const QScopedValueRollback route(router::previewFile);
  router::previewFile.with(
      [&](const QString& path) { return opened = path, std::make_shared<ViewController>(); });
  const auto plan = offer("行程");
  HtmlBodyTable& table = show(publish(
      {.title = "通知",
       .htmlContent = "见附件。",
       .files = {{.fileId = plan.fileId, .fileName = "../../行程.markdown", .fileSize = plan.fileSize}}}));
  EXPECT_EQ(table.webViewHeight(), 504 - 135 - 90);
  EXPECT_TRUE(phone.shows("MARK 6B"));
  keepPicture(table.webView(), "announcement-attachment");
  service.attachments.setFaults({.secondsPerPiece = 2});
  phone.tapText("下载");
  EXPECT_TRUE(phone.shows("下载中"));
  phone.advance(6);
  service.attachments.setFaults({});
  go({"打开"});
  EXPECT_EQ(QFileInfo(opened).path(), Accountx::currentAccount()->accountPath() + "/affiche/att");
  EXPECT_EQ(QFileInfo(opened).size(), 6);
  back();
  back();

  show(publish({.title = "通知",
                .files = {{.fileId = 2, .fileName = "名单", .fileSize = 5},
                          {.fileId = 1, .fileName = "gone", .fileSize = 5}}}));
  EXPECT_TRUE(phone.shows("名单") && phone.shows("gone"));
  go({"下载"});
  for (int i = 0; i < 60 && !phone.shows("文件不存在！"); ++i) phone.advance(1);
  EXPECT_TRUE(phone.shows("文件不存在！"));
  EXPECT_TRUE(phone.texts().contains("不存在"));
}

TEST_F(Announcements, AHostileOneRunsNothingReadsNothingAndIsNeverReplaced) {
  QFile secret(Accountx::currentAccount()->accountPath() + "/secret.jpg");
  ASSERT_TRUE(secret.open(QIODevice::WriteOnly) && secret.write(sceneryOf({9, 9}, 0)) && secret.flush());
  const QString links =
      "<p><a id=out href='http://127.0.0.1:1/out'>外</a><p><a id=bare href='yunshan.example'>官网</a>";
  const quint32 sid = publish(
      {.title = "<b>标题</b>",
       .htmlContent = "<head><meta http-equiv=refresh content='0;http://127.0.0.1:1/unasked'></head>" +
                      links + kHostile.arg(secret.fileName())});
  WebView& page = show(sid).webView();
  EXPECT_TRUE(phone.shows("<b>标题</b>"));
  ASSERT_TRUE(comesToHold(page, "document.readyState == 'complete' && window.text"));
  EXPECT_EQ(valueOf(page, "document.title + local.naturalWidth"), "0");
  click(page, "#bare");
  click(page, "#out");
  ASSERT_TRUE(comesTrue([&] { return !handedOver.isEmpty(); }));
  EXPECT_EQ(handedOver, QStringList{"http://127.0.0.1:1/out"});

  // Wherever a link has led, and that page scrolls as in a browser.
  service.http.serve("/foreign", "text/html",
                     "<div id=foreign style='height:100vh;overflow:auto'><p style='height:3000px'>foreign");
  HtmlBodyTable& table = on<AffiCheDetailViewController>()->tableView();
  table.loads.shouldStartLoad = nullptr;
  valueOf(page, QString("out.href = '%1'").arg(service.http.url("/foreign").toString()));
  phone.advance(1);  // else it is the second click of a double one
  click(page, "#out");
  ASSERT_TRUE(comesToHold(page, "window.foreign"));
  // A wheel that turns on at its place moves what it has moved first, which may be the page.
  double place = 300;
  EXPECT_TRUE(comesTrue([&] {
    place = 500 - place;
    phone.wheel({160, place}, {0, -100});
    return valueOf(page, "foreign.scrollTop > 600") == "true";
  }));
  EXPECT_EQ(page.height(), table.height());
  EXPECT_TRUE(stored(sid)->htmlContent().contains("正文"));
}

TEST_F(Announcements, AFilmInAFrameIsLedToAndAFormThatSendsToOneIsTaken) {
  service.http.serve("/vote", "text/html", "<p id=thanks>谢谢");
  const QString film = "http://a.example/film";
  const quint32 sid =
      publish({.title = "培训",
               .htmlContent = QString(R"(<p>请观看视频：<iframe src="%1" width=600 height=400></iframe>
          <object data=c><embed src="//a.example/b"></object><iframe src="%2" width=1 height=1></iframe>
          <iframe name=unseen></iframe>
          <form method=post target=unseen action="%2"><button id=agree>同意</button></form>)")
                                  .arg(film, service.http.url("/vote").toString())});
  for (const bool isFirst : {true, false}) {
    WebView& page = show(sid).webView();
    ASSERT_TRUE(comesToHold(page, "document.querySelector('a')")) << isFirst;
    EXPECT_EQ(valueOf(page, "[...document.links].map(link => link.href).join()"),
              film + ",https://a.example/b");
    click(page, "a");
    ASSERT_TRUE(comesTrue([&] { return handedOver == QStringList(film); }));
    handedOver.clear();
    click(page, "#agree");
    ASSERT_TRUE(comesToHold(page, "window.thanks"));
    go({"电子公告", "电子公告"});
  }
}

TEST_F(Announcements, WhatIsWrittenInANoticeIsNotLostByADragBesideItOrByEsc) {
  service.im.chat().sendOaNotice(own, "审批", "赵雪梅", "待办",
                                 "<body style='margin:0'><input id=field "
                                 "style='display:block;height:60px'><p style='height:200px'>同意的理由");
  phone.advance(1);
  WebView& page = open<OAMessageDetailViewController>(store().first<OAMsg>()).tableView().webView();
  ASSERT_TRUE(comesToHold(page, "window.field"));
  const QPointF corner = page.convert(QPointF(), nullptr);
  ASSERT_TRUE(comesTrue([&] {  // a page that has just come may not hear them yet
    phone.tap(corner + QPointF(40, 30));
    return page.textInput();
  }));
  phone.type("a");
  ASSERT_TRUE(comesToHold(page, "field.value == 'a'"));
  phone.tap(corner + QPointF(40, 120));  // where no field takes the drag
  phone.drag(corner + QPointF(40, 120), corner + QPointF(240, 120));
  phone.advance(1);
  EXPECT_TRUE(on<OAMessageDetailViewController>());
  ASSERT_TRUE(comesTrue([&] { return !page.textInput(); })) << "the caret has gone from the field";
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_TRUE(on<OAMessageDetailViewController>());
}

TEST_F(Announcements, AFormInANoticeIsFilledInByKeysAndFollowsThem) {
  service.http.serve("/sent", "text/html", "<p id=sent>");
  service.im.chat().sendOaNotice(
      own, "审批", "赵雪梅", "出差申请",
      QString("<form action='%1'><input id=place style='display:block;height:60px'><input id=who readonly "
              "value='林悦'>"
              "<select id=way><option>高铁<option>飞机</select><p style='height:1500px'><input id=cost>"
              "<p style='height:600px'><button id=send>提交")
          .arg(service.http.url("/sent").toString()));
  phone.advance(1);
  WebView& page = open<OAMessageDetailViewController>(store().first<OAMsg>()).tableView().webView();
  ASSERT_TRUE(comesToHold(page, "window.send"));
  click(page, "#place");
  ASSERT_TRUE(comesTrue([&] { return page.textInput(); }));
  const auto leadsTo = [&](const QString& part) {
    phone.key(Qt::Key_Tab);
    return comesToHold(page, "document.activeElement.id == '" + part + "'");
  };
  ASSERT_TRUE(leadsTo("who"));
  ASSERT_TRUE(comesTrue([&] { return !page.textInput(); }));
  ASSERT_TRUE(leadsTo("way"));
  phone.key(Qt::Key_Down);
  EXPECT_TRUE(comesToHold(page, "way.value == '飞机'"));
  const auto comesIntoView = [&](const QString& part) {
    return comesTrue([&] {
      const double top = valueOf(page, part + ".getBoundingClientRect().top").toDouble();
      const double place = page.convert(QPointF(0, top), nullptr).y();
      return place > 64 && place < 540;
    });
  };
  ASSERT_TRUE(leadsTo("cost"));
  EXPECT_TRUE(comesIntoView("cost"));
  ASSERT_TRUE(comesTrue([&] { return page.textInput(); }));
  phone.wheel({160, 300}, {0, 3000});
  phone.type("5");
  EXPECT_TRUE(comesIntoView("cost")) << "where she writes";
  ASSERT_TRUE(leadsTo("send"));
  EXPECT_TRUE(comesIntoView("send"));
  phone.key(Qt::Key_Space);
  EXPECT_TRUE(comesToHold(page, "window.sent"));
}

TEST_F(Announcements, KeysLeadToTheLinksOfANoticeAndPressNothingThatNobodyHasChosen) {
  service.http.serve("/sent", "text/html", "<p id=sent>");
  service.im.chat().sendOaNotice(own, "审批", "赵雪梅", "出差申请",
                                 QString("<a id=rules href='http://rules.example/'>制度</a><form action='%1'>"
                                         "<button id=agree style='width:100%;height:900px'>同意")
                                     .arg(service.http.url("/sent").toString()));
  phone.advance(1);
  HtmlBodyTable& table = open<OAMessageDetailViewController>(store().first<OAMsg>()).tableView();
  WebView& page = table.webView();
  ASSERT_TRUE(comesToHold(page, "window.agree"));
  ASSERT_TRUE(comesTrue([&] { return page.height() > 900; }));
  phone.key(Qt::Key_Down);
  phone.key(Qt::Key_Space);  // which leads on in browsers
  phone.advance(1);
  phone.key(Qt::Key_Tab);
  EXPECT_TRUE(comesToHold(page, "rules.matches(':focus-visible')")) << "and she sees it";
  phone.key(Qt::Key_Return);
  EXPECT_TRUE(comesTrue([&] { return handedOver == QStringList("http://rules.example/"); }));
  phone.key(Qt::Key_Down);
  phone.advance(0.5);
  EXPECT_GT(table.contentOffset().y(), 0) << "she reads on";
  phone.key(Qt::Key_Return);
  phone.key(Qt::Key_Tab);
  ASSERT_TRUE(comesToHold(page, "agree.matches(':focus-visible')"));
  phone.key(Qt::Key_Return);
  EXPECT_TRUE(comesToHold(page, "window.sent"));
}

TEST_F(Announcements, TheirTextIsCopiedByTheUsualKeys) {
  WebView& page =
      show(publish({.title = "问卷", .htmlContent = "<p id=text>请登录 http://a.example/b?c=1"})).webView();
  ASSERT_TRUE(comesToHold(page, "window.text"));
  EXPECT_TRUE(copiesAll(page, "#text", "请登录 http://a.example/b?c=1"));
}

TEST_F(Announcements, NeitherTheyNorOtherNoticesLoadAnotherPageUnlessTheReaderAsks) {
  service.http.serve("/end", "text/html", "<p id=end>end");
  service.http.serve("/asked", "text/html", "<meta http-equiv=refresh content='0;/done'>");
  service.http.serve("/done", "text/html", "<body onload=\"setTimeout(() => location = '/end', 100)\">");
  const QString body =
      QString(
          "<meta http-equiv=refresh content='0;%1/unasked'><iframe src='%1/unasked'></iframe>"
          "<embed src='%1/unasked'><form action='%1/asked'><button id=ask>办理</button></form>"
          "<a id=secure href='https://127.0.0.1:1/'>详情</a>")
          .arg("http://" + service.http.url().authority());
  HtmlBodyTable& table =
      show(publish({.title = "通知", .htmlContent = "<p>通知<p style='height:1500px'>" + body}));
  ASSERT_TRUE(comesTrue([&] { return table.webViewHeight() > 1500; }));
  phone.wheel({160, 400}, {0, -3000});
  phone.advance(1);
  click(table.webView(), "#secure");
  ASSERT_TRUE(comesToShow("无法显示网页"));
  EXPECT_GT(phone.middleOf(*phone.viewShowing("无法显示网页")).y(), 0) << "where she has scrolled to";
  EXPECT_TRUE(stored(published.last())->htmlContent().contains("办理"));
  back();

  service.im.chat().sendOaNotice(own, "审批", "赵雪梅", "待办", body);
  phone.advance(1);
  WebView& notice = open<OAMessageDetailViewController>(store().first<OAMsg>()).tableView().webView();
  for (int time = 0; time < 2; ++time) {
    ASSERT_TRUE(comesToHold(notice, "window.ask"));
    click(notice, "#ask");
    EXPECT_TRUE(comesToHold(notice, "window.end")) << "the page that she has asked for may redirect";
    valueOf(notice, "history.go(1 - history.length)");  // the notice may do so no more than before
    phone.advance(1);
  }
  back();

  accountStore().save([&](SaveContext& save) {
    save.create<SysChat>()->setHtmlContent(body + "<script>window.ran = true</script>");
  });
  router::openSystemMessage(store().first<SysChat>());
  phone.advance(1);
  WebView& message = dynamic_cast<HtmlBodyTable&>(*top()->view()->subviews().back()).webView();
  ASSERT_TRUE(comesToHold(message, "window.ask && !window.ran"));
  click(message, "#ask");
  EXPECT_TRUE(comesToHold(message, "window.end"));
  for (const auto& request : service.http.requests) EXPECT_NE(request.path, "/unasked");
}

TEST(AnnouncementRecords, ThoseOfAPublisherAreAsWrittenOnTheWire) {
  const QByteArray reminder = bytes(L{3}, L{7}, L{2}, L{5}, L{6});
  AfficheReceiptRemindSend heard;
  heard.isPushed = true;
  ASSERT_TRUE(heard.parseWithData(QByteArray::fromHex("0200000001000000") + bytes(L{9}) + reminder));
  EXPECT_EQ(heard.recvSid, 0x1'0000'0002);
  heard.isPushed = false;
  EXPECT_EQ(heard.toData(), reminder);

  SendAffiCheMsg message;
  message.transId = 3;
  message.clientId = 4;
  message.content = {
      .isNeedReply = 1, .recverIds = {5}, .title = "放假", .htmlContent = "<p>三天", .content = "三天"};
  message.countFields();
  EXPECT_EQ(message.toData(), bytes(L{3}, L{4}, L{1}, L{1}, L{5}, Counted{"放假"}, Counted{"<p>三天"},
                                    Counted{"三天"}, L{0}, L{0}));
}

TEST_F(Announcements, OneWithAPastedPhotoOfMegabytesIsShownKeptAndRunsNothing) {
  const QByteArray photo = sceneryOf({800, 2000}, 200).leftJustified(2'000'000, '\0').toBase64();
  const quint32 sid = publish({.title = "通知"});
  stored(sid)->updateHtmlContent("<img id=photo src='data:image/jpeg;base64," + QString::fromLatin1(photo) +
                                 "'>" + kHostile.arg("/etc/passwd"));
  for (int reading = 0; reading < 2; ++reading) {
    HtmlBodyTable& table = show(sid);
    ASSERT_TRUE(comesToHold(table.webView(), "window.text && photo.naturalWidth == 800"));
    EXPECT_TRUE(comesTrue(
        [&] { return table.webViewHeight() > 700 && stored(sid)->htmlContent().startsWith("<head>"); }));
    EXPECT_EQ(valueOf(table.webView(), "document.title"), "");
    EXPECT_GT(stored(sid)->htmlContent().size(), photo.size());
    EXPECT_FALSE(stored(sid)->htmlContent().contains("data-guard"));
    back();
  }
}

TEST_F(Announcements, AListOfThousandsOfNumbersDoesNotKeepItsReaderWaiting) {
  const QString cell = "<td align=right style='padding-right:10px'>2,368.00";
  for (const QString& list : {"<table>" + ("<tr>" + cell.repeated(8)).repeated(1200),
                              "<pre>" + QString("            2,368.00    2,368.00\n").repeated(3000)}) {
    const quint32 sid = publish({.title = "奖金发放明细", .htmlContent = list});
    show(sid);
    EXPECT_TRUE(comesTrue([&] { return stored(sid)->htmlContent().startsWith("<head>"); }));
    back();
  }
}

TEST_F(Announcements, TheEndOfAVeryLongOneCanBeReached) {
  HtmlBodyTable& table = show(publish(
      {.title = "员工手册",
       .htmlContent = QString("<p>第一条　员工应当遵守公司的各项规章制度，按时完成本职工作。").repeated(400) +
                      "<div style='height:200px;background:#f00'></div>"}));
  ASSERT_TRUE(comesTrue([&] { return table.webViewHeight() > 2 * WebView::kLargestContentHeight; }));
  phone.wheel({160, 400}, {0, -100});
  phone.advance(1);
  EXPECT_GT(table.contentOffset().y(), 0);
  EXPECT_TRUE(comesTrue([&] {
    table.setContentOffset(
        {0, table.contentSize().height() - table.height()});  // the end may still move away
    return phone.pixel({160, 500}) == Qt::red;
  }));

  // On a dense screen, too, which only a process of its own has.
  if (qEnvironmentVariableIsSet("QT_SCALE_FACTOR")) return;
  const QString name = testing::UnitTest::GetInstance()->current_test_info()->name();
  EXPECT_EQ(QProcess::execute("env", {"QT_SCALE_FACTOR=1.5", QCoreApplication::applicationFilePath(),
                                      "--gtest_filter=*." + name, "--gtest_brief=1"}),
            0);
}

// Its view holds only a part of it, which moves along with the reader.
TEST_F(Announcements, AVeryLongOneShowsThePlaceThatTheReaderIsAt) {
  QString stripes;
  for (int i = 0; i < 200; ++i)
    stripes += QString("<div style='height:100px;background:rgb(%1,99,0)'></div>").arg(i);
  HtmlBodyTable& table = show(publish({.title = "图例", .htmlContent = stripes}));
  ASSERT_TRUE(comesTrue([&] { return table.webViewHeight() > 2 * WebView::kLargestContentHeight; }));
  ASSERT_TRUE(comesTrue([&] { return phone.pixel({160, 360}) == QColor(1, 99, 0); }));
  for (int i = 4; i < 100; i += 3) {
    table.setContentOffset({0, 100.0 * (i - 1)});
    // On a busy machine the engine may paint a place before it tells it.
    EXPECT_TRUE(comesTrue([&] { return phone.pixel({160, 360}) == QColor(i, 99, 0); })) << i;
  }
}

TEST_F(Announcements, ATableOfContentsLeadsToItsPlaces) {
  const QString body = R"(<a id=there href='#_Toc%E4%B8%80'>第一章</a><table style='zoom:%2'><tr><td>
    <div style='height:%1px;background:#eee'></div><h1><a name='_Toc一'></a>第一章</h1></table>
    <a id=up href='#'>返回顶部</a><div style='height:900px'></div>)";
  struct Contents {
    int distance;
    double zoom = 1;  // of tables that would be too wide
  };
  for (const auto& [distance, zoom] :
       {Contents{900}, {900, 0.5}, {2 * int(WebView::kLargestContentHeight)}}) {
    const QString text = body.arg(distance / zoom).arg(zoom);
    HtmlBodyTable& table = show(publish({.title = "员工手册", .htmlContent = text}));
    ASSERT_TRUE(comesTrue([&] { return table.webViewHeight() > distance + 900; }));
    const auto comesTo = [&](double least, double most) {
      return comesTrue([&] {
        phone.advance(0.1);
        return table.contentOffset().y() >= least && table.contentOffset().y() <= most;
      });
    };
    const double top = table.contentOffset().y();
    click(table.webView(), "#there");
    EXPECT_TRUE(comesTo(distance, distance + 200)) << distance;
    phone.advance(1);
    // Of the longer one the view holds only a part, which follows the reader.
    ASSERT_TRUE(comesTrue(
        [&] { return valueOf(table.webView(), "scrollY").toDouble() == table.webView().frame().y(); }));
    EXPECT_TRUE(comesTrue([&] {  // on a busy machine that part may move between the look and the click
      click(table.webView(), "#up");
      phone.advance(1);
      return table.contentOffset().y() >= top && table.contentOffset().y() <= top + 100;
    })) << distance;
    back();
  }
}

TEST_F(Announcements, TheyAndOtherNoticesInPlainTextKeepTheirLinesBlanksAndAddresses) {
  const QString text =
      "  请假申请\n申请人：苏晴 <suqing@a.example> <suqing>\n    3 < 5 天\n"
      "http://a.example/?id=1&region=2\n值班\t\t马龙";
  service.im.chat().sendOaNotice(own, "审批", "苏晴", "待办", text);
  phone.advance(1);
  const quint32 without = publish({.title = "二", .content = text});
  const auto expectText = [&](HtmlBodyTable& table) {
    ASSERT_TRUE(comesToHold(table.webView(), "document.body"));
    EXPECT_EQ(valueOf(table.webView(), "document.body.innerText"), text);
  };
  expectText(open<OAMessageDetailViewController>(store().first<OAMsg>()).tableView());
  expectText(show(publish({.title = "一", .htmlContent = text, .content = text.left(4)})));
  for (int reading = 0; reading < 2; ++reading) expectText(show(without));
  EXPECT_TRUE(copiesAll(show(without).webView(), "div", text));
  EXPECT_FALSE(QGuiApplication::clipboard()->mimeData()->hasHtml()) << "word processors would join its lines";
  WebView& signedPage =
      show(publish({.title = "三", .content = "放假\n" + QString(60, ' ') + "2026年12月31日"})).webView();
  EXPECT_TRUE(comesToHold(signedPage, "document.querySelector('[data-plain]')?.offsetHeight < 60"))
      << "a signature moved by blanks stays on its line";
  WebView& linkedPage =
      show(publish({.htmlContent = "告警\n主机：<b>db-01</b>\n   <a href='http://a.example'>查看</a>"}))
          .webView();
  EXPECT_TRUE(comesToHold(linkedPage, "document.body.innerText == `告警\n主机：db-01\n查看`"));
}

TEST_F(Announcements, AnOaNoticeShowsItsHeadHandsLinksOverAndRunsNothing) {
  signOut();
  service.http.requests.clear();
  const QString elsewhere = QString(
                                "<link rel=stylesheet href='%1a.css'><style>@import url('%1b.css')</style>"
                                "<video src='%1c.mp4' autoplay controls></video><img src='%1d.png'>")
                                .arg(service.http.url("/").toString());
  service.im.chat().sendOaNotice(own, "费用报销", "赵雪梅", QString("差旅报销单已通过审批，").repeated(4),
                                 "<a id=mail href='mailto:a@b.example?attach=/etc/passwd'>写信</a>"
                                 "<a id=site href='www.a.example/' target=_blank>办理</a>" +
                                     elsewhere + kHostile.arg("/etc/passwd"));
  signIn("linyue");
  phone.advance(3);
  auto* notice = store().first<OAMsg>();
  ASSERT_TRUE(notice);
  EXPECT_EQ(notice->unReadNum(), 1);
  WebView& page = open<OAMessageDetailViewController>(notice).tableView().webView();
  EXPECT_EQ(notice->unReadNum(), 0);
  EXPECT_GT(ScreenDriver::middleOf(*phone.viewShowing("赵雪梅(费用报销)")).y(), 64 + 2 + 44 + 22);
  ASSERT_TRUE(comesToHold(page, "window.text"));
  EXPECT_EQ(valueOf(page, "document.title"), "");
  keepPicture(page, "oa-notice");
  click(page, "#mail");
  ASSERT_TRUE(comesTrue([&] { return !handedOver.isEmpty(); }));
  phone.advance(1);
  click(page, "#site");
  ASSERT_TRUE(comesTrue([&] { return handedOver.size() > 1; }));
  click(page, "#site");  // a double click
  phone.advance(1);
  click(page, "video");
  ASSERT_TRUE(comesTrue([&] { return handedOver.size() > 2; }));
  EXPECT_EQ(handedOver, (QStringList{"mailto:a@b.example", "http://www.a.example/",
                                     service.http.url("/c.mp4").toString()}));
  desktop::setUrlOpener([](const QString&) { return false; });
  click(page, "#mail");
  EXPECT_TRUE(comesToShow("没有可以打开此链接的程序"));
  QStringList fetched;
  for (const auto& request : service.http.requests) {
    if (!request.path.endsWith(".php")) fetched.append(request.path);
  }
  EXPECT_EQ(fetched, QStringList{"/d.png"});
}
