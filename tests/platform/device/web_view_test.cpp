#include "platform/device/web/web_view.h"

#include "platform/base/files.h"
#include "platform/device/counterparts.h"
#include "platform/views/controls/control.h"
#include "platform/views/motion/sight.h"
#include "platform/views/scrolling/scroll_view.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/window_stack.h"
#include "support/screen_driver.h"
#include "support/test_certificate.h"
#include "support/test_photo_library.h"

#include <unistd.h>
#include <algorithm>

#include <QApplication>
#include <QClipboard>
#include <QCursor>
#include <QDeadlineTimer>
#include <QFileDialog>
#include <QInputMethodEvent>
#include <QLineEdit>
#include <QRegularExpression>
#include <QScreen>
#include <QSslCertificate>
#include <QSslConfiguration>
#include <QSslKey>
#include <QSslServer>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>
#include <QWidget>

// A key as the desktop tells of it, by which Qt knows what is held during a click. From Qt's own tests.
extern void qt_handleKeyEvent(QWindow* window, QEvent::Type type, int key, Qt::KeyboardModifiers modifiers,
                              const QString& text, bool isRepeated, ushort count);

namespace {

struct Web : testing::Test {
  Web() {
    server.listen(QHostAddress::LocalHost);
    QObject::connect(&server, &QTcpServer::newConnection, [this] {
      QTcpSocket* const socket = server.nextPendingConnection();
      QObject::connect(socket, &QTcpSocket::readyRead, [this, socket] {
        if (!socket->peek(8192).contains("\r\n\r\n")) return;
        const QString request = socket->readAll();
        const QString path = (request.startsWith("POST") ? "POST " : "") + request.section(' ', 1, 1);
        asksForChinese = request.contains("\r\nAccept-Language: zh-CN,zh;");
        isAskedByPhone = request.contains(QRegularExpression("User-Agent: .*Android.* Mobile "));
        socket->write(
            QString("HTTP/1.0 %1 -\r\nContent-Type: text/html; charset=utf-8\r\n%2\r\n<!doctype html>%3")
                .arg(pages.contains(path) ? "200" : "404",
                     path.startsWith("POST") ? "Cache-Control: no-store\r\n" : "",
                     pages.value(path, "<title>none</title>"))
                .toUtf8());
        socket->disconnectFromHost();
      });
    });
    delegate->didFinishLoad = [this](WebView&) { ends += "finished"; };
    delegate->didFailLoad = [this](WebView&, const WebError& error) {
      ends += error.isCancelled ? "cancelled" : "failed";
    };
    delegate->showDialog = [this](WebView&, const std::shared_ptr<WebDialog>& dialog) {
      alerts += dialog->text;
    };
    delegate->shouldStartLoad = [this](WebView&, const QUrl& url, WebNavigationType type) {
      if (type == WebNavigationType::kLinkClicked) links += url.toString();
      return url.scheme() != "cid";
    };
    web->delegate = delegate;
    driver.show(web);
  }

  QUrl url(const QString& path) const {
    return QString("http://127.0.0.1:%1%2").arg(server.serverPort()).arg(path);
  }
  QString end() {
    return BuiltProgram::waitUntil([&] { return !ends.isEmpty(); }) ? ends.takeFirst() : "none";
  }
  QString valueOf(const QString& script) {
    const auto result = std::make_shared<std::optional<QString>>();
    web->evaluate(script, [result](const QString& text) { *result = text; });
    EXPECT_TRUE(BuiltProgram::waitUntil([&] { return result->has_value(); }));
    return result->value_or("");
  }
  bool comesTrue(const QString& script) {
    return BuiltProgram::waitUntil([&] { return valueOf(script) == "true"; });
  }
  bool waitToSee(const QPointF& point, const QColor& color) {
    return BuiltProgram::waitUntil([&] { return driver.pixel(point) == color; });
  }
  // Opens the first page and waits until it hears taps: those that come too early are lost, and on a busy
  // machine others are heard so late that they would disturb what the test does next.
  bool opens() {
    web->loadUrl(url("/"));
    if (end() != "finished") return false;
    valueOf("addEventListener('click', event => self.tapped = Math.round(event.clientX), true)");
    double x = 310;
    QDeadlineTimer answer;
    return BuiltProgram::waitUntil([&] {
      if (answer.hasExpired()) {
        driver.tap({--x, 390});
        answer.setRemainingTime(2000);
      }
      return valueOf("self.tapped") == QString::number(x);
    });
  }
  bool tabToField() {
    // A key that overtakes the focus is lost.
    if (!web->becomeFirstResponder() || !comesTrue("document.hasFocus()")) return false;
    driver.key(Qt::Key_Tab);
    return comesTrue("document.activeElement != document.body");
  }

  ScreenDriver driver;
  QTcpServer server;
  QMap<QString, QString> pages;
  std::shared_ptr<WebView> web = std::make_shared<WebView>(QRectF(0, 0, 320, 400));
  std::shared_ptr<WebViewDelegate> delegate = std::make_shared<WebViewDelegate>();
  QStringList ends, alerts, links;
  bool asksForChinese = false, isAskedByPhone = false;  // the latest request
};

}  // namespace

TEST_F(Web, APageShowsScrollsAndTakesClicksAndChinese) {
  pages["/"] =
      R"(<title>表单</title><body style="margin:0"><style>div,input,select{display:block;height:50px}</style>
    <div style="background:#f00" onclick="alert('点了'); style.background='#0f0'"></div>
    <input id=field style="box-sizing:border-box"><select id=list><option>一<option>二<option>三</select>
    <div style="height:350px"></div><div style="height:900px;background:#00f"></div>)";
  ASSERT_TRUE(opens());
  EXPECT_EQ(web->title(), "表单");
  EXPECT_TRUE(asksForChinese);
  EXPECT_EQ(valueOf("new Date(2027, 0, 2).toLocaleDateString()"), "2027/1/2");
  EXPECT_EQ(valueOf("innerWidth"), "320");
  EXPECT_EQ(valueOf("screen.width"), "320");
  EXPECT_TRUE(isAskedByPhone);
  ASSERT_TRUE(waitToSee({300, 45}, Qt::red));
  driver.tap({300, 45});
  ASSERT_TRUE(waitToSee({300, 45}, Qt::green));
  EXPECT_EQ(alerts, QStringList{"点了"});

  driver.tap({50, 75});
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return web->textInput(); }));
  driver.key(Qt::Key_A, Qt::NoModifier, "a");
  ASSERT_TRUE(comesTrue("field.value == 'a'"));
  valueOf("field.onkeyup = () => field.title = field.value");
  QInputMethodEvent composing("ni", {}), composed;
  composed.setCommitString("你好");
  web->textInput()->inputMethodEvent(composing);
  web->textInput()->inputMethodEvent(composed);
  EXPECT_TRUE(comesTrue("field.value == 'a你好' && field.title == field.value"));
  EXPECT_TRUE(QRectF(0, 50, 320, 50)
                  .contains(web->textInput()->inputMethodQuery(Qt::ImCursorRectangle).toRectF().center()));

  driver.tap({15, 125});
  ASSERT_TRUE(comesTrue("list.size == 3"));
  driver.keepPicture("web-form");
  driver.tap({10, valueOf("list[1].getBoundingClientRect().top + 8").toDouble()});
  EXPECT_TRUE(comesTrue("list.value == '二' && list.size == 0"));

  driver.wheel({300, 300}, {0, -120});
  EXPECT_TRUE(comesTrue("Math.round(scrollY) == 120"));
  driver.drag({300, 350}, {300, 150});
  ASSERT_TRUE(waitToSee({300, 200}, Qt::blue));
}

// An input method that isn't told would go on composing in the next field.
TEST_F(Web, AClickEndsWhatIsBeingComposedBeforeThePageHearsOfIt) {
  pages["/"] = R"(<body style="margin:0"><input id=field style="height:50px"><script>var heard = '';
    for (const kind of ['compositionend', 'touchstart'])
      addEventListener(kind, event => heard += kind + (event.data ?? '') + ' ');</script>)";
  ASSERT_TRUE(opens());
  driver.tap({20, 25});
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return web->textInput(); }));
  QInputMethodEvent composing("lin yue", {});
  web->textInput()->inputMethodEvent(composing);
  ASSERT_TRUE(comesTrue("field.value == 'lin yue'"));
  valueOf("heard = ''");
  driver.tap({20, 200});
  EXPECT_TRUE(comesTrue("heard == 'compositionendlin yue touchstart '"));
  EXPECT_EQ(valueOf("field.value"), "lin yue");
}

TEST_F(Web, WhoComesBackToAPageWritesOnInItWithAnInputMethod) {
  pages["/"] = R"(<body style="margin:0"><input id=field style="height:50px">)";
  ASSERT_TRUE(opens());
  driver.tap({20, 25});
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return web->textInput(); }));
  const auto page = web;
  page->removeFromSuperview();
  web = std::make_shared<WebView>(page->frame());  // has no such field, and so is hidden after a while
  web->delegate = delegate;
  driver.show(web);
  ASSERT_TRUE(opens());
  web->removeFromSuperview();
  ASSERT_TRUE(comesTrue("document.hidden"));
  web = page;
  driver.show(web);
  QInputMethodEvent composed;
  composed.setCommitString("你好");
  web->textInput()->inputMethodEvent(composed);
  EXPECT_TRUE(comesTrue("field.value == '你好'"));
}

TEST_F(Web, ReturnAnswersAQuestionOfThePageOnce) {
  pages["/"] = R"(<body style="margin:0"><input id=field style="height:50px"><input id=next><script>
    let answers = 0, isReleased = false;
    const answer = ({key}) => key == 'Enter' && setTimeout(() => {
      ++answers;
      next.focus();
    });
    field.onkeydown = field.onkeyup = answer;
    onkeyup = () => setTimeout(() => isReleased = true);
  </script>)";
  ASSERT_TRUE(opens());
  driver.tap({20, 25});
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return web->textInput(); }));
  driver.key(Qt::Key_Return, Qt::NoModifier, "\r");
  ASSERT_TRUE(comesTrue("answers > 0"));
  driver.advance(0.1);
  EXPECT_TRUE(comesTrue("isReleased"));
  EXPECT_EQ(valueOf("answers"), "1");
}

TEST_F(Web, WhatMovesInAPageRestsWhileTheWindowIsMinimisedAlsoIfItComesOnlyThen) {
  sight::setSeen(false);
  web->loadUrl(url("/"));
  EXPECT_EQ(end(), "finished");
  EXPECT_TRUE(comesTrue("document.hidden"));
  sight::setSeen(true);
  postNotification(kApplicationDidBecomeActiveNotification);
  EXPECT_TRUE(comesTrue("!document.hidden"));
  sight::setSeen(false);
  postNotification(kApplicationWillResignActiveNotification);
  EXPECT_TRUE(comesTrue("document.hidden"));
  sight::setSeen(true);
}

// The next letter would take the place of a whole mail.
TEST_F(Web, AClickInChosenWordsPutsTheCaretThereAndABarOfButtonsKeepsThemChosen) {
  pages["/"] =
      R"_(<style>* {margin:0; padding:0; border:0} body * {display:block; width:320px; height:50px}</style>
    <textarea id=field>one two three</textarea><div id=editor contenteditable>one two three</div>
    <button onmousedown="event.preventDefault()" onclick="document.execCommand('bold')">B</button>)_";
  ASSERT_TRUE(opens());
  const std::pair<double, QString> parts[] = {{0, "field"}, {50, "editor"}};
  for (const auto& [top, part] : parts) {
    SCOPED_TRACE(part.toStdString());
    driver.tap({300, top + 40});
    ASSERT_TRUE(comesTrue("document.activeElement == " + part));
    driver.key(Qt::Key_Exclam, Qt::NoModifier, "!");
    driver.key(Qt::Key_A, Qt::ControlModifier);
    ASSERT_TRUE(comesTrue("getSelection().toString() == 'one two three!'"));
    driver.tap({30, top + 8});  // far from the first one, or both would be a double click
    ASSERT_TRUE(comesTrue("getSelection().toString() == ''"));
    driver.key(Qt::Key_Question, Qt::NoModifier, "?");
    const QString text = QString("(%1.value ?? %1.innerText)").arg(part);
    EXPECT_TRUE(comesTrue(text + ".search(/[?]./) > 0 && " + text + ".replace('?', '') == 'one two three!'"));
  }
  driver.key(Qt::Key_A, Qt::ControlModifier);
  driver.tap({10, 125});
  EXPECT_TRUE(comesTrue("editor.querySelector('b')?.innerText == editor.innerText"));
}

TEST_F(Web, ADoubleClickInATextChoosesAWordAndOpensNoMenuOfThePage) {
  pages["/"] = R"(<style>* {margin:0;border:0} body > * {display:block;width:320px;height:50px}</style>
    <div id=text contenteditable>one two</div><iframe id=letter src="javascript:void 0"></iframe>
    <input id=number readonly value="CG-2026-0131"><script>
      const {contentDocument: page} = letter;
      page.write('<style>* {margin:0}</style><body contenteditable>one two');
      page.close();
      var menus = 0, clicks = 0;
      for (const part of [text, page, number]) {
        part.addEventListener('contextmenu', () => ++menus);
        part.addEventListener('dblclick', () => ++clicks);
      }</script>)";
  ASSERT_TRUE(opens());
  const std::pair<double, QString> parts[] = {{8, "`${getSelection()}` == 'one'"},
                                              {58, "`${page.getSelection()}` == 'one'"},
                                              {125, "number.selectionEnd == 12"}};
  for (const auto& [line, isChosen] : parts) {
    EXPECT_TRUE(BuiltProgram::waitUntil([&] {
      driver.doubleTap({12, line});
      driver.advance(1);
      return valueOf(isChosen) == "true";
    })) << line;
  }
  EXPECT_TRUE(comesTrue("clicks >= 3"));
  EXPECT_EQ(valueOf("menus"), "0");
}

TEST_F(Web, FieldsThatAComponentKeepsToItselfAreLikeOthers) {
  pages["/"] = R"(<body style="margin:0"><div id=component></div><script>
    const fields = component.attachShadow({mode: 'open'});
    fields.innerHTML = '<style>input, select {display:block;width:300px;height:50px}</style>' +
      '<input type=date><select><option>一<option>二</select>'</script>)";
  ASSERT_TRUE(opens());
  driver.tap({20, 25});
  ASSERT_TRUE(comesTrue("fields.activeElement?.type == 'date'"));
  for (const QChar digit : QString("20270315")) driver.key(Qt::Key(digit.unicode()), Qt::NoModifier, digit);
  EXPECT_TRUE(comesTrue("fields.activeElement.value == '2027-03-15'"));
  driver.tap({100, 75});
  EXPECT_TRUE(comesTrue("fields.querySelector('select').size == 2"));
}

TEST_F(Web, AFrameThatItsPageHasWrittenItselfTakesClicksAndFilesLikeOthers) {
  pages["/"] = R"(<style>* {margin:0;border:0} iframe {display:block;width:320px;height:50px}</style>
    <iframe id=letter src="javascript:void 0"></iframe><iframe id=upload></iframe><iframe id=later></iframe><script>
      const write = ({contentDocument}, text) => {
        contentDocument.open();
        contentDocument.write('<style>* {margin:0}</style>' + text);
        contentDocument.close();
      };
      write(letter, '<p>one two three');
      write(upload, '<input type=file>');
      addEventListener('load', () => setTimeout(() => write(later, '<input type=file>')));
      letter.contentDocument.designMode = 'on';
      letter.contentWindow.getSelection().selectAllChildren(letter.contentDocument.body)</script>)";
  ASSERT_TRUE(opens());
  driver.tap({30, 8});
  EXPECT_TRUE(comesTrue("letter.contentWindow.getSelection().type == 'Caret'")) << "in chosen words";
  for (const double field : {60, 110}) {
    driver.tap({30, field});
    ASSERT_TRUE(BuiltProgram::waitUntil([] { return QApplication::activeModalWidget(); })) << field;
    QMetaObject::invokeMethod(QApplication::activeModalWidget(), "reject");
    ASSERT_TRUE(BuiltProgram::waitUntil([] { return !QApplication::activeModalWidget(); }));
  }
}

TEST_F(Web, WhoHoldsAnAddressOrANumberInATextCanCopyTheWholeOfIt) {
  pages["/"] = R"(<style>* {margin:0} p {height:36px}</style>
    <p>资料 https://pan.example/s/1aB_c-9?pwd=8k2m&k=a== 提取码<p>（www.example.com/form/7）。<p>hr@pan.example.
    <p>CG-2026-0131，已通过<p>文件 café-2.txt<p>password=8k2m<p>857 293 1046，入会<p>2026-12-25 10:00
    <p>Yun#Shan27!<p><a href="mailto:li@b.example">li@b.example</a><p>¥-1,234.50)";
  ASSERT_TRUE(opens());
  double place = 10;
  for (const QString& whole : {"https://pan.example/s/1aB_c-9?pwd=8k2m&k=a==", "www.example.com/form/7",
                               "hr@pan.example", "CG-2026-0131", "café", "password", "857 293 1046",
                               "2026-12-25", "Yun#Shan27!", "li@b.example", "-1,234.50"}) {
    driver.press({50, place});
    EXPECT_TRUE(comesTrue("getSelection().toString() == '" + whole + "'"))
        << valueOf("getSelection().toString()").toStdString();
    driver.release();
    place += 36;
  }
}

TEST_F(Web, WhoHoldsAWordAndGoesOnChoosesAllUpToThere) {
  pages["/"] = R"(<style>* {margin:0} p {height:40px}</style><p>周五下午三点在会议室<p>请带上电脑和充电器
    <p style="margin-top:780px">人事部)";
  // Which would follow the finger.
  const auto list = std::make_shared<ScrollView>(web->frame());
  web->setFrame({0, 0, 320, 900});
  list->setContentSize({320, 900});
  web->setScrollEnabled(false);
  list->addSubview(web);
  driver.show(list);
  ASSERT_TRUE(opens());
  const auto chosen = [this] { return valueOf("getSelection().toString()"); };
  driver.press({40, 50});
  driver.advance(0.2);  // the list waits whether it is a drag
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return !chosen().isEmpty(); }));
  const QString held = chosen();
  const auto chooses = [&](const QPointF& to, const QString& first, const QString& last) {
    return BuiltProgram::waitUntil([&] {
      driver.move(to);
      return chosen().startsWith(first) && chosen().endsWith(last);
    });
  };
  EXPECT_TRUE(chooses({1, 10}, "周五", held)) << chosen().toStdString();
  EXPECT_TRUE(chooses({310, 50}, held, "充电器")) << chosen().toStdString();
  EXPECT_EQ(list->contentOffset().y(), 0);
  driver.move({310, list->height() - 1});
  EXPECT_TRUE(BuiltProgram::waitUntil([&] {
    driver.advance(0.1);
    return chosen().endsWith("人事部");
  })) << "the list follows a finger that rests at its edge";
  driver.release();
  EXPECT_TRUE(chosen().endsWith("人事部"));
  const double end = list->contentOffset().y();
  driver.drag({100, 200}, {100, 300}, 0.1);
  EXPECT_LT(list->contentOffset().y(), end) << "the next finger scrolls";
}

// Where web mails show what somebody has written.
TEST_F(Web, WhoHoldsAWordInAFrameAndGoesOnChoosesAllUpToThere) {
  pages["/letter"] =
      "<style>* {margin:0} p {height:40px}</style><p>周五下午三点在会议室<p>请带上电脑和充电器";
  pages["/"] = "<body style='margin:0'><iframe src=/letter style='margin:100px 0 0 20px;border:0'></iframe>";
  ASSERT_TRUE(opens());
  const auto chosen = [this] { return valueOf("frames[0].getSelection().toString()"); };
  driver.press({60, 150});
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return !chosen().isEmpty(); }));
  const QString held = chosen();
  EXPECT_TRUE(BuiltProgram::waitUntil([&] {
    driver.move({21, 110});
    return chosen().startsWith("周五") && chosen().endsWith(held);
  })) << chosen().toStdString();
  driver.release();
}

// Also before a click there, as who corrects a form does. A finger scrolls.
TEST_F(Web, AMouseChoosesWordsByDraggingWhereOneCanWrite) {
  pages["/"] = R"(<style>* {margin:0;box-sizing:border-box;border:0;padding:0}
      body > * {display:block;width:320px;height:60px;font-size:16px;line-height:60px}</style>
    <input value="one two three"><textarea>one two three</textarea>
    <div contenteditable>one <b>two</b> three</div><iframe id=letter></iframe>
    <input readonly value="one two three"><div id=component></div><p style="height:900px">
    <script>
      component.attachShadow({mode: 'open'}).innerHTML =
        '<input value="one two three" style="width:320px;height:60px;border:0;padding:0">';
      letter.contentDocument.body.outerHTML = '<body contenteditable style="margin:0 9px;line-height:60px">one two three'
      chosen = () => `${(document.activeElement == letter ? letter.contentWindow : self).getSelection()}`</script>)";
  ASSERT_TRUE(opens());
  const auto drag = [this](int id, const QPointF& from, const QPointF& to) {
    const auto touch = [&](Touch::Phase phase, const QPointF& point) {
      WindowStack::shared().touch(id, phase, point, driver.clock.uptime());
      driver.advance(0.05);
      valueOf("0");  // the page has heard of it
    };
    touch(Touch::Phase::kBegan, from);
    touch(Touch::Phase::kMoved, (from + to) / 2);
    touch(Touch::Phase::kMoved, to);
    touch(Touch::Phase::kEnded, to);
  };
  for (const double line : {30, 90, 150, 210, 270, 330}) {
    ASSERT_EQ(valueOf("[self, frames[0]].forEach(page => page.getSelection().empty()), chosen()"), "");
    EXPECT_TRUE(BuiltProgram::waitUntil([&] {
      drag(Touch::kMouse, {1, line}, {300, line});
      return valueOf("chosen()") == "one two three";
    })) << line;
  }
  const int doubleClick = QApplication::doubleClickInterval();
  QApplication::setDoubleClickInterval(1);
  EXPECT_TRUE(BuiltProgram::waitUntil([&] {
    QStringList choices;
    while (choices.size() < 3) {
      drag(Touch::kMouse, {1, 30}, {40, 30});
      choices.append(valueOf("chosen()"));
    }
    return choices[0].size() == 5 && choices.count(choices[0]) == 3;
  })) << "again from the same place, which is no double click";
  QApplication::setDoubleClickInterval(doubleClick);
  const auto holdShift = [](bool isHeld) {
    qt_handleKeyEvent(nullptr, isHeld ? QEvent::KeyPress : QEvent::KeyRelease, Qt::Key_Shift,
                      isHeld ? Qt::ShiftModifier : Qt::NoModifier, {}, false, 1);
  };
  valueOf("document.querySelector('input').focus(), document.activeElement.setSelectionRange(3, 3)");
  holdShift(true);
  EXPECT_TRUE(BuiltProgram::waitUntil([&] {
    drag(Touch::kMouse, {300, 30}, {300, 30});
    return valueOf("chosen()") == " two three";
  })) << "a click with Shift";
  EXPECT_TRUE(BuiltProgram::waitUntil([&] {
    drag(Touch::kMouse, {60, 30}, {60, 30});
    return QString(" two ").startsWith(valueOf("chosen()").leftJustified(4, '-'));
  })) << "and another one, which corrects it";
  holdShift(false);
  EXPECT_TRUE(BuiltProgram::waitUntil([&] {
    drag(0, {100, 170}, {100, 20});
    return valueOf("scrollY > 50") == "true";
  }));

  // Where the page hears of each touch at once.
  struct Notice : ScrollView {
    using ScrollView::ScrollView;
    double touchDelay() const override { return 0; }
  };
  const auto list = std::make_shared<Notice>(web->frame());
  web->setFrame({0, 0, 320, 900});
  list->setContentSize({320, 900});
  web->setScrollEnabled(false);
  list->addSubview(web);
  driver.show(list);
  pages["/"] =
      "<textarea style='width:300px;height:180px;font-size:16px;line-height:60px'>one\ntwo\nthree</textarea>";
  ASSERT_TRUE(opens());
  EXPECT_TRUE(BuiltProgram::waitUntil([&] {
    drag(Touch::kMouse, {9, 40}, {100, 160});
    return valueOf("`${getSelection()}`") == "one\ntwo\nthree";
  })) << "several lines, in a notice";
  EXPECT_EQ(list->contentOffset().y(), 0);
}

TEST_F(Web, TheRightButtonCopiesWhatItPointsAtAndPastesItIntoAField) {
  pages["/"] = R"(<style>* {margin:0} p {height:100px}</style><p>hr@pan.example，<b>人事部</b><p>
    <input id=field style="display:block;width:300px;height:50px" value="收件人"><iframe id=letter></iframe>
    <input readonly value="CG-2026-0131" style="display:block;height:50px">
    <script>const {contentDocument: text} = letter;
      text.write('<!doctype html><body contenteditable>'); text.close();
      // As editors do for phones.
      text.oncontextmenu = ({target}) => text.getSelection().collapse(target, 0)</script>)";
  ASSERT_TRUE(opens());
  const auto choose = [this](const QPointF& point, const QString& command) {
    driver.rightClick(point);
    EXPECT_TRUE(BuiltProgram::waitUntil([&] { return driver.shows("全选"); }));
    driver.advance(0.2);
    driver.tapText(command);
    driver.advance(0.2);
  };
  driver.rightClick({50, 90});
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return driver.shows("全选"); }));
  EXPECT_FALSE(driver.shows("拷贝") || driver.shows("粘贴")) << "there is nothing";
  driver.key(Qt::Key_Escape);
  driver.advance(0.2);
  const std::pair<double, QString> texts[] = {{330, "CG-2026-0131"}, {10, "hr@pan.example"}};
  for (const auto& [line, text] : texts) {
    choose({50, line}, "拷贝");
    ASSERT_TRUE(BuiltProgram::waitUntil([&] { return QGuiApplication::clipboard()->text() == text; }));
  }
  choose({200, 125}, "全选");
  ASSERT_TRUE(comesTrue("getSelection().toString() == '收件人'"));
  choose({20, 125}, "粘贴");
  EXPECT_TRUE(comesTrue("field.value == 'hr@pan.example'"));
  choose({100, 200}, "粘贴");
  EXPECT_TRUE(comesTrue("text.body.innerText == 'hr@pan.example'")) << "below what is written";
  valueOf("text.getSelection().selectAllChildren(text.body)");
  choose({30, 170}, "剪切");
  EXPECT_TRUE(comesTrue("text.body.innerText.trim() == ''"));
}

TEST_F(Web, TheRightButtonChoosesAWordAlsoAtItsLastLetterAndInASmallTable) {
  pages["/"] = R"(<style>* {margin:0} p,table {height:40px}</style><p><b>电话</b>如下
    <table style="zoom:0.5"><tr><td>值班室<td><b>13812345678</b></table><p><a href="/"><b>满意度调查</b></a>
    <p><b><img width=50 height=30 src="data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg'/>"></b>)";
  ASSERT_TRUE(opens());
  int index = 0;
  for (const QString& word : {"电话", "13812345678", "满意度调查", ""}) {
    const QStringList place =
        valueOf(QString("(({right, top}, zoom) => [right * zoom - 2, (top + 8) * zoom].join())("
                        "document.querySelectorAll('b')[%1].getBoundingClientRect(), %2)")
                    .arg(index)
                    .arg(index == 1 ? 0.5 : 1))
            .split(',');
    ++index;
    driver.rightClick({place[0].toDouble(), place[1].toDouble()});
    EXPECT_TRUE(BuiltProgram::waitUntil([&] { return driver.shows("全选"); }));
    EXPECT_EQ(valueOf("getSelection().toString()"), word);
    EXPECT_EQ(driver.shows("拷贝"), !word.isEmpty());
    driver.key(Qt::Key_Escape);
    driver.advance(0.2);
  }
  EXPECT_EQ(valueOf("getSelection().type"), "None") << "a chosen picture would be blue";
}

TEST_F(Web, WhoClicksAPictureInATextCanWriteOn) {
  pages["/"] =
      R"_(<style>* {margin:0} img {display:block; width:320px; height:200px}</style><script>clicks = 0</script>
    <div id=editor contenteditable onclick="++clicks">text<img src="data:image/svg+xml,<svg/>"></div>)_";
  ASSERT_TRUE(opens());
  int written = 0;
  for (const QPointF& place : {QPointF(300, 10), QPointF(20, 60), QPointF(300, 60), QPointF(20, 180)}) {
    driver.tap(place);
    ASSERT_TRUE(comesTrue(QString("clicks == %1").arg(++written)));
    driver.key(Qt::Key_A, Qt::NoModifier, "a");
    ASSERT_TRUE(comesTrue(QString("editor.innerText.split('a').length > %1").arg(written)));
    if (written > 2) driver.key(Qt::Key_A, Qt::ControlModifier);
  }
  EXPECT_TRUE(comesTrue("editor.innerText.startsWith('text')"));
}

// Pages give their lists the height of one line and no background, in bars that end there or that stand at
// the edge of the screen, and lay unseen ones over signs of their own.
TEST_F(Web, AListShowsItsChoicesWhateverItsPageMakesOfIt) {
  pages["/"] = R"(<body style="margin:0"><div style="height:50px">
    <select id=list style="width:200px;height:50px;opacity:0;background:none;color:#fff">
      <option>一<option>二<option>三<option>四<option>五</select>
    </div><div style="position:relative;height:350px;background:#00f"></div>)";
  ASSERT_TRUE(opens());
  ASSERT_TRUE(waitToSee({300, 300}, Qt::blue));
  driver.tap({100, 25});
  ASSERT_TRUE(comesTrue("list.size == 5 && getComputedStyle(list).opacity == 1"));
  const double last = valueOf("list[4].getBoundingClientRect().top + 8").toDouble();
  ASSERT_GT(last, 50);
  driver.tap({20, last});
  EXPECT_TRUE(comesTrue("list.value == '五' && !list.hasAttribute('size') && list.offsetHeight == 50"));
  EXPECT_EQ(valueOf("getComputedStyle(list).opacity"), "0");

  for (const QString& bar :
       {"overflow:hidden", "position:fixed;bottom:0", "margin:340px 0 0 30px;transform:scale(1)"}) {
    SCOPED_TRACE(bar.toStdString());
    EXPECT_EQ(valueOf("list.parentNode.style.cssText = 'height:50px;position:relative;z-index:1;" + bar +
                      "'; list.selectedIndex = 0"),
              "0");
    driver.tap({100, valueOf("list.getBoundingClientRect().top + 25").toDouble()});
    ASSERT_TRUE(
        comesTrue("[0, 2, 4].every(i => { const {top, left} = list[i].getBoundingClientRect();"
                  " return document.elementFromPoint(left + 8, top + 8) == list[i]; })"));
    const QStringList place =
        valueOf("(({right, top}) => [right - 8, top + 8].join())(list[2].getBoundingClientRect())")
            .split(',');
    EXPECT_TRUE(waitToSee({place[0].toDouble(), place[1].toDouble()}, Qt::white)) << "seen through";
    driver.keepPicture("web-list");
    driver.tap({100, valueOf("list[4].getBoundingClientRect().top + 8").toDouble()});
    EXPECT_TRUE(
        comesTrue("list.value == '五' && list.size == 0 && !list.style.position && list.offsetHeight == 50"));
  }

  web->setScrollEnabled(false);  // as in a notice, where the keys move the list around it
  driver.tap({100, valueOf("list.getBoundingClientRect().top + 25").toDouble()});
  ASSERT_TRUE(comesTrue("list.size == 5"));
  driver.key(Qt::Key_Up);
  EXPECT_TRUE(comesTrue("list.value == '四'"));
}

TEST_F(Web, AListForWhichItsPageOpensSomethingElseStaysFolded) {
  pages["/"] = R"(<body style="margin:0"><select id=list style="width:200px;height:50px"
    onmousedown="self.own = true; return false"><option>一<option>二</select>)";
  ASSERT_TRUE(opens());
  driver.tap({100, 25});
  ASSERT_TRUE(comesTrue("self.own"));
  EXPECT_EQ(valueOf("list.size"), "0");
}

TEST_F(Web, ALongListShowsWhatIsChosenInIt) {
  pages["/"] =
      "<select id=list></select><script>for (let year = 1990; year < 2040; ++year)"
      " list.add(new Option(year, year, false, year == 2027))</script>";
  ASSERT_TRUE(opens());
  driver.tap({20, 20});
  EXPECT_TRUE(
      comesTrue("(({x, y}) => document.elementFromPoint(x + 8, y + 8) == list.selectedOptions[0])"
                "(list.selectedOptions[0].getBoundingClientRect()) && list.value == 2027"));
}

TEST_F(Web, AListOfSeveralChoicesTakesThemOneByOne) {
  pages["/"] = R"_(<body style="margin:0;background:#00f"
      onchange="told = [...list.selectedOptions].map(choice => choice.text).join()">
    <style>option{height:50px}</style><select id=list multiple size=3 style="display:block;width:200px">
      <option>一<option>二<option>三</select>)_";
  ASSERT_TRUE(opens());
  ASSERT_TRUE(waitToSee({300, 300}, Qt::blue));
  const auto tap = [this](int choice) {
    driver.tap({10, valueOf(QString("list[%1].getBoundingClientRect().top + 8").arg(choice)).toDouble()});
  };
  tap(0);
  ASSERT_TRUE(comesTrue("self.told == '一'"));
  tap(2);
  ASSERT_TRUE(comesTrue("told == '一,三'"));
  tap(0);
  EXPECT_TRUE(comesTrue("told == '三'"));
}

// Else the first drag of a slider or of a row of pictures would lead out of the page.
TEST_F(Web, APageKeepsADragThatMovesSomethingInIt) {
  pages["/"] = R"(<body style="margin:0"><div style="position:relative;width:50px;height:50px;background:#00f"
      ontouchmove="style.left = event.touches[0].clientX - 25 + 'px'"></div>)";
  web->loadUrl(url("/"));
  ASSERT_EQ(end(), "finished");
  ASSERT_TRUE(waitToSee({25, 25}, Qt::blue));
  EXPECT_FALSE(web->isInUse());
  EXPECT_TRUE(BuiltProgram::waitUntil([&] {  // a page that has just come may not hear it yet
    driver.drag({25, 25}, {250, 25});
    return web->isInUse();
  }));
}

TEST_F(Web, APictureFitsTheScreenAndAClickShowsThatPlaceInItsOwnSize) {
  delegate->shouldStartLoad = nullptr;
  pages["/"] = R"(<canvas id=drawing width=2000 height=1000></canvas><script>
    drawing.getContext('2d').fillRect(0, 0, 2000, 1000);
    drawing.toBlob(picture => location = URL.createObjectURL(picture));</script>)";
  web->loadUrl(url("/"));
  ASSERT_TRUE(comesTrue("document.contentType == 'image/png' && document.images[0].offsetWidth == 320"));
  EXPECT_EQ(valueOf("document.images[0].offsetHeight"), "160");
  ASSERT_TRUE(waitToSee({240, 200}, Qt::black));
  driver.tap({240, 200});
  EXPECT_TRUE(comesTrue("document.images[0].offsetWidth == 2000 && scrollX == 1500 - 160"));
  EXPECT_EQ(valueOf("scrollY"), "300");
}

TEST_F(Web, APageCopiesAfterAClickAndNothingByItself) {
  pages["/"] = R"_(<body style="margin:0;height:400px;background:#00f" onclick="copy('链接')"><script>
    var said;
    const copy = text =>
      navigator.clipboard.writeText(text).then(() => said = 'copied', () => said = 'refused');
    copy('unasked');</script>)_";
  QGuiApplication::clipboard()->setText("earlier");
  web->loadUrl(url("/"));
  ASSERT_EQ(end(), "finished");
  ASSERT_TRUE(waitToSee({300, 300}, Qt::blue));
  EXPECT_TRUE(comesTrue("said == 'refused'"));
  EXPECT_EQ(QGuiApplication::clipboard()->text(), "earlier");
  EXPECT_TRUE(BuiltProgram::waitUntil([&] {  // a page that has just come may not hear clicks yet
    driver.tap({100, 100});
    return valueOf("said") == "copied";
  }));
  // The page hears of it first.
  EXPECT_TRUE(BuiltProgram::waitUntil([] { return QGuiApplication::clipboard()->text() == "链接"; }));
}

// They are a window of the desktop, which takes the keys as long as it is open.
TEST_F(Web, SuggestionsStandBelowTheirFieldAndLetTheReaderWriteOn) {
  pages["/"] = R"(<body style="margin:0;background:#00f"><input id=field list=projects style="height:50px">
    <datalist id=projects><option>alpha<option>alps</datalist>)";
  ASSERT_TRUE(opens());
  ASSERT_TRUE(waitToSee({300, 300}, Qt::blue));
  QCursor::setPos(300, 200);
  driver.tap({20, 25});
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return web->textInput(); }));
  driver.key(Qt::Key_A, Qt::NoModifier, "a");
  const auto suggestions = [] { return QApplication::activePopupWidget(); };
  ASSERT_TRUE(BuiltProgram::waitUntil(suggestions));
  EXPECT_GT(suggestions()->y(), 200);
  QKeyEvent key(QEvent::KeyPress, Qt::Key_L, Qt::NoModifier, "l");
  QApplication::sendEvent(suggestions(), &key);
  EXPECT_TRUE(comesTrue("field.value == 'al'"));
}

TEST_F(Web, SuggestionsStandBelowAFieldThatKeysHaveLedTo) {
  const QString form = R"(<body style="margin:0;background:#00f"><input list=projects
    style="margin-left:200px;width:100px;height:50px">
    <datalist id=projects><option>alpha<option>alps</datalist>)";
  pages["/form"] = form;
  Screen screen;
  QCursor::setPos(0, 0);
  screen.setGeometry(200, 150, 320, 568);
  screen.show();
  for (const QString& page : {form, QString(R"(<body style="margin:0">
         <iframe src=/form style="border:0;width:320px;height:100px;margin-top:250px"></iframe>)")}) {
    pages["/"] = page;
    ASSERT_TRUE(opens());
    ASSERT_TRUE(waitToSee({10, 330}, Qt::blue));
    ASSERT_TRUE(tabToField());
    ASSERT_TRUE(BuiltProgram::waitUntil([&] { return web->textInput(); }));
    driver.key(Qt::Key_A, Qt::NoModifier, "a");
    const auto suggestions = [] { return QApplication::activePopupWidget(); };
    ASSERT_TRUE(BuiltProgram::waitUntil(suggestions));
    EXPECT_TRUE(screen.geometry().contains(suggestions()->pos())) << page.toStdString();
    suggestions()->close();
  }
}

TEST_F(Web, ADateIsWrittenAtAGo) {
  const QString rows[][3]{{"date", "20270315", "2027-03-15"},
                          {"datetime-local", "202703150930", "2027-03-15T09:30"},
                          {"month", "202703", "2027-03"},
                          {"week", "202712", "2027-W12"}};
  for (const auto& [type, digits, value] : rows) {
    pages["/"] = "<input id=field type=" + type + ">";
    ASSERT_TRUE(opens());
    ASSERT_TRUE(tabToField());
    for (const QChar digit : digits) driver.key(Qt::Key(digit.unicode()), Qt::NoModifier, digit);
    EXPECT_TRUE(comesTrue("field.value == '" + value + "'")) << valueOf("field.value").toStdString();
  }
}

TEST_F(Web, AFieldForFilesGetsThoseThatTheUserChoosesAndAScriptNone) {
  pages["/"] = R"_(<body style="margin:0;background:#f00"><input type=file id=field style="display:none"
    onchange="tell(this)"><style>a{display:block;height:50px}</style><a onclick="field.click()">a</a>
    <a onclick="const loose = document.createElement('input'); loose.type = 'file';
      loose.onchange = () => tell(loose); loose.click()">b</a>
    <script>const tell = ({files}) => said = files[0].name + files[0].size</script>)_";
  const auto dialog = [] { return qobject_cast<QFileDialog*>(QApplication::activeModalWidget()); };
  const QTemporaryDir folder;
  ASSERT_TRUE(files::writeAtomically(folder.filePath("合同.txt"), "five!"));
  web->loadUrl(url("/"));
  ASSERT_EQ(end(), "finished");
  ASSERT_TRUE(waitToSee({300, 300}, Qt::red));
  valueOf("field.click()");
  EXPECT_FALSE(dialog());
  for (const int button : {75, 25}) {
    valueOf("said = ''");
    driver.tap({4, double(button)});
    ASSERT_TRUE(BuiltProgram::waitUntil(dialog)) << button;
    EXPECT_EQ(dialog()->directory(), QDir(button == 75 ? QDir::homePath() : folder.path()));
    dialog()->findChild<QLineEdit*>()->setText(folder.filePath("合同.txt"));
    QMetaObject::invokeMethod(dialog(), "accept");
    EXPECT_TRUE(comesTrue("window.said == '合同.txt5'")) << button;
    EXPECT_TRUE(web->holdsWriting()) << button;
  }
}

TEST_F(Web, TheCalendarOfADateIsSeenAsAWhole) {
  pages["/"] = R"(<body style="margin:0;height:400px;background:#00f"><input id=field type=date>)";
  ASSERT_TRUE(opens());
  ASSERT_TRUE(waitToSee({300, 300}, Qt::blue));
  QCursor::setPos(600, 500);  // its field stands in the middle of the screen
  driver.tap({200, 60});      // a page opens nothing by itself, and the end of a click closes it
  ASSERT_TRUE(comesTrue("self.tapped == 200 && !field.showPicker()"));
  EXPECT_TRUE(BuiltProgram::waitUntil([] {
    return std::ranges::any_of(QApplication::topLevelWidgets(), [](QWidget* window) {
      if (!window->inherits("QQuickWidget") || !window->screen()->geometry().contains(window->geometry()))
        return false;
      const QImage seen = window->screen()->grabWindow(window->winId()).toImage();
      return seen == window->grab().toImage().convertToFormat(seen.format());
    });
  }));
}

TEST_F(Web, ADoubleClickSendsAFormOnce) {
  pages["/"] = R"(<body style="margin:0;background:#f00"><script>var clicks = 0, sent = 0</script>
    <form onsubmit="++sent; return false"><button onclick="++clicks" style="height:50px">发送</button></form>)";
  ASSERT_TRUE(opens());
  ASSERT_TRUE(waitToSee({300, 300}, Qt::red));
  driver.tap({20, 25});
  driver.tap({20, 25});
  ASSERT_TRUE(comesTrue("clicks == 2"));
  EXPECT_EQ(valueOf("sent"), "1");
  EXPECT_TRUE(BuiltProgram::waitUntil([&] {
    driver.tap({20, 25});
    return valueOf("sent") == "2";
  }));
}

TEST_F(Web, ASlowDoubleClickPressesNothingInThePageThatItHasCalled) {
  pages["/"] = R"(<body style="margin:0;background:#f00"><style>button{display:block;height:50px}</style>
    <script>var said = ''</script><button onclick="said += 1">同意</button><button onclick="said += 2">…</button>)";
  ASSERT_TRUE(opens());
  ASSERT_TRUE(waitToSee({300, 300}, Qt::red));
  const auto row = std::make_shared<Control>(QRectF(0, 0, 320, 50));
  row->addAction(ControlEvent::kTouchUpInside, [](Control& row) { row.removeFromSuperview(); });
  driver.window->addSubview(row);
  for (int i = 0; i < 2; ++i) {
    driver.press({20, 25});
    driver.release();
    driver.advance(0.5);
  }
  ASSERT_FALSE(row->superview());
  driver.tap({20, 75});
  ASSERT_TRUE(comesTrue("said.endsWith('2')"));
  EXPECT_EQ(valueOf("said"), "2");
}

TEST_F(Web, ADoubleClickOnALinkPressesNothingInThePageBehindIt) {
  const QString style = "<style>a,button{display:block;width:100%;height:50px}</style>";
  const QString next = R"(<body style="margin:0;background:#00f"><script>top.said = ''</script>
    <button onclick="top.said += 1">同意</button><button onclick="top.said += 2">…</button>)";
  const QString red = "<body style='margin:0;background:#f00'>" + style, link = "<a href='/next'>…</a>";
  pages["/link"] = red + link;
  for (const QString& way : {link, QString("<form method=post><button>…</button></form>"),
                             QString("<iframe src='/link' style='width:100%;height:350px;border:0'>")}) {
    for (const double pause : {0.0, 0.5}) {
      SCOPED_TRACE(way.toStdString() + " " + std::to_string(pause));
      pages["/"] = red + way;
      ASSERT_TRUE(opens());
      ASSERT_TRUE(waitToSee({300, 300}, Qt::red));
      pages["/next"] = pages["POST /"] = style + next;  // a form may lead to its own address
      for (int i = 0; i < 2; ++i) {
        driver.press({20, 25});
        driver.release();
        ASSERT_TRUE(waitToSee({300, 300}, Qt::blue));
        driver.advance(pause);
      }
      EXPECT_TRUE(BuiltProgram::waitUntil([&] {  // a page that has just come may not hear clicks yet
        driver.tap({20, 75});
        return valueOf("said").endsWith('2');
      }));
      EXPECT_FALSE(valueOf("said").contains('1'));
      ends.clear();
    }
  }
}

TEST_F(Web, QuickClicksOnAButtonThatIsALinkToNothingAllCount) {
  pages["/"] = R"(<body style="margin:0;background:#f00"><script>var clicks = 0</script>
    <a href="#" onclick="++clicks" style="display:block;height:50px">+</a>)";
  ASSERT_TRUE(opens());
  ASSERT_TRUE(waitToSee({300, 300}, Qt::red));
  for (int i = 1; i <= 3; ++i) {
    driver.press({20, 25});
    driver.release();
    ASSERT_TRUE(comesTrue(QString("clicks == %1").arg(i)));
  }
}

TEST_F(Web, TheWheelMovesThePageAndNotTheNumberThatWasWrittenInIt) {
  pages["/"] = R"(<body style="margin:0;height:2000px"><div onwheel="heard = true">
    <input id=days type=number value=5 style="height:50px"></div>)";
  ASSERT_TRUE(opens());
  driver.tap({50, 25});
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return web->textInput(); }));
  driver.wheel({50, 25}, {0, -120});
  EXPECT_TRUE(comesTrue("heard && scrollY > 0"));
  EXPECT_EQ(valueOf("days.value"), "5");
}

TEST_F(Web, LinksAreAskedForWindowsOpenInPlaceAndFailuresAreTold) {
  pages["/"] = R"_(<body style="margin:0;background:#f00"><style>a,form{display:block;height:50px}</style>
    <a href="cid:7">a</a><a href="/second" target=_blank>b</a>
    <a onclick="const page = window.open(); setTimeout(() => page.location = '/second')">c</a>
    <form action="/form" method=post target=other><button>d</button></form>
    <form action="/form" method=post><button formtarget=_blank>e</button></form>
    <a onclick="window.open(window.URL.createObjectURL(new Blob(['<title>made</title>'], {type: 'text/html'})))">f</a>
    <iframe src="/frame" style="border:0;height:100px"></iframe><iframe name=part hidden></iframe>
    <iframe sandbox hidden></iframe>)_";
  pages["/frame"] = R"(<base target=other><body style="margin:0"><style>form{margin:0;height:50px}</style>
    <form action="/form" method=post><button>g</button></form>
    <form action="/form" method=post target=part><button>h</button></form>)";
  pages["POST /form"] = "<title>三</title><body onclick='window.close()'>";
  pages["/second"] = "<title>二</title><body onclick='window.close()'>";
  ASSERT_TRUE(opens());
  ASSERT_TRUE(waitToSee({300, 300}, Qt::red));
  EXPECT_FALSE(web->canGoBack());
  driver.tap({100, 25});
  EXPECT_EQ(end(), "cancelled");
  ASSERT_EQ(valueOf("innerWidth"), "320") << "the refusal has cost the page its zoom";
  driver.tap({100, 75});
  QString second;
  do second = end();
  while (second == "cancelled");  // the engine may end it early by mistake
  EXPECT_EQ(second, "finished");
  EXPECT_EQ(links, (QStringList{"cid:7", url("/second").toString()}));
  EXPECT_EQ(web->title(), "二");
  ASSERT_TRUE(web->canGoBack());
  valueOf("document.body.click()");
  EXPECT_EQ(end(), "finished");
  EXPECT_EQ(web->url(), url("/"));
  ASSERT_TRUE(waitToSee({300, 300}, Qt::red));
  driver.tap({100, 125});
  EXPECT_EQ(end(), "finished");
  EXPECT_EQ(web->title(), "二");
  EXPECT_EQ(links.size(), 2) << "a script has led there";
  for (const int form : {165, 215, 315}) {
    valueOf("document.body.click()");
    EXPECT_EQ(end(), "finished");
    ASSERT_TRUE(waitToSee({300, 300}, Qt::red));
    driver.tap({15, double(form)});
    EXPECT_EQ(end(), "finished");
    EXPECT_EQ(web->title(), "三") << form;
  }
  web->goBack();
  EXPECT_EQ(end(), "finished");
  ASSERT_TRUE(waitToSee({300, 300}, Qt::red));
  driver.tap({15, 365});
  EXPECT_TRUE(comesTrue("frames[1].document.title == '三'")) << "that name is a frame's";
  driver.tap({15, 265});
  EXPECT_EQ(end(), "finished");
  EXPECT_EQ(web->title(), "made");

  web->loadUrl(url("/missing"));
  EXPECT_EQ(end(), "finished");
  const QUrl closed = url("/");
  server.close();
  web->loadUrl(closed);
  EXPECT_EQ(end(), "failed");
  web->loadHtml("<p>The view may go while it loads.");
  web->removeFromSuperview();
  web.reset();
}

TEST_F(Web, AProxyGetsTheLoginThatTheDesktopHasForItAndAWrongOneEndsTheLoad) {
  if (!isAloneInProcess()) return;
  QByteArray accepted = "linyue:yunshan";
  QTcpServer proxy;
  proxy.listen(QHostAddress::LocalHost);
  QObject::connect(&proxy, &QTcpServer::newConnection, [&] {
    QTcpSocket* const socket = proxy.nextPendingConnection();
    QObject::connect(socket, &QTcpSocket::readyRead, [&accepted, socket] {
      if (!socket->peek(8192).contains("\r\n\r\n")) return;
      const bool isWelcome =
          socket->readAll().contains("\r\nProxy-Authorization: Basic " + accepted.toBase64() + "\r\n");
      socket->write(isWelcome ? "HTTP/1.0 200 -\r\n"
                              : "HTTP/1.0 407 -\r\nProxy-Authenticate: Basic realm=-\r\n");
      socket->write("Content-Type: text/html\r\n\r\n<title>");
      socket->write(isWelcome ? "inside" : "refused");
      socket->disconnectFromHost();
    });
  });
  const QByteArray address = "127.0.0.1:" + QByteArray::number(proxy.serverPort());
  qputenv("QTWEBENGINE_CHROMIUM_FLAGS", "--proxy-server=" + address);
  const auto titleWith = [&](const QByteArray& login) {
    qputenv("http_proxy", "http://" + login + '@' + address);
    web->loadUrl(QUrl("http://intranet.example/"));
    EXPECT_EQ(end(), "finished");
    return web->title();
  };
  EXPECT_EQ(titleWith("linyue:yunshan"), "inside");
  accepted = "linyue:changed";
  EXPECT_EQ(titleWith("linyue:yunshan"), "refused");
  EXPECT_EQ(titleWith("linyue:changed"), "inside");
}

TEST_F(Web, APageIsShownWhenTheDesktopTrustsItsAuthorityAndItsCertificateIsForThatServer) {
  const QSslConfiguration before = QSslConfiguration::defaultConfiguration();
  for (const bool isTrusted : {false, true}) {
    const TestCertificate certificate;
    QSslConfiguration own, desktops = before;
    own.setLocalCertificateChain(QSslCertificate::fromPath(certificate.path));
    own.setPrivateKey(QSslKey(files::read(certificate.keyPath).value_or(QByteArray()), QSsl::Ec));
    if (isTrusted) desktops.addCaCertificates(own.localCertificateChain());
    QSslConfiguration::setDefaultConfiguration(desktops);
    QSslServer portal;
    portal.setSslConfiguration(own);
    portal.listen(QHostAddress::LocalHost);
    QObject::connect(&portal, &QTcpServer::pendingConnectionAvailable, [&] {
      QTcpSocket* const socket = portal.nextPendingConnection();
      QObject::connect(socket, &QTcpSocket::readyRead, [socket] {
        if (!socket->readAll().contains("\r\n\r\n")) return;
        socket->write("HTTP/1.0 200 -\r\nContent-Type: text/html\r\n\r\n<title>portal</title>");
        socket->disconnectFromHost();
      });
    });
    for (const QString host : {"localhost", "127.0.0.1"}) {
      web->loadUrl(QUrl(QString("https://%1:%2/").arg(host).arg(portal.serverPort())));
      EXPECT_EQ(end(), isTrusted && host == "127.0.0.1" ? "finished" : "failed") << isTrusted;
    }
  }
  QSslConfiguration::setDefaultConfiguration(before);
}

// Its server forbids to keep the answer, and to send the form again might order twice.
TEST_F(Web, TheWayBackLeadsPastTheAnswersToFormsToTheFirstOne) {
  const QString form = R"(<body style="margin:0;background:%1"><form action="/order" method=post>
    <button style="width:320px;height:50px">a</button></form><a href="/second">b</a>)";
  pages["/"] = form.arg("#f00");
  pages["POST /order"] = form.arg("#00f");
  pages["/second"] = R"(<body style="background:#0f0">)";
  web->loadUrl(url("/"));
  ASSERT_TRUE(waitToSee({300, 300}, Qt::red));
  driver.tap({100, 25});
  ASSERT_TRUE(waitToSee({300, 300}, Qt::blue));
  valueOf("document.body.style.background = '#000'");
  ASSERT_TRUE(waitToSee({300, 300}, Qt::black));
  driver.advance(1);  // the answer is read first
  driver.tap({100, 25});
  ASSERT_TRUE(waitToSee({300, 300}, Qt::blue));
  driver.tap({4, 75});
  ASSERT_TRUE(waitToSee({300, 300}, Qt::green));
  ends.clear();
  web->goBack();
  EXPECT_EQ(end(), "finished");
  EXPECT_TRUE(waitToSee({300, 300}, Qt::red));
  EXPECT_FALSE(web->canGoBack());
}

// To a login that has run out meanwhile, for example. Many keep one open in a frame that nobody sees.
TEST_F(Web, APageThatOneComesBackToCanLeadOnByItself) {
  pages["/"] = "<iframe id=login src='/login' hidden></iframe>";
  pages["/login"] = "<p id=kept>";
  pages["/second"] = "<title>二</title>";
  ASSERT_TRUE(opens());
  valueOf("location = '/second'");
  ASSERT_EQ(end(), "finished");
  web->goBack();
  ASSERT_EQ(end(), "finished");
  ASSERT_TRUE(comesTrue("!!login.contentWindow.kept"));
  valueOf("location = '/second'");
  EXPECT_EQ(end(), "finished");
  EXPECT_EQ(web->title(), "二");
}

TEST_F(Web, APageInWhichSomethingIsWrittenCanBeLeft) {
  pages["/"] = R"(<body style="margin:0;background:#f00"><script>onbeforeunload = () => 'stay'</script>
    <input id=field style="display:block;height:50px"><a href="/second">b</a>)";
  pages["/second"] = "<title>二</title>";
  ASSERT_TRUE(opens());
  ASSERT_TRUE(waitToSee({300, 300}, Qt::red));
  driver.tap({20, 25});
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return web->textInput(); }));
  driver.key(Qt::Key_A, Qt::NoModifier, "a");
  ASSERT_TRUE(comesTrue("field.value == 'a'"));
  driver.tap({4, 65});
  EXPECT_EQ(end(), "finished");
  EXPECT_EQ(web->title(), "二");
}

TEST_F(Web, APageThatHangsDoesNotHoldUpTheNext) {
  pages["/"] = "<title>二</title>";
  web->loadHtml("<body onload='setTimeout(() => { alert(1); for (;;); })'>");
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return !alerts.isEmpty(); }));
  web->loadUrl(url("/"));
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return web->title() == "二" && ends.size() == 2; }));
  EXPECT_EQ(ends.value(1), "finished");
}

TEST_F(Web, TheHeightFollowsTheContentBothWays) {
  web->setScrollEnabled(false);
  web->loadHtml("<body style='margin:0'><div id=box style='height:1000px'>公告</div>");
  ASSERT_EQ(end(), "finished");
  EXPECT_EQ(web->sizeThatFits({}), QSizeF(320, 1000));
  delegate->contentHeightDidChange = [](WebView& view, double) { view.sizeToFit(); };
  for (const auto& [content, height] :
       {std::pair{30, 30.0}, {1000000, WebView::kLargestContentHeight}, {700, 700.0}}) {
    web->evaluate(QString("box.style.height = '%1px'").arg(content));
    EXPECT_TRUE(BuiltProgram::waitUntil([&] { return web->height() == height; })) << content;
  }
}

// As while a picture takes the place of another one.
TEST_F(Web, APageThatWasLowOnlyBetweenTwoFramesHasItsWholeHeight) {
  web->setScrollEnabled(false);
  web->loadHtml("<body style='margin:0'><div id=box style='height:500px'>公告</div>");
  ASSERT_EQ(end(), "finished");
  bool hasBeenLow = false;
  delegate->contentHeightDidChange = [&](WebView&, double height) { hasBeenLow |= height == 100; };
  web->evaluate(R"(
    var isLowBetween = true;
    const {port1, port2} = new MessageChannel(), grow = height => void (box.style.height = height);
    port1.onmessage = () => isLowBetween && grow('100px');
    const frame = () => {
      grow('700px');
      port2.postMessage('');
      if (isLowBetween) requestAnimationFrame(frame);
    };
    requestAnimationFrame(frame);)");
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return hasBeenLow; }));
  web->evaluate("isLowBetween = false");
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return web->contentHeight() == 700; }));
}

// A seal on the signature, say, whose picture comes after the text.
TEST_F(Web, WhatIsPlacedBelowTheTextStaysInAViewThatHasFollowed) {
  web->setScrollEnabled(false);
  QSet<double> heights;
  delegate->contentHeightDidChange = [&](WebView& view, double height) {
    view.sizeToFit();
    heights += height;
  };
  web->loadHtml("<body style='margin:0'>公告<div id=seal style='position:absolute;top:0;width:9px'>");
  ASSERT_EQ(end(), "finished");
  web->evaluate("seal.style.height = '500px'");
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return web->height() == 500; }));
  heights.clear();
  for (const int width : {400, 500, 600, 700}) {
    web->evaluate(QString("seal.style.width = '%1px'; var frames = 0;"
                          "const count = () => ++frames < 9 && requestAnimationFrame(count); count()")
                      .arg(width));
    ASSERT_TRUE(comesTrue("frames == 9"));
  }
  EXPECT_EQ(heights, QSet<double>());
}

TEST_F(Web, AViewThatFollowsItsContentShowsItsEndHoweverItBegins) {
  const QString mark = "height:20px;width:320px;background:#f00'></div>";
  for (const auto& [html, height] :
       {std::pair{"<div style='height:1980px'>公告</div><div style='" + mark, 2000},
        {"<div style='height:1980px'></div><div style='" + mark, 2000},
        {"公告<div style='position:absolute;top:380px;" + mark, 400}}) {
    web->removeFromSuperview();
    web = std::make_shared<WebView>(QRectF(0, 0, 320, 200));
    web->setScrollEnabled(false);
    web->delegate = delegate;
    // Its end stands on the screen.
    delegate->contentHeightDidChange = [](WebView& view, double content) {
      if (content > view.height()) view.setFrame({0, 400 - content, 320, content});
    };
    driver.show(web);
    web->loadHtml("<body style='margin:0'>" + html);
    EXPECT_TRUE(waitToSee({100, 390}, Qt::red)) << html.toStdString();
    EXPECT_EQ(web->height(), height);
  }
}

TEST_F(Web, NoPageReadsFilesAndOnlyOwnPagesGetTheOfferedPictures) {
  TestPhotoLibrary library;
  const QString offered =
      WebView::offerPicture(library.add("offered.png", TestPhotoLibrary::plain({7, 7}, Qt::red)));
  const QString secret =
      QUrl::fromLocalFile(library.add("secret.png", TestPhotoLibrary::plain({9, 9}, Qt::red))).toString();
  const QString html = QString(R"(<img src="%1"><img src="%2"><img src="yarrowen-picture:%3"><script>
    var read; fetch('%2').then(() => read = true, () => read = false); open('%2');</script>)")
                           .arg(offered, secret, library.path("secret.png"));
  const QString widths = "[...document.images].map(image => image.naturalWidth).join()";
  delegate->shouldStartLoad = {};
  web->loadHtml(html);
  ASSERT_EQ(end(), "finished");
  EXPECT_EQ(valueOf(widths), "7,0,0");
  EXPECT_TRUE(comesTrue("read === false"));

  pages["/"] = html;
  web->loadUrl(url("/"));
  ASSERT_EQ(end(), "finished");
  EXPECT_EQ(valueOf(widths), "0,0,0");
  EXPECT_TRUE(comesTrue("read === false"));
  web->loadUrl(secret);
  EXPECT_EQ(end(), "failed");
  EXPECT_EQ(web->url(), url("/"));
}

TEST_F(Web, RootWithTheSandboxGetsAFailureInsteadOfAnEnd) {
  if (geteuid() != 0 || !isAloneInProcess()) return;
  qunsetenv("QTWEBENGINE_DISABLE_SANDBOX");
  web->loadHtml("<p>text");
  EXPECT_EQ(end(), "failed");
  EXPECT_EQ(valueOf("1 + 1"), "");
}
