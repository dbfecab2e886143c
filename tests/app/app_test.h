#pragma once

#include "api/accountx.h"
#include "app/app_delegate.h"
#include "app/login/login_form.h"
#include "app/tabs/main_controller.h"
#include "platform/base/user_defaults.h"
#include "platform/views/tree/window_stack.h"
#include "service/sessions/loopback_network.h"
#include "support/screen_driver.h"
#include "ui_kit/alerts/tq_alert_view.h"

#include <gtest/gtest.h>

// The whole program in the hand of a test, with its servers in the same process. It is started once for all
// tests; each begins and ends at the login screen.
class AppTest : public testing::Test {
 protected:
  AppTest();
  ~AppTest() override;

  static std::shared_ptr<MainController> main();
  static LoginForm* form();
  // As in the login settings.
  static void useLoopbackService();
  // At the login screen: the phone forgets everybody who has used it.
  static void renewPhone();

  void signIn(const QString& person, const QString& password = LoopbackService::kPassword);
  quint32 idOf(const QString& person) const;
  // The server ends the user's session and tells why.
  void sendAway(const QString& person, quint32 code);

  ScreenDriver& phone;
  LoopbackService& service;
  LoopbackNetwork& network;

 private:
  struct World;
  static World& world();
};
