#include "api/router.h"
#include "api/services/advertising/ad_pictures.h"
#include "api/services/advertising/ad_service.h"
#include "app/notices/notices_test.h"
#include "directory/person.h"
#include "feed/rows/custom_image_view.h"
#include "feed/timeline/circle_view_controller.h"
#include "notices/mail/mail_browser_controller.h"
#include "notices/mail/web_mail.h"
#include "notices/web/qxr_web_view_controller.h"
#include "notices/web/qxr_web_view_controller2.h"
#include "platform/base/folders.h"
#include "platform/objects/save_context.h"
#include "platform/views/controllers/navigation_controller.h"
#include "protocol/session/check_connect_operation.h"
#include "protocol/session/session_context.h"
#include "service/notices/scenery.h"
#include "store/items/mail_chat.h"
#include "support/full_disk.h"
#include "support/wire.h"
#include "ui_kit/advertising/ad_guide_view.h"
#include "utilities/device.h"

#include <csignal>
#include <QApplication>
#include <QBuffer>
#include <QDir>
#include <QDirIterator>
#include <QPainter>
#include <QPdfWriter>
#include <QWidget>

using namespace wire;

namespace {

class WebPages : public NoticesTest {
 protected:
  WebPages() {
    service.http.serve("/one", "text/html",
                       "<title>One</title><a id=on href='/two'>on to the second page</a>");
    service.http.serve("/two", "text/html", "<title> </title><p id=two>two");
  }
  WebView& openPage(const QString& path) {
    router::openWebPage(service.http.url(path).toString());
    phone.advance(1);
    return *on<QXRWebViewController>()->webView();
  }
  const QString bare = service.http.url().authority() + "/one";
};

class Mail : public NoticesTest {
 protected:
  static bool isUp(const QString& session) {
    return SessionContext::contextWithIdentifier(session).connectState() == SessionContext::kConnected;
  }
  void receive(quint16 cmd, const QByteArray& body) {
    // The client hears only the one that it has begun last.
    for (ClientSession* session : service.mail.sessionsOf(own)) session->push(cmd, body);
    phone.advance(1);
  }
  WebView& openMail(const QString& title) {
    service.mail.deliver(own, "黄婷", title, "x");
    phone.advance(1);
    router::openItem(listed(kRecentMail)->chat());
    phone.advance(1);
    WebView& page = on<MailBrowserController>()->webView();
    EXPECT_TRUE(comesToHold(page, "document.title == '" + title + "'"));
    return page;
  }
  void sendInVain(WebView& page) {
    valueOf(page,
            "document.body.innerHTML = `<form action='http://127.0.0.1:1/' method=post "
            "onsubmit='send.disabled = true; send.innerText = 1'>"
            "<textarea id=letter name=letter>写了很久</textarea><button id=send>send</button></form>`; 0");
    click(page, "#send");
    ASSERT_TRUE(comesToShow("连接服务器失败！"));
    phone.advance(5);
    ASSERT_TRUE(on<MailBrowserController>());
    EXPECT_EQ(valueOf(page, "letter.value"), "写了很久");
    EXPECT_TRUE(comesToHold(page, "!send.disabled && send.innerText == 'send'"));
  }
  // One that the engine may not keep.
  HttpServer::Response letterPage = {
      .contentType = "text/html",
      .body = "<form action='/send' method=post><textarea id=letter></textarea><button id=send>send",
      .headers = {{"Cache-Control", "no-store"}}};
  WebView& writeLetter() {
    service.http.answer("/write", [this](const HttpServer::Request&) { return letterPage; });
    router::openMailBox();
    phone.advance(1);
    WebView& page = on<MailBrowserController>()->webView();
    EXPECT_TRUE(comesToHold(page, "document.title == '收件箱'"));
    valueOf(page, "document.body.innerHTML = `<a id=write href='/write'>write</a>`; 0");
    click(page, "#write");
    EXPECT_TRUE(comesToHold(page, "window.letter"));
    writeIn(page, "#letter");
    EXPECT_TRUE(comesToHold(page, "letter.value == 'a'"));
    return page;
  }
};

using Advertisements = NoticesTest;

qint64 parentOf(qint64 process) {
  QFile state(QString("/proc/%1/stat").arg(process));
  if (!state.open(QIODevice::ReadOnly)) return 0;
  const QByteArray line = state.readAll();
  return line.mid(line.lastIndexOf(')')).split(' ').value(2).toLongLong();
}

// What the system does with the processes that show this program's pages when memory runs out.
void endProcessesOfPages() {
  for (const QString& name : QDir("/proc").entryList({"[0-9]*"}, QDir::Dirs)) {
    QFile command("/proc/" + name + "/cmdline");
    if (!command.open(QIODevice::ReadOnly) || !command.readAll().contains("--type=renderer")) continue;
    qint64 ancestor = name.toLongLong();
    while (ancestor > 1 && ancestor != getpid()) ancestor = parentOf(ancestor);
    if (ancestor == getpid()) kill(name.toInt(), SIGKILL);
  }
}

}  // namespace

TEST_F(WebPages, TheWholeScreenOneLeadsBackThroughItsPagesAndThenOut) {
  router::openWebPage(bare);
  phone.advance(1);
  WebView& page = *on<QXRWebViewController>()->webView();
  ASSERT_TRUE(comesToHold(page, "window.on"));
  EXPECT_EQ(page.convert(page.bounds(), nullptr), QRectF(0, 20, 320, 504));
  EXPECT_FALSE(phone.shows(" 关闭"));
  const auto back =
      std::to_array<std::function<void()>>({[&] { go({" 返回"}); }, [&] { phone.key(Qt::Key_Escape); },
                                            [&] { phone.key(Qt::Key_Back); }});  // a mouse's
  for (const auto& goBack : back) {
    click(page, "#on");
    ASSERT_TRUE(comesToShow(" 关闭"));
    keepPicture(page, "web-page");
    goBack();
    ASSERT_TRUE(comesTrue([&] { return !phone.shows(" 关闭"); }));
  }
  go({" 返回"});
  EXPECT_FALSE(on<QXRWebViewController>());
  EXPECT_FALSE(main()->navigationController()->isNavigationBarHidden());
}

TEST_F(WebPages, APageThatHoldsItsReaderBackCanBeClosed) {
  service.http.serve("/exam", "text/html", R"(<!doctype html><body style="height:400px"><script>
    var pressed = 0, held = 0;
    const hold = () => history.pushState(null, '');
    onclick = () => { hold(); ++pressed; };
    onpopstate = () => { hold(); ++held; };</script>)");
  WebView& page = openPage("/exam");
  ASSERT_TRUE(comesTrue([&] {  // a page that has just come may not hear them yet
    phone.tap({160, 284});
    return valueOf(page, "pressed > 0") == "true";
  }));
  go({" 返回"});
  ASSERT_TRUE(comesToHold(page, "held"));
  go({" 关闭"});
  EXPECT_FALSE(on<QXRWebViewController>());
}

// Many links lead to one that first asks whether somebody is logged in.
TEST_F(WebPages, TheWayBackLeadsOutPastAPageThatHasOnlyLedOn) {
  service.http.serve("/entry", "text/html",
                     "<script>onload = () => setTimeout(() => location = '/two', 50)</script>");
  ASSERT_TRUE(comesToHold(openPage("/entry"), "window.two"));
  go({" 返回"});
  EXPECT_FALSE(on<QXRWebViewController>());
}

// The stack of screens watches for drags, too.
TEST_F(WebPages, ADragMovesThePageAndToTheRightGoesBackOnlyFromItsLeftEdge) {
  service.http.serve("/wide", "text/html",
                     "<!doctype html><p id=wide style='width:900px;height:3000px'>wide");
  WebView& page = openPage("/wide");
  ASSERT_TRUE(comesToHold(page, "window.wide"));
  const auto moves = [&](const QPointF& from, const QPointF& to, const QString& moved) {
    return comesTrue([&] {  // a page that has just come may not hear them yet, or still be moving
      phone.drag(from, to);
      return valueOf(page, moved) == "true";
    });
  };
  EXPECT_TRUE(moves({160, 400}, {160, 200}, "scrollY > 150"));
  EXPECT_TRUE(moves({300, 300}, {100, 300}, "scrollX > 150"));
  phone.advance(3);
  valueOf(page, "scrollTo(600, 0)");
  ASSERT_TRUE(comesToHold(page, "scrollX > 500"));
  EXPECT_TRUE(moves({100, 300}, {200, 300}, "scrollX < 550"));
  phone.advance(3);
  valueOf(page, "scrollTo(0, 0)");
  ASSERT_TRUE(comesTrue([&] {
    phone.drag({100, 300}, {300, 300});
    phone.advance(1);
    return !on<QXRWebViewController>();
  }));
}

// The sign of loading stands there, unseen.
TEST_F(WebPages, AClickInTheMiddleOfTheScreenReachesThePage) {
  service.http.serve("/middle", "text/html",
                     "<!doctype html><body style='height:400px' onclick='window.clicked = true'>");
  WebView& page = openPage("/middle");
  EXPECT_TRUE(comesTrue([&] {  // a page that has just come may not hear them yet
    phone.tap({160, 284});
    return valueOf(page, "window.clicked") == "true";
  }));
}

TEST_F(WebPages, AFingerSignsAndMovesSlidersAndPicturesInAPage) {
  service.http.serve("/sign", "text/html", R"(<!doctype html><body style="margin:0"><script>
    var pressed = 0, signed = 0, turned = 0;
    addEventListener('touchstart', () => ++pressed);
    </script><style>canvas, input, div, textarea { display: block; width: 320px; height: 100px; margin: 0 }</style>
    <canvas ontouchmove="signed = event.touches[0].clientX"></canvas><input type=range id=range>
    <div ontouchmove="event.preventDefault(); event.stopPropagation(); turned = event.touches[0].clientX"></div>
    <textarea>)");
  WebView& page = openPage("/sign");
  ASSERT_TRUE(comesToHold(page, "window.range"));
  for (const auto& [y, moved] : {std::pair{70, "signed == 300"},
                                 {170, "range.value > 80"},
                                 {270, "turned == 300"},
                                 {370, "pressed"}}) {
    valueOf(page, "pressed = 0");
    ASSERT_TRUE(comesTrue([&] {  // a page that has just come may not hear them yet
      phone.release();
      phone.press({160, double(y)});
      return valueOf(page, "pressed > 0") == "true";
    }));
    for (const int x : {200, 250, 300}) phone.move({double(x), double(y)});
    EXPECT_TRUE(comesTrue([&] {  // the engine may hold a movement back until the next
      for (const int by : {1, 0}) phone.move({300, double(y + by)});
      return valueOf(page, QString("!!(%1)").arg(moved)) == "true";
    })) << moved;
    phone.release();
  }
  phone.advance(1);
  EXPECT_TRUE(on<QXRWebViewController>()) << "who chooses words of a text would lose it";
}

TEST_F(WebPages, WhatIsDoneInAPageIsNotLostByADragOrByEsc) {
  service.http.serve("/write", "text/html",
                     R"(<!doctype html><body style="margin:0" onpointerover="touched = 1">
    <style>audio, input, select, p { display: block; box-sizing: border-box; width: 320px; height: 60px; margin: 0 }</style>
    <select id=list><option>1<option>2</select><audio controls></audio><input id=field><p>Words</p>)");
  WebView& page = openPage("/write");
  ASSERT_TRUE(comesToHold(page, "window.field"));
  ASSERT_TRUE(comesTrue([&] {  // a page that has just come may not hear them yet
    phone.drag({160, 230}, {160, 300});
    return valueOf(page, "window.touched") == "1";
  }));
  const auto drag = [&](double y) {
    valueOf(page, "touched = 0");
    phone.press({20, y});
    EXPECT_TRUE(comesToHold(page, "touched"));
    for (const int x : {100, 200, 300}) phone.move({double(x), y});
    phone.release();
    phone.advance(1);
  };
  drag(110);
  ASSERT_TRUE(on<QXRWebViewController>()) << "the controls of a sound are moved";

  phone.tap({160, 50});
  ASSERT_TRUE(comesToHold(page, "list.size == 2"));
  phone.key(Qt::Key_Escape);
  ASSERT_TRUE(comesToHold(page, "list.size == 0"));
  drag(230);
  ASSERT_TRUE(on<QXRWebViewController>()) << "what has been ticked or signed would be lost";

  phone.tap({160, 170});
  ASSERT_TRUE(comesTrue([&] { return page.textInput(); }));
  phone.type("a");
  ASSERT_TRUE(comesToHold(page, "field.value == 'a'"));
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_TRUE(on<QXRWebViewController>()) << "the page may have proposed something";

  phone.tap({160, 50});
  ASSERT_TRUE(comesToHold(page, "list.size == 2"));
  phone.tap({160, 50});
  EXPECT_TRUE(comesToHold(page, "list.selectedIndex == 1 && list.size == 0")) << "chosen beside its words";

  valueOf(page, "void (location = '/one')");
  ASSERT_TRUE(comesToHold(page, "window.on"));
  page.goBack();
  ASSERT_TRUE(comesToHold(page, "window.field && field.value == 'a'"));
  drag(230);
  EXPECT_TRUE(on<QXRWebViewController>()) << "a link in a form has been read";
}

TEST_F(WebPages, AMailWrittenInAnEditorThatThePageHasBuiltIsNotLostEither) {
  service.http.serve("/mail", "text/html", R"(<!doctype html><body style="margin:0">
    <iframe id=editor width=320 height=200 frameborder=0></iframe>发送<script>const mail = editor.contentDocument;
    mail.open(); mail.write('<body>'); mail.close(); mail.designMode = 'on'</script>)");
  WebView& page = openPage("/mail");
  ASSERT_TRUE(comesToHold(page, "window.editor"));
  writeIn(page, "#editor");
  ASSERT_TRUE(comesToHold(page, "mail.body.textContent == 'a'"));
  phone.key(Qt::Key_Escape);
  phone.drag({20, 400}, {300, 400});
  phone.advance(1);
  EXPECT_TRUE(on<QXRWebViewController>());
}

TEST_F(WebPages, AHalfWrittenFormIsNotLostByReadingALinkInIt) {
  service.http.serve("/form", "text/html",
                     "<!doctype html><form action='/two'><input id=field><a id=rules href='/one'>rules</a>");
  service.http.serve("/search", "text/html", "<!doctype html><form action='/two'><input id=word>");
  WebView& page = openPage("/form");
  ASSERT_TRUE(comesToHold(page, "window.field"));
  writeIn(page, "#field");
  ASSERT_TRUE(comesToHold(page, "field.value == 'a'"));
  const auto drag = [&] {
    phone.drag({20, 300}, {300, 300});
    phone.advance(1);
  };
  click(page, "#rules");
  ASSERT_TRUE(comesToHold(page, "window.on"));
  drag();
  ASSERT_TRUE(on<QXRWebViewController>());
  valueOf(page, "void (location = '/search')");
  ASSERT_TRUE(comesToHold(page, "window.word"));
  writeIn(page, "#word");
  ASSERT_TRUE(comesToHold(page, "word.value == 'a'"));
  valueOf(page, "void word.form.submit()");
  ASSERT_TRUE(comesToHold(page, "window.two"));
  drag();
  ASSERT_TRUE(on<QXRWebViewController>()) << "only the search has been sent";
  for (const char* shown : {"word", "on"}) {
    go({" 返回"});
    ASSERT_TRUE(comesToHold(page, QString("window.") + shown));
  }
  phone.key(Qt::Key_Escape);
  ASSERT_TRUE(comesToHold(page, "window.field && field.value == 'a' && performance.timing.loadEventEnd > 0"));
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  ASSERT_TRUE(on<QXRWebViewController>()) << "one Esc too many";

  click(page, "#rules");
  ASSERT_TRUE(comesToHold(page, "window.on"));
  router::openChatWithPerson(store().first<Person>({"personId = %u", idOf("malong")}));
  phone.advance(1);
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  ASSERT_TRUE(on<QXRWebViewController>()) << "the way back from a chat stops there";
  go({" 返回"});
  ASSERT_TRUE(comesToHold(page, "window.field && field.value == 'a'"));

  valueOf(page, "void field.form.submit()");
  ASSERT_TRUE(comesToHold(page, "window.two"));
  drag();
  EXPECT_FALSE(on<QXRWebViewController>()) << "it has been sent";
}

TEST_F(WebPages, EscLeadsOutOfAPageThatFillsItsFieldsItself) {
  service.http.serve("/inbox", "text/html",
                     "<!doctype html><input type=checkbox><input id=day><a id=mail href='/one'>mail</a>"
                     "<script>day.value = 'today'</script>");
  WebView& page = openPage("/inbox");
  ASSERT_TRUE(comesToHold(page, "window.mail"));
  click(page, "#mail");
  ASSERT_TRUE(comesToHold(page, "window.on"));
  phone.key(Qt::Key_Escape);
  ASSERT_TRUE(comesToHold(page, "window.mail && performance.timing.loadEventEnd > 0"));
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_FALSE(on<QXRWebViewController>());
}

// As a click on the desktop's notice of a message does it.
TEST_F(WebPages, AFormIsStillThereWhenAnotherChatHasBeenAnsweredMeanwhile) {
  service.http.serve("/form", "text/html", "<!doctype html><input id=field>");
  const auto chatWith = [&](const char* name) {
    router::openChatWithPerson(store().first<Person>({"personId = %u", idOf(name)}));
    phone.advance(1);
  };
  for (const bool isInChat : {false, true}) {
    if (isInChat) chatWith("chenmo");
    const auto opener = top();
    router::openWebPage(service.http.url("/form").toString());
    phone.advance(1);
    WebView& page = *on<QXRWebViewController>()->webView();
    ASSERT_TRUE(comesToHold(page, "window.field"));
    writeIn(page, "#field");
    ASSERT_TRUE(comesToHold(page, "field.value == 'a'"));
    phone.tap({160, 300});
    ASSERT_TRUE(comesTrue([&] { return !page.textInput(); }));
    chatWith("malong");
    for (const char* press : {"out of the chat", "one too many"}) {
      phone.key(Qt::Key_Escape);
      phone.advance(2);
      ASSERT_TRUE(on<QXRWebViewController>()) << press;
    }
    EXPECT_EQ(valueOf(page, "field.value"), "a");
    go({" 返回"});
    EXPECT_EQ(top(), opener);
  }
}

TEST_F(WebPages, TheTitledOneTakesThePagesTitleOnlyWhenAllowedAndWhenThereIsOne) {
  for (const bool isShowTitle : {false, true}) {
    router::openTitledWebPage(isShowTitle ? "HTTP://" + bare : bare, "文章", isShowTitle);
    phone.advance(1);
    WebView& page = *on<QXRWebViewController2>()->webView();
    ASSERT_TRUE(comesToHold(page, "window.on"));
    valueOf(page, "window.isFilledIn = true");
    router::push(std::make_shared<ViewController>());
    phone.advance(1);
    back();
    EXPECT_EQ(valueOf(page, "window.isFilledIn"), "true") << "it isn't loaded again";
    click(page, "#on");
    ASSERT_TRUE(comesToShow("关闭"));
    keepPicture(page, "web-page-titled");
    valueOf(page, "0");
    EXPECT_EQ(top()->title(), isShowTitle ? "One" : "文章");
    phone.advance(1);
    go({"关闭"});
    EXPECT_FALSE(on<QXRWebViewController2>());
  }
}

TEST_F(WebPages, OneThatCannotBeLoadedSaysSoUntilAnotherComes) {
  router::openTitledWebPage("127.0.0.1:1", "文章", false);
  phone.advance(1);
  ASSERT_TRUE(comesToShow("无法显示网页"));
  WebView& page = *on<QXRWebViewController2>()->webView();
  phone.advance(4);
  EXPECT_TRUE(phone.shows("无法显示网页"));
  keepPicture(page, "web-page-failed");
  page.loadUrl("http://" + bare);
  ASSERT_TRUE(comesToHold(page, "window.on"));
  EXPECT_FALSE(phone.shows("无法显示网页"));
  valueOf(page, "on.href = 'http://127.0.0.1:1/'");
  click(page, "#on");
  ASSERT_TRUE(comesToShow("无法显示网页"));
  keepPicture(page, "web-link-failed");
  phone.advance(4);
  EXPECT_FALSE(phone.shows("无法显示网页"));
  EXPECT_TRUE(comesToHold(page, "window.on"));
}

TEST_F(WebPages, AFormTellsAndAsksItsReaderOneThingAfterTheOther) {
  service.http.serve("/form", "text/html",
                     R"_(<meta charset=utf-8><button id=send onclick="alert('请填写日期');
    said = [confirm('确定提交？'), prompt('意见', '同意'), confirm('100% &amp; “#1”?')].join()">提交</button>)_");
  WebView& page = openPage("/form");
  ASSERT_TRUE(comesToHold(page, "window.send"));
  const auto answer = [&](const QString& question, Qt::Key key) {
    ASSERT_TRUE(comesToShow(question));
    phone.advance(1);
    phone.keepPicture("web-dialog-" + question.left(2));
    phone.key(key);
    phone.advance(1);
  };
  click(page, "#send");
  answer("请填写日期", Qt::Key_Return);
  answer("确定提交？", Qt::Key_Return);
  ASSERT_TRUE(comesToShow("127.0.0.1\n意见"));
  phone.advance(1);
  phone.type("！");
  answer("127.0.0.1\n意见", Qt::Key_Return);
  answer("100% & “#1”?", Qt::Key_Escape);
  EXPECT_TRUE(comesToHold(page, "window.said"));
  EXPECT_EQ(valueOf(page, "said"), "true,同意！,false");

  // A frame speaks for its own server, or for nobody.
  QUrl other = service.http.url("/frame");
  other.setHost("localhost");
  service.http.serve("/frame", "text/html", "<script>prompt('密码')</script>");
  for (const auto& [kind, host] :
       {std::pair{"", "localhost"}, {" sandbox='allow-scripts allow-modals'", "网页"}}) {
    valueOf(
        page,
        QString("document.body.innerHTML = `<iframe src='%1'%2></iframe>`; 0").arg(other.toString(), kind));
    answer(QString(host) + "\n密码", Qt::Key_Escape);
  }
}

TEST_F(WebPages, WhatNobodyIsAskedForIsRefusedAtOnce) {
  int requests = 0;
  service.http.answer("/closed", [&](const HttpServer::Request&) {
    ++requests;
    return HttpServer::Response{.status = 401,
                                .contentType = "text/html",
                                .body = "<p id=refusal>Ask for an account",
                                .headers = {{"WWW-Authenticate", "Basic realm=\"staff\""}}};
  });
  WebView& page = openPage("/closed");
  ASSERT_TRUE(comesToHold(page, "window.refusal"));
  EXPECT_EQ(requests, 1);
  valueOf(page, "void navigator.geolocation.getCurrentPosition(() => {}, () => window.isRefused = true)");
  EXPECT_TRUE(comesToHold(page, "window.isRefused"));
}

// Its scripts wait in the engine, which may share them with the pages that come next.
TEST_F(WebPages, AQuestionThatNobodyCanAnswerAnyMoreHoldsUpNothing) {
  service.http.serve("/ask", "text/html",
                     "<p id=ask>?<script>onload = () => said = confirm('really')</script>");
  router::openWebPage(service.http.url("/ask").toString());
  phone.advance(1);
  ASSERT_TRUE(comesToShow("really"));
  on<QXRWebViewController>()->closeWebView();
  phone.advance(1);
  router::openWebPage(bare);
  phone.advance(1);
  EXPECT_TRUE(comesToHold(*on<QXRWebViewController>()->webView(), "window.on"));
  on<QXRWebViewController>()->webView()->loadUrl(service.http.url("/ask"));
  ASSERT_TRUE(comesToShow("really"));
  signOut();
  signIn("linyue");
  router::openWebPage(bare);
  phone.advance(1);
  EXPECT_TRUE(comesToHold(*on<QXRWebViewController>()->webView(), "window.on"));
}

TEST_F(WebPages, ATextThatTellsNoEncodingCanBeRead) {
  service.http.serve("/notes.txt", "text/plain", "周五开会");
  EXPECT_TRUE(comesToHold(openPage("/notes.txt"), "document.body.innerText == '周五开会'"));
}

TEST_F(WebPages, LinksLeadToFilesTooAndAPageThatSendsThemByItselfGetsNoneOntoTheDisk) {
  const auto fetched = [] { return QDir(folders::temporary()).entryList({"web-*"}).size(); };
  service.http.answer("/minutes", [](const HttpServer::Request&) {
    return HttpServer::Response{
        .contentType = "text/plain",
        .body = "周五开会",
        .headers = {{"Content-Disposition", "attachment; filename=\"../../run.txt\""}}};
  });
  service.http.serve("/files", "text/html",
                     "<title>Files</title><a id=minutes href='/minutes'>minutes</a>"
                     "<script>setTimeout(() => { location = '/minutes'; isTried = true }, 300)</script>");
  WebView& page = openPage("/files");
  // The page's own try has come to its end before she clicks, or one would be taken for the other.
  ASSERT_TRUE(comesTrue([&] {
    return std::ranges::any_of(service.http.requests,
                               [](const auto& request) { return request.path == "/minutes"; });
  }));
  ASSERT_TRUE(comesToHold(page, "window.isTried"));
  click(page, "#minutes");
  ASSERT_TRUE(comesToShow("周五开会"));
  keepPicture(page, "web-file");
  EXPECT_EQ(fetched(), 1);
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_TRUE(comesToHold(page, "window.minutes"));
  go({" 返回"});

  // Nothing but the file: no blank page is left behind.
  QByteArray pdf;
  {
    QBuffer buffer(&pdf);
    buffer.open(QIODevice::WriteOnly);
    QPdfWriter writer(&buffer);
    QPainter(&writer).fillRect(0, 0, 1000000, 1000000, Qt::red);
  }
  service.http.serve("/plan.do", "application/pdf", pdf);
  router::openWebPage(service.http.url("/plan.do").toString());
  phone.advance(1);
  EXPECT_TRUE(comesTrue([&] { return phone.advance(0.1), phone.pixel({160, 200}) == QColor(Qt::red); }));
  phone.keepPicture("web-pdf");
  phone.key(Qt::Key_Escape);
  EXPECT_TRUE(comesTrue([&] { return phone.advance(0.1), !on<QXRWebViewController>(); }));
}

TEST_F(WebPages, TheReaderOfAFileSeesThatItIsComingOrHasBrokenOffAndIsLeftWithNoBlankPage) {
  const auto fetched = [] { return QDir(folders::temporary()).entryList({"web-*"}).size(); };
  const auto open = [&](HttpServer::Response::Delivery delivery) -> WebView& {
    service.http.answer("/plans.zip", [delivery](const HttpServer::Request&) {
      return HttpServer::Response{.body = QByteArray(100'000, 'x'), .delivery = delivery};
    });
    router::openWebPage(service.http.url("/plans.zip").toString());
    phone.advance(1);
    return *on<QXRWebViewController>()->webView();
  };
  const auto before = fetched();
  WebView& page = open(HttpServer::Response::kHalted);
  ASSERT_TRUE(comesTrue([&] { return fetched() > before; }));
  phone.advance(0.1);
  EXPECT_TRUE(page.isLoading());
  phone.keepPicture("web-file-coming");
  const auto isComing = [] {
    QDirIterator files(folders::temporary(), {"*.download"}, QDir::Files, QDirIterator::Subdirectories);
    return files.hasNext();
  };
  ASSERT_TRUE(comesTrue(isComing));
  go({" 返回"});
  EXPECT_TRUE(comesTrue([&] { return !isComing(); }));

  open(HttpServer::Response::kCutHalfway);
  EXPECT_TRUE(comesToShow("无法显示网页"));
  go({" 返回"});

  open(HttpServer::Response::kWhole);
  ASSERT_TRUE(comesToShow("用其他应用打开"));
  phone.advance(1);
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_FALSE(on<QXRWebViewController>());
}

TEST_F(WebPages, WhatTheyHaveStoredEndsWithTheLogout) {
  const auto visit = [&](const QString& script) {
    router::openTitledWebPage(bare, "文章", false);
    phone.advance(1);
    WebView& page = *on<QXRWebViewController2>()->webView();
    EXPECT_TRUE(comesToHold(page, "window.on"));
    const QString value = valueOf(page, script + "; document.cookie + localStorage.length");
    go({"返回"});
    return value;
  };
  visit("document.cookie = 'ticket=a'; localStorage.ticket = 'a'");
  EXPECT_TRUE(visit("").startsWith("ticket=a"));
  signOut();
  signIn("linyue");
  phone.advance(3);
  EXPECT_EQ(visit(""), "0");
}

TEST_F(Mail, ALinkToTheOutsideServiceAlsoOpensOnTheDesktop) {
  const SiteSettingsOverride site(kWebMailOutsideWord, "/smart/");
  service.mail.deliver(own, "黄婷", "测试报告", "用例全部通过。");
  go({"更多", "电子邮件"});
  WebView& page = on<MailBrowserController>()->webView();
  ASSERT_TRUE(comesToHold(page, "document.title == '收件箱'"));
  EXPECT_TRUE(handedOver.isEmpty()) << "the login has the word, too";
  click(page, "a");
  ASSERT_TRUE(comesToHold(page, "document.title == '测试报告'"));
  EXPECT_EQ(handedOver, QStringList{page.url().toString()});
}

TEST_F(Mail, LoginAndNoticesAreAsWrittenOnTheWire) {
  const QByteArray login = sent(10).value(0);
  ASSERT_EQ(login.size(), 420);
  EXPECT_EQ(login.left(316),
            bytes(S{420}, S{10}, L{0}, L{0}, Fixed{"linyue@yunshan.example", 260},
                  Fixed{"895c40093dc224ca22d579ee7450faf7", 36}, S{19}, S{2}, S{1}, Zeros{2}));
  EXPECT_EQ(login.mid(320), bytes(Zeros{65}, Fixed{device::deviceId(), 33}, Zeros{2}));

  const auto notice = [](const QString& id) {
    return bytes(Counted{"INBOX"}, Counted{id}, Counted{"6buE5am3"}, Counted{"5oql5ZGK"});
  };
  sounds = 0;
  receive(20,
          bytes(L{1}, L{1}, L{3}, L{0}) + notice("1") + bytes(L{0}) + notice("") + bytes(L{0}) + notice("2"));
  EXPECT_EQ(sounds, 0);
  receive(8, bytes(L{0}) + notice("2"));
  EXPECT_EQ(sounds, 1);
  EXPECT_EQ(store().count<RecentChat>("type = 7"), 1);
  EXPECT_EQ(listed(kRecentMail)->unReadNum(), 3);
  EXPECT_TRUE(phone.shows("黄婷：报告"));

  const auto logins = sent(10).size();
  receive(10, {});
  EXPECT_EQ(sent(10).size(), logins + 1);
  service.mail.deliver(own, "黄婷", "再一封", "");
  phone.advance(1);
  EXPECT_EQ(listed(kRecentMail)->unReadNum(), 4);

  CheckConnectOperation::setIsCanAutoConnect(false);  // as of a user who leaves
  receive(10, {});
  EXPECT_EQ(sent(10).size(), logins + 1);
}

TEST_F(Mail, NoticesThatMetAFullDiskAreStoredLaterAndLeaveTheRowToTheNewest) {
  const auto notice = [](const QString& id) {
    return bytes(L{0}, Counted{"INBOX"}, Counted{id}, Counted{""}, Counted{""});
  };
  sounds = 0;
  {
    const FullDisk full;
    receive(8, notice("1"));
    receive(20, bytes(L{1}, L{1}, L{1}) + notice("2"));
    phone.advance(3.2);
  }
  ASSERT_EQ(store().count<MailChat>(), 0);
  EXPECT_EQ(sounds, 0);
  receive(8, notice("3"));
  phone.advance(10);
  ASSERT_EQ(store().count<MailChat>(), 3);
  EXPECT_EQ(listed(kRecentMail)->unReadNum(), 3);
  EXPECT_EQ(listed(kRecentMail)->chat(), store().first<MailChat>("mailSid = '3'"));
}

TEST_F(Mail, TheSideSessionsComeBackByThemselvesHoldUpNoMessageAndEndWithTheLogout) {
  lost = {10, 30002};
  service.mail.restart();
  service.app.restart();
  service.mail.deliver(own, "黄婷", "断线期间", "");
  for (int i = 0; i < 40 && (isUp(kMServerContext) || isUp(kAppServerContext)); ++i) phone.clock.advance(5);
  ASSERT_FALSE(isUp(kMServerContext) || isUp(kAppServerContext));
  BaseChatSendVo text;
  text.type = 1;
  text.recverIds = {own};
  text.context = "还在吗";
  service.im.chat().sendText(idOf("chenmo"), text);
  phone.advance(1);
  EXPECT_TRUE(phone.shows("还在吗"));

  lost.clear();
  for (int i = 0; i < 60 && !(isUp(kMServerContext) && isUp(kAppServerContext)); ++i) phone.clock.advance(5);
  phone.advance(1);
  EXPECT_TRUE(isUp(kAppServerContext));
  EXPECT_TRUE(phone.shows("断线期间"));

  signOut();
  const auto logins = sent(10).size();
  phone.clock.advance(200);
  EXPECT_FALSE(isUp(kMServerContext) || isUp(kAppServerContext));
  EXPECT_EQ(sent(21).size(), 1);
  EXPECT_EQ(sent(10).size(), logins);
}

TEST_F(Mail, TheLoginAddressIsSignedAndEscaped) {
  const SiteSettingsOverride site({{"webMailHost", ""}, {"webMailSalt", "01234567890123456789"}});
  accountStore().save([](SaveContext& save) {
    auto* mail = save.create<MailChat>();
    mail->setMailbox("收件/a b");
    mail->setMailSid("<1+2%@x>");
  });
  const QString start = "http://mail.yunshan.example/smart/site/",
                user =
                    "/username/linyue%40yunshan.example/pcode/790f319a1ffd0ee7997a2fb6afe0523f/language/cn";
  EXPECT_EQ(web_mail::createLoginUrl("k=1", "v", nullptr).toEncoded(),
            start + "loginYarrowenW" + user + "/openkid/k%3D1/checksum/4d6575db3e7916fa65ec0a7d91ae5179");
  EXPECT_EQ(web_mail::createLoginUrl("k=1", "v", store().first<MailChat>()).toEncoded(),
            start + "readMailFromW" + user +
                "/mailbox/%E6%94%B6%E4%BB%B6%2Fa%20b/xmid/%3C1%2B2%25%40x%3E/openkid/k%3D1/checksum/"
                "ac0af1b8329968e03db104de9f85901c");
}

TEST_F(Mail, TheRowOpensTheNewestMailAndTheMoreTabTheMailBox) {
  service.mail.deliver(own, "黄婷", "测试报告", "用例全部通过。");
  phone.advance(1);
  go({"更多", "电子邮件"});
  EXPECT_TRUE(comesToHold(on<MailBrowserController>()->webView(), "document.title == '收件箱'"));
  go({"返回", "消息"});
  EXPECT_EQ(listed(kRecentMail)->unReadNum(), 1);
  go({"黄婷：测试报告"});
  WebView& page = on<MailBrowserController>()->webView();
  EXPECT_TRUE(comesToHold(page, "document.body.innerText.includes('用例全部通过')"));
  keepPicture(page, "mail");
  EXPECT_EQ(listed(kRecentMail)->unReadNum(), 0);
  go({"返回"});

  service.mail.deliver(own, "黄婷", "测试报告", "还有两条。");
  phone.advance(1);
  for (const auto& [key, value] : {std::pair{"webMailHost", "127.0.0.1:1"}, {"webMailSalt", ""}}) {
    const SiteSettingsOverride site(SiteSetting{key}, value);
    phone.tapText("黄婷：测试报告");
    EXPECT_TRUE(comesTrue([&] { return phone.advance(0.1), phone.shows("连接服务器失败！"); })) << key;
    phone.advance(4);
    EXPECT_FALSE(on<MailBrowserController>());
    EXPECT_EQ(listed(kRecentMail)->unReadNum(), 1) << "nobody has read it";
  }
}

TEST_F(Mail, AnAttachmentOpensUnderItsNameAndLeavesItsMailBelow) {
  service.http.answer("/plan", [](const HttpServer::Request&) {
    const QByteArray name = "\xd5\xc5\xabh\xb5\xc4\xbc\xf2\xc0\xfa.txt";  // as older servers send it
    return HttpServer::Response{.contentType = "text/plain",
                                .body = "周五开会",
                                .headers = {{"Content-Disposition", "attachment; filename=" + name}}};
  });
  go({"更多", "电子邮件"});
  WebView& page = on<MailBrowserController>()->webView();
  ASSERT_TRUE(comesToHold(page, "document.title == '收件箱'"));
  valueOf(page, "document.body.innerHTML = `<a id=plan href='/plan'>plan.txt</a>`; 0");
  click(page, "#plan");
  ASSERT_TRUE(comesToShow("周五开会"));
  EXPECT_TRUE(phone.shows("张玥的简历"));
  EXPECT_FALSE(phone.shows("连接服务器失败！"));
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  ASSERT_TRUE(on<MailBrowserController>());
  EXPECT_TRUE(comesToHold(page, "window.plan"));
}

TEST_F(Mail, AMailThatCouldNotBeSentIsStillThereToBeSentAgain) {
  go({"更多", "电子邮件"});
  WebView& page = on<MailBrowserController>()->webView();
  ASSERT_TRUE(comesToHold(page, "document.title == '收件箱'"));
  sendInVain(page);
}

// Nobody hears of the page's arrival while another screen covers it.
TEST_F(Mail, AMailThatCameBelowAChatIsNotLostEither) {
  MailBrowserController* mail = nullptr;
  service.http.answer("/smart/site/", [&](const HttpServer::Request&) {
    mail = on<MailBrowserController>();
    main()->navigationController()->pushViewController(std::make_shared<ViewController>(), false);
    return HttpServer::html("<title>收件箱</title>");
  });
  go({"更多", "电子邮件"});
  ASSERT_TRUE(comesTrue([&] { return phone.advance(0.1), mail; }));
  ASSERT_TRUE(comesToHold(mail->webView(), "document.title == '收件箱'"));
  main()->navigationController()->popViewControllerAnimated(false);
  phone.advance(1);
  sendInVain(mail->webView());
}

TEST_F(Mail, ALetterThatTheServerAnswersWithAnErrorOrALoginIsStillThere) {
  int status = 500;
  QByteArray answer = "<p id=answer>sorry";
  service.http.answer("/send", [&](const HttpServer::Request&) {
    return HttpServer::Response{.status = status, .contentType = "text/html", .body = answer};
  });
  WebView& page = writeLetter();
  const auto sendAndReturn = [&](const std::function<void()>& goBack) {
    ASSERT_TRUE(comesToHold(page, "window.letter && letter.value == 'a'"));
    click(page, "#send");
    ASSERT_TRUE(comesToHold(page, "window.answer"));
    goBack();
    ASSERT_TRUE(on<MailBrowserController>());
    EXPECT_TRUE(comesToHold(page, "window.letter && letter.value == 'a'"));
  };
  const auto doubleClick = [&] {
    phone.tapText("返回");
    go({"返回"});
  };
  sendAndReturn(doubleClick);
  status = 200;
  sendAndReturn([&] { phone.key(Qt::Key_Back); });  // a mouse's
  answer = "<form><input id=answer type=password></form>";
  sendAndReturn(doubleClick);

  status = 500;
  letterPage.delivery = HttpServer::Response::kNever;
  click(page, "#send");
  ASSERT_TRUE(comesToHold(page, "window.answer"));
  go({"返回", "返回"});
  EXPECT_TRUE(on<MailBrowserController>()) << "the letter may still come";
  phone.advance(10);
  go({"返回"});
  EXPECT_FALSE(on<MailBrowserController>()) << "a server that hangs holds nobody";
}

TEST_F(Mail, ALetterIsStillThereWhenMemoryHasRunOut) {
  WebView& page = writeLetter();
  // Elsewhere the engine notes only from time to time what has been written.
  valueOf(page, "location.hash = '#copy'");
  endProcessesOfPages();
  ASSERT_TRUE(comesTrue([&] { return page.isLoading(); }));
  ASSERT_TRUE(comesToHold(page, "window.letter && letter.value == 'a'"));
  endProcessesOfPages();
  EXPECT_TRUE(comesToShow("连接服务器失败！")) << "one that ends each time doesn't come again for good";
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_TRUE(on<MailBrowserController>());
}

TEST_F(Mail, ASentLetterIsntSentAgainWhenMemoryHasRunOut) {
  int sent = 0;
  service.http.answer("/send", [&](const HttpServer::Request&) {
    ++sent;
    return HttpServer::Response{
        .contentType = "text/html", .body = "<p id=answer>sent", .headers = {{"Cache-Control", "no-store"}}};
  });
  WebView& page = writeLetter();
  click(page, "#send");
  ASSERT_TRUE(comesToHold(page, "window.answer"));
  endProcessesOfPages();
  EXPECT_TRUE(comesToShow("连接服务器失败！"));
  EXPECT_EQ(sent, 1);
}

// To open one, many pages lead to "#menu".
TEST_F(Mail, ALetterIsStillThereAfterEscInAMenuOfItsPage) {
  letterPage.body += "</button><a id=menu href='#menu'>menu</a><a id=list href='#list'>list</a>";
  service.http.answer("/send", [](const HttpServer::Request&) {
    return HttpServer::Response{.status = 500, .contentType = "text/html", .body = "<p id=answer>sorry"};
  });
  WebView& page = writeLetter();
  click(page, "#menu");
  ASSERT_TRUE(comesToHold(page, "location.hash == '#menu'"));
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  ASSERT_TRUE(on<MailBrowserController>());
  click(page, "#send");
  ASSERT_TRUE(comesToHold(page, "window.answer"));
  go({"返回"});
  ASSERT_TRUE(on<MailBrowserController>());
  ASSERT_TRUE(comesToHold(page, "window.letter && letter.value == 'a'"));

  click(page, "#list");
  ASSERT_TRUE(comesToHold(page, "location.hash == '#list'"));
  valueOf(page, "letter.remove(); 0");
  EXPECT_TRUE(comesTrue([&] {
    phone.key(Qt::Key_Escape);
    phone.advance(1);
    return !on<MailBrowserController>();
  })) << "nothing stands there any more";
}

TEST_F(Mail, ALetterWaitsUntilItsServerIsBackOrItsReaderHasLoggedIn) {
  service.http.answer("/send", [](const HttpServer::Request&) {
    return HttpServer::Response{.status = 502, .contentType = "text/html", .body = "<p id=answer>sorry"};
  });
  service.http.serve(
      "/login", "text/html",
      "<form action='/inbox' method=post><input id=trouble type=password><button id=enter>log in");
  service.http.serve("/inbox", "text/html", "<p id=inbox>inbox");
  WebView& page = writeLetter();
  const HttpServer::Response written = letterPage;
  for (const int status : {503, 302}) {
    click(page, "#send");
    ASSERT_TRUE(comesToHold(page, "window.answer"));
    letterPage = {.status = status,
                  .contentType = "text/html",
                  .body = "<p id=trouble>",
                  .headers = {{"Location", "/login"}}};
    go({"返回"});
    ASSERT_TRUE(comesToHold(page, "window.trouble"));
    letterPage = written;
    if (status == 302) {
      valueOf(page, "document.forms[0].action = 'http://127.0.0.1:1/'; document.forms[0].submit(); 0");
      ASSERT_TRUE(comesToShow("连接服务器失败！"));
      phone.advance(5);
      valueOf(page, "document.forms[0].action = '/inbox'; 0");
      click(page, "#enter");
      ASSERT_TRUE(comesToHold(page, "window.inbox"));
    }
    phone.advance(status == 302 ? 1 : 20);  // who presses twice in vain leaves
    go({"返回"});
    ASSERT_TRUE(on<MailBrowserController>());
    ASSERT_TRUE(comesToHold(page, "window.letter && letter.value == 'a'")) << status;
    phone.advance(1);
  }
  go({"返回"});
  EXPECT_FALSE(on<MailBrowserController>());
}

// Often one page tells that the login has run out, and only the next asks for it.
TEST_F(Mail, ALetterWaitsAlsoWhereTheLoginIsAPageFurtherOn) {
  const HttpServer::Response written = letterPage,
                             ranOut = {.contentType = "text/html",
                                       .body = "<p id=over><a id=on href='/login'>log in",
                                       .headers = {{"Cache-Control", "no-store"}}};
  service.http.answer("/send", [&](const HttpServer::Request&) { return ranOut; });
  service.http.serve(
      "/login", "text/html",
      "<form action='/inbox' method=post><input id=word type=password><button id=enter>log in");
  service.http.serve("/inbox", "text/html", "<a id=inbox href='/sent'>what was sent");
  service.http.serve("/sent", "text/html", "<p id=nothing>");
  WebView& page = writeLetter();
  click(page, "#send");
  letterPage = ranOut;
  for (const bool isEarly : {true, false}) {
    ASSERT_TRUE(comesToHold(page, "window.over"));
    isEarly ? click(page, "#on") : void(valueOf(page, "setTimeout(() => location = '/login'); 0"));
    ASSERT_TRUE(comesToHold(page, "window.word"));
    if (isEarly) go({"返回"});
  }
  letterPage = written;
  click(page, "#enter");
  ASSERT_TRUE(comesToHold(page, "window.inbox"));
  for (const bool isByKey : {true, false}) {
    click(page, "#inbox");
    ASSERT_TRUE(comesToHold(page, "window.nothing"));
    if (isByKey) phone.key(Qt::Key_Back);
    if (isByKey) ASSERT_TRUE(comesToHold(page, "window.inbox"));
  }
  phone.advance(20);  // who presses twice in vain leaves
  go({"返回"});
  ASSERT_TRUE(on<MailBrowserController>());
  EXPECT_TRUE(comesToHold(page, "window.letter && letter.value == 'a'"));
}

TEST_F(Mail, ALetterInAFrameWaitsToo) {
  const QByteArray login =
      "<form action='/inbox' method=post><input id=word type=password><button id=enter>log in";
  QByteArray answer = "<script>top.location.href = '/login'</script>";
  service.http.serve(
      "/form", "text/html",
      "<form action='/send' method=post><textarea id=letter style='width:90%;height:200px'></textarea>"
      "<button id=send>send");
  service.http.answer("/send", [&](const HttpServer::Request&) {
    return HttpServer::Response{.contentType = "text/html", .body = answer};
  });
  service.http.serve("/login", "text/html", login);
  service.http.serve("/inbox", "text/html", "<p id=inbox>inbox");
  letterPage.body = "<iframe id=part src='/form' style='width:90%;height:300px'></iframe><input id=letter>";
  WebView& page = writeLetter();
  const auto inFrame = [](const QString& name) {
    return "window.part?.contentDocument?.getElementById('" + name + "')";
  };
  const auto comesInFrame = [&](const QString& name) {  // with all that it has to tell
    return comesToHold(page, inFrame(name) + "?.ownerDocument.readyState == 'complete'");
  };
  const auto staysOpen = [&] {
    phone.advance(1);  // else it is the second click of a double one
    go({"返回"});
    return on<MailBrowserController>() != nullptr;
  };
  const QString isBack = inFrame("letter") + "?.value == 'b'";
  ASSERT_TRUE(comesInFrame("letter"));
  valueOf(page, "part.contentDocument.getElementById('letter').value = 'b'");
  valueOf(page, inFrame("send") + ".click(); 0");
  ASSERT_TRUE(comesToHold(page, "window.word"));
  ASSERT_TRUE(staysOpen());
  ASSERT_TRUE(comesToHold(page, isBack));

  answer = login;
  for (const bool logsIn : {false, true}) {
    valueOf(page, inFrame("send") + ".click(); 0");
    ASSERT_TRUE(comesInFrame("word"));
    if (logsIn) valueOf(page, inFrame("enter") + ".click(); 0");
    if (logsIn) ASSERT_TRUE(comesInFrame("inbox"));
    ASSERT_TRUE(staysOpen());
    ASSERT_TRUE(comesToHold(page, isBack)) << logsIn;
  }
  answer = "<title>502 Bad Gateway</title><p id=trouble>";
  valueOf(page, inFrame("send") + ".click(); 0");
  ASSERT_TRUE(comesInFrame("trouble"));
  ASSERT_TRUE(staysOpen());
  ASSERT_TRUE(comesToHold(page, isBack));
  answer = "<p id=sent>sent";
  valueOf(page, inFrame("send") + ".click(); 0");
  ASSERT_TRUE(comesInFrame("sent"));
  EXPECT_FALSE(page.holdsWriting()) << "it would stay open below the next mails";
  EXPECT_FALSE(staysOpen());
}

// The engine shows again what a frame has been answered, and runs it.
TEST_F(Mail, ALetterSentToAFrameThatNobodySeesWaitsToo) {
  QByteArray answer;
  service.http.answer("/send", [&](const HttpServer::Request&) {
    return HttpServer::Response{.contentType = "text/html", .body = answer};
  });
  service.http.serve("/login", "text/html",
                     "<form action='/inbox' method=post><input type=password><button id=enter>log in");
  service.http.serve("/inbox", "text/html", "<p id=inbox>inbox");
  service.http.serve("/editor", "text/html", "<body contenteditable>");
  for (const QByteArray look : {"display:none", "position:absolute;left:-999px", "visibility:hidden"}) {
    SCOPED_TRACE(look.toStdString());
    answer = "<script>parent.isAnswered = true; top.location.href = '/login'</script>";
    letterPage.body =
        "<iframe name=hidden style='" + look +
        "'></iframe><form action='/send' method=post target=hidden>"
        "<textarea id=letter></textarea><button id=send>send</button></form><script>"
        "document.body.append(Object.assign(document.createElement('iframe'), {src: '/editor'}))</script>";
    WebView& page = writeLetter();
    click(page, "#send");
    ASSERT_TRUE(comesToHold(page, "window.enter"));
    click(page, "#enter");
    ASSERT_TRUE(comesToHold(page, "window.inbox"));
    go({"返回"});
    ASSERT_TRUE(comesToHold(page, "window.isAnswered && letter.value == 'a'"));
    answer = "<script>top.location.href = '/inbox'</script>";
    click(page, "#send");
    EXPECT_TRUE(comesToHold(page, "window.inbox"));
  }
}

TEST_F(Mail, ALetterIsStillThereWhereItsFormWantsNoSuggestions) {
  service.http.answer("/send", [](const HttpServer::Request&) {
    return HttpServer::Response{.status = 500, .contentType = "text/html", .body = "<p id=answer>sorry"};
  });
  letterPage.body =
      "<form action='/send' method=post autocomplete=off><input type=hidden id=ticket><input id=receiver>"
      "<textarea id=letter></textarea><button id=send>send</button></form>"
      "<script>onload = () => receiver.autocomplete = 'off'</script>";
  WebView& page = writeLetter();
  valueOf(page, "receiver.value = 'b'; ticket.value = 'used'");
  click(page, "#send");
  ASSERT_TRUE(comesToHold(page, "window.answer"));
  go({"返回"});
  EXPECT_TRUE(comesToHold(page, "window.letter && letter.value == 'a' && receiver.value == 'b'"));
  EXPECT_EQ(valueOf(page, "ticket.value"), "");
}

TEST_F(Mail, ALetterIsStillThereWhereItStandsInAnEditor) {
  service.http.answer("/send", [](const HttpServer::Request&) {
    return HttpServer::Response{.status = 500, .contentType = "text/html", .body = "<p id=answer>sorry"};
  });
  letterPage.body +=
      "</button></form><iframe id=part></iframe><script>setTimeout(() => {"
      "  part.contentDocument.designMode = 'on';"
      "  document.body.insertAdjacentHTML('afterbegin', '<p id=title contenteditable "
      "oninput=told=innerText>');"
      "})</script><p id=state contenteditable>";
  HttpServer::Response written = letterPage;
  letterPage.body += "新建";
  written.body += "已审批";
  WebView& page = writeLetter();
  ASSERT_TRUE(comesToHold(page, "window.title"));
  ASSERT_TRUE(copiesAll(page, "#state", "新建"));
  letterPage = written;
  writeIn(page, "#title");
  ASSERT_TRUE(comesToHold(page, "title.innerText == 'a'"));
  writeIn(page, "#part");
  ASSERT_TRUE(comesToHold(page, "part.contentDocument.body.innerText == 'a'"));
  valueOf(page, "title.innerText = '报告'; part.contentDocument.body.innerHTML = '<b>写了很久</b>'; 0");
  for (const int status : {200, 503}) {
    click(page, "#send");
    ASSERT_TRUE(comesToHold(page, "window.answer"));
    if (status != 200) {
      letterPage = {.status = status, .contentType = "text/html", .body = "<p id=trouble>"};
      go({"返回"});
      ASSERT_TRUE(comesToHold(page, "window.trouble"));
      letterPage = written;
      phone.advance(20);  // who presses twice in vain leaves
    }
    go({"返回"});
    ASSERT_TRUE(on<MailBrowserController>());
    EXPECT_TRUE(comesToHold(page,
                            "window.told == '报告' && "
                            "part.contentDocument.body.innerHTML == '<b>写了很久</b>'"))
        << status;
    EXPECT_EQ(valueOf(page, "state.innerText"), "已审批") << "changed elsewhere, and not here";
    EXPECT_EQ(valueOf(page, "localStorage.length"), "0")
        << "letters with pictures would fill the site's room";
    phone.advance(1);
  }
}

TEST_F(Mail, ALetterThatTakesSeveralPagesIsNotLostAtTheLast) {
  service.http.serve("/send", "text/html", "<form action='/confirm' method=post><button id=agree>agree");
  service.http.answer("/confirm", [](const HttpServer::Request&) {
    return HttpServer::Response{.status = 500, .contentType = "text/html", .body = "<p id=answer>sorry"};
  });
  WebView& page = writeLetter();
  click(page, "#send");
  ASSERT_TRUE(comesToHold(page, "window.agree"));
  click(page, "#agree");
  ASSERT_TRUE(comesToHold(page, "window.answer"));
  go({"返回"});
  EXPECT_TRUE(on<MailBrowserController>());
}

TEST_F(Mail, ALetterIsNotLostEitherAfterMorePagesThanTheEngineKeeps) {
  service.http.serve(
      "/smart/site/", "text/html",
      "<title>收件箱</title><script>for (let i = 1; i < 50; ++i) history.pushState(0, '')</script>");
  service.http.answer("/send", [](const HttpServer::Request&) {
    return HttpServer::Response{.status = 500, .contentType = "text/html", .body = "<p id=answer>sorry"};
  });
  WebView& page = writeLetter();
  click(page, "#send");
  ASSERT_TRUE(comesToHold(page, "window.answer"));
  go({"返回"});
  ASSERT_TRUE(on<MailBrowserController>());
  EXPECT_TRUE(comesToHold(page, "window.letter && letter.value == 'a'"));
}

// As a click on the desktop's notice of a message does it.
TEST_F(Mail, ARefusedLetterIsStillThereWhenAnotherChatHasBeenAnsweredMeanwhile) {
  service.http.answer("/send", [](const HttpServer::Request&) {
    return HttpServer::Response{.status = 500, .contentType = "text/html", .body = "<p id=answer>sorry"};
  });
  const auto chatWith = [&](const char* name) {
    router::openChatWithPerson(store().first<Person>({"personId = %u", idOf(name)}));
    phone.advance(1);
  };
  chatWith("chenmo");
  WebView& page = writeLetter();
  click(page, "#send");
  ASSERT_TRUE(comesToHold(page, "window.answer"));
  chatWith("malong");
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  ASSERT_TRUE(on<MailBrowserController>());
  go({"返回"});
  EXPECT_TRUE(comesToHold(page, "window.letter && letter.value == 'a'"));
}

// As clicks on the desktop's notices do it.
TEST_F(Mail, OfThoseThatAreReadOneAfterTheOtherOnlyTheLastStaysOpenButNoLetterGoes) {
  const auto& screens = main()->navigationController()->viewControllers();
  WebView& read = openMail("一");
  EXPECT_TRUE(comesTrue([&] {  // as whoever opens an attachment does
    click(read, "p");
    return read.isInUse();
  }));
  router::openChatWithPerson(store().first<Person>({"personId = %u", idOf("chenmo")}));
  phone.advance(1);
  WebView& answered = openMail("二");
  ASSERT_EQ(screens.size(), 3U);
  valueOf(answered, "document.body.innerHTML = `<textarea id=letter></textarea>`; 0");
  EXPECT_TRUE(comesTrue([&] {
    click(answered, "#letter");
    return answered.textInput();
  }));
  phone.type("a");
  ASSERT_TRUE(comesToHold(answered, "letter.value == 'a'"));
  WebView& asking = openMail("三");
  valueOf(asking, "setTimeout(() => document.title = confirm('删除？') ? '已删除' : '未删除'); 0");
  ASSERT_TRUE(comesTrue([&] { return phone.shows("删除？"); }));
  openMail("四");
  ASSERT_EQ(screens.size(), 5U) << "its question still stands there";
  go({"确定"});
  EXPECT_TRUE(comesToHold(asking, "document.title == '已删除'"));
  openMail("五");
  EXPECT_EQ(screens.size(), 4U);
  go({"返回"});
  EXPECT_EQ(&on<MailBrowserController>()->webView(), &answered);
}

TEST_F(Mail, OneAnsweredByScriptIsLeftOnceNothingOfItsLetterStandsThere) {
  const auto& screens = main()->navigationController()->viewControllers();
  size_t kept = screens.size();
  for (const auto& [after, stays] : std::initializer_list<std::pair<const char*, bool>>{
           {"letter.remove()", false},
           {"letter.hidden = true", true},
           {"letter.remove(); onbeforeunload = () => '还没有保存'", true},
           {"letter.remove(); draft.contentDocument.body.innerHTML = '<p contenteditable>a'", true}}) {
    SCOPED_TRACE(after);
    WebView& answered = openMail("一");
    valueOf(answered,
            "document.body.innerHTML = `<textarea id=letter></textarea><iframe id=draft></iframe>`; 0");
    EXPECT_TRUE(comesTrue([&] {
      click(answered, "#letter");
      return answered.textInput();
    }));
    phone.type("a");
    ASSERT_TRUE(comesToHold(answered, "letter.value == 'a'"));
    valueOf(answered, after + QString("; 0"));
    openMail("二");
    EXPECT_EQ(screens.size(), kept + 2) << "it may still be sending";
    valueOf(answered, "0");  // it has been asked by then
    openMail("三");
    kept += stays;
    EXPECT_EQ(screens.size(), kept + 1);
    go({"返回"});
  }
}

// As with a file that takes its time.
TEST_F(Mail, ALetterLeavesThoughItsReaderGoesBackMeanwhile) {
  WebView& page = writeLetter();
  valueOf(page,
          "send.type = 'button'; send.onclick = () => void setTimeout("
          "() => fetch('/send', {method: 'POST', body: letter.value}), 1000); 0");
  click(page, "#send");
  go({"返回"});
  ASSERT_FALSE(on<MailBrowserController>());
  EXPECT_TRUE(comesTrue([&] { return service.http.requests.last().path == "/send"; }));
  EXPECT_EQ(service.http.requests.last().body, "a");
}

TEST_F(Mail, LettersLeaveThoughTheirWriterHasGoneOnToTheNext) {
  bool isLineFree = false;
  QByteArrayList sent;
  service.http.answer("/line", [&](const HttpServer::Request&) {
    return HttpServer::Response{.body = isLineFree ? "free" : ""};
  });
  service.http.answer("/send", [&](const HttpServer::Request& request) {
    sent += request.body;
    return HttpServer::Response();
  });
  for (const char* send :
       {"fetch('/send', {method: 'POST', body: 'first'})", "letter.name = 'second'; letter.form.submit()"}) {
    WebView& page = writeLetter();
    valueOf(
        page,
        QString("send.type = 'button'; send.onclick = async () => {"
                "  while (!await (await fetch('/line')).text()) await new Promise(go => setTimeout(go, 50));"
                "  %1"
                "}; 0")
            .arg(send));
    click(page, "#send");
    go({"返回"});
    ASSERT_FALSE(on<MailBrowserController>());
  }
  isLineFree = true;
  EXPECT_TRUE(comesTrue([&] { return sent.contains("first") && sent.contains("second=a"); }))
      << sent.join(' ').toStdString();
}

TEST_F(Mail, AMailboxWithoutARefusedLetterIsLeftAtOnce) {
  const QByteArray login =
      "<form action='/send' method=post><input id=letter type=password><button id=send>log in";
  const QByteArray written = letterPage.body;
  for (const auto& [form, answer] :
       {std::pair{login, "<p id=answer>wrong password" + login},
        {written, "<p id=answer>sent<input type=password style='position: absolute; left: -9999px'>"}}) {
    letterPage.body = form;
    service.http.serve("/send", "text/html", answer);
    WebView& page = writeLetter();
    click(page, "#send");
    ASSERT_TRUE(comesToHold(page, "window.answer"));
    go({"返回"});
    EXPECT_FALSE(on<MailBrowserController>()) << answer.toStdString();
  }
}

TEST_F(Mail, NoPageOfALetterOutlastsTheLogout) {
  const auto hasPage = [] {
    return std::ranges::any_of(QApplication::topLevelWidgets(),
                               [](const QWidget* each) { return each->inherits("QWebEngineView"); });
  };
  for (const bool isLeftBefore : {true, false}) {
    writeLetter();
    if (isLeftBefore) go({"返回"});
    EXPECT_TRUE(hasPage());
    signOut();
    EXPECT_TRUE(comesTrue([&] { return !hasPage(); })) << isLeftBefore;
    signIn("linyue");
    phone.advance(3);
  }
}

TEST_F(Mail, TheLogoutTakesAnOpenMailAwayWithItsPage) {
  service.mail.deliver(own, "黄婷", "测试报告", "用例全部通过。");
  phone.advance(1);
  go({"黄婷：测试报告"});
  const auto page = weak(&on<MailBrowserController>()->webView());
  ASSERT_TRUE(comesToHold(*page.lock(), "document.body.innerText.includes('用例全部通过')"));
  signOut();
  EXPECT_TRUE(page.expired());
  signIn("linyue");
  phone.advance(3);
  EXPECT_FALSE(main()->navigationController()->isNavigationBarHidden());
  EXPECT_EQ(listed(kRecentMail)->unReadNum(), 0);
}

TEST_F(Advertisements, TheyAreFetchedWithASignedFormOnceADay) {
  UserDefaults& defaults = UserDefaults::standard();
  ASSERT_TRUE(comesTrue([&] { return defaults.has(kAdSiteRequestLastTime); })) << "never fetched is due";
  service.advertisements.offer(1, sceneryOf({64, 113}, 0));
  service.advertisements.offer(2, sceneryOf({60, 10}, 0));
  service.http.requests.clear();
  minimiseAndRestore();

  for (const QString& old : {ad_pictures::launchFile(), ad_pictures::bannerFile()}) QFile::remove(old);
  const auto guide = std::make_shared<AdGuideView>(QRectF(0, 0, 320, 568));
  EXPECT_FALSE(guide->setupAdvertise());
  defaults.remove(kAdSiteRequestLastTime);
  defaults.set(kLauchAdLastUpdateTiemKey, "2001-02-03 04:05:06");
  minimiseAndRestore();
  ASSERT_TRUE(comesTrue(
      [] { return QFile::exists(ad_pictures::launchFile()) && QFile::exists(ad_pictures::bannerFile()); }));
  EXPECT_EQ(service.http.requests.size(), 3);
  EXPECT_EQ(service.http.requests[0].body,
            "checksum=619c3bcea4ae2d1f022e255c8fad998e&height=1136&source=iphone"
            "&updatetime=2001-02-03 04:05:06&version=1.0&width=640");
  EXPECT_EQ(QImage(ad_pictures::bannerFile(), "JPEG").size(), QSize(60, 10));
  EXPECT_TRUE(guide->setupAdvertise());

  const auto answer = *AdService::getJsonRetVal(
      R"({"advertisement":[{"position":"2","pic_url":"a"},{"position":2,"url":"b"},{"position":1,"display":"no","url":"c"}]})");
  EXPECT_TRUE(AdService::getLauchAdver(answer).isEmpty());
  EXPECT_EQ(AdService::getBannerAdver(answer), (QVariantMap{{"url", ""}, {"picUrl", "a"}, {"hrefShow", ""}}));
  EXPECT_EQ(AdService::getAdverCount({{"advertisement_count", "3"}}), 3);
  EXPECT_EQ(AdService::getServerError(R"({"errcode":7,"errmsg":"忙"})"), std::pair(7, QString("忙")));
  EXPECT_EQ(AdService::getServerError("<html>").first, -99999);
}

TEST_F(Advertisements, WhatTheTimelineIsToldBecomesTheBanner) {
  const auto timeline = std::make_shared<CircleViewController>();
  router::push(timeline);
  phone.advance(1);
  service.http.serve("/banner.jpg", "image/jpeg", sceneryOf({90, 15}, 0));
  const QString address = service.http.url("/banner.jpg").toString();
  const auto tell = [&](const QString& rest) {
    timeline->adService().handlePostData(
        QString(R"({"advertisement":[{"position":2,"pic_url":"%1"}],%2})").arg(address, rest));
  };
  tell(R"("updatetime":"refused","errcode":1,"errmsg":"checksum")");
  timeline->adService().handlePostData({});
  EXPECT_NE(UserDefaults::standard().text(kLauchAdLastUpdateTiemKey), "refused");
  tell(R"("updatetime":"2024-03-05 14:00:00")");
  EXPECT_EQ(UserDefaults::standard().text(kLauchAdLastUpdateTiemKey), "2024-03-05 14:00:00");
  EXPECT_TRUE(comesTrue([] { return QImage(ad_pictures::bannerFile(), "JPEG").size() == QSize(90, 15); }));

  const auto picture = std::make_shared<CustomImageView>();
  picture->setStrFileTranslation(address);
  EXPECT_TRUE(comesTrue([&] { return picture->image().pixels().size() == QSize(90, 15); }));
}
