#include "app/app_test.h"
#include "directory/person.h"
#include "platform/base/reachability.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "ui_kit/status/hp_progress_hud.h"

namespace {

using ComingAndGoing = AppTest;

TEST_F(ComingAndGoing, ANetworkThatIsLostAndBackInOneTurnLeavesTheUserOnline) {
  signIn("linyue");
  Reachability::fix(NetworkKind::kNone);
  Reachability::fix(NetworkKind::kWifi);
  phone.advance(20);
  EXPECT_EQ(SessionContext::contextWithIdentifier(kWServerContext).connectState(),
            SessionContext::kConnected);
  EXPECT_TRUE(Accountx::currentAccount()->person()->isOnline());
}

TEST_F(ComingAndGoing, AChangedPasswordIsOfferedNoMoreAndNothingOfTheAccountStays) {
  signIn("linyue");
  const std::weak_ptr<ViewController> tab = main()->selectedViewController();
  const Person* own = Accountx::currentAccount()->person();
  HPProgressHUD::show();
  sendAway("linyue", 5);
  phone.advance(1);
  EXPECT_EQ(form()->typedPassword(), QString(""));
  EXPECT_FALSE(HPProgressHUD::isVisible());
  EXPECT_TRUE(tab.expired());
  EXPECT_TRUE(own->isGone());
}

TEST_F(ComingAndGoing, WhoSignsInWhileTheLastScreensLeaveGetsHisOwn) {
  signIn("linyue");
  main()->logoutAndBackToLogoWithoutNotice();
  phone.advance(0.15);
  ASSERT_FALSE(main());
  form()->login();
  phone.advance(2);
  ASSERT_TRUE(main());
  EXPECT_TRUE(main()->view()->window());
}

TEST_F(ComingAndGoing, WorkThatWasWaitingGoesOnForTheAccountThatHasSignedOut) {
  signIn("linyue");
  qint64 personId = 0;
  const auto handler = forThisAccount([&] { personId = Accountx::currentAccount()->personId(); });
  main()->dismissSelfAnimated(false);
  handler();
  EXPECT_EQ(personId, idOf("linyue"));
  EXPECT_EQ(Accountx::currentAccount()->personId(), 0);
}

}  // namespace
