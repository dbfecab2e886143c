#pragma once

#include "api/router.h"
#include "api/shell.h"
#include "app/app_test.h"
#include "directory/person.h"
#include "platform/base/reachability.h"
#include "platform/objects/object_context.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controllers/navigation_controller.h"
#include "protocol/codec/messagex.h"
#include "service/loopback_client.h"
#include "store/account/account_store.h"

#include <gmock/gmock.h>

// The whole program, for the screens about choosing people and about groups.
class GroupsTest : public AppTest {
 protected:
  GroupsTest() {
    network.fate = [this](bool isFromClient, const QByteArray& datagram) {
      const auto header = Messagex::fastParseWithData(datagram);
      const quint16 cmd = header ? header->mCmd : 0;
      if (isFromClient) sent.append(cmd);
      if (cmd == lost) return LoopbackNetwork::Copies{};
      return LoopbackNetwork::Copies{cmd == late ? lateBy : 0};
    };
  }
  ~GroupsTest() override {
    network.fate = nullptr;
    service.im.groups().refusal = service.im.friends().refusal = 0;
    setOnline(true);
    phone.advance(3);
  }

  static std::shared_ptr<NavigationController> stack() { return Shell::shared()->navigationController(); }
  template <class Screen = ViewController>
  static Screen* top() {
    auto shown = stack()->visibleViewController();
    if (const auto above = std::dynamic_pointer_cast<NavigationController>(shown))
      shown = above->topViewController();
    return dynamic_cast<Screen*>(shown.get());
  }
  static Person* named(const QString& name) {
    return accountStore().main().first<Person>({"name = %@", name});
  }
  static QStringList namesOf(const QList<Person*>& persons) {
    QStringList names;
    for (const Person* person : persons) names.append(person->name());
    return names;
  }

  // Somebody else at a client of their own.
  std::shared_ptr<LoopbackClient> other(const QString& person) {
    const auto client = LoopbackClient::make(kPXWServerContext, person);
    client->logIn();
    phone.advance(1);
    return client;
  }
  void open(const std::shared_ptr<ViewController>& screen) {
    router::push(screen);
    phone.advance(1);
  }
  void tap(const QString& text, double wait = 0.7) {
    phone.tapText(text);
    phone.advance(wait);
  }
  // In the line of the text: the mark or button at its right end, or at another place.
  void tapBeside(const QString& text, double x = 298) {
    const View* view = phone.viewShowing(text);
    ASSERT_TRUE(view) << text.toStdString() << " among " << shown();
    phone.tap({x, ScreenDriver::middleOf(*view).y()});
    phone.advance(0.7);
  }
  void tapRightItem() {
    phone.tapView(*top()->navigationItem()->rightItems().front()->view());
    phone.advance(0.7);
  }
  void back() {
    phone.tap({25, 42});
    phone.advance(0.7);
  }
  void retype(const QString& text) {
    phone.key(Qt::Key_A, Qt::ControlModifier);
    phone.type(text);
  }
  // From the first page of the picker.
  void pick(const QStringList& names) {
    tap("群组搜索");
    for (const QString& name : names) {
      if (name != names.first()) phone.tap({150, 42});
      retype(name);
      phone.advance(0.5);
      phone.tap({150, 92});
      phone.advance(0.3);
    }
    tap("取消");
  }
  void setOnline(bool isOnline) {
    Reachability::fix(isOnline ? NetworkKind::kWifi : NetworkKind::kNone);
    phone.advance(0.1);
  }
  std::string shown() const { return phone.texts().join(" | ").toStdString(); }

  QList<quint16> sent;  // commands
  int lost = -1,
      late = -1;  // the command of the packets that never arrive, and of those that take their time
  double lateBy = 1.9;
};

#define EXPECT_SHOWS(text) EXPECT_TRUE(phone.shows(text)) << shown()
#define EXPECT_HIDES(text) EXPECT_FALSE(phone.shows(text)) << shown()
