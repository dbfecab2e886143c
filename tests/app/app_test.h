#pragma once

#include "api/accountx.h"
#include "app/app_delegate.h"
#include "app/login/login_form.h"
#include "app/tabs/main_controller.h"
#include "platform/base/user_defaults.h"
#include "platform/views/tree/window_stack.h"
#include "protocol/codec/records/message_ack.h"
#include "service/sessions/loopback_network.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>

// The whole program in the hand of a test, with its servers in the same process. It is started once for all
// tests; each begins and ends at the login screen.
class AppTest : public testing::Test {
 protected:
  struct World {
    ScreenDriver phone;
    LoopbackService service;
    LoopbackNetwork network{service};
    World() {
      phone.window->setHidden(true);
      UserDefaults::standard().set(Accountx::kServerHost, QString("127.0.0.1"));
      UserDefaults::standard().set(Accountx::kServerPort, QString::number(LoopbackService::kPort));
      AppDelegate::shareDelegate().didFinishLaunching(true);
      phone.advance(1);
      phone.keepPicture("guide");
      phone.key(Qt::Key_Return);  // the pages of the first start
      phone.advance(1);
    }
  };
  static World& world() {
    static auto* world = new World;  // the program's own windows and sessions end with the process
    return *world;
  }

  AppTest() : phone(world().phone), service(world().service), network(world().network) {}
  ~AppTest() override {
    network.fate = nullptr;
    service.im.loginAnswer.reset();
    if (main()) main()->dismissSelfAnimated(false);
    phone.advance(1);
    while (const auto alert = TQAlertView::currentAletView()) {
      alert->dismissWithClickedButtonIndex(0);
      phone.advance(1);
    }
  }

  static std::shared_ptr<MainController> main() { return AppDelegate::shareDelegate().tabController(); }
  static LoginForm* form() { return find<LoginForm>(*AppDelegate::shareDelegate().window()); }

  void signIn(const QString& person, const QString& password = LoopbackService::kPassword) {
    ASSERT_TRUE(form()) << phone.texts().join(" | ").toStdString();
    form()->setName(person + '@' + Organisation::kDomain);
    form()->setPassword(false);
    phone.tapText("密码");
    phone.type(password);
    phone.key(Qt::Key_Return);
    phone.advance(1);
  }
  quint32 idOf(const QString& person) const {
    return service.organisation.personWithAccount(person + '@' + Organisation::kDomain)->id;
  }
  // The server ends the user's session and tells why.
  void sendAway(const QString& person, quint32 code) {
    MessageAck order;
    order.setCmd(5);
    order.mAck = code;
    for (ClientSession* session : service.im.sessionsOf(idOf(person))) session->dismiss(order);
    phone.advance(1);
  }

  ScreenDriver& phone;
  LoopbackService& service;
  LoopbackNetwork& network;

 private:
  template <class Wanted>
  static Wanted* find(View& view) {
    if (auto* found = dynamic_cast<Wanted*>(&view)) return found;
    for (const auto& subview : view.subviews()) {
      if (auto* found = find<Wanted>(*subview)) return found;
    }
    return nullptr;
  }
};
