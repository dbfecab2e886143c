#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "app/history/history_test.h"
#include "chat/background/chat_backgrounds.h"
#include "chat/background/chat_bg_set_controller.h"
#include "chat/history/history_view_controller.h"
#include "chat/history/message_pages_controller.h"
#include "chat/history/search_results_view_controller.h"
#include "chat/info/single_chat_info_controller.h"
#include "chat/info/temp_chat_title_view.h"
#include "chat/management/chat_manage_controller.h"
#include "chat/management/hint_chat_view_controller.h"
#include "chat/management/list_search.h"
#include "chat/screen/chat_view_controller.h"
#include "chat/screen/history_clearing.h"
#include "chat/screen/rows/chat_view.h"
#include "chat/screen/rows/message_files.h"
#include "chat/screen/rows/sharp_angle_view.h"
#include "directory/directory_state.h"
#include "directory/records/public_groups/group_delete.h"
#include "platform/device/system_sound.h"
#include "platform/objects/save_context.h"
#include "platform/views/controls/button.h"
#include "platform/views/editing/clipboard.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/view.h"
#include "service/loopback_client.h"
#include "service/messages/sample_messages.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_background.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/message_no_hint.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/history/chat_query_manager.h"
#include "store/history/conversation_messages.h"
#include "store/items/broad_cast.h"
#include "store/receiving/un_recv_message_list.h"
#include "store/records/messages/destination.h"
#include "store/records/sync/message_kind.h"
#include "support/full_disk.h"
#include "support/test_photo_library.h"
#include "transfer/file_translation.h"
#include "transfer/records/attach_info_vo.h"
#include "utilities/files.h"
#include "utilities/images.h"

#include <QDir>
#include <QScopeGuard>

TEST_F(HistoryTest, AHitOpensTheHistoryAtItsMessage) {
  enter();
  for (int i = 1; i <= 50; ++i)
    say("chenmo", i == 25 ? "今天天气不错，进度 100%" : QString("第 %1 条，预算 1000").arg(i));
  say("suqing", "设计稿已经更新[/:WEIXIAO]");
  open(router::openHistory.make(chatWith("陈默")));
  EXPECT_EQ(top()->title(), "陈默(3/3)") << "what came last is read first";
  back();
  open(router::openMessageManager.make());
  phone.keepPicture("manager");
  tap("单人会话");
  phone.keepPicture("manage-list");
  EXPECT_SHOWS("苏晴");
  tap("输入消息进行查询");
  phone.type(" 100% ");  // as it was copied
  phone.advance(0.3);
  phone.keepPicture("manage-search");
  EXPECT_HIDES("苏晴");
  open(router::openChat.make(chatWith("苏晴")));
  back();
  EXPECT_HIDES("苏晴") << "the search goes on after another chat was answered";
  tap(withRemark("陈默"));
  phone.keepPicture("search-results");
  EXPECT_EQ(top()->title(), "陈默(1/1)");
  EXPECT_HIDES("预算");
  chooseFromMenu("今天天气不错，进度 100%", "查看前后消息");
  phone.keepPicture("history-jump");
  auto* history = top<HistoryViewController>();
  ASSERT_TRUE(history);
  EXPECT_EQ(history->title(), "陈默(2/3)");
  const auto* cell = history->chatView()->cellOf(history->chatView()->chatArray[4]);
  ASSERT_TRUE(cell);
  EXPECT_TRUE(cell->baseView()->isBlink());
  phone.advance(1);
  EXPECT_FALSE(cell->baseView()->isBlink());

  phone.tapView(history->button(MessagePagesController::kLast));
  EXPECT_EQ(history->title(), "陈默(3/3)");
  EXPECT_SHOWS("第 41 条");
  EXPECT_FALSE(history->button(MessagePagesController::kNext).isEnabled());
  phone.key(Qt::Key_Home);
  EXPECT_EQ(history->title(), "陈默(1/3)");
  EXPECT_SHOWS("第 20 条");
  EXPECT_HIDES("第 1 条");
  phone.key(Qt::Key_Home);
  EXPECT_SHOWS("第 1 条");
  phone.key(Qt::Key_End);
  phone.key(Qt::Key_End);
  EXPECT_SHOWS("第 50 条");
  phone.key(Qt::Key_Home);

  // Its menu goes with it.
  phone.longPress(ScreenDriver::middleOf(*phone.viewShowing("第 20 条，预算 1000")));
  phone.advance(0.4);
  EXPECT_SHOWS("复制");
  stack()->pushViewController(std::make_shared<ViewController>(), true);
  phone.advance(0.2);
  EXPECT_HIDES("复制") << "before the screen has left";
  phone.advance(1);
  back();

  phone.tapView(history->deleteBtn());
  phone.advance(0.5);
  tap("删除全部消息", 1.5);
  EXPECT_EQ(top()->title(), "陈默(0/0)") << "the hits have gone with the history";
  back();
  auto* list = top<ChatManageController>();
  ASSERT_TRUE(list);
  EXPECT_EQ(list->search().text(), "100%");
  EXPECT_TRUE(list->shownChats().isEmpty());
  EXPECT_EQ(messagesWith("苏晴"), 1);
}

TEST_F(HistoryTest, ANumberThatWasLookedForCanBeCopiedFromTheHit) {
  enter();
  say("chenmo", "13912345678");
  open(std::make_shared<SearchResultsViewController>(chatWith("陈默"), "1391"));
  clipboard::setText({});
  tap("13912345678");
  tap("复制");
  EXPECT_EQ(clipboard::text(), "13912345678");
}

TEST_F(HistoryTest, WhoComesBackFromAHitFindsTheOthersWhereTheyWere) {
  for (quint32 chat = 1; chat <= 30; ++chat) {
    BaseChatSendVo message;
    message.type = 2;
    message.recverIds = {idOf("suqing"), chat, idOf("suqing"), idOf("zhangwei"), idOf("chenmo")};
    message.context = QString("合同 %1").arg(chat);
    service.im.chat().sendText(idOf("suqing"), message);
  }
  enter();
  open(std::make_shared<ChatManageController>(ChatQueryManager::kGroupChats));
  tap("输入消息进行查询");
  phone.type("合同");
  phone.advance(0.5);
  phone.wheel({160, 300}, {0, -500});
  phone.advance(0.5);
  const QStringList hits = phone.texts().filter("合同 ");
  tap(hits[5]);
  ASSERT_EQ(phone.texts().filter("合同 "), hits.mid(5, 1));
  back();
  EXPECT_EQ(phone.texts().filter("合同 "), hits);
}

TEST_F(HistoryTest, AfterALongAbsenceHasNoGap) {
  enter();
  say("chenmo", "假期前");
  main()->logoutAndBackToLogoWithoutNotice();
  phone.advance(2);
  for (int i = 1; i <= 150; ++i) sendFrom("chenmo", QString("第 %1 条").arg(i));
  SampleMessages samples(service, "no folder");
  for (int i = 0; i < 30; ++i) samples.send(SampleMessages::kPlace, idOf("suqing"), idOf("zhangwei"));
  enter();
  ASSERT_LT(messagesWith("陈默"), 40) << "nobody has wanted more of them yet";

  open(router::openHistory.make(chatWith("陈默")));
  auto* history = top<HistoryViewController>();
  ASSERT_TRUE(history);
  EXPECT_EQ(history->title(), "陈默(8/8)");
  EXPECT_SHOWS("第 150 条");
  phone.tapView(history->button(MessagePagesController::kFirst));
  phone.tapView(history->button(MessagePagesController::kNext));
  EXPECT_EQ(history->title(), "陈默(2/8)");
  EXPECT_SHOWS("第 20 条");
  EXPECT_EQ(messagesWith("陈默"), 151);

  open(router::openHistory.make(chatWith("苏晴")));
  phone.advance(5);
  EXPECT_EQ(messagesWith("苏晴"), 30) << "places are kept apart from texts by the server";
}

TEST_F(HistoryTest, ASearchFindsWhatWasSaidDuringALongAbsence) {
  enter();
  main()->logoutAndBackToLogoWithoutNotice();
  phone.advance(2);
  const auto write = [&](const QString& from, int count) {
    for (int i = 1; i <= count; ++i)
      sendFrom(from, QString(i == 2 || i == count ? "合同 %1" : "第 %1 条").arg(i));
  };
  write("chenmo", 250);
  sendFrom("suqing", "合同第三版");
  write("suqing", 30);
  sendFrom("suqing", "再见");
  enter();
  swipeAndDelete("苏晴");
  constexpr int kFetchedMessage = 214;
  late = kFetchedMessage;
  lateBy = 0.1;  // each, one after the other

  open(std::make_shared<ChatManageController>(ChatQueryManager::kSingleChats));
  tap("输入消息进行查询");
  phone.type("合同");
  phone.advance(0.5);
  tap(withRemark("陈默"));
  EXPECT_EQ(phone.texts().filter("合同 "), QStringList("合同 250"));
  phone.advance(40);
  EXPECT_EQ(phone.texts().filter("合同 "), QStringList({"合同 2", "合同 250"}));
  back();
  phone.tap({150, 42});
  retype("第三版");
  phone.advance(10);
  EXPECT_EQ(top<ChatManageController>()->search().text(), "第三版");
  EXPECT_SHOWS(withRemark("苏晴"));
  goHome();
  EXPECT_HIDES("苏晴") << "what is old brings nobody back into the list";
}

TEST_F(HistoryTest, NothingReturnsThatWasClearedOnItsWay) {
  constexpr int kFetchedMessage = 214;
  enter();
  main()->logoutAndBackToLogoWithoutNotice();
  phone.advance(2);
  for (int i = 1; i <= 150; ++i) {
    for (const char* each : {"chenmo", "suqing"}) sendFrom(each, QString("第 %1 条").arg(i));
  }
  enter();
  late = kFetchedMessage;
  lateBy = 0.1;  // each, one after the other
  const auto openHistory = [&](const char* name) { open(router::openHistory.make(chatWith(name))); };
  openHistory("苏晴");
  back();
  openHistory("苏晴");  // asks for them once more
  phone.tapView(top<HistoryViewController>()->deleteBtn());
  phone.advance(0.5);
  tap("删除全部消息", 1.2);
  ASSERT_EQ(chatWith("苏晴")->recentChat(), nullptr);
  phone.advance(30);
  EXPECT_EQ(messagesWith("苏晴"), 0);

  const auto clearAll = [&] {
    router::openCleanUp();
    phone.advance(1);
    for (int i = 0; i < 2; ++i) tap("清理全部记录");  // and confirms it
    phone.advance(30);
    goHome();
  };
  openHistory("陈默");
  back();
  clearAll();
  EXPECT_SHOWS("您还没有会话");
  EXPECT_EQ(messagesWith("陈默"), 0);

  // What nobody has seen yet still comes.
  main()->logoutAndBackToLogoWithoutNotice();
  phone.advance(2);
  sendFrom("malong", "新消息");
  lateBy = 5;
  signIn("zhangwei");
  clearAll();
  EXPECT_SHOWS("新消息");
}

TEST_F(HistoryTest, WhatWasMissedComesSilentlyAroundAHitAndGoesOnAfterABreak) {
  enter();
  say("chenmo", "假期前");
  main()->logoutAndBackToLogoWithoutNotice();
  phone.advance(2);
  for (int i = 1; i <= 190; ++i) sendFrom("chenmo", QString("第 %1 条").arg(i));
  enter();
  int sounds = 0;
  system_sound::setPlayer([&](const QString&) { ++sounds; });
  const auto silence = qScopeGuard([] { system_sound::setPlayer({}); });
  constexpr int kFetchedMessage = 214;
  late = kFetchedMessage;
  lateBy = 0.1;  // each, one after the other

  constexpr quint16 kFetch = 213;
  sent.clear();
  open(std::make_shared<SearchResultsViewController>(chatWith("陈默"), "78 条"));
  chooseFromMenu("第 178 条", "查看前后消息");
  phone.advance(2);
  setOnline(false);
  phone.advance(2);
  ASSERT_LT(messagesWith("陈默"), 191);
  setOnline(true);
  phone.advance(40);
  EXPECT_EQ(messagesWith("陈默"), 191);
  EXPECT_SHOWS("第 178 条");
  EXPECT_EQ(sounds, 0) << "they were heard of at the login";
  EXPECT_LE(sent.count(kFetch), 4) << "the hits leave them to the history above";
  back();
  EXPECT_EQ(phone.texts().filter("78 条"), QStringList({"第 78 条", "第 178 条"}));
}

TEST_F(HistoryTest, ASearchTellsThatThereIsNothingOnlyOnceAllThatWasMissedHasCome) {
  enter();
  main()->logoutAndBackToLogoWithoutNotice();
  phone.advance(2);
  for (int i = 1; i <= 50; ++i) sendFrom("chenmo", QString("第 %1 条").arg(i));
  enter();
  accountStore().save([this](SaveContext& save) {
    auto* unknown = save.create<UnRecvMessageList>();  // to the server
    unknown->setType(message_kind::kSingleChat);
    unknown->setPersonId(idOf("chenmo"));
    unknown->setRecvSid(1);
  });
  late = 123;  // the end of what was missed
  for (const auto& [text, outcome] : {std::pair("第 7 条", "陈默"), {"第 77 条", "无结果！"}}) {
    open(std::make_shared<ChatManageController>(ChatQueryManager::kSingleChats));
    tap("输入消息进行查询");
    phone.type(text);
    phone.settle();
    EXPECT_SHOWS("接收中...");
    EXPECT_HIDES("无结果！");
    phone.advance(20);
    EXPECT_SHOWS(outcome);
    EXPECT_HIDES("接收中...");
    goHome();
  }
}

TEST_F(HistoryTest, ScreensThatStayOpenOvernightNameTheDay) {
  enter();
  const std::function<void()> screens[] = {
      [&] { open(router::openHistory.make(chatWith("陈默"))); },
      [&] { open(std::make_shared<ChatManageController>(ChatQueryManager::kSingleChats)); },
      [] { router::openCategory(kRecentSysChat); }};
  for (size_t i = 0; i < std::size(screens); ++i) {
    SCOPED_TRACE(i);
    say("chenmo", "明天见");
    service.im.chat().sendSystemMessage(idOf("zhangwei"), "停机维护", "今晚 22:00 起");
    phone.advance(1);
    screens[i]();
    phone.advance(1);
    const QStringList evening = phone.texts();
    const QDateTime midnight = phone.clock.now().date().addDays(1).startOfDay();
    phone.clock.setSince1970(double(midnight.toSecsSinceEpoch()) + 1);
    phone.advance(61);
    EXPECT_NE(phone.texts(), evening) << shown();
    goHome();
  }
}

TEST_F(HistoryTest, ClearingStopsTransfersKeepsWhatComesLaterAndSurvivesAFullDisk) {
  enter();
  say("chenmo", "旧消息");
  service.attachments.setFaults({.stallAt = 10});
  const AttachInfoVo voice = service.offerAttachment(idOf("chenmo"), "a.amr", QByteArray(5000, 'a'));
  say("chenmo", QString("[\\INSAUDIOID:%1][3]").arg(voice.attachId), "zhangwei", {voice});
  tap("陈默");
  const auto chat = ref(top<ChatViewController>());
  tapRightItem();
  tap("查看聊天记录");
  const auto clear = [&] {
    phone.tapView(top<HistoryViewController>()->deleteBtn());
    phone.advance(0.5);
    tap("删除全部消息", 1.2);
  };
  {
    const FullDisk full;
    clear();
  }
  ASSERT_TRUE(top<HistoryViewController>());
  EXPECT_SHOWS("清空失败");
  EXPECT_EQ(messagesWith("陈默"), 2);
  phone.advance(2);
  clear();
  service.attachments.setFaults({});
  EXPECT_EQ(top(), chat.get());
  EXPECT_TRUE(chat->chatView()->chatArray.isEmpty());
  EXPECT_EQ(chatWith("陈默")->recentChat(), nullptr);
  say("chenmo", "新消息");
  phone.advance(1);
  EXPECT_SHOWS("新消息");
  EXPECT_EQ(messagesWith("陈默"), 1);
}

TEST_F(HistoryTest, ClearingLeavesWhatCameUnseenAndNothingReturns) {
  enter();
  setOnline(false);
  phone.advance(5);
  for (int i = 0; i < 40; ++i) say("chenmo", QString("旧 %1").arg(i));  // more than are fetched by themselves
  setOnline(true);
  phone.advance(5);
  say("chenmo", "旧 40");  // begins another page
  tap("陈默");
  tapRightItem();
  tap("查看聊天记录");
  say("chenmo", "读过的一条");
  for (const int key : {Qt::Key_Left, Qt::Key_End}) phone.key(key);
  EXPECT_SHOWS("读过的一条");
  QStringList later;
  for (int i = 1; i <= 12; ++i) {
    if (i == 6) phone.tapView(top<HistoryViewController>()->deleteBtn());
    say("chenmo", later.emplaceBack(QString("新的第 %1 条").arg(i)));
  }
  phone.advance(0.5);
  tap("删除全部消息", 2);
  EXPECT_SHOWS(later.last());
  say("chenmo", later.emplaceBack("最新的一条"));
  phone.advance(5);
  EXPECT_SHOWS(later.last());
  QStringList left;
  for (const auto* message : rows().find<SingleChatDetail>({"singleChat = %@", chatWith("陈默")}, "logTime"))
    left << message->content();
  EXPECT_EQ(left, later);
  goHome();
  EXPECT_SHOWS(later.last());
}

TEST_F(HistoryTest, AChatShowsNothingThatWasDeletedAboveIt) {
  enter();
  say("chenmo", "旧消息");
  tap("陈默");
  const auto chat = ref(top<ChatViewController>());
  chat->sendText("没发出去", {});
  chat->sendLocationData({30.25F, 120.5F, 14, "西湖"});
  phone.advance(1);
  accountStore().save([&](SaveContext& save) {
    for (BaseChat* message : chat->chatView()->chatArray.mid(1))
      save.take(message)->setState(kChatStateSend | kChatStateFail);
  });
  tapRightItem();
  tap("查看聊天记录");
  for (const char* message : {"西湖", "没发出去"}) chooseFromMenu(message, "删除");
  EXPECT_EQ(chatWith("陈默")->content(), "旧消息");
  back();
  back();
  ASSERT_EQ(top(), chat.get());
  EXPECT_EQ(chat->chatView()->chatArray.size(), 1);
  EXPECT_SHOWS("旧消息");

  // A history that was reached another way knows nothing of the chat.
  open(router::openHistory.make(chatWith("陈默")));
  phone.tapView(top<HistoryViewController>()->deleteBtn());
  phone.advance(0.5);
  tap("删除全部消息", 1.5);
  ASSERT_EQ(top(), chat.get());
  EXPECT_TRUE(chat->chatView()->chatArray.isEmpty());
}

TEST_F(HistoryTest, AHitThatIsDeletedInTheHistoryLeavesTheHits) {
  enter();
  for (int i = 1; i <= 20; ++i) say("chenmo", QString("预算 %1").arg(i));
  tap("陈默");
  const auto chat = ref(top<ChatViewController>());
  chat->sendText("预算没发出去", {});
  phone.advance(1);
  accountStore().save([&](SaveContext& save) {
    save.take(chat->chatView()->chatArray.last())->setState(kChatStateSend | kChatStateFail);
  });
  open(std::make_shared<SearchResultsViewController>(chatWith("陈默"), "预算"));
  EXPECT_EQ(top()->title(), "陈默(2/2)");
  chooseFromMenu("预算没发出去", "查看前后消息");
  chooseFromMenu("预算没发出去", "删除");
  back();
  ASSERT_TRUE(top<SearchResultsViewController>());
  EXPECT_EQ(top()->title(), "陈默(1/1)");
  EXPECT_EQ(top<SearchResultsViewController>()->chatView()->chatArray.size(), 20);
}

TEST_F(HistoryTest, WhatArrivesDuringAClearingIsClearedOrCountedAndOthersLoseNothing) {
  enter();
  say("chenmo", "旧消息");
  BaseChatSendVo message;
  message.type = 1;
  message.recverIds = {idOf("zhangwei")};
  for (int i = 0; i < 20; ++i) {
    message.context = QString::number(i);
    for (const char* from : {"chenmo", "suqing"}) service.im.chat().sendText(idOf(from), message);
    if (i == 10) clearHistory(*chatWith("陈默"), chatWith("陈默")->recvSid(), {});
  }
  phone.advance(2);
  say("chenmo", "20");
  phone.advance(1);
  EXPECT_EQ(messagesWith("苏晴"), 20);
  const auto kept = rows().find<SingleChatDetail>({"singleChat = %@", chatWith("陈默")}, "recvSid");
  ASSERT_FALSE(kept.isEmpty());
  for (int i = 0; i < kept.size(); ++i) EXPECT_EQ(kept[i]->content(), QString::number(21 - kept.size() + i));
  EXPECT_EQ(chatWith("陈默")->unReadNum(), kept.size());
  EXPECT_TRUE(phone.texts().contains(QString::number(20 + kept.size()))) << "the tab's count: " << shown();
}

TEST_F(HistoryTest, AFileIsNotFetchedAndOneThatHasGoneIsMarked) {
  enter();
  service.sendFile(idOf("chenmo"), idOf("zhangwei"), "周报.txt", "内容");
  phone.advance(1);
  BaseChat* message = rows().first<SingleChatDetail>();
  open(router::openHistory.make(chatWith("陈默")));
  EXPECT_EQ(chatWith("陈默")->unReadNum(), 0);
  const auto tapFile = [&] {
    phone.tapView(*top<HistoryViewController>()->chatView()->cellOf(message)->baseView());
    phone.advance(0.3);
  };
  tapFile();
  EXPECT_FALSE(message->state() & (kChatStateFileTransmited | kChatStateDelete));
  accountStore().save([&](SaveContext& save) {
    save.take(message)->setState(kChatStateRecv | kChatStateFileTransmited);
    save.take(message)->fileTranslations().first()->setFilePath("nowhere/周报.txt");
  });
  tapFile();
  EXPECT_SHOWS("文件不存在");
  EXPECT_TRUE(message->state() & kChatStateDelete);
}

// Its chat, which would have fetched them, can't be opened any more.
TEST_F(HistoryTest, TheHistoryOfADissolvedGroupFetchesItsPicturesAndVoiceNotes) {
  const quint32 id = service.im.groups().create("选举", {}, idOf("chenmo"), {idOf("zhangwei")});
  enter();
  const AttachInfoVo picture = service.offerAttachment(
      idOf("chenmo"), "a.png", images::jpegData(TestPhotoLibrary::plain({120, 90}, Qt::red)));
  const AttachInfoVo voice =
      service.offerAttachment(idOf("chenmo"), "a.amr", "#!AMR\n" + QByteArray(320, '<'));
  BaseChatSendVo message;
  message.type = destination::kPublicGroup;
  message.recverIds = {id};
  for (const auto& [content, file] :
       {std::pair(QString("[\\INSPICID:%1]").arg(picture.attachId), picture),
        std::pair(QString("[\\INSAUDIOID:%1][12]").arg(voice.attachId), voice)}) {
    message.context = content;
    message.files = {file};
    service.im.chat().sendText(idOf("chenmo"), message);
  }
  const auto owner = other("chenmo");
  owner->send<GroupDelete>(139, [id](auto& end) { end.sid = id; });
  phone.advance(1);
  auto* group = rows().first<PublicGroupChat>({"chatId = %u", id});
  ASSERT_TRUE(group->isClosed());
  router::openChat(group);
  phone.advance(3);
  const auto messages = ConversationMessages::of(group).oldest(rows(), 2);
  EXPECT_TRUE(message_files::isComplete(*messages[1]->fileTranslations().first()));
  phone.tapView(*top<HistoryViewController>()->chatView()->cellOf(messages[0])->baseView());
  phone.advance(2);
  EXPECT_TRUE(message_files::isComplete(*messages[0]->fileTranslations().first()));
}

TEST_F(HistoryTest, ExactlyWhatTheListHasShownOfTheChosenConversationsIsDeleted) {
  enter();
  for (const char* from : {"chenmo", "suqing", "linyue", "malong", "xiaran"}) say(from, "早上好");
  open(std::make_shared<ChatManageController>(ChatQueryManager::kSingleChats));
  tap("编辑");
  for (const char* name : {"陈默", "苏晴", "林悦", "苏晴", "夏然"}) tap(withRemark(name), 0.4);
  phone.keepPicture("manage-editing");
  clearHistory(*chatWith("夏然"), chatWith("夏然")->recvSid(), {});
  say("malong", "还有一件事");
  phone.advance(0.5);
  tapRightItem();
  tap("取消");
  tapRightItem();
  EXPECT_SHOWS("确认删除单人吗");
  say("chenmo", "刚刚想起来的");
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_SHOWS("编辑");
  EXPECT_SHOWS("刚刚想起来的");
  EXPECT_EQ(messagesWith("陈默"), 1);
  swipeAndDelete(withRemark("陈默"));
  EXPECT_EQ(top<ChatManageController>()->shownChats().size(), 2);
  EXPECT_EQ(messagesWith("陈默") + messagesWith("林悦"), 0);
  EXPECT_EQ(messagesWith("苏晴") + messagesWith("马龙"), 3);
  {
    const FullDisk full;
    swipeAndDelete(withRemark("苏晴"));
  }
  EXPECT_SHOWS("操作失败！");
  phone.advance(2);
  swipeAndDelete(withRemark("苏晴"));
  EXPECT_HIDES("苏晴");
  goHome();
  EXPECT_EQ(phone.texts().count("2"), 2) << "the row's count and the tab's: " << shown();
}

TEST_F(HistoryTest, WhatWasChosenForDeletingOutlivesASearch) {
  enter();
  for (const char* from : {"chenmo", "suqing", "linyue"}) say(from, "早上好");
  open(std::make_shared<ChatManageController>(ChatQueryManager::kSingleChats));
  tap("编辑");
  for (const char* name : {"陈默", "苏晴"}) tap(withRemark(name), 0.4);
  tap("输入消息进行查询");
  phone.type("早上");
  phone.advance(0.5);
  phone.keepPicture("manage-editing-search");
  swipeAndDelete(withRemark("苏晴"));
  tap("取消");
  phone.keepPicture("manage-editing-searched");
  tapRightItem();
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_EQ(top<ChatManageController>()->shownChats(), QList<BaseChat*>{chatWith("林悦")});
  EXPECT_SHOWS("编辑");
}

TEST_F(HistoryTest, TheConversationListTellsWhatAFullDiskHasPrevented) {
  enter();
  say("chenmo", "早上好");
  constexpr double kForgotten = 70;  // of a disk that stays full the client tells by itself, in other words
  phone.advance(kForgotten);
  {
    const FullDisk full;
    swipeAndDelete("陈默");
    EXPECT_SHOWS("操作失败！");
  }
  phone.advance(kForgotten);
  const FullDisk full;
  router::openChatWithPerson(named("苏晴"));
  phone.advance(0.5);
  EXPECT_SHOWS("操作失败！");
}

TEST_F(HistoryTest, AStoredConversationOpensForWritingOnlyWhileThereIsSomebodyToWriteTo) {
  enter();
  say("chenmo", "早上好");
  BaseChatSendVo toSeveral;
  toSeveral.type = 2;
  toSeveral.recverIds = {idOf("suqing"), 78, idOf("zhangwei"), idOf("malong")};
  toSeveral.context = "几点开会";
  service.im.chat().sendText(idOf("suqing"), toSeveral);
  phone.advance(2);
  const auto opensForWriting = [&](qint64 type, const QString& text) {
    open(std::make_shared<ChatManageController>(type));
    tap(text, 1);
    EXPECT_FALSE(top<ChatManageController>());
    EXPECT_SHOWS(text);
    const bool isChat = top<ChatViewController>();
    goHome();
    return isChat;
  };
  EXPECT_TRUE(opensForWriting(ChatQueryManager::kSingleChats, "早上好"));
  EXPECT_TRUE(opensForWriting(ChatQueryManager::kGroupChats, "几点开会"));

  const qint64 state = named("陈默")->personState();
  accountStore().save([&](SaveContext& save) {
    save.take(named("陈默"))->setPersonState(state | kStateDeleted);
    for (auto* group : save.find<GroupChat>()) group->setExit(true);
  });
  EXPECT_FALSE(opensForWriting(ChatQueryManager::kSingleChats, "早上好"));
  EXPECT_FALSE(opensForWriting(ChatQueryManager::kGroupChats, "几点开会"));
  accountStore().save([&](SaveContext& save) { save.take(named("陈默"))->setPersonState(state); });
}

TEST_F(HistoryTest, WhatWasDeletedLeavesNoPictureAndStaysAwayAfterTheNextLogin) {
  enter();
  for (const char* text : {"旧的一条", "旧的两条"}) say("chenmo", text);
  answer("陈默", "旧的回答");
  BaseChatSendVo toSeveral;
  toSeveral.type = 2;
  toSeveral.recverIds = {idOf("suqing"), 77, idOf("zhangwei"), idOf("malong")};
  toSeveral.context = "旧的讨论";
  service.im.chat().sendText(idOf("suqing"), toSeveral);
  phone.advance(2);
  const auto giveBackground = [](BaseChat* chat) {
    const auto picture = chat_backgrounds::write(TestPhotoLibrary::plain({40, 40}, Qt::red)).value();
    chat_backgrounds::setForCurrent(picture, chat, nullptr);
    return picture.path;
  };
  const QString kept = giveBackground(chatWith("陈默")), lost = giveBackground(rows().first<GroupChat>());
  clearHistory(*chatWith("陈默"), chatWith("陈默")->recvSid(), {});
  open(std::make_shared<ChatManageController>(ChatQueryManager::kGroupChats));
  EXPECT_SHOWS("苏晴(3人)");
  toSeveral.context = "旧的结论";
  service.im.chat().sendText(idOf("suqing"), toSeveral);
  phone.advance(1);
  swipeAndDelete("旧的讨论");
  EXPECT_EQ(rows().count<GroupChatDetail>("content CONTAINS '旧的'"), 1) << "which the list hadn't shown";
  swipeAndDelete("旧的结论");
  EXPECT_EQ(rows().count<BaseChat>("content CONTAINS '旧的'"), 0);
  EXPECT_TRUE(files::fileExist(kept));
  EXPECT_FALSE(files::fileExist(lost));

  goHome();
  main()->dismissSelfAnimated(false);
  phone.advance(1);
  say("chenmo", "新的一条");
  enter();
  tap("陈默", 1.2);
  phone.drag({160, 150}, {160, 450});
  phone.advance(3);
  EXPECT_SHOWS("新的一条");
  EXPECT_EQ(rows().count<BaseChat>("content CONTAINS '旧的'"), 0);
}

// The answer is on its way when its conversation goes.
TEST_F(HistoryTest, AnAnswerThatFailsBringsItsDeletedConversationBack) {
  enter();
  say("chenmo", "合同什么时候寄？");
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{}; };
  answer("陈默", "好的，今天寄出");
  swipeAndDelete("好的，今天寄出");
  EXPECT_HIDES("陈默");
  phone.advance(60);
  EXPECT_SHOWS("好的，今天寄出");
  EXPECT_SHOWS("发送失败");

  // Who has seen that may delete it.
  swipeAndDelete("好的，今天寄出");
  network.fate = {};
  phone.advance(60);
  EXPECT_HIDES("陈默");
}

TEST_F(HistoryTest, WhatComesAsItsRowIsBeingDeletedStaysInTheList) {
  enter();
  for (const bool isBeforeThePress : {true, false}) {
    say("chenmo", "合同什么时候寄？");
    answer("陈默", "好的，今天寄出");
    const double y = ScreenDriver::middleOf(*phone.viewShowing("好的，今天寄出")).y();
    phone.drag({260, y}, {140, y});
    phone.advance(0.5);
    sendFrom("chenmo", "等等，金额错了");
    if (isBeforeThePress) phone.advance(0.1);
    phone.press({290, y});
    phone.release();
    phone.advance(1);
    EXPECT_SHOWS("等等，金额错了");
    EXPECT_EQ(chatWith("陈默")->unReadNum(), 1);
    swipeAndDelete("等等，金额错了");
    EXPECT_HIDES("陈默");
  }

  const auto bringMail = [this](const QString& title) {
    service.mail.deliver(idOf("zhangwei"), "黄婷", title, {});
    phone.advance(0.5);
  };
  bringMail("周报");
  const double y = ScreenDriver::middleOf(*phone.viewShowing("黄婷：周报")).y();
  phone.drag({260, y}, {140, y});
  phone.advance(0.5);
  bringMail("订单取消");
  phone.tap({290, y});
  phone.advance(1);
  EXPECT_SHOWS("订单取消");
}

// A network that changes while packets are lost: several logins ask for the same list.
TEST_F(HistoryTest, WhatWasDeletedStaysAwayHoweverOftenTheConnectionBreaks) {
  enter();
  for (const char* text : {"旧的一条", "旧的两条"}) say("chenmo", text);
  answer("陈默", "旧的回答");
  clearHistory(*chatWith("陈默"), chatWith("陈默")->recvSid(), {});
  phone.advance(1);
  sent.clear();
  constexpr quint16 kFirstOfRefresh = 88, kList = 211;
  lost = kFirstOfRefresh;
  for (int i = 0; i < 3; ++i) {
    for (const auto kind : {NetworkKind::kMobile, NetworkKind::kWifi}) {
      Reachability::fix(kind);
      phone.advance(5);
    }
  }
  lost = -1;
  phone.advance(60);
  EXPECT_GE(sent.count(kList), 3);
  EXPECT_EQ(rows().count<BaseChat>("content CONTAINS '旧的'"), 0);
  EXPECT_HIDES("陈默");
}

TEST_F(HistoryTest, WhatWasDeletedStaysAwayWhenListsComeLateOrTwice) {
  enter();
  say("chenmo", "旧的一条");
  const auto reconnect = [&](double wait) {
    setOnline(false);
    phone.advance(3);
    setOnline(true);
    phone.advance(wait);
  };
  constexpr quint16 kList = 212;
  late = kList;
  lateBy = 5;
  reconnect(1.5);
  answer("陈默", "旧的回答");
  clearHistory(*chatWith("陈默"), chatWith("陈默")->recvSid(), {});
  phone.advance(lateBy);  // the list was made before the answer was written
  late = -1;
  reconnect(5);
  EXPECT_EQ(rows().count<BaseChat>("content CONTAINS '旧的'"), 0);

  // A request of an earlier login that was held up asks for all of it once more.
  service.im.push({idOf("zhangwei")}, service.im.post().list(idOf("zhangwei"), 0));
  phone.advance(3);
  EXPECT_EQ(rows().count<BaseChat>("content CONTAINS '旧的'"), 0);
  EXPECT_HIDES("陈默");
}

// A busy chat on a computer that is never switched off: the last list was made a thousand messages ago.
TEST_F(HistoryTest, WhatWasDeletedStaysAwayHoweverMuchHasComeSinceTheLogin) {
  constexpr int kMessages = 1100;
  enter();
  for (int i = 0; i < kMessages; ++i) {
    sendFrom("chenmo", "旧的一条");
    if (i % 20 == 0) phone.advance(1);
  }
  answer("陈默", "旧的回答");
  ASSERT_EQ(messagesWith("陈默"), kMessages + 1);
  clearHistory(*chatWith("陈默"), chatWith("陈默")->recvSid(), {});
  setOnline(false);
  phone.advance(3);
  setOnline(true);
  phone.advance(10);
  EXPECT_EQ(messagesWith("陈默"), 0);
  EXPECT_HIDES("陈默");
}

TEST_F(HistoryTest, PortraitsThatComeLaterReachMessagesRequestsAndMutedPeople) {
  service.givePortraits();
  enter();
  BaseChatSendVo toSeveral;
  toSeveral.type = 2;
  toSeveral.recverIds = {idOf("suqing"), 79, idOf("zhangwei"), idOf("malong")};
  toSeveral.context = "几点开会";
  service.im.chat().sendText(idOf("suqing"), toSeveral);
  service.im.friends().tellOfRequest(idOf("zhangwei"), idOf("xiaran"), "你好");
  CommManager::setNoHint(0, {idOf("pengbo")});
  phone.advance(2);
  const std::pair<const char*, std::function<std::shared_ptr<ViewController>()>> screens[] = {
      {"苏晴", [] { return router::openHistory.make(rows().first<GroupChat>()); }},
      {"夏然", [] { return router::openCategory.make(kRecentValidation); }},
      {"彭博", [] { return router::openMutedChats.make(); }}};
  for (const auto& [name, make] : screens) {
    ASSERT_EQ(named(name)->lAvatarTime(), 0) << name;
    const auto look = [&] {
      service.avatars.setFaults({.stallAt = 0});  // until the rows stand
      open(make());
      service.avatars.setFaults({});
      phone.advance(2);
      const QImage shown = phone.picture(1).copy(0, 64, 320, 400);
      goHome();
      return shown;
    };
    const QImage first = look();
    ASSERT_NE(named(name)->lAvatarTime(), 0) << name;
    EXPECT_EQ(first, look()) << name;
  }
}

TEST_F(HistoryTest, AMuteEndsWhenTheServerHasAnswered) {
  enter();
  CommManager::setNoHint(0, {idOf("chenmo"), idOf("suqing")});
  phone.advance(1);
  open(router::openMutedChats.make());
  phone.keepPicture("muted");
  EXPECT_SHOWS("S");
  tap("搜索");
  phone.type("SUQ");
  phone.advance(0.3);
  EXPECT_HIDES("陈默");
  late = 167;
  swipeAndDelete("苏晴");
  EXPECT_SHOWS("苏晴");
  phone.advance(2);
  EXPECT_HIDES("苏晴");
  tap("取消");
  swipeAndDelete("陈默");
  phone.advance(2);
  EXPECT_SHOWS("无屏蔽联系人");
}

TEST_F(HistoryTest, ManyBroadcastsAreListedAsFarAsOneScrolls) {
  enter();
  accountStore().save([](SaveContext& save) {
    for (int i = 0; i < 250; ++i) {
      auto* item = save.create<BroadCast>();
      item->setContent(QString("第%1条").arg(i));
      item->setLogTime(7e8 - i);
    }
  });
  open(std::make_shared<ChatManageController>(ChatQueryManager::kBroadCasts));
  for (int i = 0; i < 3; ++i) {
    phone.key(Qt::Key_End);
    phone.advance(0.5);
  }
  EXPECT_SHOWS("第249条");
}

TEST_F(HistoryTest, TheMuteOfAGroupIsLiftedInItsOwnList) {
  service.im.groups().create("发布小组", {}, idOf("zhangwei"), {idOf("zhangwei"), idOf("suqing")});
  enter();
  CommManager::setNoHint(0, {idOf("chenmo")});
  CommManager::setNoHint(1, {quint32(rows().first<PublicGroupChat>()->chatId())});
  phone.advance(1);
  open(std::make_shared<HintChatViewController>(true));
  EXPECT_HIDES("陈默");
  swipeAndDelete("发布小组");
  EXPECT_SHOWS("无屏蔽群");
  EXPECT_TRUE(MessageNoHint::isNoHintWithPersonId(idOf("chenmo")));
}

TEST_F(HistoryTest, ABackgroundFileLivesAsLongAsItIsNamed) {
  TestPhotoLibrary library;
  library.add("湖.jpg", TestPhotoLibrary::plain({1200, 1600}, Qt::darkCyan));
  enter();
  say("suqing", "早");
  say("chenmo", "早");
  const QDir folder(Accountx::currentAccount()->absoluteFilePathWithKFolder("background"));
  const auto pictures = [&] { return folder.entryList(QDir::Files).size(); };
  tap("陈默");
  tapRightItem();
  tap("设置聊天背景");
  phone.keepPicture("background");
  tap("从相册选择");
  tap("湖");
  tap("确定");
  tap("设置为当前背景", 1.5);
  ASSERT_TRUE(top<ChatViewController>());
  EXPECT_NEAR(phone.pixel({160, 400}).green(), 128, 4);
  ASSERT_EQ(pictures(), 1);

  // Another chat names the same picture, and a third record a file that is none of ours.
  const chat_backgrounds::Choice own{false, chatWith("陈默")->chatBackground()->path()};
  const QString foreign = Accountx::currentAccount()->filePathWithKFolder("background") + "/../notes.txt";
  files::createFile(foreign, "x");
  chat_backgrounds::setForCurrent(own, chatWith("苏晴"), nullptr);
  chat_backgrounds::setForAllUndefine({false, foreign});
  const auto chooseLast = [&](const QString& scope) {
    open(router::openChatBackground.make(chatWith("陈默"), nullptr));
    for (const int key : {Qt::Key_End, Qt::Key_Down, Qt::Key_Down, Qt::Key_Down, Qt::Key_Right, Qt::Key_Right,
                          Qt::Key_Right, Qt::Key_Return})
      phone.key(key);
    phone.advance(0.5);
    tap(scope, 1.2);
  };
  chooseLast("设置为当前背景");
  EXPECT_EQ(chatWith("陈默")->chatBackground()->path(), "chatBg.bundle/Chat_bg_11-568h@2x.png");
  EXPECT_EQ(pictures(), 1);
  {
    const FullDisk full;
    chooseLast("应用到所有背景");
  }
  EXPECT_SHOWS("操作失败！");
  EXPECT_EQ(pictures(), 1);
  phone.advance(2);
  back();
  chooseLast("应用到所有背景");
  EXPECT_EQ(pictures(), 0);
  EXPECT_EQ(rows().count<ChatBackground>(), 1);
  EXPECT_TRUE(files::fileExist(foreign));

  goHome();
  open(router::openChatBackground.make(nullptr, nullptr));
  phone.keepPicture("background-all");
  phone.tap(top<ChatBgSetController>()->buttonsImageView()->convert(QPointF(100, 30), nullptr));
  phone.advance(1.5);
  EXPECT_FALSE(top<ChatBgSetController>());
  EXPECT_EQ(chat_backgrounds::officialIndexFor(chatWith("苏晴")), 1);

  // Without a new choice, every chat returns to the common one.
  chat_backgrounds::setForCurrent({true, chat_backgrounds::officialPaths()[5]}, chatWith("苏晴"), nullptr);
  open(router::openChatBackground.make(nullptr, nullptr));
  for (const auto& [answer, index] : {std::pair("取消", 5), {"确定", 1}}) {
    tap("将选择的背景图应用到所有会话背景");
    tap(answer);
    EXPECT_EQ(chat_backgrounds::officialIndexFor(chatWith("苏晴")), index);
  }
  EXPECT_TRUE(top<ChatBgSetController>());
}

TEST_F(HistoryTest, TheInformationScreenCanMakeAndEndAFriendship) {
  enter();
  say("chenmo", "早");
  tap("陈默");
  tapRightItem();
  const auto info = ref(top<SingleChatInfoController>());
  info->setReceivesFeed(false);
  info->addFriend();
  phone.advance(0.7);
  EXPECT_TRUE(MessageNoHint::isNoHintDongTaiWithPersonId(idOf("chenmo")));
  EXPECT_NE(info->friendCheckType(), 0);
  EXPECT_TRUE(info->friendCheckType() == 1 ? named("陈默")->isFriend() : top() != info.get());
  phone.advance(3);
  service.im.friends().befriend(idOf("zhangwei"), idOf("chenmo"));
  info->deleteFriend();
  phone.advance(0.5);
  tap("删除好友", 1);
  EXPECT_FALSE(service.im.friends().isFriend(idOf("zhangwei"), idOf("chenmo")));
}

TEST_F(HistoryTest, TheTitleOfATemporaryChatKeepsToTheMiddleOfTheScreen) {
  const auto title = std::make_shared<TempChatTitleView>();
  title->setFrame({90, 0, 120, 44});
  for (const auto [width, x] : {std::pair(0, 70), {40, 50}, {110, 10}, {130, 0}}) {
    EXPECT_EQ(title->calculatexWithTextSize(QSizeF(width, 20)), x);
  }
  title->setPersonName("陈默");
  title->layoutIfNeeded();
  for (const auto& line : title->subviews()) {
    EXPECT_NEAR(90 + line->frame().x() + line->sizeThatFits({}).width() / 2, 160, 0.5);
  }
}
