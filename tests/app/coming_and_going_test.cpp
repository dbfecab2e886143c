#include "api/requests/comm_manager.h"
#include "api/services/advertising/ad_pictures.h"
#include "app/app_test.h"
#include "app/login/gd_guide_view_controller.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "platform/base/folders.h"
#include "platform/base/localized.h"
#include "platform/base/notification_center.h"
#include "platform/base/reachability.h"
#include "platform/device/system_sound.h"
#include "platform/objects/object_context.h"
#include "platform/views/tree/application_notices.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "store/conversations/single_chat_detail.h"
#include "store/records/messages/base_chat_send_vo.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/device.h"
#include "utilities/files.h"
#include "utilities/views.h"

#include <QFileInfo>

#include <QScopedValueRollback>
#include <QScopeGuard>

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

// The work that follows the loss takes the new session down, at times just after it has come up: one round in
// seven would stay offline.
TEST_F(ComingAndGoing, ANetworkThatIsLostWhileItChangesLeavesTheUserOnline) {
  signIn("linyue");
  for (int round = 0; round < 20; ++round) {
    for (const auto kind : {NetworkKind::kMobile, NetworkKind::kNone, NetworkKind::kWifi}) {
      Reachability::fix(kind);
    }
    phone.advance(20);
    ASSERT_EQ(SessionContext::contextWithIdentifier(kWServerContext).connectState(),
              SessionContext::kConnected)
        << round;
  }
}

TEST_F(ComingAndGoing, APushTokenIsKeptAndGoesOutWithTheLogin) {
  UserDefaults& defaults = UserDefaults::standard();
  defaults.set(application::kPushTokenSetting, "00AB 12CD");
  postNotification(kApplicationWillResignActiveNotification);
  postNotification(kApplicationDidBecomeActiveNotification);
  EXPECT_TRUE(defaults.flag(application::deviceTokenRegisteredKey()));
  bool isSent = false;
  network.fate = [&](bool isFromClient, const QByteArray& datagram) {
    if (isFromClient && datagram.contains("00ab12cd")) isSent = true;
    return LoopbackNetwork::Copies{0};
  };
  signIn("linyue");
  phone.advance(3);
  network.fate = nullptr;
  EXPECT_TRUE(isSent);
  for (const QString& key : {application::kPushTokenSetting, application::kDeviceTokenKey,
                             application::deviceTokenRegisteredKey()})
    defaults.remove(key);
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

TEST_F(ComingAndGoing, ViewsThatWaitToBeUsedAgainGoWithTheAccountAndWhenMemoryIsShort) {
  signIn("linyue");
  views::prepareForReuse(std::make_shared<View>());
  postNotification(kApplicationDidReceiveMemoryWarningNotification);
  EXPECT_FALSE(views::reuseView<View>());
  views::prepareForReuse(std::make_shared<View>());
  main()->logoutAndBackToLogoWithoutNotice();
  phone.advance(1);
  EXPECT_FALSE(views::reuseView<View>());
}

TEST_F(ComingAndGoing, WhoIsWelcomeOnlyToReadStaysBarredThroughTheRefresh) {
  const QScopedValueRollback<std::optional<quint32>> answer(service.im.loginAnswer, 4);
  signIn("linyue");
  phone.advance(2);
  EXPECT_TRUE(Accountx::currentAccount()->person()->personState() & kStateNoChat);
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

TEST_F(ComingAndGoing, WhoLeavesWhileMissedMessagesComeLeavesNoAlertToTheNextUser) {
  QStringList sounds;
  system_sound::setPlayer([&](const QString& name) { sounds += name; });
  const auto silence = qScopeGuard([] { system_sound::setPlayer({}); });
  for (int i = 0; i < 60; ++i) {
    BaseChatSendVo text;
    text.type = 1;
    text.recverIds = {idOf("linyue")};
    text.context = QString::number(i);
    service.im.chat().sendText(idOf(i % 3 == 0 ? "suqing" : i % 3 == 1 ? "zhangwei" : "gaofei"), text);
  }
  network.fate = [come = 0](bool isFromClient, const QByteArray& datagram) mutable {
    if (!isFromClient && quint8(datagram[3]) == 214) ++come;  // a missed message
    return come > 50 ? LoopbackNetwork::Copies{} : LoopbackNetwork::Copies{0};
  };
  signIn("linyue");
  phone.advance(2);
  ASSERT_EQ(accountStore().main().count<SingleChatDetail>(), 40) << "a part of them has been stored";
  main()->logoutAndBackToLogoWithoutNotice();
  phone.advance(1);
  network.fate = nullptr;
  ASSERT_TRUE(sounds.isEmpty());

  signIn("chenmo");
  phone.advance(2);
  ASSERT_TRUE(main()) << phone.texts().join(" | ").toStdString();
  CommManager::getMessage({1}, {}, {});  // has gone from the server
  phone.advance(1);
  EXPECT_EQ(sounds, QStringList()) << "nobody has written to him";
}

TEST_F(ComingAndGoing, AFolderThatBecomesTheHomeKeepsWhatItHeld) {
  const QString own = folders::home() + "/tmp/thesis.txt";
  files::createFolder(QFileInfo(own).path());
  ASSERT_TRUE(files::writeAtomically(own, "chapter 1"));
  signIn("linyue");
  main()->dismissSelfAnimated(false);
  phone.advance(1);
  EXPECT_TRUE(QFile::remove(own));
}

TEST_F(ComingAndGoing, ThePagesOfTheFirstStartFollowAClickAndEndWithTheirButton) {
  GDGuideViewController::show();
  phone.advance(1);
  std::vector<QColor> pages{phone.pixel({10, 300})};
  for (int click = 0; click < 3; ++click) {
    phone.doubleTap({160, 200});  // is no two pages
    phone.advance(1);
    pages.push_back(phone.pixel({10, 300}));
  }
  EXPECT_NE(pages[0], pages[1]);
  EXPECT_NE(pages[1], pages[2]);
  EXPECT_EQ(pages[2], pages[3]) << "the last one stays";
  phone.tapText("立即体验");
  phone.advance(1);
  EXPECT_FALSE(phone.shows("安全可靠"));
}

TEST_F(ComingAndGoing, TheLaunchPictureGoesByItselfAndHoldsUpNobodyWhoTypes) {
  QImage picture(320, 568, QImage::Format_RGB32);
  picture.fill(Qt::magenta);
  files::createFolder(QFileInfo(ad_pictures::launchFile()).path());
  ASSERT_TRUE(picture.save(ad_pictures::launchFile()));
  GDGuideViewController::showAdGuid();
  phone.advance(1);
  EXPECT_EQ(phone.pixel({160, 300}), QColor(Qt::magenta));
  phone.advance(5);
  EXPECT_NE(phone.pixel({160, 300}), QColor(Qt::magenta));

  form()->setName("linyue@yunshan.example");
  form()->setPassword(false);
  for (const double shownFor : {0.1, 1.0}) {
    GDGuideViewController::showAdGuid();
    form()->moveCaret();
    phone.advance(shownFor);
    phone.type(LoopbackService::kPassword);
    phone.key(Qt::Key_Return);
    phone.advance(1);
    ASSERT_TRUE(main());
    EXPECT_EQ(phone.pixel({160, 300}) == QColor(Qt::magenta), shownFor < 0.5);
    phone.advance(5);
    main()->dismissSelfAnimated(false);
    phone.advance(1);
    form()->setPassword(false);
  }

  // A click means the login screen as well, but nothing of a signed-in user that can't be seen.
  GDGuideViewController::showAdGuid();
  phone.advance(1);
  phone.tap({160, 284});
  phone.type("ab");
  phone.key(Qt::Key_Tab);  // password managers are that fast
  phone.type("cd");
  EXPECT_TRUE(form()->name().contains("ab"));
  EXPECT_EQ(form()->typedPassword(), "cd");
  phone.advance(5);
  signIn("linyue");
  GDGuideViewController::showAdGuid();
  phone.advance(1);
  phone.tap({280, 550});
  phone.advance(5);
  EXPECT_FALSE(phone.shows(localized("myInformation")));
}

TEST_F(ComingAndGoing, WhoWritesANameWhileTheLastScreensLeaveKeepsTheCaret) {
  signIn("linyue");
  main()->logoutAndBackToLogoWithoutNotice();
  phone.advance(0.3);
  phone.tap({160, 284});
  phone.type("a");
  phone.advance(1);
  phone.type("b");
  EXPECT_TRUE(form()->name().contains("ab")) << form()->name().toStdString();
}

TEST_F(ComingAndGoing, WhoseAccountWasClosedForAWhileSignsInAgainByKeysAlone) {
  signIn("linyue");
  const QString name = Accountx::currentAccount()->name();
  const auto signInByKeys = [&] {
    for (int press = 0; press < 2; ++press) {  // has read why, and is in a hurry
      phone.key(Qt::Key_Return);
      phone.advance(1);
    }
    phone.type(name);
    phone.key(Qt::Key_Tab);
    phone.type("yunshan");
    phone.key(Qt::Key_Return);
    phone.advance(3);
  };
  sendAway("linyue", 4);
  phone.advance(1);
  service.im.loginAnswer = 3;
  signInByKeys();
  EXPECT_TRUE(phone.shows(localized("loginYarrowenFirbid")));
  service.im.loginAnswer.reset();
  signInByKeys();
  EXPECT_TRUE(main());
}

TEST_F(ComingAndGoing, TheLoginScreenLeadsToItsSettingsAndForgetsAnAccountOnRequest) {
  signIn("linyue");
  const QString name = Accountx::currentAccount()->name();
  main()->dismissSelfAnimated(false);
  phone.advance(1);
  phone.tapText("登录设置");
  phone.advance(1);
  EXPECT_FALSE(form());
  const QColor bar = phone.pixel({250, 62});
  EXPECT_NEAR(bar.red(), 79, 2);
  EXPECT_NEAR(bar.green(), 182, 2);
  phone.key(Qt::Key_Escape);
  phone.advance(1);

  form()->deleteName(name);
  phone.advance(1);
  phone.tapText(localized("delete"));
  phone.advance(1);
  EXPECT_FALSE(Accountx::savedAccountWithName(name));
  EXPECT_EQ(form()->name(), "");
}

}  // namespace
