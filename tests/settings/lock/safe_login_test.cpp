#include "api/accountx.h"
#include "api/shell.h"
#include "platform/base/keychain.h"
#include "platform/base/user_defaults.h"
#include "platform/views/controllers/navigation_controller.h"
#include "settings/lock/safe_login_view_controller.h"
#include "support/screen_driver.h"
#include "support/test_home.h"
#include "utilities/data_util.h"
#include "utilities/theme.h"
#include "utilities/utility.h"

#include <gtest/gtest.h>

TEST(SafeLogin, OnlyTheAccountsPasswordRemovesThePatternLock) {
  struct Lock : Shell {
    void dismissOverWindow() override { ++dismissals; }
    int dismissals = 0;
  };
  const TestHome home;
  const auto lock = std::make_shared<Lock>();
  Shell::install(lock);
  auto account = std::make_shared<Accountx>();
  account->setName("linyue@yunshan.com");
  account->setPassword(Utility::md5("secret"));
  account->setAccount(account->name());
  account->setKeepPassword(false);
  account->saveToFile();
  Accountx::setCurrentAccount(account);
  Keychain::shared().setText(kKeychainService, kGesturesPasswordKey, "010203");
  UserDefaults::standard().set(kOpenGesturesPasswordKey, QString("on"));

  ThemeManager::setTheme();
  ScreenDriver phone;
  const auto screen = SafeLoginViewController::make();
  screen->setNeedbackButton(true);
  screen->setNeedResetKeepPassword(true);
  phone.show(NavigationController::withRoot(screen));
  phone.advance(1);
  phone.type("Secret");
  phone.keepPicture("safe-login");
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_TRUE(phone.shows("帐号或密码错误！"));
  EXPECT_EQ(DataUtil::getOpenGesturesPassword(), "on");
  phone.tapText("确定");
  phone.advance(1);

  phone.tapText("密码");
  phone.type("secret");
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_EQ(lock->dismissals, 1);
  EXPECT_EQ(DataUtil::getOpenGesturesPassword(), "off");
  EXPECT_EQ(DataUtil::getGesturesPassword(""), "");
  EXPECT_TRUE(Accountx::savedAccountWithName(account->name())->keepPassword());
  Accountx::setCurrentAccount(nullptr);
  Shell::install(nullptr);
}
