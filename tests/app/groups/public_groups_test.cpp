#include "api/requests/comm_manager.h"
#include "app/groups/groups_test.h"
#include "chat/categories/multi_level_chat_manage_controller.h"
#include "chat/screen/chat_view_controller.h"
#include "contacts/groups/members/group_list_controller.h"
#include "contacts/groups/public_groups/public_group_chat_info_controller.h"
#include "contacts/groups/public_groups/public_group_query_results_view_controller.h"
#include "contacts/groups/public_groups/public_group_query_view_controller.h"
#include "contacts/groups/yw_group_contacts_view_controller.h"
#include "directory/group_service.h"
#include "directory/records/public_groups/group_add_vo.h"
#include "directory/records/public_groups/group_delete.h"
#include "directory/records/public_groups/group_exit_vo.h"
#include "directory/records/public_groups/group_join_replay.h"
#include "directory/records/public_groups/group_join_request.h"
#include "directory/records/public_groups/group_join_request_result.h"
#include "directory/records/public_groups/group_set_level.h"
#include "directory/records/public_groups/group_update.h"
#include "platform/objects/save_context.h"
#include "platform/views/text/label.h"
#include "platform/views/text/text_layout.h"
#include "store/conversations/public_group_chat.h"
#include "store/items/validation_chat_detail.h"
#include "store/records/messages/base_chat_send_vo.h"
#include "ui_kit/validation/validation_accessory_buttons.h"

namespace {

class PublicGroups : public GroupsTest {
 protected:
  template <class Record>
  void sends(LoopbackClient& client, quint16 cmd, const std::function<void(Record&)>& fill) {
    client.send<Record>(cmd, fill);
    phone.advance(1);
  }
  static PublicGroupChat* group(const QString& name) {
    return accountStore().main().first<PublicGroupChat>({"name = %@", name});
  }
  void openList() {
    open(std::make_shared<YWGroupContactsViewController>(YWGroupContactsViewController::kPublicGroups));
  }
  void openSettings(const QString& name) {
    open(router::openChat.make(group(name)));
    tapRightItem();
  }
  void search(const QString& text) {
    tapRightItem();
    tap("加入群", 1.5);
    phone.type(text);
    phone.key(Qt::Key_Return);
    phone.advance(1);
  }
  // Where the open requests can be agreed to, the newest first.
  static std::vector<QPointF> buttons() {
    std::vector<QPointF> places;
    for (const auto& cell : top<MultiLevelChatManageController>()->tableView()->visibleCells()) {
      if (auto* pair = dynamic_cast<ValidationAccessoryButtons*>(cell->accessoryView().get()))
        places.push_back(ScreenDriver::middleOf(*pair->agreeButton));
    }
    return places;
  }
  // The user owns it, and its settings are open.
  quint32 ownGroup(const QString& person, const QString& name) {
    const quint32 id = service.im.groups().create(name, {}, idOf(person), {idOf("gaofei"), idOf("dingling")});
    signIn(person);
    openSettings(name);
    return id;
  }
};

TEST_F(PublicGroups, TheOwnerMakesOneLetsSomebodyInRemovesThemAndDissolvesIt) {
  signIn("fengyuchen");
  openList();
  EXPECT_SHOWS("您还没有群");
  tapRightItem();
  tap("创建群", 1.5);
  phone.type("交互评审");
  tap("确定", 1.5);
  pick({"唐一凡"});
  tap("确定(1)", 1.5);
  EXPECT_HIDES("您还没有群");
  tap("交互评审");
  EXPECT_SHOWS("唐一凡");
  phone.keepPicture("my_groups");
  const auto id = quint32(group("交互评审")->chatId());

  tapBeside("交互评审");
  tapRightItem();
  EXPECT_SHOWS("2人");
  const auto guest = other("fanxiaomin");
  sends<GroupJoinRequest>(*guest, 233, [id](auto& request) { request.groupid = id; });
  CommManager::groupJoinReplyAgree(guest->last<GroupJoinRequestResult>()->reqid, {}, {});
  phone.advance(1);
  EXPECT_SHOWS("3人");
  phone.keepPicture("group_settings");

  tap("群名称");
  retype("体验评审");
  tap("确定", 1.5);
  EXPECT_SHOWS("体验评审");
  tap("群成员列表");
  CommManager::setLevelInPublicGroup(id, idOf("tangyifan"), 2);
  phone.advance(1);
  EXPECT_EQ(namesOf(top<GroupListController>()->personList()), QStringList({"冯宇辰", "唐一凡", "范晓敏"}));
  tap("编辑");
  tap("冯宇辰");
  tap("删除");
  EXPECT_HIDES("确认删除群成员？");
  tap("范晓敏");
  phone.keepPicture("member_list");
  router::openChatWithPerson(named("苏晴"));  // as by a click on a desktop notice
  phone.advance(1);
  back();
  tap("删除");
  tap("确定");
  EXPECT_SHOWS("群成员列表(2人)");
  EXPECT_FALSE(service.im.groups().isMember(id, idOf("fanxiaomin")));

  back();
  tap("解散该群");
  tap("确定", 1.5);
  EXPECT_TRUE(top<YWGroupContactsViewController>());
  EXPECT_SHOWS("您还没有群");
}

TEST_F(PublicGroups, OneClickAnswersTheRequestThatWasMeantAndNoOther) {
  const quint32 id =
      service.im.groups().create("华东区重点客户二组", {}, idOf("fengyuchen"), {idOf("fengyuchen")});
  signIn("fengyuchen");
  phone.advance(2);
  const QString reason =
      "我是市场部的范晓敏，从小学棋，想参加每周三晚上的对局，也可以帮忙联系场地和裁判，谢谢。";
  for (const auto& [person, remark] : {std::pair("fanxiaomin", reason), std::pair("tangyifan", QString())}) {
    sends<GroupJoinRequest>(*other(person), 233, [&](auto& request) {
      request.groupid = id;
      request.remark = remark;
    });
  }
  tap("验证消息", 1);
  phone.keepPicture("join_requests");
  EXPECT_SHOWS(reason);  // and the driver fails a label that drops a line
  for (const auto& cell : top<MultiLevelChatManageController>()->tableView()->visibleCells()) {
    const Label& group = *cell->textLabel();
    const QSizeF whole = TextLayout::measure(group.text(), group.font(), {group.width(), 999});
    EXPECT_LE(whole.height(), group.height()) << "which of two groups with similar names is it?";
  }
  ASSERT_EQ(buttons().size(), 2);
  phone.doubleTap(buttons().back());
  phone.advance(2);
  EXPECT_EQ(service.im.groups().members(id).size(), 2);

  ASSERT_EQ(buttons().size(), 1);
  phone.press(buttons().front());
  Organisation::Person renamed = *service.organisation.personWithId(idOf("guanghao"));
  renamed.name = "关浩";
  service.im.directory().change(renamed);  // the list follows every name
  phone.advance(1);
  phone.release();
  phone.advance(2);
  EXPECT_EQ(service.im.groups().members(id).size(), 3);
}

TEST_F(PublicGroups, WhoAnswersManyRequestsInARowAnswersNoneThatHasJustComeUnderTheMouse) {
  const quint32 id = service.im.groups().create("围棋社", {}, idOf("fengyuchen"), {idOf("fengyuchen")});
  signIn("fengyuchen");
  phone.advance(2);
  for (const char* person : {"fanxiaomin", "tangyifan", "guanghao", "malong"})
    sends<GroupJoinRequest>(*other(person), 233, [id](auto& request) { request.groupid = id; });
  tap("验证消息", 1);
  const std::vector<QPointF> places = buttons();
  ASSERT_EQ(places.size(), 4);
  const auto isMember = [&](const QString& person) { return service.im.groups().isMember(id, idOf(person)); };

  late = 236;
  lateBy = 0.5;
  phone.tap(places[3]);
  phone.advance(0.6);  // it has gone to the top just now
  phone.tap(places[2]);
  phone.advance(2);
  EXPECT_TRUE(isMember("fanxiaomin"));
  EXPECT_FALSE(isMember("guanghao"));
  phone.tap(places[1]);
  phone.advance(0.6);
  phone.tap(places[2]);  // the one below has kept its place
  phone.advance(2);
  EXPECT_TRUE(isMember("malong"));
  EXPECT_TRUE(isMember("guanghao"));
  EXPECT_FALSE(isMember("tangyifan"));
}

TEST_F(PublicGroups, RequestsAndMembersStayWhereTheyAreReadWhileOthersCome) {
  const quint32 id = service.im.groups().create("合唱团", {}, idOf("fengyuchen"), {idOf("fengyuchen")});
  signIn("fengyuchen");
  phone.advance(2);
  const auto asks = [&](const QString& person) {
    sends<GroupJoinRequest>(*other(person), 233, [id](auto& request) { request.groupid = id; });
  };
  for (const char* person : {"fanxiaomin", "tangyifan", "guanghao", "malong", "hejing", "pengbo", "tianyuan",
                             "xiaran", "gaofei", "liuyang", "huangting", "dingling"})
    asks(person);
  const auto placeOf = [this](const QString& name) {
    const View* shown = phone.viewShowing(name);
    return shown ? qRound(ScreenDriver::middleOf(*shown).y()) : -1;
  };
  tap("验证消息", 1);
  phone.wheel({150, 300}, {0, -400});
  phone.advance(1);
  const QStringList read{"何静申请加入群", "马龙申请加入群", "关昊申请加入群"};
  const int places[] = {placeOf(read[0]), placeOf(read[1]), placeOf(read[2])};
  ASSERT_GT(places[0], 64) << shown();
  ASSERT_GT(places[2], places[1]) << shown();
  asks("suqing");
  for (int i = 0; i < 3; ++i) EXPECT_EQ(placeOf(read[i]), places[i]) << shown();

  // The next one takes the place of the one that is answered. A click made just then was for neither.
  late = 236;
  lateBy = 0.5;
  const QPointF agree(230, places[1] - 10);
  phone.tap(agree);
  phone.advance(0.6);
  EXPECT_EQ(placeOf(read[0]), places[0]) << shown();
  EXPECT_EQ(placeOf(read[2]), places[1]) << shown();
  phone.tap(agree);
  phone.advance(2);
  const auto isMember = [&](const QString& person) { return service.im.groups().isMember(id, idOf(person)); };
  EXPECT_TRUE(isMember("malong"));
  EXPECT_FALSE(isMember("guanghao"));
  phone.tap(agree);
  phone.advance(2);
  EXPECT_TRUE(isMember("guanghao"));

  late = -1;
  back();
  for (const auto& person : service.organisation.persons()) {
    if (person.id != idOf("chenmo") && person.id != idOf("caimeiling"))
      CommManager::addMemberToPublicGroup(id, {named(person.name)});
  }
  phone.advance(5);
  router::openMembers(group("合唱团"));
  phone.advance(1);
  phone.wheel({150, 300}, {0, -600});
  phone.advance(1);
  const int place = placeOf("孙晓雨");
  ASSERT_GT(place, 64) << shown();
  service.im.groups().setValidateType(id, 0);
  asks("chenmo");
  phone.advance(1);
  EXPECT_TRUE(group("合唱团")->partners().contains(named("陈默")));
  EXPECT_EQ(placeOf("孙晓雨"), place) << "who marks members marks nobody else";

  back();
  openList();
  tap("合唱团");
  phone.wheel({150, 300}, {0, -600});
  phone.advance(1);
  const int placeInGroup = placeOf("孙晓雨");
  ASSERT_GT(placeInGroup, 64) << shown();
  asks("caimeiling");
  phone.advance(1);
  EXPECT_TRUE(group("合唱团")->partners().contains(named("蔡美玲")));
  EXPECT_EQ(placeOf("孙晓雨"), placeInGroup) << shown();
}

TEST_F(PublicGroups, WhoAnswersAfterSomebodyElseLearnsWhatWasDecided) {
  const quint32 id = service.im.groups().create("围棋社", {}, idOf("fengyuchen"), {});
  signIn("fengyuchen");
  const auto elsewhere = LoopbackClient::make("elsewhere", "fengyuchen");
  elsewhere->logIn();
  phone.advance(1);
  const struct {
    const char *person, *elsewhere, *here;
  } cases[] = {{"fanxiaomin", "拒绝", "同意"}, {"tangyifan", "拒绝", "拒绝"}, {"gaofei", "同意", "同意"}};
  for (const auto& each : cases) {
    sends<GroupJoinRequest>(*other(each.person), 233, [id](auto& request) { request.groupid = id; });
    const auto* asked = accountStore().main().first<ValidationChatDetail>({}, "logTime:NO");
    const bool isRefused = QString(each.elsewhere) == "拒绝";
    sends<GroupJoinReplay>(*elsewhere, 235, [&](auto& reply) {
      reply.reqid = quint32(asked->reqid());
      reply.state = isRefused;
    });
    tap("验证消息", 1);
    tap(each.here);
    EXPECT_EQ(phone.shows("其他管理员已经拒绝请求！"), isRefused && QString(each.here) == "同意")
        << each.person;
    EXPECT_EQ(phone.shows("已同意"), !isRefused) << shown();
    phone.advance(2);
    back();
  }
  EXPECT_EQ(service.im.groups().members(id).size(), 2);
}

TEST_F(PublicGroups, AGroupThatTheUserJoinsIsAskedForThoughTheListOfRequestsHasGone) {
  const quint32 id = service.im.groups().create("桥牌社", {}, idOf("gaofei"), {idOf("malong")});
  signIn("fanxiaomin");
  phone.advance(2);
  sends<GroupAddVo>(*other("gaofei"), 142, [&](auto& invitation) {
    invitation.sid = id;
    invitation.personIds = {idOf("fanxiaomin")};
    invitation.countFields();
  });
  tap("验证消息", 1);
  late = 236;
  tap("同意", 0.3);
  back();
  sent.clear();
  phone.advance(3);
  EXPECT_EQ(sent.count(131), 1);
}

TEST_F(PublicGroups, PeopleOutsideTheDirectoryAreNamedWhereTheyOwnInviteAndAsk) {
  const auto forget = [this](const QString& name) {
    accountStore().save([&](SaveContext& save) { save.remove(save.first<Person>({"name = %@", name})); });
    phone.advance(0.5);
  };
  const quint32 own = service.im.groups().create("书法社", {}, idOf("fanxiaomin"), {});
  const quint32 id = service.im.groups().create("登山队", {}, idOf("guanghao"), {idOf("malong")});
  signIn("fanxiaomin");
  phone.advance(2);
  forget("关昊");
  openList();
  search("登山队");
  EXPECT_SHOWS("关昊");
  stack()->popToRootViewControllerAnimated(false);

  const auto stranger = other("guanghao");
  sends<GroupAddVo>(*stranger, 142, [&](auto& invitation) {
    invitation.sid = id;
    invitation.personIds = {idOf("fanxiaomin")};
    invitation.countFields();
  });
  tap("验证消息", 1);
  EXPECT_SHOWS("关昊邀请您加入群");
  forget("关昊");  // now the group's list is the first to tell of its owner
  tap("同意", 2);
  ASSERT_TRUE(group("登山队")->creater());
  EXPECT_EQ(group("登山队")->creater()->personId(), idOf("guanghao"));

  forget("田园");
  sends<GroupJoinRequest>(*other("tianyuan"), 233, [&](auto& request) { request.groupid = own; });
  EXPECT_SHOWS("田园申请加入群");
}

TEST_F(PublicGroups, AnOwnersLongNameIsShownWhole) {
  Organisation::Person owner = *service.organisation.personWithId(idOf("gaofei"));
  owner.name = "Alexandra Montgomery-Smith of the Design Department";
  service.organisation.change(owner);
  service.im.groups().create("徒步", "每月第二个周六", owner.id, {owner.id});
  signIn("caimeiling");
  openList();
  search("徒步");
  EXPECT_SHOWS(owner.name);  // and the driver fails a label that drops a line
}

TEST_F(PublicGroups, TheScreensOfOneWhoJoinsFollowEveryChangeOfTheirRole) {
  const quint32 id =
      service.im.groups().create("徒步", "每月第二个周六", idOf("liangzhiqiang"), {idOf("gaofei")});
  const auto owner = other("liangzhiqiang");
  signIn("caimeiling");
  openList();
  search("徒步");
  EXPECT_SHOWS(QString("群ID：%1").arg(id));
  tap("申请加群");
  phone.type(QString(70, u'请'));
  EXPECT_SHOWS("64/64");
  phone.keepPicture("join_text");
  tap("发送");
  EXPECT_SHOWS("已发送");
  EXPECT_SHOWS("群资料");
  phone.advance(2);
  back();
  back();
  EXPECT_SHOWS("您还没有群");

  const auto* asked = accountStore().main().first<ValidationChatDetail>({}, "logTime:NO");
  sends<GroupJoinReplay>(*owner, 235, [asked](auto& reply) { reply.reqid = quint32(asked->reqid()); });
  ASSERT_TRUE(phone.shows("徒步")) << shown();
  tapBeside("徒步");
  tapRightItem();
  EXPECT_HIDES("添加成员");
  tap("群名称");
  EXPECT_SHOWS("退出该群");

  const auto setLevel = [&](quint16 level) {
    sends<GroupSetLevel>(*owner, 148, [&](auto& change) {
      change.sid = id;
      change.contactid = idOf("caimeiling");
      change.level = level;
    });
  };
  setLevel(2);
  EXPECT_SHOWS("添加成员");
  EXPECT_SHOWS("退出该群");
  tap("群成员列表");
  tap("编辑");
  tap("高飞");
  setLevel(3);
  tap("删除");
  EXPECT_SHOWS("权限不足！");
  EXPECT_HIDES("编辑");
  setLevel(2);
  EXPECT_SHOWS("编辑");
  phone.advance(2);
  back();

  sends<GroupExitVo>(*owner, 145, [&](auto& removal) {
    removal.sid = id;
    removal.personIds = {idOf("caimeiling")};
  });
  EXPECT_HIDES("添加成员");
  EXPECT_HIDES("退出该群");
  phone.advance(4);
  back();
  EXPECT_SHOWS("您已被管理员移出本群！");
  back();
  EXPECT_SHOWS("您还没有群");
}

TEST_F(PublicGroups, WhoIsRefusedLearnsByWhichGroup) {
  service.im.groups().create("徒步", {}, idOf("liangzhiqiang"), {});
  const auto owner = other("liangzhiqiang");
  signIn("caimeiling");
  openList();
  search("徒步");
  tap("申请加群");
  tap("发送", 3);
  const auto* asked = accountStore().main().first<ValidationChatDetail>({}, "logTime:NO");
  ASSERT_TRUE(asked);
  sends<GroupJoinReplay>(*owner, 235, [asked](auto& reply) {
    reply.reqid = quint32(asked->reqid());
    reply.state = 1;
  });
  stack()->popToRootViewControllerAnimated(false);
  phone.advance(1);
  tap("验证消息", 1);
  phone.keepPicture("join_refused");
  EXPECT_SHOWS("拒绝了您加入群的请求");
  EXPECT_SHOWS("徒步");
}

TEST_F(PublicGroups, PortraitsThatComeLaterReachTheOpenListOfMembers) {
  service.givePortraits();
  service.im.groups().create("桌游", {}, idOf("guanghao"), {idOf("xujiahui"), idOf("gaofei")});
  signIn("xujiahui");
  ASSERT_EQ(named("高飞")->lAvatarTime(), 0);
  open(router::openMembers.make(group("桌游")));
  phone.advance(3);
  ASSERT_NE(named("高飞")->lAvatarTime(), 0);

  const QImage shown = phone.picture();
  top<GroupListController>()->tableView()->reloadData();
  phone.advance(0.1);
  EXPECT_EQ(shown, phone.picture());
}

TEST_F(PublicGroups, AMemberSeesOthersComeAndGoAndTheGroupEnd) {
  const quint32 id =
      service.im.groups().create("桌游", {}, idOf("guanghao"), {idOf("xujiahui"), idOf("gaofei")});
  const auto owner = other("guanghao");
  signIn("xujiahui");
  openList();
  tap("桌游");
  open(router::openMembers.make(group("桌游")));
  EXPECT_HIDES("编辑");
  Organisation::Person renamed = *service.organisation.personWithId(idOf("guanghao"));
  renamed.name = "关浩";
  service.im.directory().change(renamed);
  phone.advance(1);
  EXPECT_SHOWS("关浩");
  sends<GroupExitVo>(*owner, 145, [&](auto& removal) {
    removal.sid = id;
    removal.personIds = {idOf("gaofei")};
  });
  EXPECT_SHOWS("群成员列表(2人)");
  back();
  EXPECT_HIDES("高飞");
  sends<GroupDelete>(*owner, 139, [id](auto& end) { end.sid = id; });
  EXPECT_SHOWS("您还没有群");
}

TEST_F(PublicGroups, AMemberLeavesOneThroughItsSettings) {
  const quint32 id =
      service.im.groups().create("值班", {}, idOf("malong"), {idOf("dengkai"), idOf("tianyuan")});
  signIn("dengkai");
  openSettings("值班");
  EXPECT_SHOWS("3人");
  const auto company = service.organisation;
  service.organisation.remove(idOf("tianyuan"));
  service.im.directory().change(*company.personWithId(idOf("malong")));
  phone.advance(1);
  EXPECT_SHOWS("2人");
  service.organisation = company;
  tap("退出该群");
  tap("确定", 1.5);
  EXPECT_EQ(stack()->viewControllers().size(), 1);
  EXPECT_FALSE(service.im.groups().isMember(id, idOf("dengkai")));
}

TEST_F(PublicGroups, ASearchOffersOnlyOtherGroupsAndEachIsJoinedByItsRule) {
  GroupDesk& desk = service.im.groups();
  desk.create("棋社（围棋）", {}, idOf("gaofei"), {idOf("wangjianguo")});
  const quint32 free = desk.create(
      "棋社（象棋）", "午休时间在茶水间，随到随下，不论水平高低，观棋的同学请不要说话。", idOf("gaofei"), {});
  desk.setValidateType(free, 0);
  desk.setValidateType(desk.create("棋社（国际象棋与西洋跳棋研究小组）", {}, idOf("gaofei"), {}), 2);
  signIn("wangjianguo");
  openList();
  search("  围棋");
  EXPECT_SHOWS("没有找到符合条件的群！");
  phone.keepPicture("group_search");
  back();
  search("棋社");
  EXPECT_HIDES("围棋");
  phone.keepPicture("group_results");
  tap("棋社（国际象棋与西洋跳棋研究小组）");
  tap("申请加群");
  EXPECT_SHOWS("加入失败！");
  EXPECT_FALSE(sent.contains(233));
  phone.advance(2);
  back();

  tap("棋社（象棋）");
  phone.keepPicture("group_profile");
  for (const auto& [state, text] : std::map<quint16, QString>{
           {2, "加入失败！"}, {3, "该群已解散。"}, {4, "群成员数已达到上限。"}, {9, "已发送"}}) {
    desk.refusal = state;
    tap("申请加群");
    EXPECT_SHOWS(text);
    phone.advance(2);
  }
  desk.refusal = 0;
  tap("申请加群");
  EXPECT_SHOWS("加入成功！");
  phone.advance(2);
  tap("申请加群");
  EXPECT_SHOWS("您已经是该群的成员。");
  EXPECT_EQ(group("棋社（象棋）")->chatState(), 1);
}

TEST_F(PublicGroups, ARefusalIsToldAndGivesTheRowsBack) {
  ownGroup("qianwenjing", "华东例会");
  service.im.groups().refusal = 4;
  tap("添加成员");
  pick({"沈浩"});
  tap("确定(1)");
  EXPECT_SHOWS("人数超过限制");
  phone.advance(2);

  service.im.groups().refusal = 2;
  tap("解散该群");
  tap("确定");
  EXPECT_SHOWS("执行失败");
  phone.advance(2);

  tap("群名称");
  postNotification(kUpdateGroup, 4);
  phone.advance(0.5);
  EXPECT_SHOWS("人数超过限制");
  phone.advance(2);
  phone.type(" ");
  tap("确定");
  EXPECT_FALSE(sent.contains(136)) << "nothing but blanks has changed";

  service.im.groups().refusal = 1;
  late = 146;
  tap("群成员列表");
  tap("编辑");
  tap("高飞");
  tap("删除");
  tap("确定");
  EXPECT_SHOWS("群成员列表(2人)");
  phone.advance(1.5);
  EXPECT_SHOWS("权限不足");
  EXPECT_SHOWS("高飞");
}

TEST_F(PublicGroups, AnAnswerAfterTheTimeOutStillCounts) {
  ownGroup("ouyangruoxi", "像素眼");
  late = 140;
  lateBy = 19;
  tap("解散该群");
  tap("确定");
  EXPECT_SHOWS("请稍候...");
  phone.advance(17);
  EXPECT_SHOWS("连接超时！");
  EXPECT_TRUE(top<PublicGroupChatInfoController>());
  phone.advance(3);
  EXPECT_EQ(stack()->viewControllers().size(), 1);
}

TEST_F(PublicGroups, TheFailureOfAnotherRequestLeavesThePendingOneAlone) {
  ownGroup("zhangwei", "值班");
  late = 140;
  lateBy = 5;
  tap("解散该群");
  tap("确定");
  lost = 166;
  CommManager::setNoHint(0, {idOf("gaofei")});
  phone.advance(0.1);
  SessionContext::contextWithIdentifier(kWServerContext).sendList().deleteCacheForSendFail();
  phone.advance(0.5);
  EXPECT_SHOWS("连接服务器失败！");
  phone.advance(5);
  EXPECT_EQ(stack()->viewControllers().size(), 1);
}

// The list lies under the chats that are opened from it, perhaps all day.
TEST_F(PublicGroups, TheirListStaysAtItsTopWhenTheConnectionComesBackUnderAnOpenChat) {
  service.im.groups().create("读书会", {}, idOf("suqing"), {idOf("fengyuchen")});
  signIn("fengyuchen");
  phone.advance(3);
  openList();
  const TableView& list = *top<YWGroupContactsViewController>()->tableView();
  open(router::openChat.make(group("读书会")));
  setOnline(false);
  phone.advance(5);
  setOnline(true);
  phone.advance(10);
  back();
  EXPECT_EQ(list.contentOffset(), QPointF());
}

TEST_F(PublicGroups, AnOpenChatTakesTheNameThatTheOwnerGivesItsGroup) {
  const quint32 id = service.im.groups().create("值班", {}, idOf("malong"), {idOf("dengkai")});
  signIn("dengkai");
  open(router::openChat.make(group("值班")));
  sends<GroupUpdate>(*other("malong"), 136, [id](GroupUpdate& update) {
    update.sid = id;
    update.name = "周末值班";
  });
  EXPECT_EQ(top()->title(), "周末值班");
}

// Who has a group for each order would write to the wrong customer.
TEST_F(PublicGroups, OfOneKindCanBeToldApartWhereverTheyAreChosen) {
  const QString names[] = {"华东电力公司物资采购订单的跟进群1187", "华东电力公司物资采购订单的跟进群1188"};
  for (const QString& name : names) {
    BaseChatSendVo text;
    text.type = 5;
    text.context = "已发货";
    text.recverIds = {service.im.groups().create(name, {}, idOf("hejing"), {idOf("suqing"), idOf("hejing")})};
    service.im.chat().sendText(idOf("suqing"), text);
  }
  signIn("hejing");
  phone.advance(3);
  const auto seen = [this](const QString& name) {
    const View* view = phone.viewShowing(name);
    return view ? phone.picture(1).copy(view->convert(view->bounds(), nullptr).toRect()) : QImage();
  };
  const auto expectDifference = [&](const char* place) {
    EXPECT_FALSE(seen(names[0]) == seen(names[1])) << place << ": " << shown();
  };
  expectDifference("conversations");
  openList();
  expectDifference("groups");
  tap("群组搜索");
  phone.type("118");
  phone.advance(1);
  expectDifference("hits");
  tap("取消");
  open(router::pickContacts.make({}));
  tap("群组");
  tap("群");
  expectDifference("picker");
  QList<GroupQueryResultOne> found(2);
  for (int i = 0; i < 2; ++i) found[i].name = names[i];
  open(std::make_shared<PublicGroupQueryResultsViewController>(found));
  expectDifference("found at the server");
  QImage settings[2];  // where the owner dissolves it
  for (int i = 0; i < 2; ++i) {
    openSettings(names[i]);
    settings[i] = seen(names[i]);
  }
  EXPECT_FALSE(settings[0] == settings[1]);
  open(router::forwardText.make("明天发货"));
  QImage questions[2];
  for (int i = 0; i < 2; ++i) {
    tap(names[i]);
    EXPECT_SHOWS("明天发货");
    questions[i] = seen(names[i]);
    tap("取消");
  }
  EXPECT_FALSE(questions[0] == questions[1]);
}

}  // namespace
