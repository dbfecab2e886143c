#include "api/services/login/login_service.h"
#include "platform/base/site_settings.h"
#include "platform/base/user_defaults.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/editing/clipboard.h"
#include "settings/login/more_choose_controller.h"
#include "support/screen_driver.h"
#include "ui_kit/alerts/tq_alert_view.h"
#include "utilities/theme.h"

#include <gtest/gtest.h>

TEST(LoginSettings, AreStoredAtOnceAndGoBackToTheirDefaults) {
  auto& settings = UserDefaults::standard();
  for (const QString& key : {LoginService::kAllowMultLogin, LoginService::kAllowSound,
                             LoginService::kAllowShake, Accountx::kServerHost, Accountx::kServerPort}) {
    settings.remove(key);
  }
  const SiteSettingsOverride site({"routeHosts"}, "route.example, Yunshan.com = route.yunshan.com");
  ThemeManager::setTheme();
  ScreenDriver phone;
  const auto account = std::make_shared<Accountx>();
  account->setName("linyue@yunshan.com");
  const auto stack = NavigationController::withRoot(std::make_shared<ViewController>());
  phone.show(stack);
  stack->pushViewController(MoreChooseController::withAccount(account), false);
  phone.advance(1);
  phone.keepPicture("login-settings");
  EXPECT_TRUE(settings.has(LoginService::kAllowSound) && settings.flag(LoginService::kAllowSound));
  EXPECT_TRUE(phone.shows("route.yunshan.com"));
  EXPECT_TRUE(phone.shows("80"));

  // The switch of the second row.
  phone.tap({280, ScreenDriver::middleOf(*phone.viewShowing("声音")).y()});
  EXPECT_FALSE(settings.flag(LoginService::kAllowSound, true));

  const auto edit = [&](const QString& row, const QString& text) {
    phone.tapText(row);
    phone.advance(1);
    phone.key(Qt::Key_A, Qt::ControlModifier);
    if (text.back().isSpace()) {  // copied with what stood behind it
      clipboard::setText(text);
      phone.key(Qt::Key_V, Qt::ControlModifier);
    } else {
      phone.type(text);
    }
    phone.keepPicture("login-host");
    phone.tapText("完成");
    phone.advance(1);
  };
  const auto refused = [&](const QString& row, const QString& text, const QString& notice) {
    edit(row, text);
    EXPECT_TRUE(phone.shows(notice)) << qPrintable(text);
    phone.tapText("确定");
    phone.advance(1);
    phone.key(Qt::Key_Escape);
    phone.advance(1);
  };
  refused("服务器地址:", "http://10.0.0.1:80/", "请输入正确的服务器地址！");
  refused("服务器地址:", "10.0.0.1：80", "请输入正确的服务器地址！");  // by a Chinese input method
  refused("服务器端口:", "99999", "请输入正确的端口！");
  edit("服务器地址:", " 10.0.0.1 \r\n");
  edit("服务器端口:", "8080 ");
  EXPECT_EQ(settings.text(Accountx::kServerPort), "8080");
  edit("服务器端口:", "19x2000");
  EXPECT_EQ(settings.text(Accountx::kServerHost), "10.0.0.1");
  EXPECT_EQ(settings.text(Accountx::kServerPort), "19200");
  EXPECT_TRUE(phone.shows("10.0.0.1"));

  for (const char* answer : {"取消", "确定"}) {
    EXPECT_EQ(settings.text(Accountx::kServerHost), "10.0.0.1");
    phone.tapText("恢复默认设置");
    phone.advance(1);
    phone.tapText(answer);
    phone.advance(1);
  }
  EXPECT_TRUE(phone.shows("route.yunshan.com"));
  EXPECT_FALSE(settings.has(Accountx::kServerHost));
  account->setName("linyue@qinghe.com");
  EXPECT_EQ(Accountx::serverHostWithAccount(account), "route.example");

  // Started with an address and no site settings: that address is all there is.
  const SiteSettingsOverride none({"routeHosts"}, "");
  edit("服务器地址:", "10.0.0.1");
  phone.tapText("恢复默认设置");
  phone.advance(1);
  phone.tapText("确定");
  phone.advance(1);
  EXPECT_TRUE(phone.shows("没有默认的服务器"));
  phone.tapText("确定");
  phone.advance(1);
  EXPECT_EQ(settings.text(Accountx::kServerHost), "10.0.0.1");
}
