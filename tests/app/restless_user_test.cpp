#include "api/router.h"
#include "app/app_test.h"
#include "directory/person.h"
#include "platform/base/reachability.h"
#include "platform/device/desktop.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controls/control.h"
#include "platform/views/lists/table_view_cell.h"
#include "platform/views/tree/application_notices.h"
#include "service/site_values.h"
#include "settings/lock/pattern_lock.h"
#include "store/account/account_store.h"
#include "store/conversations/recent_chat.h"
#include "support/test_camera.h"
#include "support/test_photo_library.h"
#include "support/test_sound.h"
#include "utilities/theme.h"

#include <map>
#include <QRandomGenerator>
#include <set>

namespace {

// Somebody who touches everything, faster than screens can follow, while others write and the network comes
// and goes. Whatever it leads to, the program stays up. RESTLESS_SEED and RESTLESS_STEPS look further.
class RestlessUser : public AppTest {
 protected:
  // No link may open the browser of whoever runs this.
  RestlessUser() {
    service.tellHistory();
    for (const char* name : {"旅行/湖.jpg", "白板.png"})
      library.add(name, TestPhotoLibrary::plain({400, 300}, Qt::blue));
    desktop::setUrlOpener([](const QString&) { return true; });
  }
  ~RestlessUser() override {
    desktop::setUrlOpener({});
    pattern_lock::setPattern("");
  }

  int random(int most) { return int(chance.bounded(most)); }
  QPointF anywhere() { return {double(random(320)), double(random(568))}; }

  void act() {
    switch (random(20)) {
      case 0:
        return phone.drag(anywhere(), anywhere(), random(5) * 0.1 + 0.02);
      case 1:
        return phone.drag({double(random(30)), double(random(568))}, anywhere(), 0.1);
      case 2:
        return phone.wheel(anywhere(), {0, double(random(800) - 400)});
      case 3:
        return phone.longPress(anywhere());
      case 4:
        return phone.doubleTap(anywhere());
      case 5:
        return phone.type(QStringList{"a", "@", "你好", "😀", " "}[random(5)]);
      case 6: {
        constexpr int kKeys[] = {Qt::Key_Escape, Qt::Key_Return, Qt::Key_Backspace,
                                 Qt::Key_Tab,    Qt::Key_Up,     Qt::Key_Down};
        phone.key(kKeys[random(int(std::size(kKeys)))]);
        return;
      }
      case 14:
      case 15:
      case 16:
      case 17:
      case 18:
        return trySomethingNew();
      case 7: {
        const QStringList texts = phone.texts();
        View* const shown = texts.isEmpty() ? nullptr : phone.viewShowing(texts[random(int(texts.size()))]);
        if (shown) phone.tapView(*shown);
        return;
      }
      case 8: {
        BaseChatSendVo text;
        text.type = 1;
        text.recverIds = {idOf("linyue")};
        text.context = QString::number(random(1000));
        return service.im.chat().sendText(idOf("chenmo"), text);
      }
      case 9: {  // a finger that stays while something else happens
        phone.press(anywhere());
        phone.move(anywhere());
        if (random(2) == 0) phone.key(Qt::Key_Escape);
        if (random(10) == 0) disturb();
        phone.advance(random(3) * 0.3);
        return phone.release();
      }
      case 10: {
        const auto rows = main() ? accountStore().main().find<RecentChat>({"type in %@", QList<int>{1, 2, 5}})
                                 : QList<RecentChat*>();
        if (!rows.isEmpty() && random(4) == 0) router::openChat(rows[random(int(rows.size()))]->chat());
        return;
      }
      case 11:
        if (main() && random(5) == 0) jump();
        return;
      case 12:  // where bars have their buttons
        return phone.tap({double(random(320)), random(2) ? 42.0 : 545.0});
      default:
        phone.tap(anywhere());
    }
  }

  static View* hitAt(const QPointF& point) {
    View* hit = nullptr;
    for (const auto& window : WindowStack::shared().windows()) {
      if (View* found = window->hitTest(window->fromScreen(point))) hit = found;
    }
    return hit;
  }

  // The row or button of this screen that he has tapped least, and a look at what comes of it.
  void trySomethingNew() {
    View* chosen = nullptr;
    int* least = nullptr;
    const QString screen = screenName();
    const std::function<void(View&)> look = [&](View& view) {
      if (view.isHidden()) return;
      const QPointF middle = ScreenDriver::middleOf(view);
      if (dynamic_cast<Control*>(&view) || dynamic_cast<TableViewCell*>(&view)) {
        View* hit = hitAt(middle);
        while (hit && hit != &view) hit = hit->superview();
        int& count = taps[{screen, int(middle.x() / 20), int(middle.y() / 20)}];
        if (hit && (!least || count < *least || (count == *least && random(3) == 0))) {
          chosen = &view;
          least = &count;
        }
      }
      for (const auto& subview : view.subviews()) look(*subview);
    };
    for (const auto& window : WindowStack::shared().windows()) look(*window);
    if (!chosen) return;
    ++*least;
    phone.tapView(*chosen);
    phone.advance(0.4);
  }

  // To screens that chance alone would seldom find.
  void jump() {
    using namespace router;
    if (random(3) == 0) {
      main()->navigationController()->popToRootViewControllerAnimated(false);
      return;
    }
    if (random(4) == 0) {
      const auto persons = accountStore().main().find<Person>();
      if (!persons.isEmpty()) openPersonCard(persons[random(int(persons.size()))]);
      return;
    }
    const Route<>* const routes[] = {&openFeed,          &openNewBroadcast,   &openMyInformation,
                                     &openMailBox,       &openMessageManager, &openSystemSetting,
                                     &openMessageNotice, &openSafeAndSecret,  &openMyFolder,
                                     &openFunctions,     &openAbout,          &openMyComputer};
    (*routes[random(int(std::size(routes)))])();
  }

  static QString screenName() {
    const auto stack = main() ? main()->navigationController() : nullptr;
    auto shown = stack ? stack->visibleViewController() : nullptr;
    if (const auto above = std::dynamic_pointer_cast<NavigationController>(shown))
      shown = above->topViewController();
    if (shown && shown == main()) shown = main()->selectedViewController();
    return shown ? shown->className() : QString("none");
  }

  // What happens without the user.
  void disturb() {
    switch (random(6)) {
      case 0:
        return sendAway("linyue", quint32(random(10)));
      case 1:
        postNotification(kApplicationWillResignActiveNotification);
        phone.advance(random(3) * 0.2);
        return postNotification(kApplicationDidBecomeActiveNotification);
      case 2:
        ThemeManager::setThemeColor(random(4));
        ThemeManager::setTheme();
        return postNotification(kChangeBackgroundSuiteNotification);
      case 3:
        for (const auto kind : {NetworkKind::kNone, NetworkKind::kWifi}) {
          Reachability::fix(kind);
          phone.advance(random(3) * 0.2);
        }
        return;
      default:
        network.fate = [isCut = random(3) == 0](bool, const QByteArray&) {
          return isCut ? LoopbackNetwork::Copies{} : LoopbackNetwork::Copies{0};
        };
    }
  }

  // From wherever the login screens have been left, with the address that works.
  void getIn() {
    TQAlertView::dismissAllAlertview();
    phone.key(Qt::Key_Escape);
    phone.advance(0.6);
    if (main() || !form() || !form()->window()) return;
    useLoopbackService();
    network.fate = nullptr;
    form()->setName(QString("linyue@") + Organisation::kDomain);
    form()->setPassword(false);
    form()->offerCaret();
    phone.type(LoopbackService::kPassword);
    phone.key(Qt::Key_Return);
    phone.advance(random(4) * 0.3);
  }

  const SiteSettingsOverride site{siteValuesOf(service)};
  TestPhotoLibrary library;
  TestCamera camera;
  TestSound sound;
  std::set<QString> screens;                          // that he has seen
  std::map<std::tuple<QString, int, int>, int> taps;  // by screen and place
  QRandomGenerator chance{quint32(qEnvironmentVariableIntValue("RESTLESS_SEED"))};
};

TEST_F(RestlessUser, NeverBringsTheProgramDown) {
  const int steps =
      qEnvironmentVariableIsSet("RESTLESS_STEPS") ? qEnvironmentVariableIntValue("RESTLESS_STEPS") : 600;
  int signedIn = 0;
  for (int step = 0; step < steps; ++step) {
    if (!main() && random(5) == 0) getIn();
    if (random(50) == 0) disturb();
    signedIn += main() != nullptr;
    act();
    phone.advance(random(4) * 0.08);
    screens.insert(screenName());
    if (step % 100 == 0) phone.keepPicture(QString("restless-%1").arg(step));
  }
  std::printf("%d of %d steps signed in, on %s\n", signedIn, steps,
              qPrintable(QStringList(screens.begin(), screens.end()).join(' ')));
  EXPECT_GT(signedIn, steps / 2);
  if (!main()) getIn();  // the next test finds the login screen in front
}

}  // namespace
