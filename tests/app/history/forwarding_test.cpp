#include "api/accountx.h"
#include "api/router.h"
#include "app/history/history_test.h"
#include "chat/forward/yw_transmit_root_controller.h"
#include "chat/screen/chat_view_controller.h"
#include "contacts/pickers/yw_transmit_contacts_controller.h"
#include "directory/department.h"
#include "directory/domain.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "platform/views/lists/table_view.h"
#include "store/account/account_store.h"
#include "store/account/mobile_privilege.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/map_info.h"
#include "store/conversations/public_group_chat_detail.h"
#include "store/conversations/single_chat_detail.h"
#include "store/history/chat_query_manager.h"
#include "store/history/conversation_messages.h"
#include "support/test_photo_library.h"
#include "transfer/file_translation.h"
#include "transfer/records/attach_info_vo.h"
#include "ui_kit/lists/ios7_style_table_view_controller.h"
#include "ui_kit/people/contact_picker.h"
#include "ui_kit/people/yw_selected_manager.h"
#include "utilities/files.h"
#include "utilities/images.h"

#include <numbers>

namespace {

class Forwarding : public HistoryTest {
 protected:
  // Up to the question: for so many people, or with none for a group.
  void choose(BaseChat& message, int people) {
    goHome();
    open(router::forwardMessage.make(&message));
    if (people == 0) {
      tap("群");
      tap("发布小组");
    } else {
      tap("联系人");
      const auto& manager = top<YWTransmitRootController>()->manager();
      manager->changeSelectedWithObjs(QList{named("苏晴"), named("马龙")}.first(people), true, false);
      tap(QString("确定(%1)").arg(people));
      EXPECT_SHOWS(people == 1 ? "苏晴" : "多人会话(3人)");
    }
  }
  void send() {
    tap("发送", 1);
    phone.advance(2);
  }
  // What a message is, with the bytes of its file as the servers have them.
  QString describe(const BaseChat& message) {
    if (const MapInfo* place = message.mapInfo()) return place->location();
    const FileTranslation* file = message.fileTranslations().value(0);
    if (!file) return message.content() + message.atInfos();
    const auto from = quint32(message.sender()->personId()), id = quint32(file->fileId());
    const auto bytes = file->isOfflineFile() ? service.fileProxy.files.content(from, id)
                                             : service.attachments.files.content(from, id);
    return file->type() + message.content().section("][", 1) + QString::number(qHash(bytes.value_or("")));
  }
};

}  // namespace

TEST_F(Forwarding, EveryKindReachesAPersonAChatAndAGroup) {
  service.im.groups().create("发布小组", {}, idOf("zhangwei"), {idOf("zhangwei"), idOf("suqing")});
  enter();
  const AttachInfoVo picture = service.offerAttachment(
      idOf("chenmo"), "a.png", images::jpegData(TestPhotoLibrary::plain({120, 90}, Qt::red)));
  const AttachInfoVo voice =
      service.offerAttachment(idOf("chenmo"), "a.amr", "#!AMR\n" + QByteArray(320, '<'));
  say("chenmo", "今天天气不错");
  say("chenmo", QString("[\\INSPICID:%1]").arg(picture.attachId), "zhangwei", {picture});
  say("chenmo", QString("[\\INSAUDIOID:%1][12]").arg(voice.attachId), "zhangwei", {voice});
  tap("陈默", 2);
  const QString report = Accountx::absoluteDocPath() + "/周报.docx";
  files::createFile(report, QByteArray(2048, 'x'));
  top<ChatViewController>()->sendFileWithPath(report);
  phone.advance(2);
  top<ChatViewController>()->sendLocationData({30.25F, 120.5F, 14, "西湖"});
  phone.advance(2);
  const QList<BaseChat*> originals = ConversationMessages::of(chatWith("陈默")).oldest(rows(), 0);
  ASSERT_EQ(originals.size(), 5);
  accountStore().save([&](SaveContext& save) {
    save.take(originals[0])->setContent(" 今天天气不错");
    save.take(originals[0])->setAtInfos(QString("0,%1").arg(idOf("suqing")));
  });
  QStringList expected;
  for (BaseChat* original : originals) {
    expected << describe(*original);
    for (const int people : {1, 2, 0}) {
      choose(*original, people);
      if (original == originals[3]) EXPECT_SHOWS("周报\nDOCX 2KB");
      send();
      ASSERT_TRUE(top<ChatViewController>()) << shown();
    }
  }
  expected[0] = "@苏晴 今天天气不错";  // who was mentioned is named, and not called once more
  main()->dismissSelfAnimated(false);
  phone.advance(1);
  enter("suqing");
  phone.advance(5);
  const auto received = [&]<class Message>(const QList<Message*>& messages) {
    QStringList all;
    for (const BaseChat* message : messages) all << describe(*message);
    return all;
  };
  EXPECT_EQ(received(rows().find<SingleChatDetail>({}, "logTime")), expected);
  EXPECT_EQ(received(rows().find<GroupChatDetail>({}, "logTime")), expected);
  EXPECT_EQ(received(rows().find<PublicGroupChatDetail>({}, "logTime")), expected);
}

TEST_F(Forwarding, AVideoGoesOnAsAFileOnceItIsOnThePhone) {
  service.im.groups().create("发布小组", {}, idOf("zhangwei"), {idOf("zhangwei"), idOf("suqing")});
  enter();
  QByteArray film;
  for (int i = 0; i < 20'000; ++i) film += QByteArray::number(i);
  const AttachInfoVo video = service.offerAttachment(idOf("chenmo"), "演示.mp4", film);
  say("chenmo", QString("[\\INSVIDEOID:%1][0]").arg(video.attachId), "zhangwei", {video});
  tap("陈默", 2);
  BaseChat* original = ConversationMessages::of(chatWith("陈默")).newest(rows(), 1).value(0);
  ASSERT_TRUE(original);
  ASSERT_EQ(original->fileTranslations().first()->type(), "video");
  tap("演示", 3);
  ASSERT_TRUE(original->state() & kChatStateFileTransmited) << shown();
  for (const int people : {1, 2, 0}) {
    choose(*original, people);
    EXPECT_SHOWS("[视频]");
    send();
  }
  main()->dismissSelfAnimated(false);
  phone.advance(1);
  enter("suqing");
  phone.advance(5);
  for (const BaseChat* copy : std::initializer_list<const BaseChat*>{rows().first<SingleChatDetail>(),
                                                                     rows().first<GroupChatDetail>(),
                                                                     rows().first<PublicGroupChatDetail>()}) {
    ASSERT_TRUE(copy);
    const FileTranslation* file = copy->fileTranslations().value(0);
    ASSERT_TRUE(file);
    EXPECT_EQ(std::pair(file->name(), qint64(file->size())),
              std::pair(QString("演示.mp4"), qint64(film.size())));
    EXPECT_TRUE(service.fileProxy.files.content(idOf("zhangwei"), quint32(file->fileId())) == film);
  }
}

TEST_F(Forwarding, APictureFileIsTurnedAndADeletedChatComesBackWithItsMembers) {
  enter();
  const QString path = Accountx::absoluteDocPath() + "/wide.jpg";
  files::createFile(path, images::jpegData(TestPhotoLibrary::plain({1920, 960}, Qt::red)));
  open(YWTransmitRootController::withContent({.filePath = path, .imageRotation = std::numbers::pi / 2}));
  tap("联系人");
  top<YWTransmitRootController>()->manager()->changeSelectedWithObjs({named("苏晴"), named("马龙")}, true,
                                                                     false);
  tap("确定(2)");
  send();
  const auto* sent = rows().first<GroupChatDetail>("fileTranslations.@count > 0");
  ASSERT_TRUE(sent);
  const auto arrived = service.attachments.files.content(idOf("zhangwei"),
                                                         quint32(sent->fileTranslations().first()->fileId()));
  EXPECT_EQ(QImage::fromData(arrived.value_or("")).size(), QSize(480, 960));

  BaseChatSendVo answer;
  answer.type = 2;
  answer.recverIds = {idOf("zhangwei"), quint32(sent->groupChat()->chatId()), idOf("zhangwei"),
                      idOf("malong")};
  answer.context = "看到了";
  goHome();
  accountStore().save([](SaveContext& save) {
    auto* group = save.first<GroupChat>();
    ChatQueryManager::deleteChat(*group, group->recvSid(), save);
  });
  ASSERT_EQ(rows().count<GroupChat>() + rows().count<GroupChatDetail>(), 0);
  service.im.chat().sendText(idOf("suqing"), answer);
  phone.advance(3);
  EXPECT_SHOWS("看到了");
  ASSERT_EQ(rows().count<GroupChat>(), 1);
  EXPECT_EQ(rows().first<GroupChat>()->partnersExceptDeletedCount(), 2);
}

TEST_F(Forwarding, AGroupThatIsFoundIsTheTargetAndNoWayBackLeadsToThePicker) {
  service.im.groups().create("发布小组", {}, idOf("zhangwei"),
                             {idOf("zhangwei"), idOf("suqing"), idOf("malong")});
  enter();
  for (const char* tab : {"联系组", "联系人"}) {
    open(router::forwardText.make(tab));
    tap(tab);
    tap("群组搜索");
    phone.type("发布小组");
    phone.advance(0.5);
    phone.keepPicture("forward-search");
    phone.tap({150, 136});
    phone.advance(0.7);
    EXPECT_TRUE(top<YWTransmitRootController>()->manager()->selectedObjs().isEmpty());
    send();
    EXPECT_EQ(top()->title(), "发布小组");
    phone.key(Qt::Key_Escape);
    phone.advance(1);
    EXPECT_EQ(stack()->viewControllers().size(), 1) << shown();
  }
  EXPECT_EQ(rows().count<PublicGroupChatDetail>(), 2);

  choose(*rows().first<PublicGroupChatDetail>(), 2);
  send();
  ASSERT_TRUE(top<ChatViewController>()) << shown();
  tapRightItem();
  tap("退出会话", 2);
  EXPECT_EQ(stack()->viewControllers().size(), 1);
}

TEST_F(Forwarding, TheOwnComputerIsReachedThroughItsRow) {
  enter();
  open(router::openMyComputer.make());
  top<ChatViewController>()->sendText("备忘", {});
  phone.advance(1);
  goHome();
  open(router::forwardText.make("明天带电脑"));
  tap("我的电脑");
  send();
  EXPECT_EQ(top()->title(), "我的电脑");
  EXPECT_EQ(rows().count<SingleChatDetail>("usbLink > -1"), 2);
}

TEST_F(Forwarding, GoesWhereTheQuestionSaidAndBackToAChatThatIsOpen) {
  enter();
  say("suqing", "在吗");
  say("chenmo", "明天上午十点评审[/:WEIXIAO]");
  tap("陈默");
  const auto below = ref(top<ChatViewController>());
  chooseFromMenu("明天上午十点评审", "转发");
  phone.keepPicture("forward-recent");
  tap("苏晴");
  phone.keepPicture("forward-question");
  EXPECT_SHOWS("明天上午十点评审[表情]");
  say("malong", "插一句");
  say("suqing", "还在吗");
  send();
  EXPECT_EQ(top()->title(), "苏晴");
  EXPECT_EQ(messagesWith("苏晴"), 3);
  EXPECT_EQ(messagesWith("马龙"), 1);
  open(router::forwardText.make("扫到的文字"));
  tap("陈默");
  send();
  EXPECT_EQ(top(), below.get());
  EXPECT_SHOWS("扫到的文字");
}

TEST_F(Forwarding, TheTabsShareOneSelectionWithinItsLimit) {
  service.im.friends().addContactGroup(idOf("chenmo"), 7001, "午饭搭子", {idOf("suqing"), idOf("malong")});
  enter("chenmo");
  open(router::forwardText.make("你好"));
  YWSelectedManager& manager = *top<YWTransmitRootController>()->manager();
  EXPECT_HIDES("确定");
  tap("联系人");
  phone.keepPicture("forward-contacts");
  tap("确定(0)");
  EXPECT_SHOWS(localized("nopersons"));
  phone.key(Qt::Key_Return);
  phone.advance(0.7);
  tap("联系组");
  tap("午饭搭子");
  tap("苏晴");
  phone.keepPicture("forward-groups");
  EXPECT_SHOWS("确定(1)");
  tapBeside("午饭搭子");
  EXPECT_SHOWS("确定(2)");
  tap("本部门");
  tap("我的部门");
  manager.selectedLimit = 3;
  tapBeside("我的部门");
  EXPECT_SHOWS("会话人数不能超过3人！");
  phone.advance(2);
  manager.selectedLimit = 200;
  tapBeside("我的部门");
  phone.keepPicture("forward-department");
  const qsizetype chosen = manager.selectedObjs().size();
  EXPECT_EQ(chosen, 2 + named("陈默")->department()->sortedPersons().size() - 1);

  accountStore().save([](SaveContext& save) { save.first<MobilePrivilege>()->setCreateMultyChat(false); });
  tapRightItem();
  tap("发送");
  EXPECT_SHOWS("您未开通多人会话权限");
  EXPECT_EQ(manager.selectedObjs().size(), chosen);
  EXPECT_EQ(rows().count<GroupChat>(), 0);
}

TEST_F(Forwarding, ThePageOfHeadersHasNoRowsAndNoButton) {
  enter();
  const auto page = std::make_shared<YWTransmitContactsController>(ContactPicker{});
  rows().first<Domain>()->open = named("陈默")->department()->open = true;
  open(page);
  EXPECT_FALSE(page->gridView());
  EXPECT_HIDES("确定");
  ASSERT_GT(page->tableView()->numberOfSections(), 1);
  for (int section = 0; section < page->tableView()->numberOfSections(); ++section) {
    EXPECT_EQ(page->tableView()->rectForRow({section, 0}).height(), 0);
  }
}

TEST_F(Forwarding, PortraitsThatComeLaterReachTheTabsOfPeople) {
  service.im.friends().addContactGroup(idOf("malong"), 7002, "周末球友", {idOf("pengbo")});
  service.givePortraits();
  enter("malong");
  open(router::forwardText.make("你好"));
  tap("联系组");
  ASSERT_EQ(named("彭博")->lAvatarTime(), 0);
  tap("周末球友", 3);
  ASSERT_NE(named("彭博")->lAvatarTime(), 0);
  const auto list = [&] { return phone.picture(1).copy(0, 64, 320, 400); };
  const QImage shown = list();
  dynamic_cast<TableViewController&>(*top<TabBarController>()->selectedViewController())
      .tableView()
      ->reloadData();
  phone.advance(0.1);
  EXPECT_EQ(shown, list());
}

TEST_F(Forwarding, WhoIsChosenStaysWhileAnotherChatIsAnswered) {
  enter();
  say("chenmo", "今天天气不错");
  tap("陈默", 2);
  open(router::forwardMessage.make(ConversationMessages::of(chatWith("陈默")).newest(rows(), 1).value(0)));
  tap("联系人");
  top<YWTransmitRootController>()->manager()->changeSelectedWithObjs({named("苏晴"), named("马龙")}, true,
                                                                     false);
  router::openChatWithPerson(named("苏晴"));
  phone.advance(1);
  ASSERT_TRUE(top<ChatViewController>());
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  tap("确定(2)");
  send();
  EXPECT_SHOWS("今天天气不错");
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_FALSE(top<YWTransmitRootController>()) << "the choice has been used";
}
