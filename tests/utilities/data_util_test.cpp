#include "utilities/data_util.h"

#include "platform/base/keychain.h"
#include "platform/base/manual_clock.h"
#include "platform/base/notification_center.h"
#include "platform/base/reachability.h"
#include "platform/base/user_defaults.h"
#include "utilities/device.h"
#include "utilities/object_cache.h"

#include <gtest/gtest.h>

#include <QRegularExpression>

TEST(DataUtil, AcceptsTheMailAddressesOfAccounts) {
  for (const char* address : {"a@b.cn", "张三@公司.中国", "A-b.c/d\\e&@x.y.z.a.b.cn"}) {
    EXPECT_TRUE(DataUtil::validateEmailUsernamePattern(address)) << address;
  }
  for (const char* other :
       {"", "a@b", "a+b@c.cn", "a@1.2", "a@x.y.z.a.b.c.cn", "a b@c.cn", "a@b.cn\n", " a@b.cn", "@b.cn"}) {
    EXPECT_FALSE(DataUtil::validateEmailUsernamePattern(other)) << other;
  }
  const QString domain = "@b.cn";
  EXPECT_TRUE(DataUtil::validateEmailUsernamePattern(QString(251, 'a') + domain));
  EXPECT_FALSE(DataUtil::validateEmailUsernamePattern(QString(252, 'a') + domain));
}

TEST(DataUtil, GivesContactSettingsInTheServersUnits) {
  EXPECT_EQ(DataUtil::createContactConf(5, 12), (ContactConf{5, 12}));
  EXPECT_EQ(DataUtil::createContactConf(8, 3), (ContactConf{480, 3}));
  EXPECT_EQ(DataUtil::createContactConf(5, 6), (ContactConf{0, 0}));
}

TEST(DataUtil, ReadsThePatternLock) {
  EXPECT_TRUE(DataUtil::getOpenGesturesPassword().isNull());
  UserDefaults::standard().set(kOpenGesturesPasswordKey, "on");
  EXPECT_EQ(DataUtil::getOpenGesturesPassword(), "on");
  Keychain::shared().setText(kKeychainService, kGesturesPasswordKey, "010509");
  EXPECT_TRUE(DataUtil::getGesturesPassword(QString()).isNull());
  EXPECT_EQ(DataUtil::getGesturesPassword("any"), "010509");
  DataUtil::clearGesturesFromKeyChain();
  EXPECT_TRUE(DataUtil::getGesturesPassword("any").isNull());
}

TEST(DataUtil, NamesTheNetworkAsReachabilityHasIt) {
  Reachability::fix(NetworkKind::kMobile);
  EXPECT_EQ(DataUtil::getCurrentNet(), "wan");
  Reachability::fix(NetworkKind::kNone);
  EXPECT_TRUE(DataUtil::getCurrentNet().isNull());
  Reachability::fix(NetworkKind::kWifi);
  EXPECT_EQ(DataUtil::getCurrentNet(), "wifi");
}

TEST(Device, KeepsItsIdentifier) {
  EXPECT_TRUE(QRegularExpression("^[0-9A-F]{32}$").match(device::deviceId()).hasMatch());
  EXPECT_EQ(device::deviceId(), device::deviceId());
  EXPECT_FALSE(UserDefaults::standard().text("deviceIdentifier").isEmpty());
  EXPECT_EQ(application::appVersion(), "1.5.1414");
}

TEST(Application, AsksForAPushTokenOncePerVersion) {
  QByteArray token;
  const Observation observation =
      observe(application::kDidRegisterForPushNotification,
              [&](const Notification& notice) { token = notice.object.toByteArray(); });
  application::registerPush();
  EXPECT_FALSE(application::isPushRegistered());
  EXPECT_TRUE(token.isNull());
  UserDefaults& defaults = UserDefaults::standard();
  defaults.set(application::kPushTokenSetting, "00ff10");
  application::registerPush();
  EXPECT_TRUE(application::isPushRegistered());
  EXPECT_EQ(token, QByteArray("\x00\xff\x10", 3));
  defaults.set(application::deviceTokenRegisteredKey(), true);
  token.clear();
  application::registerPush();
  EXPECT_TRUE(token.isEmpty());
}

TEST(ObjectCache, LetsTheLeastRecentlyUsedGoAtItsLimits) {
  ManualClock clock;
  ObjectCache cache(10, 3600);
  cache.setObject(QString("a"), "a", 4);
  cache.setObject(QString("b"), "b", 4);
  EXPECT_EQ(cache.objectForKey<QString>("a"), "a");
  cache.setObject(QString("c"), "c", 4);
  EXPECT_EQ(cache.objectForKey<QString>("a"), "a");
  EXPECT_FALSE(cache.objectForKey<QString>("b"));
  EXPECT_FALSE(cache.objectForKey<int>("c")) << "of another type";
  cache.setObject(QString("large"), "large", 11);
  EXPECT_FALSE(cache.objectForKey<QString>("large"));
  cache.setObject(QString("d"), "d");
  clock.advance(3600);
  EXPECT_FALSE(cache.objectForKey<QString>("d"));
}

TEST(ObjectCache, EndsObjectsOutsideItsLockAndAnswersLater) {
  ObjectCache cache;
  struct Model {
    ObjectCache& cache;
    ~Model() { cache.removeObjectForKey("other"); }
  };
  for (const char* key : {"a", "b", "c"}) cache.setObject(std::make_shared<Model>(Model{cache}), key);
  cache.setObject(std::shared_ptr<Model>(), "a");
  cache.removeObjectForKey("b");
  std::optional<int> found;
  cache.setObject(7, "number");
  cache.objectForKey<int>("number", [&](std::optional<int> number) { found = number; });
  ManualClock::settle();
  EXPECT_EQ(found, 7);
  cache.removeAllObjects();
  EXPECT_FALSE(cache.objectForKey<int>("number"));
}
