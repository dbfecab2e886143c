#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "api/scanner.h"
#include "app/history/history_test.h"
#include "chat/categories/multi_level_chat_manage_controller.h"
#include "chat/screen/chat_view_controller.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "platform/views/controllers/view_controller.h"
#include "store/account/account_store.h"
#include "store/account/custom_emoticons.h"
#include "store/account/mobile_privilege.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/items/broad_cast.h"
#include "store/items/oa_msg.h"
#include "store/items/sys_chat.h"
#include "store/items/validation_chat_detail.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "ui_kit/validation/validation_accessory_buttons.h"
#include "utilities/data_util.h"
#include "utilities/dates.h"

#include <QScopedValueRollback>

namespace {

class Categories : public HistoryTest {
 protected:
  // Each is newer than the one before.
  template <class Item>
  void store(const QString& heading, const QString& content) {
    accountStore().save([&](SaveContext& save) {
      auto* item = save.create<Item>();
      item->setValueForKey("subject", heading);
      item->setValueForKey("title", heading);
      item->setContent(content);
      item->setSender(save.take(named("陈默")));
      item->setLogTime(7e8 + ++stored_);
      item->setRecvSid(stored_);
      item->setUnReadNum(1);
      RecentChat::updateOrCreateWithChat(item, save);
    });
  }
  void call(const QString& name, int type, int status, double secondsAgo) {
    accountStore().save([&](SaveContext& save) {
      Person* partner = save.take(named(name));
      auto* record = save.create<SingleChatDetail>();
      record->setSingleChat(SingleChat::findOrCreateSingleChatWithPartner(partner, save));
      record->setSender(partner);
      record->setType(qint16(type));
      record->setStatus(qint16(status));
      record->setLogTime(dates::timeSinceReferenceWithTimeSince1970(
          double(DataUtil::getSecondsFromCurrentDate()) - secondsAgo));
      record->setEndTime(record->logTime() + 125);
      record->setRecvSid(++stored_);
      RecentChat::updateOrCreateForCallRecordWithDetailChat(record, save)->setUnReadNum(1);
    });
  }
  static constexpr quint16 kReadState = 215;

 private:
  int stored_ = 0;
};

}  // namespace

TEST_F(Categories, TheMenuOfTheListLeadsToItsThreeScreens) {
  enter();
  const auto choose = [&](const QString& entry) {
    goHome();
    tapRightItem();
    phone.keepPicture("function-menu");
    tap(entry, 1.2);
  };
  choose("发起会话");
  EXPECT_EQ(top()->title(), "选择联系人");
  choose("我的电脑");
  EXPECT_TRUE(top<ChatViewController>());
  const QScopedValueRollback scanner(router::openScanner);
  bool isScanning = false;
  router::openScanner.with([&](ScanHandler, ScanEntrance) {
    isScanning = true;
    return std::make_shared<ViewController>();
  });
  choose("扫一扫");
  EXPECT_TRUE(isScanning);
}

TEST_F(Categories, ASystemMessageOfTheServerIsReadThroughItsRow) {
  const QString subject = "三号机房的数据库主机磁盘将满，请在三十分钟内处理，否则切换到备库";
  service.im.chat().sendSystemMessage(idOf("zhangwei"), subject, "今晚 22:00 起维护一小时");
  enter();
  service.im.chat().sendSystemMessage(idOf("zhangwei"), "维护结束", "用时 < 1 小时");
  phone.advance(2);
  ASSERT_EQ(rows().count<SysChat>("unReadNum = 1"), 2) << "one that waited and one that was pushed";
  tap("系统消息", 1.2);
  EXPECT_SHOWS("用时 < 1 小时");
  tap(subject, 1.2);
  EXPECT_EQ(top()->className(), "SystemMessageDetailController");
  const auto shown = phone.viewShowing(subject);
  ASSERT_TRUE(shown);
  EXPECT_GE(shown->height(), shown->sizeThatFits({shown->width(), 1e6}).height())
      << "nowhere else it is whole";
  goHome();
  EXPECT_EQ(rows().first<RecentChat>({"type = %d and level = 0", kRecentSysChat})->realUnReadNum(), 0);
}

TEST_F(Categories, TheListStandsWhereItWasWhenOthersHaveComeWhileANoticeWasRead) {
  enter();
  for (int i = 10; i < 40; ++i) store<OAMsg>(QString("用印申请%1").arg(i), "请审批");
  phone.advance(1);
  tap("OA消息", 1.2);
  phone.wheel({160, 300}, {0, -400});
  phone.advance(1);
  const auto placeOf = [&](const QString& notice) {
    const View* row = phone.viewShowing(notice);
    return row ? ScreenDriver::middleOf(*row).y() : -1;
  };
  const double place = placeOf("用印申请28");
  ASSERT_GT(place, 64) << shown();
  tap("用印申请28", 1.2);
  ASSERT_EQ(top()->title(), "查看OA消息");
  for (int i = 0; i < 3; ++i) store<OAMsg>("用车申请", "请审批");
  phone.advance(1);
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_EQ(placeOf("用印申请28"), place);
}

TEST_F(Categories, NoticesKeepTheirMarksAreTrimmedAndClearedWithoutBeingLost) {
  enter();
  for (int i = 0; i < 102; ++i)
    store<OAMsg>(
        QString("报销单 %1 等待审批").arg(i),
        "<style>p{color:red}</style><!--[if mso]><xml>Normal</xml><![endif]-->"
        "<table><tr><td>&nbsp;&ldquo;金额&rdquo;<td>&lt; 500 元，请在周五之前处理完毕，逾期将自动退回。</p>");
  accountStore().save([](SaveContext& save) { save.first<OAMsg>({}, "logTime")->setUnReadNum(0); });
  phone.advance(1);
  tap("OA消息", 1.2);
  phone.keepPicture("category-oa");
  EXPECT_SHOWS("“金额” < 500 元");
  EXPECT_FALSE(phone.shows("color") || phone.shows("Normal"));
  EXPECT_EQ(rows().count<RecentChat>(), 101) << "what was read makes room, the unread stays";
  EXPECT_EQ(rows().first<RecentChat>("level = 0")->realUnReadNum(), 0);
  EXPECT_EQ(rows().count<OAMsg>("unReadNum = 1"), 101);
  tapRightItem();
  tap("取消");
  EXPECT_EQ(sent.count(kReadState), 0);
  tapRightItem();
  tap("确认", 1);
  EXPECT_SHOWS("您还没有OA消息");
  EXPECT_GE(sent.count(kReadState), 1);
  EXPECT_EQ(rows().count<RecentChat>(), 0);
  EXPECT_EQ(rows().count<OAMsg>("unReadNum = 0"), 102) << "else the next clearing would tell of them again";

  goHome();
  store<SysChat>("停机维护", "今晚 22:00 起维护一小时");
  store<BroadCast>({}, "下午三点全员会议");
  phone.advance(1);
  tap("系统消息");
  tap("停机维护");
  EXPECT_EQ(top()->className(), "SystemMessageDetailController");
  goHome();
  tap("广播消息");
  phone.keepPicture("category-broadcasts");
  EXPECT_SHOWS("陈默(1人)");
  setOnline(false);
  tap("发送广播消息");
  EXPECT_SHOWS("当前网络不可用");
  phone.advance(2);
  for (const bool may : {false, true}) {
    goHome();
    accountStore().save([may](SaveContext& save) { save.first<MobilePrivilege>()->setSendBroadcast(may); });
    tap("广播消息");
    EXPECT_EQ(phone.shows("发送广播消息"), may);
  }
}

TEST_F(Categories, ANoticeThatComesWhileTheClearingIsConfirmedStaysUnread) {
  enter();
  store<OAMsg>("用印申请", "请审批");
  phone.advance(1);
  tap("OA消息", 1.2);
  tapRightItem();
  store<OAMsg>("用车申请", "请审批");
  phone.advance(1);
  tap("确认", 1);
  EXPECT_SHOWS("用车申请");
  EXPECT_HIDES("用印申请");
  EXPECT_EQ(rows().count<OAMsg>("unReadNum = 1"), 1);
}

TEST_F(Categories, CallsAreReportedOnceAndClearedForOnePerson) {
  enter();
  call("陈默", 0, 2, 400 * 86400);
  call("苏晴", 0, 3, 9);
  call("陈默", 0, 3, 5);
  call("陈默", 1, 4, 1);
  phone.advance(1);
  tap("通话记录");
  phone.keepPicture("category-calls");
  back();
  tap("通话记录");
  EXPECT_EQ(sent.count(kReadState), 1);
  tap("陈默");
  phone.keepPicture("calls");
  for (const char* text : {"今天", "[视频]通话2分 5秒", "未接来电", "已拒绝"}) EXPECT_SHOWS(text);
  EXPECT_HIDES("无通话历史");
  tap("语音通话");
  EXPECT_FALSE(HPProgressHUD::isVisible());
  accountStore().save([](SaveContext& save) { save.take(named("陈默"))->setPersonState(kStateNoChat); });
  tap("视频通话");
  EXPECT_SHOWS(localized("chatSelfFirbid"));
  phone.advance(1);
  tap("清除全部");
  EXPECT_SHOWS("无通话历史");
  goHome();
  tap("通话记录");
  EXPECT_SHOWS("苏晴");
  EXPECT_HIDES("陈默");
}

TEST_F(Categories, TwoInvitationsAcceptedAtOnceBothBringTheirGroup) {
  enter("huangting");
  main()->dismissSelfAnimated(false);
  phone.advance(1);
  const QScopedValueRollback accepts(service.im.groups().accepts, {});
  enter("malong");
  for (const char* name : {"登山队", "合唱团"}) {
    const quint32 id = service.im.groups().create(name, {}, idOf("malong"), {idOf("malong")});
    CommManager::addMemberToPublicGroup(id, {named("黄婷")});
    phone.advance(1);
  }
  main()->dismissSelfAnimated(false);
  phone.advance(1);
  service.im.friends().tellOfRequest(
      idOf("huangting"), idOf("xiaran"),
      "你好，我是设计部的夏然，负责这一版的图标和引导页，想请你帮忙看看测试用例。");
  enter("huangting");
  tap("验证消息");
  phone.keepPicture("requests");
  ASSERT_EQ(phone.texts().count("同意"), 2) << shown();
  late = 236;
  std::vector<QPointF> buttons;
  for (const auto& cell : top<MultiLevelChatManageController>()->tableView()->visibleCells()) {
    if (auto* pair = dynamic_cast<ValidationAccessoryButtons*>(cell->accessoryView().get())) {
      buttons.push_back(ScreenDriver::middleOf(*pair->agreeButton));
    }
  }
  for (const QPointF& button : buttons) phone.tap(button);
  phone.advance(8);
  EXPECT_EQ(phone.texts().count("同意"), 0) << shown();
  EXPECT_EQ(rows().count<PublicGroupChat>({"chatState = 1 and partners contains %@", named("黄婷")}), 2);
  tap("夏然");
  EXPECT_EQ(top()->className(), "PersonInfoController");

  // The answer to an own request stands for who has given it.
  goHome();
  accountStore().save([](SaveContext& save) {
    auto* answer = save.create<ValidationChatDetail>();
    answer->setSender(save.take(named("黄婷")));
    answer->setPartners({save.take(named("高飞"))});
    answer->setStatus(1);
    answer->setLogTime(8e8);
    RecentChat::updateOrCreateWithChat(answer, save);
  });
  phone.advance(1);
  tap("验证消息");
  tap("高飞");
  EXPECT_SHOWS("gaofei@");
  EXPECT_SHOWS("添加联系人");  // he has refused
}
