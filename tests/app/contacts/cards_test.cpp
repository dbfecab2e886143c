#include "api/services/setting_service.h"
#include "app/contacts/contacts_test.h"
#include "contacts/card/person_info_controller.h"
#include "contacts/friends/check_for_add_contacts_controller.h"
#include "directory/custom_group.h"
#include "directory/organization_service.h"
#include "directory/records/friends/add_friend_notify_handle.h"
#include "directory/records/friends/add_friend_reply_handle.h"
#include "directory/records/friends/delete_friend_handle.h"
#include "directory/records/friends/friend_result_handle.h"
#include "directory/records/people/contact_conf_select_multiple_result.h"
#include "platform/base/localized.h"
#include "platform/device/desktop.h"
#include "platform/objects/save_context.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "service/loopback_client.h"
#include "store/items/validation_chat_detail.h"
#include "support/wire.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "ui_kit/validation/check_message_table_cell.h"
#include "ui_kit/validation/public_group_validate_cell.h"
#include "ui_kit/validation/validate_title_view.h"
#include "ui_kit/validation/validation_accessory_buttons.h"

#include <QtEndian>

using testing::ElementsAre;

namespace {

class Cards : public ContactsTest {
 protected:
  ~Cards() override { desktop::setUrlOpener({}); }

  void pressRightItem() {
    phone.tapView(*top()->navigationItem()->rightItems().front()->view());
    phone.advance(0.6);
  }
  ValidationChatDetail* requestFrom(const QString& account) const {
    return accountStore().main().first<ValidationChatDetail>({"sender = %@", person(account)});
  }
  void openRequestFrom(const QString& account) {
    router::openValidationCard(person(account), requestFrom(account));
    phone.advance(1);
  }
  void deleteFriend(const QString& account) {
    openCard(account);
    pressRightItem();
    tap("删除联系人");
    tap("确定");
  }
  void closeAlert() {
    phone.key(Qt::Key_Return);
    phone.advance(0.6);
  }
};

}  // namespace

TEST_F(Cards, OfAColleagueIsFilledByTheServerAndDials) {
  auto colleague = atServer("linyue");
  colleague.tel = '+' + QString(44, '7');
  colleague.description =
      "负责研发中心的整体规划。Previously built storage engines for ten years, and still reviews every "
      "schema change.";
  service.organisation.change(colleague);
  QStringList opened;
  desktop::setUrlOpener([&](const QString& url) { return opened.append(url), true; });
  openTab("chenmo");
  router::openChatWithPerson(person("linyue"));
  phone.advance(1);
  openCard("linyue");
  ASSERT_EQ(sent[82].size(), 1);
  EXPECT_EQ(sent[82][0].size(), 68);
  EXPECT_EQ(sent[82][0].mid(12, 4), wire::bytes(wire::L{colleague.id}));
  phone.keepPicture("card-colleague");
  ASSERT_TRUE(phone.shows("139 0000 1003"));
  const double mobile = ScreenDriver::middleOf(*phone.viewShowing("手机")).y();
  for (const QPointF at : {QPointF(245, mobile), QPointF(295, mobile), QPointF(295, mobile + 44)})
    phone.tap(at);
  phone.drag({245, mobile}, {245, mobile + 18});  // scrolling calls nobody
  phone.advance(1);
  EXPECT_THAT(opened, ElementsAre("tel://13900001003", "sms://13900001003", "tel:+" + QString(39, '7')));

  pressRightItem();
  EXPECT_FALSE(phone.shows("删除联系人"));
  tap("查看更多资料");
  phone.advance(1);
  topTable().setContentOffset(topTable().restingOffset({0, 999}));
  phone.settle();
  phone.keepPicture("card-more");
  EXPECT_TRUE(phone.shows(colleague.description));
  back();
  tap("消息");
  EXPECT_EQ(main()->navigationController()->viewControllers().size(), 2);  // back in the chat below
}

TEST_F(Cards, ShowALongNameAndANumberWithItsCountryWhole) {
  auto colleague = atServer("linyue");
  colleague.name = "阿卜杜热合曼·买买提依明江";
  colleague.mobile = "+86 139 0000 1003";
  service.organisation.change(colleague);
  openTab("chenmo");
  openCard("linyue");
  phone.keepPicture("card_long_name");
  for (const QString& text : {colleague.name, colleague.mobile}) {
    const auto* label = dynamic_cast<const Label*>(phone.viewShowing(text));
    ASSERT_TRUE(label);
    EXPECT_FALSE(label->isTruncated()) << text.toStdString();
  }
}

TEST_F(Cards, ShowWhatTheirPersonChangesElsewhereMeanwhile) {
  openTab("chenmo");
  for (const char* account : {"linyue", "chenmo"}) {
    account == QString("chenmo") ? router::openMyInformation() : router::openPersonCard(person(account));
    phone.advance(1);
    auto changed = atServer(account);
    EXPECT_TRUE(phone.shows(changed.mobile));
    changed.mobile = "13712345678";
    changed.remark = "下周出差";
    service.im.directory().change(changed);
    phone.advance(1);
    EXPECT_TRUE(phone.shows(changed.mobile)) << account;
    EXPECT_TRUE(phone.shows(changed.remark)) << account;
    back();
  }
}

TEST_F(Cards, OfWhoHasSignedUpOnTheirOwnTellsWhatTheyHaveBound) {
  service.organisation.serverMode = 2;
  for (const auto& [account, mail, phoneNumber] :
       {std::tuple("dengkai", "dk@mail.example", ""), {"gaofei", "", "13712345678"}}) {
    auto bound = atServer(account);
    bound.bindMail = mail;
    bound.bindPhone = phoneNumber;
    service.organisation.change(bound);
  }
  openTab("dengkai");
  EXPECT_THAT(hits(tab().search(), "13712"), ElementsAre("高飞"));
  openCard("gaofei");
  EXPECT_TRUE(phone.shows("13712345678"));
}

TEST_F(Cards, OfAStrangerLeadsToFriendshipAndItsEnd) {
  restrictTo({103});
  openTab("sunxiaoyu");
  openCard("xiaran");
  phone.keepPicture("card-stranger");
  EXPECT_EQ(topTable().numberOfSections(), 1);
  EXPECT_EQ(topTable().numberOfRows(0), 4);
  EXPECT_FALSE(phone.shows("139 0000"));
  tap("添加联系人");
  phone.advance(1);
  ASSERT_EQ(topName(), "SelectCustomGroupController");
  pressRightItem();
  ASSERT_EQ(sent[188].size(), 1);
  EXPECT_EQ(sent[188][0].size(), 220);
  EXPECT_EQ(sent[188][0].mid(16), wire::bytes(wire::L{idOf("xiaran")}, wire::Zeros{200}));
  phone.advance(4);
  ASSERT_TRUE(person("xiaran")->isFriend());
  ASSERT_EQ(top(), main());
  EXPECT_THAT(hits(tab().search(), "夏"), ElementsAre("夏然"));

  accountStore().save([&](SaveContext& save) {
    OrganizationService::createMyCustomGroup(save)->addMembers(save.take(person("xiaran")));
    for (const int id : {7, 8}) {
      auto* group = save.create<CustomGroup>();
      group->setSId(id);
      group->setName(QString::number(id));
      group->setMembers({person("xiaran"), person("gaofei")});
    }
  });
  service.im.friends().friendResult = 1;
  deleteFriend("xiaran");
  EXPECT_TRUE(phone.shows("操作失败！"));
  EXPECT_EQ(person("xiaran")->customGroups().size(), 3);
  phone.advance(3);

  const auto noting = network.fate;
  network.fate = [noting](bool isFromClient, const QByteArray& datagram) {
    const auto header = Messagex::fastParseWithData(datagram);
    return header && header->mCmd == 192 ? LoopbackNetwork::Copies{} : noting(isFromClient, datagram);
  };
  deleteFriend("xiaran");
  const QString failure = "当前网络不可用，请检查您的网络设置！";
  for (int second = 0; second < 60 && !phone.shows(failure); ++second) phone.advance(1);
  EXPECT_TRUE(phone.shows(failure));
  network.fate = noting;
  main()->navigationController()->popToRootViewControllerAnimated(false);
  phone.advance(10);

  // The answer comes long after the card and the chat below it have gone.
  service.im.friends().friendResult.reset();
  network.fate = [noting](bool isFromClient, const QByteArray& datagram) {
    const auto header = Messagex::fastParseWithData(datagram);
    return header && header->mCmd == 193 ? LoopbackNetwork::Copies{2} : noting(isFromClient, datagram);
  };
  sent.clear();
  router::openChatWithPerson(person("xiaran"));
  phone.advance(1);
  deleteFriend("xiaran");
  EXPECT_EQ(top(), main());
  phone.advance(2);
  EXPECT_TRUE(phone.shows("删除成功！"));
  phone.advance(4);
  EXPECT_EQ(sent[100].size(), 2);
  EXPECT_TRUE(person("xiaran")->customGroups().isEmpty());
  EXPECT_TRUE(hits(tab().search(), "夏").isEmpty());
}

TEST_F(Cards, AndListsFollowWhatTheOtherClientDoes) {
  restrictTo({103});
  openTab("chenmo");
  const auto other = LoopbackClient::make("other", "tangyifan");
  other->logIn();
  tap("全部");
  const auto list = ref(&topTable());
  const int letters = list->numberOfSections();
  router::openAddFriend(person("tangyifan"));
  phone.advance(1);
  phone.type("我是陈默");
  pressRightItem();
  phone.advance(3);
  const auto asked = other->last<AddFriendNotifyHandle>();
  ASSERT_TRUE(asked);
  EXPECT_EQ(asked->remark, "我是陈默");

  openCard("tangyifan");
  EXPECT_TRUE(phone.shows("添加联系人"));
  other->send<AddFriendReplyHandle>(190, [&](auto& reply) { reply.friendid = asked->friendid; });
  phone.advance(3);
  EXPECT_TRUE(phone.shows("删除联系人"));
  EXPECT_TRUE(phone.shows("消息"));
  EXPECT_TRUE(service.im.friends().isFriend(idOf("tangyifan"), idOf("chenmo")));
  back();
  EXPECT_TRUE(phone.shows("唐一凡"));

  other->send<DeleteFriendHandle>(192, [&](auto& deletion) { deletion.friendid = asked->friendid; });
  phone.advance(3);
  EXPECT_FALSE(phone.shows("唐一凡"));
  EXPECT_EQ(list->numberOfSections(), letters);
}

TEST_F(Cards, AnswerARequestOnlyByItsOwnResult) {
  restrictTo({103});
  openTab("ouyangruoxi");
  for (const char* asker : {"suqing", "malong", "xiaran", "hejing"}) {
    service.im.friends().tellOfRequest(idOf("ouyangruoxi"), idOf(asker), "想和你聊聊新版本");
  }
  phone.advance(3);
  openRequestFrom("suqing");
  phone.keepPicture("card-request");
  const auto foreign = std::make_shared<FriendResultHandle>();
  foreign->friendid = idOf("malong");
  postNotification(kAddFriendReplayResult, QVariant::fromValue(foreign));
  phone.advance(1);
  EXPECT_EQ(requestFrom("suqing")->status(), 0);

  const std::pair<quint16, const char*> refusals[] = {{1, "对方帐号已删除"},
                                                      {3, "操作失败"},
                                                      {6, "对方帐号被禁用"},
                                                      {8, "操作失败，对方好友数量已达上限。"},
                                                      {9, "操作失败，您的好友数量已达上限。"}};
  for (const auto& [state, text] : refusals) {
    service.im.friends().friendResult = state;
    tap("同意并添加为好友");
    EXPECT_TRUE(phone.shows(text)) << state;
    closeAlert();
  }
  EXPECT_EQ(requestFrom("suqing")->status(), 0);
  back();

  service.im.friends().friendResult.reset();
  const struct {
    const char *asker, *button;
    quint16 reply;
    int status;
    const char* shownAfterwards;
  } answers[] = {{"suqing", "同意并添加为好友", 0, 3, "手机"},
                 {"malong", "同意", 1, 2, "添加联系人"},
                 {"xiaran", "同意", 1, 2, "添加联系人"},
                 {"hejing", "拒绝", 2, 1, "您已拒绝该好友请求"}};
  for (const auto& [asker, button, reply, status, shownAfterwards] : answers) {
    openRequestFrom(asker);
    tap(button);
    phone.advance(1);
    EXPECT_EQ(sent[190].last().mid(28, 2), wire::bytes(wire::S{reply}));
    EXPECT_EQ(requestFrom(asker)->status(), status);
    EXPECT_EQ(person(asker)->isFriend(), reply == 0);
    EXPECT_EQ(top(), main());
    openRequestFrom(asker);
    EXPECT_TRUE(phone.shows(shownAfterwards)) << asker;
    back();
  }

  openRequestFrom("xiaran");
  tap("添加联系人");
  phone.advance(3);
  EXPECT_EQ(top(), main()) << "the card goes with the notice";

  // That way back hits no other screen.
  openRequestFrom("malong");
  tap("添加联系人");
  EXPECT_TRUE(phone.shows("发送请求成功"));
  EXPECT_FALSE(phone.shows("添加联系人"));  // he has agreed at once
  openCard("gaofei");
  phone.advance(4);
  EXPECT_EQ(main()->navigationController()->viewControllers().size(), 3);
}

TEST_F(Cards, ARequestIsRefusedAlsoWhereEverybodyIsAContact) {
  openTab("ouyangruoxi");
  service.im.friends().tellOfRequest(idOf("ouyangruoxi"), idOf("hejing"), "想和你聊聊新版本");
  phone.advance(3);
  openRequestFrom("hejing");
  tap("拒绝");
  phone.advance(1);
  EXPECT_EQ(requestFrom("hejing")->status(), 1);
  EXPECT_EQ(top(), main());
}

TEST_F(Cards, ARequestGoesByTheFreshSettingOfThePerson) {
  restrictTo({103});
  openTab("gaofei");
  const struct {
    const char* account;
    quint32 check;
    QString sentText, told;
  } cases[] = {{"tianyuan", 2, QString(63, u'好'), "发送请求成功"},
               {"jiangtao", 1, "", "添加成功"},
               {"pengbo", 3, {}, "对方拒绝添加好友"}};
  for (const auto& [account, check, sentText, told] : cases) {
    auto asked = atServer(account);
    asked.friendCheck = check;
    service.organisation.change(asked);
    sent.clear();
    router::openAddFriend(person(account));
    phone.advance(1);
    phone.type(QString(63, u'好') + "😀");
    phone.keepPicture("card-ask");
    pressRightItem();
    EXPECT_TRUE(phone.shows(told)) << account;
    ASSERT_EQ(sent[188].size(), check == 3 ? 0 : 1);
    if (check == 3) {
      closeAlert();
    } else {
      EXPECT_EQ(QString::fromUtf8(sent[188][0].constData() + 24), sentText);
    }
    phone.advance(3);
    EXPECT_EQ(top(), main());
  }
}

TEST_F(Cards, TellThatTheirPersonHasGoneWhoeverHasAsked) {
  restrictTo({103});
  openTab("gaofei");
  openCard("xiaran");
  const auto answer = [this](int persons) {
    const auto result = std::make_shared<ContactConfSelectMultipleResult>();
    for (int i = 0; i < persons; ++i) result->personConfs.append({idOf("xiaran"), 2});
    postNotification(kContactConfSelectMultiNotification, QVariant::fromValue(result));
    phone.advance(0.5);
  };
  answer(1);
  EXPECT_FALSE(phone.shows("对方帐号已删除"));
  answer(0);
  EXPECT_TRUE(phone.shows("对方帐号已删除"));
  closeAlert();
  const auto noting = network.fate;
  network.fate = [noting](bool isFromClient, const QByteArray& datagram) {
    const auto header = Messagex::fastParseWithData(datagram);
    return header && header->mCmd == 205 ? LoopbackNetwork::Copies{} : noting(isFromClient, datagram);
  };
  tap("添加联系人");
  answer(0);
  EXPECT_TRUE(phone.shows("对方帐号已删除"));
  closeAlert();
  answer(0);
  EXPECT_FALSE(phone.shows("对方帐号已删除")) << "the user has been told";
  network.fate = noting;
}

TEST_F(Cards, ARequestThatFailsSaysWhyAndLeavesTheChooserOpen) {
  restrictTo({103});
  openTab("dengkai");
  openCard("suqing");
  tap("添加联系人");
  phone.advance(1);
  const std::tuple<quint16, const char*, bool> refusals[] = {{2, "对方帐号已删除", true},
                                                             {5, "操作失败", false},
                                                             {6, "对方拒绝添加好友", true},
                                                             {7, "对方帐号被禁用", true},
                                                             {8, "添加失败，您的好友数量已达上限。", true}};
  for (const auto& [state, text, isAlert] : refusals) {
    service.im.friends().friendResult = state;
    pressRightItem();
    EXPECT_TRUE(phone.shows(text)) << state;
    phone.advance(3);
    EXPECT_EQ(phone.shows(text), isAlert) << state;
    if (isAlert) closeAlert();
    ASSERT_EQ(topName(), "SelectCustomGroupController");
  }
  EXPECT_FALSE(person("suqing")->isFriend());
}

TEST_F(Cards, TheCallButtonTellsWhoIsIsolated) {
  openTab("hejing");
  const auto isolate = [this](const QString& account, bool is) {
    accountStore().save([&](SaveContext& save) { save.take(person(account))->setPersonState(is ? 2 : 0); });
  };
  router::push(PersonInfoController::withPerson(person("gaofei")));
  phone.advance(1);
  const QStringList quiet = phone.texts();
  tap("  通话");
  EXPECT_EQ(phone.texts().mid(1), quiet.mid(1));  // without the clock
  isolate("gaofei", true);
  tap("  通话");
  EXPECT_TRUE(phone.shows(localized("chatSomePersonFirbid") + "高飞，" + localized("chatFirbidCheck")));
  closeAlert();
  isolate("hejing", true);
  tap("  通话");
  EXPECT_TRUE(phone.shows(localized("chatSelfFirbid")));
  EXPECT_FALSE(phone.shows("高飞，"));
}

TEST_F(Cards, RowsOfRequestsShowEveryStateAlsoWhenUsedAgain) {
  openTab("liuyang");
  const struct {
    qint16 type, status;
    bool isOwn;
    QStringList texts;
  } cases[] = {{0, 0, false, {"请求添加您为好友", "查看"}},
               {0, 1, false, {"请求添加您为好友", "已拒绝"}},
               {0, 2, false, {"请求添加您为好友", "已同意"}},
               {0, 3, false, {"请求添加您为好友", "已添加"}},
               {0, 4, false, {"已添加您为好友", "已同意"}},
               {0, 5, false, {"请求添加您为好友"}},
               {0, 1, true, {"拒绝了您的加好友请求"}},
               {0, 2, true, {"同意了您的加好友请求"}},
               {0, 3, true, {"已同意并添加您为好友"}},
               {0, 5, true, {"添加失败，您的好友数量已达上限"}},
               {0, 0, true, {}},
               {101, -1, false, {"同意", "拒绝"}},
               {102, -1, false, {"同意", "拒绝"}},
               {101, 0, false, {"已同意"}},
               {102, 1, false, {"已拒绝"}},
               {102, 2, false, {}},
               {101, 3, false, {"已处理"}},
               {101, 4, false, {"已解散"}},
               {103, 0, false, {}}};
  const auto friends = std::make_shared<CheckMessageTableCell>();
  const auto groups = std::make_shared<PublicGroupValidateCell>();
  const auto header = std::make_shared<ValidateTitleView>();
  const auto page = std::make_shared<ViewController>();
  for (const auto& view : std::vector<std::shared_ptr<View>>{header, friends, groups})
    page->view()->addSubview(view);
  friends->setFrame({0, 25, 320, 70});
  groups->setFrame({0, 100, 320, 60});
  header->setLeftTextWithIsSelf(false);
  header->setRightTextWithUpdateTime(0);
  router::push(page, false);
  const std::function<QStringList(const View&)> textsOf = [&](const View& view) {
    QStringList texts{view.shownText()};
    for (const auto& subview : view.subviews()) texts += textsOf(*subview);
    texts.removeAll(QString());
    return texts;
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(testing::Message() << each.type << ' ' << each.status << ' ' << each.isOwn);
    ObjectId id;
    accountStore().save([&](SaveContext& save) {
      auto* item = save.create<ValidationChatDetail>();
      item->setValidationType(each.type);
      item->setStatus(each.status);
      item->setSender(person(each.isOwn ? "liuyang" : "suqing"));
      item->setPartners({person("suqing")});
      id = item->objectID();
    });
    const auto* item = accountStore().main().object<ValidationChatDetail>(id);
    if (each.type == 0) {
      friends->setChat(*item, 0);
      EXPECT_THAT(textsOf(*friends), testing::UnorderedElementsAreArray(each.texts + QStringList{"苏晴"}));
      continue;
    }
    groups->setupWithPublicGroupValidation(item);
    EXPECT_EQ(groups->needNewAccessoryButtons(), each.type == 101 && each.status == -1);
    if (groups->needNewAccessoryButtons())
      groups->setAccessoryView(std::make_shared<ValidationAccessoryButtons>());
    EXPECT_EQ(groups->accessoryView() ? textsOf(*groups->accessoryView()) : QStringList(), each.texts);
    phone.settle();
    if (each.status == -1) phone.keepPicture("request-rows");
  }
}
