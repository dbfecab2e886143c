#include "api/records/enforce_logout.h"
#include "api/router.h"
#include "api/services/login/login_service.h"
#include "app/settings/settings_test.h"
#include "directory/records/people/contact_conf_select.h"
#include "directory/records/people/set_contact_conf_vo.h"
#include "platform/views/controls/switch.h"
#include "protocol/codec/records/bare_header.h"
#include "protocol/codec/records/online_list_vo.h"
#include "protocol/codec/records/trans_ack.h"
#include "settings/notices/time_period_sheet.h"
#include "settings/security/pc_login_manager_view_controller.h"
#include "store/account/system_setting.h"
#include "ui_kit/cells/custom_cell.h"
#include "utilities/theme.h"

namespace {

class Switches : public SettingsTest {
 protected:
  // The positions that the last change of settings has set.
  QMap<int, quint32> lastChange() const {
    SetContactConfVo change;
    ByteReader reader(sent(170).last());
    EXPECT_TRUE(change.parsePacket(reader));
    QMap<int, quint32> set;
    for (int position = 0; position < change.contactConfs.size(); ++position) {
      if (change.contactConfs[position] != quint32(-1)) set[position] = change.contactConfs[position];
    }
    return set;
  }
  void signInAgain() {
    main()->dismissSelfAnimated(false);
    phone.advance(1);
    begin();
  }
};

struct ServerSwitch {
  const char *screen, *title;
  int position;
  quint32 on, off;
};
class ServerSwitches : public Switches, public testing::WithParamInterface<ServerSwitch> {};

TEST_P(ServerSwitches, ShowWhatTheServerHas) {
  const auto [screen, title, position, on, off] = GetParam();
  begin();
  go({screen});
  bool isOn = switchOf(title).isOn();

  service.im.settings().refuses = true;
  turn(title);
  EXPECT_EQ(switchOf(title).isOn(), isOn) << "refused";
  service.im.settings().refuses = false;

  turn(title);
  isOn = !isOn;
  EXPECT_EQ(switchOf(title).isOn(), isOn) << "accepted";
  EXPECT_EQ(lastChange(), (QMap<int, quint32>{{position, isOn ? on : off}}));

  lost = {170};
  turn(title);
  phone.advance(18);
  EXPECT_EQ(switchOf(title).isOn(), isOn) << "never arrived";
  phone.advance(40);
  lost = {171};
  signInAgain();
  go({screen});
  EXPECT_EQ(switchOf(title).isOn(), isOn) << "after a new start";

  turn(title);
  phone.advance(60);
  lost.clear();
  phone.advance(60);
  EXPECT_EQ(switchOf(title).isOn(), !isOn) << "made, but the answer was lost";

  lost = {171};
  turn(title);
  back();
  phone.advance(60);
  lost.clear();
  phone.advance(60);
  go({screen});
  EXPECT_EQ(switchOf(title).isOn(), isOn) << "the same, and the screen was left meanwhile";
}

INSTANTIATE_TEST_SUITE_P(All, ServerSwitches,
                         testing::Values(ServerSwitch{"安全与隐私", "同步最近聊天消息", 5, 1, 0},
                                         ServerSwitch{"新消息提醒", "夜间免打扰", 2, 1, 2},
                                         ServerSwitch{"新消息提醒", "通知不显示消息内容", 12, 1, 0}),
                         [](const auto& info) { return std::to_string(info.param.position); });

// Or this one goes on showing in its notices what the user has asked to hide.
TEST_F(Switches, FollowWhatAnotherDeviceHasChanged) {
  begin();
  const auto atServer = std::make_shared<ContactConfSelectResultVo>();
  atServer->setCmd(173);
  atServer->contactConfs = QList<quint32>(13, quint32(-1));
  atServer->countFields();
  service.im.answer<ContactConfSelect>(
      172, [atServer](const Request& from, const ContactConfSelect&) { from.session.push(*atServer); });
  const auto follows = [&](bool hides, const std::function<void()>& moment) {
    atServer->contactConfs[contact_conf::kHidesPushText] = hides;
    moment();
    phone.advance(1);
    return switchOf("通知不显示消息内容").isOn() == hides &&
           Accountx::currentAccount()->setting()->isPushShowDetail() != hides;
  };
  EXPECT_TRUE(follows(true, [this] { go({"新消息提醒"}); }));
  EXPECT_TRUE(follows(false, [this] { minimiseAndRestore(); })) << "back at the window";
}

TEST_F(Switches, EveryRowOfTheMoreTabLeadsToItsScreenAndBack) {
  const struct {
    QStringList way;
    const char* screen;
  } cases[] = {
      {{"我的资料", "二维码名片"}, "MyQRCodeCardController"},
      {{"电子邮件"}, "MailBrowserController"},
      {{"消息管理"}, "MessageManagerController"},
      {{"系统设置", "聊天背景设置"}, "ChatBgSetController"},
      {{"新消息提醒", "屏蔽消息提示"}, "HintChatViewController"},
      {{"安全与隐私", "清理痕迹"}, "CleanUpViewController"},
      {{"我的文件夹"}, "MyFolderController"},
      {{"功能"}, "FuctionManageController"},
      {{"关于"}, "YARRWSystemSetingAbout"},
  };
  begin();
  for (const auto& each : cases) {
    go(each.way);
    EXPECT_TRUE(comesTrue([&] { return top()->className() == each.screen; })) << each.screen;
    phone.advance(1);
    for (qsizetype step = 0; step < each.way.size(); ++step) back();
    ASSERT_EQ(top(), main()) << each.screen;
  }
}

TEST_F(Switches, WithoutANetworkTheServersSlideBackAndTheOwnOnesHold) {
  begin();
  go({"新消息提醒"});
  setNetwork(false);
  const bool night = switchOf("夜间免打扰").isOn();
  turn("夜间免打扰");
  EXPECT_TRUE(phone.shows("当前网络不可用"));
  EXPECT_EQ(switchOf("夜间免打扰").isOn(), night);
  EXPECT_TRUE(sent(170).isEmpty());
  phone.advance(3);
  for (const bool isOn : {false, true}) {
    turn("声音");
    EXPECT_EQ(UserDefaults::standard().flag("kAllowSound"), isOn);
  }
  back();
  go({"系统设置"});
  phone.keepPicture("system");
  for (const bool isOn : {true, false}) {
    turn("自动更新头像");
    EXPECT_EQ(UserDefaults::standard().flag("kAutoRecvPerPic"), isOn);
    EXPECT_FALSE(UserDefaults::standard().flag("kAutoRecvPic"));
  }
}

TEST_F(Switches, QuietHoursGoOutInMinutesAndLastAtLeastAnHour) {
  begin();
  go({"新消息提醒"});
  if (!switchOf("夜间免打扰").isOn()) turn("夜间免打扰");
  const struct {
    int startRow, endRow;
    quint32 start, end;
    const char* shown;
  } cases[] = {{22, 6, 1320, 420, "22:00~07:00"},
               {5, 4, 300, 360, "05:00~06:00"},
               {23, 22, 1380, 1440, "23:00~24:00"},
               {0, 23, 0, 1440, "00:00~24:00"}};
  const auto wheels = [this] {
    go({"免打扰时段："});
    return phone.viewShowing("时段设置")->enclosing<TimePeriodSheet>()->picker();
  };
  for (const auto& [startRow, endRow, start, end, shown] : cases) {
    const auto picker = wheels();
    picker->selectRow(0, startRow);
    picker->selectRow(1, endRow);
    if (startRow == 22) phone.keepPicture("period");
    go({"确定"});
    EXPECT_EQ(lastChange(), (QMap<int, quint32>{{2, 1}, {3, start}, {4, end}}));
    EXPECT_TRUE(phone.shows(QString("免打扰时段：") + shown));
  }
  phone.keepPicture("notices");
  const auto before = sent(170).size();
  EXPECT_EQ(wheels()->selectedRow(1), 23);
  go({"取消"});
  wheels();
  phone.tap({160, 100});
  phone.advance(1);
  EXPECT_FALSE(phone.shows("时段设置"));
  wheels();
  sendAway("linyue", 8);
  EXPECT_FALSE(phone.shows("时段设置"));
  EXPECT_EQ(sent(170).size(), before);
}

TEST_F(Switches, OnlyTheUsersOwnSwitchSignsTheComputerOut) {
  service.im.settings().signInComputer(own);
  begin();
  go({"安全与隐私"});
  phone.keepPicture("security");
  minimiseAndRestore();
  phone.advance(1);
  EXPECT_TRUE(sent(96).isEmpty());
  turn("允许多端登录");
  EXPECT_EQ(sent(96).size(), 1);
  EXPECT_FALSE(service.im.settings().isAtComputer(own));
  EXPECT_FALSE(UserDefaults::standard().flag(LoginService::kAllowMultLogin));

  service.im.settings().signInComputer(own);
  minimiseAndRestore();
  phone.advance(1);
  turn("允许多端登录");
  EXPECT_TRUE(service.im.settings().isAtComputer(own));

  go({"登录管理"});
  phone.keepPicture("devices");
  go({"退出登录"});
  EXPECT_FALSE(service.im.settings().isAtComputer(own));
  EXPECT_FALSE(phone.shows("电脑版"));
}

TEST_F(Switches, TheComputerIsSignedOutFirstAndThenOtherCopiesOfThisClient) {
  constexpr quint16 kComputer = 0, kPhone = 2;
  OnlineListVo devices;
  service.im.answer<BareHeader>(94, [&](const Request& from, const BareHeader&) {
    devices.setCmd(95);
    devices.countFields();
    from.session.push(devices);
  });
  QList<quint32> signedOut;
  service.im.answer<EnforceLogout>(96, [&](const Request& from, const EnforceLogout& order) {
    signedOut.append(order.sessionid);
    devices.list.removeIf([&](const auto& device) { return device.sessionid == order.sessionid; });
    TransAck done;
    done.setCmd(97);
    done.transid = order.transid;
    done.state = 1;
    from.session.push(done);
  });
  begin();
  const quint32 here = service.im.sessionsOf(own).first()->id();
  devices.list = {{kComputer, 3}, {kPhone, 1}, {kPhone, here}, {kPhone, 2}};
  go({"安全与隐私", "登录管理"});
  EXPECT_TRUE(phone.texts().contains("电脑版"));
  go({"退出登录"});
  EXPECT_EQ(signedOut, QList<quint32>{3});
  EXPECT_TRUE(phone.texts().contains("手机版"));
  go({"退出登录"});
  EXPECT_EQ(signedOut, (QList<quint32>{3, 1, 2}));
  EXPECT_FALSE(phone.shows("退出登录"));
}

TEST_F(Switches, TheComputersScreenTellsTheServersStateAndGoesWithTheComputer) {
  const auto open = [this] {
    router::openDesktopClient();
    phone.advance(1.5);
    return on<PcLoginManagerViewController>() != nullptr;
  };
  begin();
  EXPECT_FALSE(open());
  service.im.settings().signInComputer(own);
  phone.advance(1);
  ASSERT_TRUE(open());
  phone.keepPicture("computer");
  turn("新消息通知");
  EXPECT_EQ(Accountx::currentAccount()->type(), unsigned(Accountx::kDesktopOnly));
  EXPECT_TRUE(sent(86).last().contains(QByteArray::fromHex("FFFF0002")));
  turn("新消息通知");
  EXPECT_EQ(Accountx::currentAccount()->type(), unsigned(Accountx::kDesktopAndPhone));

  lost = {86};
  turn("新消息通知");
  phone.advance(60);
  lost.clear();
  phone.advance(60);
  EXPECT_TRUE(switchOf("新消息通知").isOn());

  const QPointF button = ScreenDriver::middleOf(*phone.viewShowing("注销电脑版"));
  phone.press({15, button.y()});
  phone.advance(0.3);
  for (double x = 20; x < 300; x += 20) phone.move({x, button.y()});
  phone.release();
  phone.advance(1);
  ASSERT_TRUE(on<PcLoginManagerViewController>()) << "a finger has slipped along the button";
  go({"取消"});
  EXPECT_TRUE(service.im.settings().isAtComputer(own));
  go({"注销电脑版", "确定"});
  EXPECT_FALSE(service.im.settings().isAtComputer(own));
  EXPECT_EQ(top(), main());

  service.im.settings().signInComputer(own);
  phone.advance(1);
  ASSERT_TRUE(open());
  service.im.settings().signOutComputer(own);
  phone.advance(1);
  EXPECT_EQ(top(), main());
}

TEST_F(Switches, ASkinShowsAtOnceAndIsAnnouncedOnlyWhenItStays) {
  int announced = 0;
  const auto counter = observe(kChangeBackgroundSuiteNotification, [&](const Notification&) { ++announced; });
  const auto choose = [this](int square) {
    phone.tap({45 + 77.0 * square, 115});
    phone.advance(0.5);
  };
  const auto bar = [this] { return phone.pixel({250, 50}); };
  begin();
  const QImage blue = phone.picture().copy(0, 40, 640, 1096);
  go({"系统设置", "皮肤"});
  const QColor blueBar = bar();
  choose(1);
  EXPECT_NE(bar(), blueBar);
  choose(0);
  back();
  EXPECT_EQ(announced, 0);
  back();

  std::set<QRgb> bars;
  const auto kept = std::make_shared<CustomCell>();
  for (const int square : {1, 2, 3, 0}) {
    go({"系统设置", "皮肤"});
    choose(square);
    const QColor chosen = bar();
    bars.insert(chosen.rgb());
    phone.keepPicture(QString("skin-%1").arg(square));
    back();
    back();
    EXPECT_EQ(bar(), chosen);
    EXPECT_EQ(kept->selectedBackgroundView()->backgroundColor(), ThemeManager::themeCellHighlightedColor());
    for (int tab = 0; tab < int(main()->viewControllers().size()); ++tab) {
      main()->setSelectedIndex(tab);
      phone.advance(0.5);
      phone.keepPicture(QString("skin-%1-tab-%2").arg(square).arg(tab));
    }
  }
  EXPECT_EQ(bars.size(), 4U);
  EXPECT_EQ(announced, 4);
  EXPECT_EQ(phone.picture().copy(0, 40, 640, 1096), blue);
}

}  // namespace
