#include "platform/base/reachability.h"

#include "platform/base/manual_clock.h"
#include "platform/base/notification_center.h"
#include "support/desktop_bus.h"

#include <atomic>
#include <QDBusMessage>
#include <QDBusObjectPath>
#include <QDBusVariant>
#include <QDBusVirtualObject>
#include <QThread>

namespace {

enum State : uint { kDisconnected = 20, kDisconnecting = 30, kConnecting = 40, kLocal = 50, kConnected = 70 };

// As the system's bus shows it. It answers on a thread of its own: whoever asks waits.
class NetworkManager final : public QDBusVirtualObject {
 public:
  explicit NetworkManager(const QDBusConnection& bus) : bus_(bus) {
    bus_.registerVirtualObject(kPath, this, QDBusConnection::SubPath);
    bus_.registerService(kName);
    moveToThread(&thread_);
    thread_.start();
  }
  ~NetworkManager() override {
    thread_.quit();
    thread_.wait();
  }

  void tell(State state) {
    state_ = state;
    bus_.send(QDBusMessage::createSignal(kPath, "org.freedesktop.DBus.Properties", "PropertiesChanged")
              << QString(kName) << QVariantMap{{"State", uint(state)}} << QStringList());
  }

 private:
  static constexpr char kPath[] = "/org/freedesktop/NetworkManager";
  static constexpr char kName[] = "org.freedesktop.NetworkManager";

  QString introspect(const QString&) const override { return {}; }
  bool handleMessage(const QDBusMessage& message, const QDBusConnection& bus) override {
    const QVariantMap all{{"State", state_.load()},
                          {"Connectivity", 4U},
                          {"PrimaryConnection", QVariant::fromValue(QDBusObjectPath("/"))},
                          {"Metered", 4U}};
    if (message.member() == "GetAll") return bus.send(message.createReply(QVariant(all)));
    if (message.member() != "Get") return false;
    const QDBusVariant one(all.value(message.arguments().value(1).toString()));
    return bus.send(message.createReply(QVariant::fromValue(one)));
  }

  QDBusConnection bus_;
  std::atomic<uint> state_ = kConnected;
  QThread thread_;
};

}  // namespace

TEST(Reachability, ANetworkIsLostWithItsInterfaceAndBackWhenTheSystemSaysSo) {
  const DesktopBus& bus = DesktopBus::shared();
  if (!bus.isThere) GTEST_SKIP() << "no dbus-daemon";
  qputenv("DBUS_SYSTEM_BUS_ADDRESS", bus.address);
  NetworkManager manager(bus.connection);
  ManualClock clock;
  bool hasLink = true;
  int looks = 0, changes = 0;
  Reachability::start([&] { return ++looks, hasLink; });
  const Observation heard = observe(kReachabilityChangedNotification, [&](const auto&) { ++changes; });
  const auto tellAndWait = [&](State state, const auto& isHeard) {
    manager.tell(state);
    EXPECT_TRUE(DesktopBus::wait(isHeard)) << state;
  };

  // The interface goes only after the one word that is said of it.
  tellAndWait(kDisconnecting, [&] { return looks == 1; });
  EXPECT_EQ(Reachability::kind(), NetworkKind::kWifi);
  hasLink = false;
  manager.tell(kDisconnected);
  clock.advance(2);
  EXPECT_EQ(Reachability::kind(), NetworkKind::kNone);
  EXPECT_EQ(changes, 1);

  // A cable that the system leaves to others.
  hasLink = true;
  clock.advance(2);
  EXPECT_EQ(Reachability::kind(), NetworkKind::kWifi);
  EXPECT_EQ(changes, 2);

  // Nothing that the system tries beside it in vain disturbs the sessions.
  for (const State state : {kConnecting, kDisconnected}) {
    looks = 0;
    tellAndWait(state, [&] { return looks == 1; });
  }
  EXPECT_EQ(changes, 2);

  // The sessions begin anew, though a tunnel has looked like a network all the while.
  tellAndWait(kConnected, [&] { return changes == 3; });
  looks = 0;
  clock.advance(60);
  EXPECT_EQ(looks, 0);
  EXPECT_EQ(changes, 3);

  // Where there are bridges for virtual machines, the system never calls itself disconnected.
  hasLink = false;
  tellAndWait(kLocal, [&] { return changes == 4; });
  EXPECT_EQ(Reachability::kind(), NetworkKind::kNone);
  tellAndWait(kConnected, [&] { return changes == 5; });
  EXPECT_EQ(Reachability::kind(), NetworkKind::kWifi);
  Reachability::fix(NetworkKind::kWifi);  // it is not asked any more
}

TEST(Reachability, TellsWhenTheKindOfNetworkChanges) {
  int changes = 0;
  const Observation observation = observe(kReachabilityChangedNotification, [&](auto&) { ++changes; });
  EXPECT_EQ(Reachability::kind(), NetworkKind::kWifi);
  Reachability::fix(NetworkKind::kNone);
  Reachability::fix(NetworkKind::kNone);
  EXPECT_EQ(changes, 1);
  Reachability::fix(NetworkKind::kWifi);
  EXPECT_EQ(changes, 2);
}
