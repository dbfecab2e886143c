#include "api/router.h"
#include "api/services/login/login_code_operation.h"
#include "app/tour/by_keys.h"
#include "app/tour/tour.h"
#include "chat/calls/call_record_detail_view_controller.h"
#include "contacts/groups/contact_groups/select_custom_group_controller.h"
#include "contacts/groups/contact_groups/select_my_group_controller.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/objects/object_context.h"
#include "settings/account/my_account_view_controller.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/single_chat.h"
#include "store/items/sys_chat.h"
#include "ui_kit/people/contact_picker.h"

namespace {

template <class Entity>
Entity* any() {
  return accountStore().main().find<Entity>().value(0);
}

struct Way {
  const char* name;
  const char* screen;  // the class that it leads to
  std::vector<Step> steps;
};

// Each way leads to its screen by keys alone, and they reach all controls there. The screen shows no key in
// place of a text; Esc alone leads all the way back.
class EveryScreen : public Tour {
 protected:
  void visit(const std::vector<Way>& ways) {
    for (const Way& way : ways) {
      SCOPED_TRACE(way.name);
      walk(way.steps);
      EXPECT_TRUE(comesAbout([&] { return front() == way.screen; })) << front().toStdString();
      keepPicture(QString("%1-%2-%3")
                      .arg(testing::UnitTest::GetInstance()->current_test_info()->name())
                      .arg(++count_, 2, 10, QChar('0'))
                      .arg(way.name));
      for (const QString& text : phone.texts()) EXPECT_EQ(localized(text.trimmed()), text.trimmed());
      EXPECT_EQ(ByKeys(phone).unreached(), QStringList());
      leave();
    }
  }

 private:
  void press(const QPointF& point) override { pressByKeys(point, Qt::Key_Return); }
  void hold(const QPointF& point) override { pressByKeys(point, Qt::Key_Menu); }
  void pressByKeys(const QPointF& point, int key) {
    EXPECT_TRUE(ByKeys(phone).press(point, key)) << "No key leads to " << point.x() << ", " << point.y();
  }

  int count_ = 0;
};

TEST_F(EveryScreen, OfChats) {
  const Step more(300, 546), faces(262, 546), voice(20, 546);
  visit({
      {"list", "SessionController", {}},
      {"menu", "OverlayWindow", {rightItem()}},
      {"new", "SelectContactsViewController", {rightItem(), "发起会话"}},
      {"computer", "YWDataLineViewController", {rightItem(), "我的电脑"}},
      {"computer-info", "OverlayWindow", {rightItem(), "我的电脑", rightItem()}},
      {"chat", "ChatViewController", {"夏然"}},
      {"panel", "ChatViewController", {"周明远", typing("好的，今晚发给您"), pressing(Qt::Key_Return), more}},
      {"faces", "ChatViewController", {"周明远", faces}},
      {"voice", "ChatViewController", {"周明远", voice}},
      {"commands", "ChatViewController", {"赵雪梅", holding("林总")}},
      {"forward", "YWTransmitSessionController", {"赵雪梅", holding("林总"), "转发"}},
      {"forward-2", "SelectContactsViewController", {"赵雪梅", holding("林总"), "转发", {96, 545}}},
      {"forward-own", "TransmitMyDeptController", {"赵雪梅", holding("林总"), "转发", "本部门"}},
      {"forward-3", "YWTransmitGroupController", {"赵雪梅", holding("林总"), "转发", {224, 545}}},
      {"forward-4", "YWTransmitGroupController", {"赵雪梅", holding("林总"), "转发", {280, 545}}},
      {"forward-ask", "OverlayWindow", {[] { router::forwardText("下午三点开会"); }, "夏然"}},
      {"info", "SingleChatInfoController", {"夏然", rightItem()}},
      {"history", "HistoryViewController", {"夏然", rightItem(), "查看聊天记录"}},
      {"background", "ChatBgSetController", {"夏然", rightItem(), "设置聊天背景"}},
      {"several", "ChatViewController", {"苏晴(4人)"}},
      {"several-info", "MutiplyChatInfoController", {"苏晴(4人)", rightItem()}},
      {"several-members", "GroupListController", {"苏晴(4人)", rightItem(), "参与人列表"}},
      {"group", "ChatViewController", {"新版本上线协调"}},
      {"mention", "SelectAtMemberViewController", {"新版本上线协调", typing("@")}},
      {"group-info", "PublicGroupChatInfoController", {"新版本上线协调", rightItem()}},
      {"group-members", "GroupListController", {"新版本上线协调", rightItem(), "群成员列表"}},
      {"group-edit", "GroupListController", {"新版本上线协调", rightItem(), "群成员列表", "编辑"}},
      {"group-name", "RenameGroupController", {"新版本上线协调", rightItem(), "群名称"}},
      {"group-add", "SelectContactsViewController", {"新版本上线协调", rightItem(), "添加成员"}},
      {"group-end", "OverlayWindow", {"新版本上线协调", rightItem(), "解散该群"}},
      {"calls", "CallRecordDetailViewController", {[] {
         router::push(std::make_shared<CallRecordDetailViewController>(any<SingleChat>()));
       }}},
      {"old-history", "HistoryViewController", {[] { router::openHistory(any<PublicGroupChat>()); }}},
      {"requests", "MultiLevelChatManageController", {"验证消息"}},
      {"request", "PersonInfoController", {"验证消息", "阮心怡"}},
  });
}

TEST_F(EveryScreen, OfPictures) {
  const Step more(300, 546);
  const auto frame = [this] { camera.show(QImage(library.pictures().front().path)); };
  visit({
      {"photo", "BrowserWindow", {"夏然", {160, 350}}},
      {"album", "ZT_AssetPickerController", {"夏然", more, "照片"}},
      {"album-picked", "ZT_AssetPickerController", {"夏然", more, "照片", {68, 80}}},
      {"album-large", "ZT_AssetPickerController", {"夏然", more, "照片", {30, 115}}},
      {"camera", "PickerShutterScreen", {"夏然", more, "拍照", frame}},
      {"taken", "PickerShutterScreen", {"夏然", more, "拍照", frame, pressing(Qt::Key_Return)}},
      {"file", "MyFolderController", {"夏然", more, "文件"}},
      {"doodle", "TuyaViewController", {"夏然", more, "涂鸦"}},
      {"background", "VBPhotoBrowser", {"夏然", rightItem(), "设置聊天背景", "从相册选择", {40, 105}}},
      {"emoticons", "ThumbnailsController", {[] { router::manageEmoticons(); }}},
      {"portrait", "OverlayWindow", {"更多", "我的资料", "头像"}},
      {"portrait-album", "PickerGridScreen", {"更多", "我的资料", "头像", "从相册选择"}},
      {"portrait-crop", "PickerCropScreen", {"更多", "我的资料", "头像", "从相册选择", {40, 105}}},
      {"post-album", "KPIPCAlbumsController", {"同事圈", rightItem(), {128, 551}}},
      {"post-photos", "KPIPCAssetsController", {"同事圈", rightItem(), {128, 551}, {30, 115}}},
  });
}

TEST_F(EveryScreen, OfContacts) {
  const auto card = [] { router::openPersonCard(person("苏晴")); };
  visit({
      {"tab", "ContactsController", {"联系人"}},
      {"tree", "ContactsController", {"联系人", "云杉科技"}},
      {"search", "SearchController", {"联系人", {160, 86}, typing("zh")}},
      {"search-none", "SearchController", {"联系人", {160, 86}, typing("qqq")}},
      {"all", "AllPersonController", {"联系人", "全部"}},
      {"groups", "YWGroupContactsViewController", {"联系人", "群"}},
      {"groups-sheet", "OverlayWindow", {"联系人", "群", rightItem()}},
      {"create", "CreateGroupController", {"联系人", "群", rightItem(), "创建群"}},
      {"join", "PublicGroupQueryViewController", {"联系人", "群", rightItem(), "加入群"}},
      {"found",
       "PublicGroupQueryResultsViewController",
       {"联系人", "群", rightItem(), "加入群", typing("俱乐部"), pressing(Qt::Key_Return)}},
      {"club",
       "PublicGroupApplyViewController",
       {"联系人", "群", rightItem(), "加入群", typing("读书俱乐部"), pressing(Qt::Key_Return)}},
      {"apply",
       "ValidateMessageViewController",
       {"联系人", "群", rightItem(), "加入群", typing("读书俱乐部"), pressing(Qt::Key_Return), "申请加群"}},
      {"circles", "YWGroupContactsViewController", {"联系人", "联系组"}},
      {"circles-manage", "YWGroupManageViewController", {"联系人", "联系组", "管理"}},
      {"circle-name", "OverlayWindow", {"联系人", "联系组", "管理", "项目骨干"}},
      {"circle-members", "YWGroupContactsManageViewController", {"联系人", "联系组", "管理", {298, 148}}},
      {"circle-new", "CreateGroupController", {"联系人", "联系组", "管理", "创建联系组"}},
      {"add", "SearchContactsManagerController", {"联系人", rightItem()}},
      {"find", "SearchContactsByNameController", {"联系人", rightItem(), "查找联系人"}},
      {"find-hits",
       "SearchContactsByNameController",
       {"联系人", rightItem(), "查找联系人", typing("客户端"), pressing(Qt::Key_Return)}},
      {"card", "ContactInfoViewController", {card}},
      {"card-sheet", "OverlayWindow", {card, rightItem()}},
      {"card-more", "ContactInfoMoreViewController", {card, rightItem(), "查看更多资料"}},
      {"card-scanned", "ContactInfoViewController", {[] { router::openScannedCard(person("马龙"), {}); }}},
      {"friend", "CheckForAddContactsController", {[] { router::openAddFriend(person("马龙")); }}},
      {"more", "MoreMyInformationController", {[] { router::openMoreInformation(person("马龙")); }}},
      {"business-card", "ContactsController", {[] { router::chooseBusinessCard(person("马龙")); }}},
      {"department",
       "SearchResultOfDeptmentController",
       {"联系人", rightItem(), "查找联系人", typing("客户端"), pressing(Qt::Key_Return), "客户端组"}},
      {"circle", "YWGroupContactsViewController", {"联系人", "联系组", "项目骨干"}},
      {"circle-choice", "SelectCustomGroupController", {[] {
         router::push(std::make_shared<SelectCustomGroupController>(person("马龙"), "选择联系组"));
       }}},
      {"grouping", "SelectMyGroupController", {[] {
         router::push(std::make_shared<SelectMyGroupController>(person("马龙"), "移动分组"));
       }}},
      {"profile", "PublicGroupApplyViewController", {[] {
         router::openPublicGroup(any<PublicGroupChat>());
       }}},
      {"pick-all", "SelectAllPersonsViewController", {rightItem(), "发起会话", "全部", "陈默", "高飞"}},
      {"pick-groups", "SelectGroupContactsViewController", {rightItem(), "发起会话", "群组"}},
  });
}

TEST_F(EveryScreen, OfTheFeedAndNotices) {
  visit({
      {"feed", "CircleViewController", {"同事圈"}},
      {"write", "CircleSendViewController", {"同事圈", rightItem()}},
      {"range", "ChooseDeptsController", {[] { router::pickDepartments({}); }}},
      {"notices", "MessageListViewController", {"同事圈", {24, 254}}},
      {"detail", "CircleDetailViewController", {"同事圈", {24, 254}, {160, 95}}},
      {"own", "PersonCircleViewController", {"同事圈", {282, 236}}},
      {"cover", "CircleChangeBGViewController", {"同事圈", {160, 130}}},
      {"colleague", "PersonCircleViewController", {[] { router::openPersonFeed(person("孙晓雨")); }}},
      {"comment", "CircleViewController", {"同事圈", {296, 495}}},
      {"announcements", "MultiLevelChatManageController", {"电子公告"}},
      {"announcement", "AffiCheDetailViewController", {"电子公告", "关于组织"}},
      {"oa-list", "MultiLevelChatManageController", {"OA消息"}},
      {"oa", "OAMessageDetailViewController", {"OA消息", "差旅"}},
      {"broadcasts", "MultiLevelChatManageController", {"广播消息"}},
      {"broadcast", "BroadCastDetailController", {"广播消息", "今晚"}},
      {"reply", "BroadCastSendController", {"广播消息", "今晚", rightItem()}},
      {"new-broadcast", "BroadCastSendController", {"更多", "功能", "发送广播消息"}},
      {"team", "AdMessageViewController", {"YW团队"}},
      {"article", "QXRWebViewController2", {"YW团队", "三个让沟通"}},
      {"mail", "MailBrowserController", {"更多", "电子邮件"}},
      {"page", "QXRWebViewController", {[this] {
         router::openWebPage(service.http.url("/team/20").toString());
       }}},
      {"system", "SystemMessageDetailController", {[] { router::openSystemMessage(any<SysChat>()); }}},
  });
}

TEST_F(EveryScreen, OfFilesAndRecords) {
  visit({
      {"manager", "MessageManagerController", {"更多", "消息管理"}},
      {"single", "ChatManageController", {"更多", "消息管理", "单人会话"}},
      {"single-edit", "ChatManageController", {"更多", "消息管理", "单人会话", "编辑"}},
      {"single-search",
       "SearchController",
       {"更多", "消息管理", "单人会话", {160, 86}, typing("图标"), pressing(Qt::Key_Return)}},
      {"hits",
       "SearchResultsViewController",
       {"更多", "消息管理", "单人会话", {160, 86}, typing("图标"), pressing(Qt::Key_Return), "夏然"}},
      {"groups", "ChatManageController", {"更多", "消息管理", "群会话"}},
      {"system", "ChatManageController", {"更多", "消息管理", "系统消息"}},
      {"folder", "MyFolderController", {"更多", "我的文件夹"}},
      {"documents", "FilesTableViewController", {"更多", "我的文件夹", "文档"}},
      {"pictures", "ThumbnailsController", {"更多", "我的文件夹", "图片"}},
      {"films", "FilesTableViewController", {"更多", "我的文件夹", "视频"}},
      {"preview", "DocumentScreen", {[this] {
         router::previewFile(library.addData("安排.txt", "08:30 公司楼下集合"));
       }}},
      {"functions", "FuctionManageController", {"更多", "功能"}},
      {"traffic", "DealTrafficController", {"更多", "功能", "流量统计"}},
      {"scanner", "YWScanViewController", {"更多", "功能", "扫一扫"}},
      {"scanned", "ResultOfScanningController", {[] {
         router::openScanResult("欢迎来到云杉。访客请在前台登记，会议室在三楼。");
       }}},
      {"scanned-card", "ResultOfScanningController", {[] {
         router::openScanResult("MECARD:N:顾青禾;TEL:13800138000;EMAIL:gu@qinghe.example;;");
       }}},
      {"new-contact",
       "NewContactController",
       {[] { router::openScanResult("MECARD:N:顾青禾;TEL:13800138000;EMAIL:gu@qinghe.example;;"); },
        "保存联系人"}},
      {"login-code", "CodeLoginConfirmViewController", {[] {
         router::openCodeLoginConfirm(std::make_shared<LoginCodeOperation>());
       }}},
      {"clean-up", "CleanUpViewController", {"更多", "安全与隐私", "清理痕迹"}},
  });
}

TEST_F(EveryScreen, OfTheSettings) {
  visit({
      {"more", "MoreSettingController", {"更多"}},
      {"profile", "MyInformationController", {"更多", "我的资料"}},
      {"code", "MyQRCodeCardController", {"更多", "我的资料", "二维码名片"}},
      {"signature", "ModifyMyInformationController", {"更多", "我的资料", "个人签名"}},
      {"mobile", "ModifyMyInformationController", {"更多", "我的资料", "手机"}},
      {"sex", "OverlayWindow", {"更多", "我的资料", "性别"}},
      {"profile-more", "MoreMyInformationController", {"更多", "我的资料", "更多资料"}},
      {"system", "YARRWSystemSetingController", {"更多", "系统设置"}},
      {"skin", "YARRWSystemSetingSkin", {"更多", "系统设置", "皮肤"}},
      {"notices", "MessageNoticeController", {"更多", "新消息提醒"}},
      {"muted", "HintChatViewController", {"更多", "新消息提醒", "屏蔽消息提示"}},
      {"safety", "SafeAndSecretController", {"更多", "安全与隐私"}},
      {"logins", "AccountManagerController", {"更多", "安全与隐私", "登录管理"}},
      {"lock", "CreateSignalPassController", {"更多", "安全与隐私", "手势密码"}},
      {"pattern", "DrawPatternLockViewController", {"更多", "安全与隐私", "手势密码", "创建手势密码"}},
      {"computer",
       "PcLoginManagerViewController",
       {[this] { service.im.settings().signInComputer(own); }, "正在使用YW"}},
      {"quiet-hours", "OverlayWindow", {"更多", "新消息提醒", [this] { turn("夜间免打扰"); }, "免打扰时段"}},
      {"reminder", "RemindBindingViewController", {[] { router::remindOfBinding(*main()); }}},
      {"account", "MyAccountViewController", {[] {
         router::push(std::make_shared<MyAccountViewController>());
       }}},
      {"binding",
       "BindingViewController",
       {[] { router::push(std::make_shared<MyAccountViewController>()); }, "手机帐号"}},
      {"about", "YARRWSystemSetingAbout", {"更多", "关于"}},
      {"feedback", "YARRWSystemSetingFeedback", {"更多", "关于", "意见反馈"}},
      {"help", "YWHelpNewViewController", {"更多", "关于", "帮助"}},
      {"sign-out", "OverlayWindow", {"更多", "退出当前帐号"}},
  });
}

// What Return does at the end of each way shows by a text that was not there before.
TEST_F(Tour, ReturnConfirms) {
  const Step enter = pressing(Qt::Key_Return), more(300, 546);
  const struct {
    const char* name;
    std::vector<Step> steps;
    const char* outcome;
    Qt::KeyboardModifier modifier = Qt::NoModifier;
  } cases[] = {
      {"new chat", {rightItem(), "发起会话", "全部", "陈默", "高飞"}, "多人会话"},
      {"forward", {[] { router::forwardText("三点开会"); }, {96, 545}, {302, 256}}, "发送"},
      {"rename", {"新版本上线协调", rightItem(), "群名称", typing("二")}, "群消息提醒"},
      {"alert", {rightItem(), "我的电脑", typing("便条"), enter, "清空"}, "我的电脑能够"},
      {"club",
       {"联系人", "群", rightItem(), "加入群", typing("读书俱乐部"), enter, "群ID"},
       "请输入验证信息"},
      {"application",
       {"联系人", "群", rightItem(), "加入群", typing("读书俱乐部"), enter, "群ID", enter, typing("红楼梦")},
       "群资料"},
      {"contact groups", {"联系人", "联系组", "管理"}, "管理"},
      {"signature", {"更多", "我的资料", "个人签名", typing("。")}, "二维码名片"},
      {"portrait", {"更多", "我的资料", "头像", "从相册选择", {40, 105}}, "二维码名片"},
      {"doodle",
       {"夏然", more, "涂鸦",
        [this] {
          phone.drag({100, 200}, {200, 300});
        }},
       "夏然"},
      {"pattern", {"更多", "安全与隐私", "手势密码"}, "请绘制解锁图案"},
      {"new contact",
       {[] { router::openScanResult("MECARD:N:顾青禾;TEL:13800138000;;"); }, "保存联系人"},
       "保存成功"},
      {"range", {"同事圈", rightItem(), "全部", "组织结构", {302, 128}}, "发表动态"},
      {"post",
       {"同事圈", rightItem(), {160, 85}, typing("上"), enter, typing("线")},
       "上\n线",
       Qt::ControlModifier},
      {"broadcast",
       {"广播消息", "今晚", rightItem(), typing("收到"), enter},
       "查看广播",
       Qt::ControlModifier},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    walk(each.steps);
    const QString before = front();
    phone.key(Qt::Key_Return, each.modifier);
    phone.advance(0.5);
    const auto isDone = [&] { return front() != before && phone.shows(each.outcome); };
    EXPECT_TRUE(comesAbout(isDone)) << phone.texts().join(" | ").toStdString();
    phone.advance(2);
    leave();
  }
}

}  // namespace
