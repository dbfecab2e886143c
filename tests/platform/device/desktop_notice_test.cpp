#include "platform/device/desktop_notice.h"

#include "support/desktop_bus.h"

#include <QDBusMessage>
#include <QDBusVirtualObject>
#include <set>

namespace {

// A desktop that shows notices.
class Desktop : public QDBusVirtualObject {
 public:
  Desktop() {
    QDBusConnection& connection = DesktopBus::shared().connection;
    isThere = connection.registerVirtualObject("/org/freedesktop/Notifications", this) &&
              connection.registerService("org.freedesktop.Notifications");
  }

  QString introspect(const QString&) const override { return {}; }
  bool handleMessage(const QDBusMessage& call, const QDBusConnection& from) override {
    const auto arguments = call.arguments();
    if (call.member() == "CloseNotification") closed.insert(arguments[0].toUInt());
    if (call.member() != "Notify") return false;
    const quint32 replaced = arguments[1].toUInt();
    lines.append(QString("%1 %2|%3").arg(replaced).arg(arguments[3].toString(), arguments[4].toString()));
    timeOuts.append(arguments[7].toInt());
    from.send(call.createReply(replaced != 0 ? replaced : ++last));
    return true;
  }
  void click(quint32 number) { tell("ActionInvoked", {number, "default"}); }
  void expire(quint32 number) { tell("NotificationClosed", {number, 1u}); }

  bool isThere = false;
  quint32 last = 0;
  QStringList lines;
  QList<int> timeOuts;
  std::set<quint32> closed;

 private:
  static void tell(const QString& what, const QVariantList& arguments) {
    auto signal =
        QDBusMessage::createSignal("/org/freedesktop/Notifications", "org.freedesktop.Notifications", what);
    signal.setArguments(arguments);
    DesktopBus::shared().connection.send(signal);
  }
};

}  // namespace

TEST(DesktopNotice, NamesItsTitleTakesThePlaceOfAnOlderOneTellsOfAClickAndIsWithdrawn) {
  Desktop desktop;
  if (!desktop.isThere) GTEST_SKIP() << "no dbus-daemon";
  QStringList opened;
  auto show = [&](const QString& key, const QString& text, quint32 number) {
    const auto count = desktop.lines.size();
    desktop_notice::show({key, "陈默", text, [&opened, text] { opened.append(text); }});
    EXPECT_TRUE(DesktopBus::wait([&] { return desktop.lines.size() > count; }));
    // The number that the desktop gives has arrived when a click on it counts.
    EXPECT_TRUE(DesktopBus::wait([&] {
      if (opened.contains(text)) return true;
      desktop.click(number);
      return false;
    }));
  };
  show("a", "<b>1 & 2</b>", 1);
  show("b", "two", 2);
  show("a", "three", 1);
  EXPECT_EQ(desktop.lines,
            (QStringList{"0 陈默|&lt;b&gt;1 &amp; 2&lt;/b&gt;", "0 陈默|two", "1 陈默|three"}));
  opened.clear();
  desktop.click(2);
  desktop.click(1);
  EXPECT_TRUE(DesktopBus::wait([&] { return opened.join(' ').endsWith("two three"); }));

  desktop_notice::show({.key = "c", .title = "陈默", .text = "not numbered yet", .stays = true});
  desktop_notice::withdrawAll();
  EXPECT_TRUE(DesktopBus::wait([&] { return desktop.closed == std::set<quint32>{1, 2, 3}; }));
  EXPECT_EQ(desktop.timeOuts, (QList{-1, -1, -1, 0}));
}

TEST(DesktopNotice, SeveralAtOnceOfOneKeyStandAsOneThatCanBeClicked) {
  Desktop desktop;
  if (!desktop.isThere) GTEST_SKIP() << "no dbus-daemon";
  QStringList opened;
  for (const char* text : {"one", "two", "three"})
    desktop_notice::show({"a", "陈默", text, [&opened, text] { opened.append(text); }});
  EXPECT_TRUE(DesktopBus::wait([&] {
    desktop.click(1);
    return opened.contains("three");
  }));
  EXPECT_EQ(desktop.lines, (QStringList{"0 陈默|one", "1 陈默|three"}));
  desktop_notice::withdrawAll();
}

TEST(DesktopNotice, OneKeyIsWithdrawnWithWhatHasExpiredAndMayStillBeListed) {
  Desktop desktop;
  if (!desktop.isThere) GTEST_SKIP() << "no dbus-daemon";
  QStringList opened;
  const auto show = [&](const QString& key, const QString& text, quint32 number) {
    desktop_notice::show({key, "陈默", text, [&opened, text] { opened.append(text); }});
    EXPECT_TRUE(DesktopBus::wait([&] {
      desktop.click(number);
      return opened.contains(text);
    }));
  };
  show("a", "one", 1);
  desktop.expire(1);
  show("b", "two", 2);  // the desktop's answer comes behind that
  show("a", "three", 3);
  desktop_notice::withdraw("a");
  EXPECT_TRUE(DesktopBus::wait([&] { return desktop.closed == std::set<quint32>{1, 3}; }));
  show("a", "four", 4);
  EXPECT_EQ(desktop.lines, (QStringList{"0 陈默|one", "0 陈默|two", "0 陈默|three", "0 陈默|four"}));
  desktop_notice::withdrawAll();
  EXPECT_TRUE(DesktopBus::wait([&] { return desktop.closed == std::set<quint32>{1, 2, 3, 4}; }));
}
