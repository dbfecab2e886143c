#include "ui_kit/status/connect_state_view.h"

#include "api/singleton_object.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>

// What the user sees right after a change, and two seconds later.
TEST(ConnectStateView, TellsOfWorkAtOnceAndOfItsEndWhenThatLasts) {
  ScreenDriver phone;
  SingletonObject::setQNetWorkStatus(1);
  const auto view = std::make_shared<ConnectStateView>();
  phone.show(view);
  const struct {
    int state;
    const char* atOnce;
    const char* later;
  } kChanges[] = {
      {1, "连接中...", "连接中..."}, {3, "", ""},
      {1, "连接中...", nullptr},     {2, "接收中...", nullptr},
      {3, "接收中...", ""},          {1, "连接中...", nullptr},
      {0, "连接中...", "未连接"},    {1, "连接中...", nullptr},
      {3, "连接中...", nullptr},     {1, "连接中...", "连接中..."},
  };
  for (const auto& [state, atOnce, later] : kChanges) {
    SCOPED_TRACE(state);
    view->setConnectState(state);
    phone.advance(0.1);
    EXPECT_EQ(phone.texts().join(' '), atOnce);
    if (!later) continue;
    phone.advance(2.5);
    EXPECT_EQ(phone.texts().join(' '), later);
  }
  SingletonObject::setQNetWorkStatus(0);
  view->setConnectState(0);
  phone.settle();
  EXPECT_TRUE(view->isHidden()) << "without a network the list says so itself";
}
