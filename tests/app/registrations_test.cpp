#include "api/router.h"
#include "app/app_test.h"
#include "support/print_qt.h"

#include <QScopedValueRollback>

namespace {

using Registrations = AppTest;

TEST_F(Registrations, ARouteWithoutAScreenIsFoundAndLeadsNowhere) {
  signIn("linyue");
  ASSERT_EQ(registrations::missing(), QStringList());
  const QScopedValueRollback route(router::openAbout);
  router::openAbout.with({});
  EXPECT_EQ(registrations::missing().filter("router.h:").size(), 1);
  const QStringList before = phone.texts();
  router::openAbout();
  phone.advance(1);
  EXPECT_EQ(phone.texts(), before);
}

}  // namespace
