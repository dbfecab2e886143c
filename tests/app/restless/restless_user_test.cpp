#include "api/router.h"
#include "app/app_test.h"
#include "app/restless/busy_company.h"
#include "app/restless/lying_network.h"
#include "app/restless/screen_census.h"
#include "contacts/groups/contact_groups/select_custom_group_controller.h"
#include "directory/person.h"
#include "feed/notices/message_list_view_controller.h"
#include "platform/base/reachability.h"
#include "platform/device/codes/qr_code.h"
#include "platform/device/desktop.h"
#include "platform/device/photos/picture_file.h"
#include "platform/objects/save_context.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controls/control.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/phone.h"
#include "protocol/codec/commands.h"
#include "service/site_values.h"
#include "settings/lock/draw_pattern_lock_view.h"
#include "settings/lock/pattern_lock.h"
#include "store/account/account_store.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/items/service_chat.h"
#include "store/items/sys_chat.h"
#include "support/no_long_turn.h"
#include "support/test_camera.h"
#include "support/test_sound.h"
#include "ui_kit/alerts/qxr_actionsheet.h"
#include "ui_kit/alerts/right_angle_action_sheet.h"
#include "ui_kit/people/contact_picker.h"
#include "ui_kit/scanning/scanned_text.h"
#include "utilities/theme.h"

#include <limits>
#include <map>
#include <QCoreApplication>
#include <QScopedValueRollback>
#include <set>

namespace {

const QString kPattern = "01020306";

// Ways to screens that lie deep, by the texts that are tapped.
const QString kRightButton = "right", kTyped = ">";
const QList<QStringList> kWays = {
    {"联系人", "群", kRightButton, "加入群", kTyped + "俱乐部", "读书俱乐部", "申请加群"},
    {"联系人", "群", kRightButton, "创建群", kTyped + "新群"},
    {"消息", "新版本上线协调", kRightButton, "群名称"},
    {"联系人", "联系组", "管理"},
    {"联系人", "联系组", "项目骨干", kRightButton},
    {"更多", "我的资料", "我的帐号", "手机帐号"},
    {"更多", "我的资料", "更多资料"},
    {"更多", "安全与隐私", "未设置", "创建手势密码"},
};

// What reaches others: messages and files, posts and comments, requests, answers to them, and deletions.
const QSet<quint16> kDeeds = {17,  21,  23,  41,  43,  74,  98,  100, 102, 133,   136,   139,   142,   145,
                              148, 188, 190, 192, 194, 226, 233, 235, 245, 30008, 30010, 30016, 30018, 30032};

// A new session sends again what the last one held up.
const QSet<quint16> kLogins = {command::kLogin, 30002};

// Somebody who touches everything, faster than screens can follow, while others write and the service comes
// and goes. Whatever it leads to, the program stays up, a double click does no more than a click, and lists
// can still be clicked. RESTLESS_SEED and RESTLESS_STEPS look further, and RESTLESS_TRACE tells each step;
// scripts/soak runs many seeds.
class RestlessUser : public AppTest {
 protected:
  // No link may open the browser of whoever runs this.
  RestlessUser() {
    desktop::setUrlOpener([](const QString&) { return true; });
    if (seed % 4 == 2) service.organisation.serverMode = 2;
    if (seed % 8 == 6) service.organisation.mode = 2;
    network.fate = [this](bool isFromClient, const QByteArray& datagram) {
      const auto header = isFromClient ? Messagex::fastParseWithData(datagram) : std::nullopt;
      if (header && kDeeds.contains(header->mCmd)) deeds.push_back(header->mCmd);
      if (weather || (header && kLogins.contains(header->mCmd)))
        lastStorm = std::max(lastStorm, phone.clock.uptime());
      return weather ? weather(isFromClient, datagram) : LoopbackNetwork::Copies{0};
    };
  }
  ~RestlessUser() override {
    mendNetwork();
    pattern_lock::setPattern("");
    for (int tries = 0; tries < 10 && (isLocked() || !main()); ++tries) isLocked() ? unlock() : getIn();
    desktop::setUrlOpener({});
    network.fate = nullptr;
  }

  void walk(int usualSteps) {
    const int steps = std::max(usualSteps, qEnvironmentVariableIntValue("RESTLESS_STEPS"));
    const bool tellsSteps = qEnvironmentVariableIsSet("RESTLESS_TRACE");
    stepsInOnePlace = std::clamp(steps / 120, 3, 30);
    for (; stepsTaken < steps; ++stepsTaken) {
      if (tellsSteps) {
        std::fprintf(stderr, "%d %s: %s\n", stepsTaken, qPrintable(screen),
                     qPrintable(phone.texts().join('|').simplified().left(150)));
      }
      if (stepsTaken % 100 == 0) phone.keepPicture(QString("restless-%1").arg(stepsTaken));
      step();
      stepsSignedIn += main() && !isLocked();
    }
  }

  void step() {
    if (isLocked() && dice.oneIn(5)) unlock();
    if (!main() && dice.oneIn(6)) getIn();
    if (dice.oneIn(60)) disturb();
    if (dice.oneIn(25)) mendNetwork();
    if (dice.oneIn(stepsBetweenNews)) company.doSomething();
    if (camera.isRunning() && dice.oneIn(3)) {
      camera.show(picture_file::onWhite(qr_code::make(company.someCode(), 240)));
    }
    const bool isCurious = ++stepsOn[screen] < stepsInOnePlace / 2;
    if (main() && !isLocked() && !isCurious && dice.oneIn(stepsInOnePlace)) goElsewhere();
    act();
    if (dice.oneIn(3)) closeOpenRow();
    phone.advance(dice.below(4) * 0.08);
    QCoreApplication::processEvents();  // web pages and web requests
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    look();
  }

  void look() {
    const QString before = std::exchange(screen, census.look());
    if (screen != before || dice.oneIn(8)) phone.picture(0.4);
  }

  QPointF anywhere() { return {double(dice.below(320)), double(dice.below(568))}; }

  void act() {
    switch (dice.below(28)) {
      case 0:
        return phone.drag(anywhere(), anywhere(), dice.below(3) * 0.1 + 0.02);
      case 1:
        return phone.drag({double(dice.below(30)), double(dice.below(568))}, anywhere(), 0.1);
      case 2:
      case 3:
        return phone.wheel(anywhere(), {0, double(dice.below(800) - 500)});
      case 4:
        return doubleClick(anywhere());
      case 5:
      case 6:
        return write();
      case 7:
        phone.key(dice.oneOf({Qt::Key_Escape, Qt::Key_Return, Qt::Key_Backspace, Qt::Key_Tab, Qt::Key_Up,
                              Qt::Key_Down, Qt::Key_Left, Qt::Key_Right, Qt::Key_PageUp, Qt::Key_End}));
        return;
      case 8:  // a finger that stays while something else happens
        phone.press(dice.oneIn(2) ? somethingNew() : anywhere());
        if (dice.oneIn(2)) phone.move(anywhere());
        if (dice.oneIn(2)) phone.key(Qt::Key_Escape);
        if (dice.oneIn(2)) company.doSomething();
        if (dice.oneIn(10)) disturb();
        phone.advance(dice.oneOf({0.0, 0.3, 0.6, 1.5}));
        return phone.release();
      case 9:  // two fingers
        for (const int finger : {0, 1}) phone.press(anywhere(), finger);
        for (const int finger : {0, 1, 0, 1}) phone.move(anywhere(), finger);
        for (const int finger : {0, 1}) phone.release(finger);
        return;
      case 10:
        return phone.longPress(somethingNew());
      case 11:
        return phone.rightClick(somethingNew());
      case 12: {  // what a row hides
        const double y = somethingNew().y();
        phone.drag({280, y}, {100, y}, 0.1);
        if (dice.oneIn(2)) phone.wheel(anywhere(), {0, double(dice.below(400) - 200)});
        return;
      }
      case 13:
        if (const QStringList texts = phone.texts(); !texts.isEmpty()) phone.tapText(dice.oneOf(texts));
        return;
      case 14:  // where bars have their buttons
        return phone.tap({double(dice.below(320)), dice.oneOf({42.0, 545.0})});
      case 15:
        return phone.tap(anywhere());
      case 16:
        return doubleClick(somethingNew());
      case 17:
        if (dice.oneIn(4)) return phone.advance(3);
        [[fallthrough]];
      default:
        if (find<DrawPatternLockView>() && dice.oneIn(2)) return drawPattern();
        dice.oneIn(3) ? doubleClick(somethingNew()) : phone.tap(somethingNew());
        if (!dice.oneIn(5)) phone.advance(0.4);
    }
  }

  // Alerts, sheets and menus that wait for an answer.
  static std::set<const View*> questions() {
    std::set<const View*> open;
    for (const auto& window : WindowStack::shared().windows()) {
      if (window->level() <= kWindowLevelNormal) continue;
      for (const auto& view : window->subviews()) {
        const bool asks = dynamic_cast<TQAlertView*>(view.get()) ||
                          dynamic_cast<QXRActionsheet*>(view.get()) ||
                          dynamic_cast<RightAngleActionSheet*>(view.get());
        if (asks) open.insert(view.get());
      }
    }
    return open;
  }

  // Whatever the first click brings up, nobody can have meant it with the second one, or with a key that
  // comes as fast.
  void doubleClick(const QPointF& point) {
    // A first click on what still moves would be none, and leave the second one to count. And a question or a
    // picker that is closing does what its answer asks for only when it has gone. An open photo takes
    // longest: it begins to close when no second click can follow.
    phone.advance(0.7);
    const auto before = questions();
    phone.tap(point);
    phone.advance(0.1);
    const auto asked = questions();
    const bool isNew = !std::ranges::includes(before, asked);
    const QString shown = phone.texts().join('|').simplified().right(200);
    deeds.clear();
    if (isNew && dice.oneIn(2)) {
      phone.key(dice.oneOf({Qt::Key_Return, Qt::Key_Escape}));
    } else {
      phone.press(point);
      phone.advance(0.08);
      phone.release();
    }
    if (isNew) EXPECT_EQ(questions(), asked) << "a question was answered unseen: " << qPrintable(shown);
    // What a storm has held up may still follow by itself.
    constexpr double kCalm = 10;
    if (phone.clock.uptime() > lastStorm + kCalm)
      EXPECT_EQ(deeds, std::vector<quint16>()) << "by a double click on: " << qPrintable(shown);
  }

  // The first click on a list closes the row that shows its buttons; then the list is free again.
  void closeOpenRow() {
    const auto table = ref(find<TableView>());
    if (!table || !table->openIndexPath()) return;
    phone.advance(0.4);
    for (const auto& cell : table->visibleCells()) {
      const QPointF point = cell->convert(QPointF(100, cell->height() / 2), nullptr);
      // A click on a row that news is just moving is none.
      if (!canBeTouched(*cell, point) || !cell->standsStill()) continue;
      phone.tap(point);
      phone.advance(0.6);
      EXPECT_FALSE(table->openIndexPath()) << "a list waits for a row that can't be closed";
      return;
    }
  }

  void write() {
    if (!WindowStack::shared().firstResponder()) phone.key(Qt::Key_Tab);
    phone.type(dice.oneIn(8) ? LoopbackService::kPassword : company.someText().left(24));
    if (dice.oneIn(2)) phone.key(Qt::Key_Return);
  }

  static void forEachView(const std::function<void(View&)>& visit) {
    const std::function<void(View&)> descend = [&](View& view) {
      if (view.isHidden() || !view.isUserInteractionEnabled()) return;
      visit(view);
      for (const auto& subview : view.subviews()) descend(*subview);
    };
    for (const auto& window : WindowStack::shared().windows()) descend(*window);
  }

  template <class Kind>
  static Kind* find() {
    Kind* found = nullptr;
    forEachView([&](View& view) {
      if (auto* one = dynamic_cast<Kind*>(&view)) found = one;
    });
    return found;
  }

  static bool canBeTouched(const View& view, const QPointF& point) {
    View* hit = nullptr;
    for (const auto& window : WindowStack::shared().windows()) {
      if (View* found = window->hitTest(window->fromScreen(point))) hit = found;
    }
    while (hit && hit != &view) hit = hit->superview();
    return hit;
  }

  // Where the row, button or picture stands that he has touched least on this screen.
  QPointF somethingNew() {
    struct Target {
      View* view;
      QPointF middle;
      int* touches;
    };
    std::vector<Target> targets;
    forEachView([&](View& view) {
      const bool takesTouches = !view.gestureRecognizers().empty() || view.textInput() ||
                                dynamic_cast<Control*>(&view) || dynamic_cast<TableViewCell*>(&view);
      if (!takesTouches) return;
      const QPointF middle = ScreenDriver::middleOf(view);
      const bool leadsBack = middle.x() < 70 && middle.y() < 64;  // that can wait
      const Place place{screen, &typeid(view), int(middle.x() / 40), int(middle.y() / 40)};
      targets.push_back({&view, middle, &touches.try_emplace(place, leadsBack).first->second});
    });
    dice.shuffle(targets);
    std::ranges::stable_sort(targets, {}, [](const Target& target) { return *target.touches; });
    for (const Target& target : targets) {
      if (!canBeTouched(*target.view, target.middle)) continue;
      ++*target.touches;
      return target.middle;
    }
    return anywhere();
  }

  template <class Row>
  Row* anyStored(const Predicate& condition = {}) {
    const auto rows = accountStore().main().find<Row>(condition);
    return rows.isEmpty() ? nullptr : dice.oneOf(rows);
  }

  // A message of the system and the record of a call: the service sends neither.
  void storeRareItems() {
    Person* const caller = anyStored<Person>();
    if (!caller) return;
    accountStore().save([&](SaveContext& save) {
      auto* item = save.create<SysChat>();
      item->setSubject(company.someText());
      item->setHtmlContent(company.someText());
      item->setUnReadNum(1);
      RecentChat::updateOrCreateWithChat(item, save);
      auto* call = save.create<SingleChatDetail>();
      call->setSingleChat(SingleChat::findOrCreateSingleChatWithPartner(save.take(caller), save));
      call->setSender(save.take(caller));
      call->setType(qint16(dice.below(2)));
      call->setStatus(qint16(2 + dice.below(3)));
      RecentChat::updateOrCreateForCallRecordWithDetailChat(call, save);
    });
  }

  // Where chance alone would seldom lead. He goes to all of them before he goes to one again.
  std::vector<std::function<void()>> allPlaces() {
    using namespace router;
    std::vector<std::function<void()>> all;
    for (const Route<>* route :
         {&openFeed, &openNewBroadcast, &openMyInformation, &openMailBox, &openMessageManager,
          &openSystemSetting, &openMessageNotice, &openSafeAndSecret, &openMyFolder, &openFunctions,
          &openAbout, &openMyComputer, &openDesktopClient, &manageEmoticons, &openMyQRCodeCard,
          &openCleanUp}) {
      all.push_back([route] { (*route)(); });
    }
    for (const int tab : {0, 0, 1, 1, 1, 2, 2, 3}) {
      all.push_back([this, tab] {
        goHome();
        phone.tap({40.0 + 80 * tab, 545});
      });
    }
    for (const Route<Person*>* route :
         {&openPersonCard, &openPersonFeed, &openAddFriend, &openChatWithPerson}) {
      all.push_back([this, route] {
        if (auto* person = anyStored<Person>()) (*route)(person);
      });
    }
    for (const qint16 type : {kRecentSingleChat, kRecentGroupChat, kRecentPublicGroupChat}) {
      for (const Route<BaseChat*>* route : {&openChat, &openChat, &openHistory}) {
        all.push_back([this, type, route] {
          const RecentChat* row = anyStored<RecentChat>({"type = %d", type});
          if (row && row->chat()) (*route)(row->chat());
        });
      }
    }
    for (const qint16 type : {kRecentBroadCast, kRecentValidation, kRecentOaMsg, kRecentAffiche}) {
      all.push_back([type] { openCategory(type); });
    }
    all.push_back([this] {
      storeRareItems();
      openCategory(dice.oneOf({kRecentSysChat, kRecentCallRecord}));
    });
    all.push_back([this] {
      if (auto* articles = anyStored<ServiceChat>()) openItem(articles);
    });
    all.push_back([this] {
      if (auto* group = anyStored<PublicGroupChat>()) openPublicGroup(group);
    });
    all.push_back([] { pickDepartments({}); });
    all.push_back([this] {
      openScanResult(
          dice.oneOf({"13812345678", "hr@yunshan.example", "BEGIN:VCARD\nFN:李\nTEL:1\nEND:VCARD"}));
    });
    all.push_back([this] {
      openFeed();
      phone.advance(0.4);
      router::push(std::make_shared<MessageListViewController>());
    });
    all.push_back([this] {
      if (auto* person = anyStored<Person>()) {
        router::push(std::make_shared<SelectCustomGroupController>(person, "选择联系组"));
      }
    });
    all.push_back([this] {
      goHome();
      pattern_lock::setPattern(kPattern);
      follow({"更多", "安全与隐私", "已开启"});
      drawPattern();
    });
    for (const QStringList& way : kWays) {
      all.push_back([this, way] {
        goHome();
        follow(way);
      });
    }
    all.push_back(
        [this] { openTitledWebPage(service.http.url("/team/205").toString(), "文章", dice.oneIn(2)); });
    all.push_back([this] { forwardText(company.someText()); });
    all.push_back([this] { forwardPicture(library.path("海.jpg"), 0); });
    all.push_back([this] { previewFile(library.path(dice.oneOf({"海.jpg", "片.mp4"}))); });
    all.push_back([this] { openWebPage(service.http.url("/team/20").toString()); });
    all.push_back([this] { ScannedText::openScanner(ScannedText::Opener(dice.below(3))); });
    all.push_back([this] { AppDelegate::shareDelegate().handleOpenUrl(company.someAddress()); });
    all.push_back([this] {
      pattern_lock::setPattern(dice.oneIn(2) ? kPattern : "");
      turnAway();
    });
    dice.shuffle(all);
    return all;
  }

  // As far as it leads.
  void follow(const QStringList& way) {
    for (const QString& sign : way) {
      if (sign == kRightButton) {
        phone.tap({295, 42});
      } else if (sign.startsWith(kTyped)) {
        if (!WindowStack::shared().firstResponder()) phone.key(Qt::Key_Tab);
        phone.type(sign.mid(1));
        phone.key(Qt::Key_Return);
      } else if (const View* shown =
                     phone.viewShowing(sign) ? phone.viewShowing(sign) : phone.viewShowing(' ' + sign)) {
        phone.tapView(*shown);
      }
      phone.advance(0.6);
      look();
    }
  }

  void goHome() {
    for (int tries = 0; tries < 3 && main() && !main()->view()->window(); ++tries) {
      TQAlertView::dismissAllAlertview();
      const auto stack = main() ? main()->navigationController() : nullptr;  // an alert may have signed out
      if (!stack) return;
      if (stack->presentedViewController()) stack->dismissViewControllerAnimated(false);
      stack->popToRootViewControllerAnimated(false);
      phone.settle();
    }
  }

  void goElsewhere() {
    if (!dice.oneIn(4)) goHome();
    if (!main()) return;
    if (places.empty()) places = allPlaces();
    const auto go = std::move(places.back());
    places.pop_back();
    hasBeenEverywhere |= places.empty();
    go();
    phone.advance(0.4);
    look();
  }

  static bool isLocked() { return AppDelegate::shareDelegate().lock().isOverlayWindowShow(); }

  // Mostly the one that he has set.
  void drawPattern() {
    const View* board = find<DrawPatternLockView>();
    if (!board) return;
    const QPointF middle = ScreenDriver::middleOf(*board);
    phone.press(middle + QPointF(-95, -95));
    for (const QPointF dot : {QPointF(0, -95), {95, -95}, {95, 0}}) phone.move(middle + dot);
    if (dice.oneIn(5)) phone.move(middle);
    phone.release();
    phone.advance(0.6);
  }

  void unlock() {
    TQAlertView::dismissAllAlertview();
    phone.advance(0.4);
    if (find<DrawPatternLockView>()) return drawPattern();
    if (!WindowStack::shared().firstResponder()) phone.key(Qt::Key_Tab);
    phone.key(Qt::Key_A, Qt::ControlModifier);
    phone.type(LoopbackService::kPassword);
    phone.key(Qt::Key_Return);
    phone.advance(0.6);
  }

  void turnAway() {
    postNotification(kApplicationWillResignActiveNotification);
    company.doSomething();
    phone.advance(dice.below(3) * 0.2);
    postNotification(kApplicationDidBecomeActiveNotification);
  }

  // What happens without the user.
  void disturb() {
    switch (dice.below(10)) {
      case 0:
        return sendAway("linyue", quint32(dice.below(10)));
      case 1:
      case 2:
        return turnAway();
      case 3:
        ThemeManager::setThemeColor(dice.below(4));
        ThemeManager::setTheme();
        return postNotification(kChangeBackgroundSuiteNotification);
      case 4:
        return Reachability::fix(dice.oneOf({NetworkKind::kNone, NetworkKind::kMobile}));
      case 5:
        weather = LoopbackNetwork::badWeather(0.2, 0.2, 2, quint32(dice.below(1000)));
        return;
      case 6:  // the service is away
        weather = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{}; };
        if (dice.oneIn(3)) letTimePass(40);
        return;
      case 7:  // it is back, and knows nobody
        service.restart();
        return letTimePass(40);
      case 8:
        service.app.feed().refusal = 1;
        service.im.groups().refusal = service.im.friends().refusal = 1;
        return;
      default:
        camera.unplug();
        sound.unplug();
    }
  }

  // Without a layout for every frame.
  void letTimePass(double seconds) {
    phone.clock.advance(seconds);
    phone.settle();
  }

  void mendNetwork() {
    weather = nullptr;
    Reachability::fix(NetworkKind::kWifi);
    service.app.feed().refusal.reset();
    service.im.groups().refusal = service.im.friends().refusal = 0;
    sound.hasDevices = true;
  }

  // From wherever the login screens have been left, with the address that works.
  void getIn() {
    TQAlertView::dismissAllAlertview();
    phone.key(Qt::Key_Escape);
    phone.advance(0.6);
    if (main() || !form() || !form()->window()) return;
    useLoopbackService();
    mendNetwork();
    form()->setName(QString("linyue@") + Organisation::kDomain);
    form()->setPassword(false);
    form()->moveCaret();
    phone.type(LoopbackService::kPassword);
    phone.key(Qt::Key_Return);
    phone.advance(dice.below(4) * 0.3);
  }

  const quint32 seed = quint32(qEnvironmentVariableIntValue("RESTLESS_SEED"));
  Dice dice{seed};
  // The pictures of screens that slide would be a third of the work, were they all as sharp as they can be.
  const QScopedValueRollback<double> sharpness{Phone::shared().scale, seed % 10 == 9 ? 2.0 : 1.0};
  const SiteSettingsOverride site{siteValuesOf(service)};
  TestPhotoLibrary library;
  TestCamera camera;
  TestSound sound;
  NoLongTurn noLongTurn;
  BusyCompany company{service, library, idOf("linyue"), dice};
  ScreenCensus census;

  LoopbackNetwork::Fate weather;
  double lastStorm = 0;
  std::vector<quint16> deeds;  // since the first half of a double click

  QString screen;  // in front
  int stepsTaken = 0, stepsSignedIn = 0;
  int stepsInOnePlace = 0, stepsBetweenNews = 8;  // on average
  std::map<QString, int> stepsOn;                 // by screen
  std::vector<std::function<void()>> places;      // still to be gone to
  bool hasBeenEverywhere = false;
  using Place = std::tuple<QString, const std::type_info*, int, int>;  // screen, kind of view, column, row
  std::map<Place, int> touches;
};

TEST_F(RestlessUser, ReachesEveryRoomAndNeverBringsTheProgramDown) {
  walk(400);
  // A short walk may not have had the time.
  for (int tries = 0; tries < 2000 && !hasBeenEverywhere; ++tries) step();
  std::printf("Signed in for %d of %d steps\nReached: %s\nNot reached: %s\n", stepsSignedIn, stepsTaken,
              qPrintable(census.seen().join(' ')), qPrintable(census.unseen().join(' ')));
  EXPECT_GT(stepsSignedIn, stepsTaken / 2);
  EXPECT_EQ(census.unseenRooms(), QStringList());
  EXPECT_GT(census.seen().size(), census.unseen().size() / 2);
}

TEST_F(RestlessUser, NorDoServersThatLie) {
  const LyingNetwork liar(service, network);
  stepsBetweenNews = 2;
  lastStorm = std::numeric_limits<double>::infinity();  // what a lie has held up follows, too
  walk(150);
  std::printf("Signed in for %d of %d steps, with %d lies\n", stepsSignedIn, stepsTaken, liar.lies());
  EXPECT_GT(liar.lies(), stepsSignedIn / 10);
}

}  // namespace
