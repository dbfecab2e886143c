#include "app/notices/notices_test.h"

#include "api/router.h"
#include "api/shell.h"
#include "platform/device/desktop.h"
#include "platform/device/system_sound.h"
#include "platform/device/web/web_view.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "store/conversations/base_chat.h"

#include <QClipboard>
#include <QDeadlineTimer>
#include <QGuiApplication>

NoticesTest::NoticesTest() {
  desktop::setUrlOpener([this](const QString& url) { return handedOver.append(url), true; });
  system_sound::setPlayer([this](const QString& name) { sounds += name == "msg"; });
  signIn("linyue");
  phone.advance(3);
}

NoticesTest::~NoticesTest() {
  desktop::setUrlOpener({});
  system_sound::setPlayer({});
}

void NoticesTest::signOut() {
  Shell::shared()->logout();
  phone.advance(1);
  phone.key(Qt::Key_Return);
  phone.advance(3);
  ASSERT_FALSE(main());
}

void NoticesTest::push(BaseChat* item) {
  router::openItem(item);
  phone.advance(1);
}

void NoticesTest::tapRightItem() {
  phone.tapView(*top()->navigationItem()->rightItems().at(0)->view());
  phone.advance(1);
}

QString NoticesTest::valueOf(WebView& page, const QString& script) {
  const auto value = std::make_shared<std::optional<QString>>();
  EXPECT_TRUE(comesTrue([&] { return !page.isLoading(); }));
  page.evaluate(script, [value](const QString& result) { *value = result; });
  EXPECT_TRUE(comesTrue([&] { return value->has_value(); }));
  return value->value_or("");
}

bool NoticesTest::comesToHold(WebView& page, const QString& condition) {
  return comesTrue([&] { return valueOf(page, "!!(" + condition + ')') == "true"; });
}

// A page takes clicks only once it has been painted, and only as far as it has grown with its text.
void NoticesTest::click(WebView& page, const QString& selector) {
  const QString place = QString(
                            "(r => [r.x + r.width / 2, r.y + r.height / 2])(document.querySelector(`%1`)"
                            ".getBoundingClientRect())")
                            .arg(selector);
  ASSERT_TRUE(comesToHold(page, place + "[1] < innerHeight"));
  const QStringList middle = valueOf(page, place + ".join()").split(',');
  ASSERT_EQ(middle.size(), 2);
  ASSERT_TRUE(comesTrue([&] {
    const QImage picture = page.snapshot(1);
    QImage blank = picture;
    blank.fill(Qt::white);
    return picture.copy(0, 5, picture.width(), 400) != blank.copy(0, 5, picture.width(), 400);
  }));
  valueOf(page, "0");  // it may be painted a moment before it hears them
  phone.tap(page.convert(QPointF(middle[0].toDouble(), middle[1].toDouble()), nullptr));
}

void NoticesTest::writeIn(WebView& page, const QString& selector) {
  const QString isThere = QString("document.activeElement == document.querySelector(`%1`)").arg(selector);
  ASSERT_TRUE(comesTrue([&] {  // a page that has just come may not hear it yet
    click(page, selector);
    return page.textInput() && valueOf(page, isThere) == "true";
  }));
  phone.type("a");
}

bool NoticesTest::copiesAll(WebView& page, const QString& selector, const QString& text) {
  click(page, selector);
  return comesTrue([&] {  // a page that has just come may not hear them yet
    phone.key(Qt::Key_A, Qt::ControlModifier);
    phone.key(Qt::Key_C, Qt::ControlModifier);
    valueOf(page, "0");
    return QGuiApplication::clipboard()->text() == text;
  });
}

void NoticesTest::keepPicture(WebView& page, const QString& name) {
  if (!qEnvironmentVariableIsSet("YARROWEN_PICTURES")) return;
  for (QDeadlineTimer painted(700); !painted.hasExpired();) valueOf(page, "0");
  phone.keepPicture(name);
}
