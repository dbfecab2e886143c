#include "chat/conversations/session_controller.h"

#include "api/router.h"
#include "chat/conversations/office.h"
#include "platform/base/localized.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/save_context.h"
#include "platform/views/controllers/tab_bar_controller.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/image_view.h"
#include "store/account_test.h"
#include "store/receiving/un_recv_message_list.h"
#include "support/screen_driver.h"
#include "ui_kit/navigation/sb_navigation_controller.h"
#include "utilities/theme.h"

namespace {

class ConversationList : public AccountTest {
 protected:
  ConversationList() { Accountx::currentAccount()->setPersonId(Office::kUser); }

  void show() {
    list = std::make_shared<SessionController>();
    const auto tabs = std::make_shared<TabBarController>();
    tabs->setViewControllers({list, std::make_shared<ViewController>(), std::make_shared<ViewController>()});
    driver.show(SBNavigationController::withRoot(tabs));
    driver.advance(0.5);
  }
  void fill(const std::function<void(Office&)>& block) {
    save([&](SaveContext& save) {
      Office office(save);
      block(office);
    });
  }

  // Conversations with "同事0" to "同事29", and no banner.
  void showThirty(int unread) {
    fill([unread](Office& office) {
      for (int i = 0; i < 30; ++i) office.single(office.person(QString("同事%1").arg(i)), "x", unread);
    });
    show();
    list->showType(0);
    driver.advance(1);
  }
  // A message of now, which brings the conversation to the top.
  void writeIn(const QString& name, int unread) {
    save([&](SaveContext& save) {
      auto* chat = save.first<SingleChat>({"partners contains %@", save.first<Person>({"name = %@", name})});
      chat->setLogTime(save.first<RecentChat>({}, RecentChat::kNewestFirst)->lastUpdateTime() + 1);
      chat->setUnReadNum(unread);
      RecentChat::updateOrCreateWithChat(chat, save);
    });
    driver.advance(0.5);
  }
  // The names, from the top of the screen.
  QStringList names() {
    QStringList names;
    for (const auto& cell : list->tableView()->visibleCells()) names << cell->textLabel()->text();
    return names;
  }
  RecentChatCell& row(const QString& name) {
    for (const auto& cell : list->tableView()->visibleCells()) {
      if (cell->textLabel()->text() == name) return static_cast<RecentChatCell&>(*cell);
    }
    throw std::runtime_error("no row " + name.toStdString());
  }
  QString topRow() {
    const auto& table = *list->tableView();
    const auto path = list->tableView()->indexPathForRowAtPoint(table.contentOffset() + QPointF(0, 1));
    return path ? list->tableView()->cellForRow(*path)->textLabel()->text() : QString();
  }
  void swipeAndDelete(const QString& name) {
    const QPointF middle = ScreenDriver::middleOf(row(name));
    driver.drag(middle, middle - QPointF(120, 0));
    driver.advance(0.5);
    driver.keepPicture("conversations_deleting");
    driver.tapText(localized("delete"));
    driver.advance(1);
  }
  void goBack() {
    driver.advance(0.5);
    list->navigationController()->popToRootViewControllerAnimated(false);
    driver.advance(0.5);
  }
  // Notes what is opened instead of opening it.
  template <class... Arguments>
  void note(router::Route<Arguments...>& route, const QString& name) {
    route.with([this, name](Arguments...) {
      opened << name;
      return std::make_shared<ViewController>();
    });
    restore.push_back([&route] { route.with({}); });
  }
  ~ConversationList() override {
    for (const auto& each : restore) each();
  }

  ScreenDriver driver;
  std::shared_ptr<SessionController> list;
  QStringList opened;
  std::vector<std::function<void()>> restore;
};

void useSkin(const QString& skin) {
  UserDefaults::standard().set(kSkinSetting, skin);
  ThemeManager::setThemeColor(int(QStringList{"blue", "green", "pink", "purple"}.indexOf(skin)));
  ThemeManager::setTheme();
}

void fillDay(Office& office) {
  auto* chen = office.person("陈思远");
  auto* wang = office.person("王小明");
  auto* li = office.person("李晓梅");
  auto* foreign = office.person("Alexandra Montgomery-Wellington");
  office.single(chen, "好的，下午三点会议室见[/:WEIXIAO][/:KAFEI]", 2);
  office
      .publicGroup("移动客户端研发组（北京、上海、深圳）周会通知", {office.user, chen, wang}, wang,
                   "今天的版本已经提测，麻烦大家抽空回归一下各自负责的模块，有问题直接在群里说", 128)
      ->setStyle(kAtMeFlag);
  office.single(li, "周报发你邮箱了，记得看😀👍")->setInputContent("收到，我");
  office.file(office.group(chen, {wang, li}, li, "[\\INSPICID:5]"), "png");
  office.single(foreign, "Could you please have a look at the quarterly figures before Friday?", 1);
  office.item<BroadCast>([](BroadCast& item) { item.setContent("明天上午九点全员大会，请准时参加"); }, 1);
  office.file(office.single(wang, "[\\INSAUDIOID:7][12]"), "amr");
  office.item<SysChat>([](SysChat& item) { item.setSubject("您的密码将在七天后过期"); });
  office.item<Affiche>([](Affiche& item) { item.setTitle("关于清明节放假安排的通知"); }, 1);
  office.call(office.single(office.person("赵磊"), "[/:ZAN]"), li, 0, 3);
}

}  // namespace

TEST_F(ConversationList, ShowsAnOfficeDay) {
  fill(fillDay);
  show();
  for (const char* text : {"陈思远", "李晓梅", "13:59", "陈思远(3人)", "广播消息", "99+"}) {
    EXPECT_TRUE(driver.shows(text)) << text;
  }
  for (const char* skin : {"blue", "green", "pink", "purple"}) {
    useSkin(skin);
    driver.advance(0.1);
    driver.keepPicture(QString("conversations_") + skin);
  }
  useSkin("blue");
  // The screens behind the two strips.
  note(router::openDesktopClient, "computer");
  list->showType(Accountx::kNoNetwork | Accountx::kDesktopOnly);
  driver.advance(0.1);
  EXPECT_TRUE(driver.shows("当前网络不可用"));
  for (const unsigned type : {Accountx::kDesktopAndPhone, Accountx::kDesktopOnly}) {
    list->showType(type);
    driver.advance(0.1);
    driver.keepPicture(QString("conversations_computer_%1").arg(type));
  }
  driver.press({160, 300});
  driver.move({160, 320});
  driver.move({160, 520});
  driver.advance(0.1);
  driver.keepPicture("conversations_pulled");
  driver.release();
  driver.advance(1);
  driver.tapText("正在使用YW 电脑版");
  EXPECT_EQ(opened.join(' '), "computer");
}

TEST_F(ConversationList, FollowsTheStore) {
  fill([](Office& office) {
    office.single(office.person("陈思远"), "早");
    office.single(office.person("李晓梅"), "好");
  });
  show();
  EXPECT_EQ(names(), QStringList({"陈思远", "李晓梅"}));
  save([](SaveContext& save) {
    auto* chat = save.first<SingleChat>({"content = %@", "好"});
    chat->setContent("到了吗");
    chat->setLogTime(chat->logTime() + 600);
    chat->setUnReadNum(100);
    RecentChat::updateOrCreateWithChat(chat, save);
    auto* early = save.first<SingleChat>({"content = %@", "早"});
    early->setLogTime(early->logTime() - 14 * 3600);  // yesterday's last minute
    RecentChat::updateOrCreateWithChat(early, save);
  });
  driver.advance(1);
  EXPECT_EQ(names(), QStringList({"李晓梅", "陈思远"}));
  for (const char* text : {"到了吗", "14:08", "99+", "2024-03-04"}) EXPECT_TRUE(driver.shows(text)) << text;

  // A tap on the badge marks it as read.
  driver.tapText("99+");
  driver.advance(1);
  EXPECT_FALSE(driver.shows("99+"));
  EXPECT_EQ(main().count<SingleChat>("unReadNum > 0"), 0);
}

TEST_F(ConversationList, ARowThatIsBeingDeletedCanStillBeMarkedAsRead) {
  fill([](Office& office) { office.single(office.person("陈思远"), "早", 7); });
  show();
  accountStore().saveLater([](SaveContext& save) { save.remove(save.first<RecentChat>()); });
  driver.tapText("7");
  driver.advance(1);
  EXPECT_EQ(names(), QStringList());
}

TEST_F(ConversationList, ShowsWhatItsOwnRowsDoNotTell) {
  fill([](Office& office) {
    auto* chen = office.person("陈思远");
    office.single(chen, "早")->setRecvSid(2);
    office.group(chen, {office.person("李晓梅"), office.person("王小明")}, chen, "散会");
    office.publicGroup("班车", {chen}, chen, "晚点五分钟");
    for (int i = 0; i < 3; ++i) office.item<BroadCast>([](BroadCast& item) { item.setContent("开会"); }, 1);
  });
  show();
  EXPECT_TRUE(driver.texts().contains("3"));
  save([](SaveContext& save) {
    auto* folded = save.first<RecentChat>({"level = %d", 1});
    folded->setUnReadNum(0);
    folded->chat()->setUnReadNum(0);
    auto* announced = save.create<UnRecvMessageList>();
    announced->setType(1);
    announced->setPersonId(save.first<Person>({"name = %@", "陈思远"})->personId());
    announced->setRecvSid(1);
    auto* group = save.first<GroupChat>();
    group->removePartners(save.first<Person>({"name = %@", "王小明"}));
  });
  save([](SaveContext& save) { save.first<PublicGroupChat>()->setName("园区班车"); });
  driver.advance(0.1);
  EXPECT_FALSE(driver.texts().contains("3"));
  for (const char* text : {"2", "1", "陈思远(2人)", "园区班车"})
    EXPECT_TRUE(driver.texts().contains(text)) << text;
}

TEST_F(ConversationList, DeletesRowsAndNothingElse) {
  fill([](Office& office) {
    office.single(office.person("陈思远"), "早");
    for (int i = 0; i < 3; ++i) office.item<BroadCast>([](BroadCast& item) { item.setContent("开会"); });
  });
  show();
  EXPECT_EQ(main().count<RecentChat>(), 4);
  swipeAndDelete("广播消息");
  EXPECT_EQ(main().count<RecentChat>(), 1);
  EXPECT_EQ(main().count<BroadCast>(), 3);
  swipeAndDelete("陈思远");
  EXPECT_EQ(main().count<SingleChat>(), 1);
  EXPECT_TRUE(driver.shows(localized("noSessionLabel")));
  driver.keepPicture("conversations_none");
}

TEST_F(ConversationList, KeepsTheHundredNewestRowsAndOneForAnnouncements) {
  fill([](Office& office) {
    for (int i = 0; i < 101; ++i) office.single(office.person(QString::number(i)), "x");
    for (int i = 0; i < 2; ++i) office.item<Affiche>([](Affiche& item) { item.setTitle("放假"); });
  });
  save([](SaveContext& save) {
    for (auto* row : save.find<RecentChat>({"type = %d", kRecentAffiche})) {
      row->setLevel(0);
      row->setLastUpdateTime(row->lastUpdateTime() + 1e6);
    }
  });
  show();
  driver.advance(1);
  EXPECT_EQ(main().count<RecentChat>({"type = %d", kRecentAffiche}), 1);
  EXPECT_EQ(main().count<RecentChat>({"level = %d", 0}), 100);
  EXPECT_EQ(main().count<SingleChat>(), 101);
  fill([](Office& office) { office.single(office.person("新同事"), "x"); });
  driver.advance(1);
  EXPECT_EQ(main().count<RecentChat>({"level = %d", 0}), 101) << "not while it is being read";
}

TEST_F(ConversationList, StepsThroughUnreadRowsWhenItsTabIsPressedAgain) {
  fill([](Office& office) {
    for (int i = 0; i < 30; ++i) {
      const bool isUnread = i == 3 || i == 7 || i == 28;
      office.single(office.person(QString("同事%1").arg(i)), "x", isUnread);
    }
  });
  show();
  list->showType(0);
  driver.advance(0.1);
  QStringList tops;
  for (int i = 0; i < 4; ++i) {
    list->tabPressedAgain();
    driver.advance(1);
    tops << (i == 2 && names().contains("同事28") ? "28 in view" : topRow());
  }
  EXPECT_EQ(tops, QStringList({"同事3", "同事7", "28 in view", "同事0"}));
}

TEST_F(ConversationList, PassesOverNoUnreadRowWhenTheOneBeforeItHasBeenAnswered) {
  showThirty(1);
  QStringList tops;
  for (int i = 0; i < 4; ++i) {
    list->tabPressedAgain();
    driver.advance(1);
    tops << topRow();
    if (i % 2 == 0) writeIn(topRow(), 0);
  }
  EXPECT_EQ(tops, QStringList({"同事1", "同事2", "同事3", "同事4"}));
}

TEST_F(ConversationList, StepsOnFromWhereTheWheelHasLed) {
  showThirty(1);
  QStringList tops;
  for (int i = 0; i < 2; ++i) {
    list->tabPressedAgain();
    driver.advance(1);
    tops << topRow();
    driver.wheel({160, 300}, {0, -180});
    driver.advance(1);
    tops << topRow();
  }
  EXPECT_EQ(tops, QStringList({"同事1", "同事4", "同事5", "同事8"}));
}

TEST_F(ConversationList, ShowsWhatComesAlsoWhenAHandHasSlipped) {
  showThirty(0);
  driver.press({160, 300});
  driver.move({160, 282});
  driver.advance(0.3);
  driver.release();
  EXPECT_GT(list->tableView()->contentOffset().y(), 0);
  writeIn("同事20", 1);
  EXPECT_EQ(names().first(), "同事20");
  list->showType(Accountx::kDesktopAndPhone);
  driver.advance(1);
  writeIn("同事21", 1);
  EXPECT_EQ(names().first(), "同事21") << "the banner has come above the list";
}

TEST_F(ConversationList, ABadgeThatIsDraggedAwayReadsNoOtherConversationThanItsOwn) {
  showThirty(1);
  const QPointF badge = row("同事7").convert(QPointF(55, 9), nullptr);
  driver.press(badge);
  for (const int way : {30, 60}) driver.move(badge - QPointF(0, way));
  // Others come and push its row out of sight.
  for (const char* name : {"同事20", "同事21", "同事22"}) writeIn(name, 1);
  driver.move(badge - QPointF(0, 180));
  driver.release();
  driver.advance(1);
  EXPECT_EQ(main().count<SingleChat>("unReadNum = 0"), 0);
}

TEST_F(ConversationList, ItsBannerMovesNoOtherRowUnderAClickOrAReader) {
  note(router::openChat, "chat");
  showThirty(0);
  const auto placeOf = [this](const QString& name) { return ScreenDriver::middleOf(*row(name).textLabel()); };
  const QPointF aim = placeOf("同事4");
  list->showType(Accountx::kNoNetwork);
  driver.advance(0.1);
  driver.press(aim);
  driver.release();
  driver.advance(1);
  EXPECT_EQ(opened, QStringList()) << "it would be the chat above";

  driver.wheel(aim, {0, -600});
  driver.advance(1);
  const QString read = names().at(3);
  const QPointF place = placeOf(read);
  for (const unsigned type : {0u, unsigned(Accountx::kDesktopOnly)}) {
    list->showType(type);
    driver.advance(1);
    EXPECT_EQ(placeOf(read), place);
  }

  driver.wheel(aim, {0, 900});
  driver.wheel(aim, {0, -12});
  driver.advance(1);
  list->showType(0);
  driver.advance(1);
  EXPECT_EQ(list->tableView()->contentOffset().y(), 0) << "nothing is left in the place of the banner";
}

TEST_F(ConversationList, OpensWhatARowStandsFor) {
  note(router::openChat, "chat");
  note(router::openCategory, "category");
  note(router::openPersonCard, "card");
  note(router::openMembers, "members");
  fill([](Office& office) {
    auto* chen = office.person("陈思远");
    office.single(chen, "早");
    office.group(chen, {chen}, chen, "散会")->setExit(true);
    office.publicGroup("班车", {office.user, chen}, chen, "到了");
    office.publicGroup("足球", {chen}, chen, "周六");
    office.item<SysChat>([](SysChat& item) { item.setSubject("密码"); });
  });
  show();
  for (const char* name : {"陈思远", "陈思远(2人)", "班车", "足球", "系统消息"}) {
    driver.tapText(name);
    goBack();
  }
  EXPECT_EQ(opened.join(' '), "chat chat chat chat category");
  opened.clear();
  for (const char* name : {"陈思远", "班车", "系统消息"}) {
    driver.tapView(*row(name).imageView());
    goBack();
  }
  EXPECT_EQ(opened.join(' '), "card members category");
}
