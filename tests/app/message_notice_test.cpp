#include "api/router.h"
#include "api/services/login/login_service.h"
#include "api/shell.h"
#include "app/app_test.h"
#include "chat/media/browser/vb_photo_browser.h"
#include "chat/media/pickers/multi/kpipc_photo_browser.h"
#include "chat/screen/chat_view_controller.h"
#include "directory/person.h"
#include "notices/broadcasts/broad_cast_send_controller.h"
#include "platform/base/clock.h"
#include "platform/base/files.h"
#include "platform/base/folders.h"
#include "platform/base/localized.h"
#include "platform/base/notification_center.h"
#include "platform/device/desktop_notice.h"
#include "platform/device/system_sound.h"
#include "platform/objects/save_context.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/screen.h"
#include "store/account/account_store.h"
#include "store/account/system_setting.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/items/broad_cast.h"
#include "store/items/mail_chat.h"
#include "support/test_photo_library.h"
#include "ui_kit/controls/ui_place_holder_text_view.h"
#include "ui_kit/navigation/sb_navigation_controller.h"
#include "ui_kit/people/person_popup.h"

#include <QCoreApplication>
#include <QScopedValueRollback>

namespace {

class MessageNotice : public AppTest {
 protected:
  MessageNotice() {
    desktop_notice::setPresenter([this](const auto& notice) { notices.append(notice); },
                                 [this](const QString& key) { withdrawn.append(key); });
    router::openChat.with([this](BaseChat* chat) {
      opened.append(chat);
      return nullptr;
    });
  }
  ~MessageNotice() override { desktop_notice::setPresenter({}); }
  static void showTexts(bool isOn) {
    accountStore().save([&](SaveContext& save) { save.first<SystemSetting>()->setIsPushShowDetail(isOn); });
  }
  void chenmoWrites(const QString& text) {
    BaseChatSendVo message;
    message.type = 1;
    message.recverIds = {idOf("linyue")};
    message.context = text;
    service.im.chat().sendText(idOf("chenmo"), message);
    phone.advance(1);
  }

  QList<desktop_notice::Notice> notices;
  QStringList withdrawn;
  QList<BaseChat*> opened;
  QScopedValueRollback<decltype(router::openChat)> openChat{router::openChat};
};

}  // namespace

TEST_F(MessageNotice, NamesWhoWroteWhileTheProgramIsOutOfSightAndOpensTheChat) {
  signIn("linyue");
  ASSERT_TRUE(main());
  chenmoWrites("in sight");
  EXPECT_EQ(notices.size(), 0);

  postNotification(kApplicationWillResignActiveNotification);
  phone.advance(1);
  showTexts(false);
  chenmoWrites("secret");
  ASSERT_EQ(notices.size(), 1);
  EXPECT_EQ(notices[0].title, "陈默");
  EXPECT_EQ(notices[0].text, "发来一条新消息");
  showTexts(true);
  chenmoWrites("lunch?");
  chenmoWrites("看这个[/:WEIXIAO]");
  ASSERT_EQ(notices.size(), 3);
  EXPECT_EQ(notices[1].text, "lunch?");
  EXPECT_EQ(notices[2].text, "看这个[表情]");
  EXPECT_EQ(notices[1].key, notices[0].key);

  // The preview of a photo would cover the chat.
  TestPhotoLibrary library;
  library.add("a.jpg", TestPhotoLibrary::plain({80, 60}, Qt::red));
  const auto photo = std::make_shared<KPIPCGridItem>(library.pictures().front());
  main()->presentViewController(KPIPCPhotoBrowser::withPhotos({std::make_shared<KPIPCPhoto>(photo)}), false);
  notices[1].opened();
  phone.advance(1);
  EXPECT_FALSE(main()->presentedViewController());
  postNotification(kApplicationDidBecomeActiveNotification);
  ASSERT_EQ(opened.size(), 1);
  ASSERT_TRUE(dynamic_cast<SingleChat*>(opened[0]));
  EXPECT_EQ(opened[0]->partners().value(0)->name(), "陈默");
}

TEST_F(MessageNotice, IsTakenBackOnceTheUserHasReadTheMessageInTheWindow) {
  signIn("linyue");
  const auto openChatWith = [this](const char* name) {
    router::openChatWithPerson(accountStore().main().first<Person>({"personId = %u", idOf(name)}));
  };
  postNotification(kApplicationWillResignActiveNotification);
  chenmoWrites("lunch?");
  chenmoWrites("12:30");
  ASSERT_EQ(notices.size(), 2);
  postNotification(kApplicationDidBecomeActiveNotification);
  openChatWith("malong");
  phone.advance(1);
  EXPECT_FALSE(withdrawn.contains(notices[0].key)) << "still unread";
  openChatWith("chenmo");
  phone.advance(1);
  EXPECT_TRUE(withdrawn.contains(notices[0].key));
}

TEST_F(MessageNotice, OfTheOpenChatLeadsWhoeverHasReadUpwardsOrSeesAPhotoToTheMessage) {
  signIn("linyue");
  router::openChatWithPerson(accountStore().main().first<Person>({"personId = %u", idOf("chenmo")}));
  for (int i = 0; i < 12; ++i) chenmoWrites("earlier");
  phone.drag({160, 200}, {160, 500});
  phone.advance(1);
  const auto photo = VBPhoto::photoWithImage(QImage(60, 90, QImage::Format_RGB32));
  const auto album = std::make_shared<VBPhotoBrowserDelegate>();
  album->numberOfPhotosInPhotoBrowser = [](VBPhotoBrowser&) { return 1; };
  album->photoAtIndex = [&](VBPhotoBrowser&, int) { return photo; };
  const auto browser = VBPhotoBrowser::showWithDelegate(album, 0);
  const Screen behindOthers;
  chenmoWrites("lunch?");
  ASSERT_EQ(notices.size(), 1);
  EXPECT_FALSE(phone.shows("lunch?"));
  EXPECT_TRUE(browser->view()->window());
  notices[0].opened();
  phone.advance(1);
  EXPECT_TRUE(phone.shows("lunch?"));
  EXPECT_FALSE(browser->view()->window());
  EXPECT_TRUE(opened.isEmpty()) << "it is there already";
}

TEST_F(MessageNotice, WhoGoesFromOneToTheNextAllDayLeavesNoRowOfScreensBehind) {
  signIn("linyue");
  router::openChat.with(
      [](BaseChat* chat) { return router::openChatWithPerson.make(chat->partners().value(0)); });
  postNotification(kApplicationWillResignActiveNotification);
  const auto stack = main()->navigationController();
  for (const char* name : {"chenmo", "malong", "suqing", "chenmo", "malong"}) {
    BaseChatSendVo message;
    message.type = 1;
    message.recverIds = {idOf("linyue")};
    message.context = "看一下";
    service.im.chat().sendText(idOf(name), message);
    phone.advance(1);
    notices.last().opened();
    phone.advance(1);
    EXPECT_EQ(main()->openConversation()->sender()->personId(), idOf(name));
    stack->pushViewController(std::make_shared<ViewController>(), false);  // a link, say
  }
  EXPECT_EQ(stack->viewControllers().size(), 5) << "this chat and the one before, with what they led to";
  const auto& pictures = dynamic_cast<SBNavigationController&>(*stack).screenShotsList();
  const QImage chat = pictures.back();
  ChatViewController::leavePassedOver(*stack);  // as for a notice that leads to no chat
  ASSERT_FALSE(pictures.empty());
  EXPECT_EQ(pictures.back(), chat) << "a drag back shows where it leads";
  stack->popViewControllerAnimated(false);
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_EQ(stack->viewControllers().size(), 1);
  postNotification(kApplicationDidBecomeActiveNotification);
}

TEST_F(MessageNotice, IsNotRepeatedInTheStatusBarWhenTheWindowComesBack) {
  signIn("linyue");
  router::openChatWithPerson(accountStore().main().first<Person>({"personId = %u", idOf("malong")}));
  phone.advance(1);
  chenmoWrites("in sight");
  EXPECT_TRUE(phone.shows("陈默：in sight"));
  phone.advance(4);
  postNotification(kApplicationWillResignActiveNotification);
  chenmoWrites("lunch?");
  EXPECT_EQ(notices.size(), 1);
  phone.advance(600);
  postNotification(kApplicationDidBecomeActiveNotification);
  phone.advance(1);
  EXPECT_FALSE(phone.shows("陈默：lunch?"));
}

TEST_F(MessageNotice, StaysAwayInTheQuietHoursAndSoDoesItsSound) {
  int sounds = 0;
  system_sound::setPlayer([&](const QString& name) { sounds += name == "msg"; });
  signIn("linyue");
  // Hours from the present one.
  const auto write = [&](bool isQuiet, int from, int to) {
    const int hour = Clock::shared().now().time().hour();
    accountStore().save([&](SaveContext& save) {
      auto* setting = save.first<SystemSetting>();
      setting->setKNodisturbNight(isQuiet);
      setting->setNodisturbNightStart(qint16((hour + from) % 24));
      setting->setNodisturbNightEnd(qint16((hour + to + 23) % 24 + 1));
    });
    notices.clear();
    sounds = 0;
    chenmoWrites("still awake?");
  };
  write(true, 0, 1);
  EXPECT_EQ(sounds, 1) << "the user is here";

  const Screen behindOthers;
  const struct {
    bool isOn;
    int from, to;
    bool comes;
  } cases[] = {{true, 0, 1, false}, {true, 1, 0, true}, {true, 2, 1, false},
               {true, 23, 0, true}, {true, 1, 2, true}, {false, 0, 1, true}};
  for (const auto& each : cases) {
    write(each.isOn, each.from, each.to);
    EXPECT_EQ(!notices.isEmpty(), each.comes) << each.from << " to " << each.to;
    EXPECT_EQ(sounds, each.comes) << each.from << " to " << each.to;
  }
  system_sound::setPlayer({});
}

TEST_F(MessageNotice, IsHeardOnceAlsoWhileTheWindowIsMinimised) {
  int sounds = 0;
  system_sound::setPlayer([&](const QString& name) { sounds += name == "msg"; });
  signIn("linyue");
  const auto heard = [&] {
    sounds = 0;
    chenmoWrites("lunch?");
    return sounds;
  };
  {
    const Screen behindOthers;
    EXPECT_EQ(heard(), 1);
  }
  postNotification(kApplicationWillResignActiveNotification);
  EXPECT_EQ(heard(), 1);
  UserDefaults::standard().set(LoginService::kAllowSound, false);
  EXPECT_EQ(heard(), 0);
  UserDefaults::standard().remove(LoginService::kAllowSound);

  sounds = 0;  // several that were missed come together
  for (int i = 0; i < 3; ++i)
    Shell::shared()->notifyOfBaseChat(*accountStore().main().first<SingleChat>("unReadNum > 0"));
  phone.advance(1);
  EXPECT_EQ(sounds, 1);
  postNotification(kApplicationDidBecomeActiveNotification);
  system_sound::setPlayer({});
}

TEST_F(MessageNotice, TellsWhoeverHasMinimisedTheWindowThatNothingComesAnyMore) {
  const struct {
    std::function<void()> end;
    const char* reason;
  } cases[] = {
      {[this] { sendAway("linyue", 5); }, "kLogoutTypePasswordChanged"},
      {[this] { sendAway("linyue", 3); }, "kLogoutTypeAccountDeleted"},
      {[this] {
         Shell::shared()->logoutForLoginNameChange();
         phone.advance(1);
       },
       "登录帐号信息改变，请重新登录！"},
      {[this] {
         service.im.loginAnswer = 0;
         service.restart();
         phone.advance(70);
         service.im.loginAnswer.reset();
       },
       "kLogoutTypePasswordChanged"},
  };
  for (const bool isInSight : {false, true}) {
    for (const auto& [end, reason] : cases) {
      signIn("linyue");
      ASSERT_TRUE(main());
      if (!isInSight) postNotification(kApplicationWillResignActiveNotification);
      notices.clear();
      end();
      ASSERT_EQ(notices.size(), isInSight ? 0 : 1) << reason;
      if (!isInSight) EXPECT_EQ(notices[0].text, localized(reason));
      if (!isInSight) EXPECT_TRUE(notices[0].stays) << "for whoever is at lunch";
      postNotification(kApplicationDidBecomeActiveNotification);
      phone.tapText("确定");
      phone.advance(1);
      ASSERT_FALSE(main());
    }
  }
}

TEST_F(MessageNotice, BringsTheMinimisedWindowBeforeTheOneInUse) {
  signIn("linyue");
  Screen screen;
  screen.showMinimized();
  QWidget inUse;
  inUse.show();
  inUse.activateWindow();
  QCoreApplication::processEvents();
  chenmoWrites("lunch?");
  ASSERT_EQ(notices.size(), 1);
  ASSERT_FALSE(screen.isActiveWindow());
  notices[0].opened();
  phone.advance(1);
  QCoreApplication::processEvents();
  EXPECT_FALSE(screen.isMinimized());
  EXPECT_TRUE(screen.isActiveWindow());
}

TEST_F(MessageNotice, ComesWhileAnotherWindowIsActiveAndNamesTheGroup) {
  const quint32 group = service.im.groups().create("值班", "", idOf("chenmo"),
                                                   {idOf("chenmo"), idOf("malong")}, Organisation::kFounded);
  signIn("malong");
  showTexts(true);
  const Screen behindOthers;
  BaseChatSendVo message;
  message.type = 5;
  message.recverIds = {group};
  message.context = "今晚谁在";
  service.im.chat().sendText(idOf("chenmo"), message);
  phone.advance(1);
  ASSERT_EQ(notices.size(), 1);
  EXPECT_EQ(notices[0].title, "值班");
  EXPECT_EQ(notices[0].text, "陈默：今晚谁在");

  // One without a name is called as in the list, for there are several of them.
  message.type = 2;
  message.recverIds = {idOf("suqing"), 78, idOf("suqing"), idOf("malong"), idOf("zhangwei")};
  service.im.chat().sendText(idOf("chenmo"), message);
  phone.advance(1);
  ASSERT_EQ(notices.size(), 2);
  EXPECT_EQ(notices[1].title, "苏晴(4人)");
}

TEST_F(MessageNotice, OfABroadcastLeadsToTheListOfThem) {
  signIn("linyue");
  accountStore().save([](SaveContext& save) {
    for (int i = 0; i < 20; ++i) {
      auto* item = save.create<BroadCast>();
      item->setContent(i == 0 ? "下午三点全员会议" : "earlier");
      item->setLogTime(Clock::shared().since1970() - i);
      RecentChat::updateOrCreateWithChat(item, save);
    }
  });
  postNotification(kApplicationWillResignActiveNotification);
  Shell::shared()->notifyOfBaseChat(
      *accountStore().main().first<BroadCast>({"content = %@", "下午三点全员会议"}));
  ASSERT_EQ(notices.size(), 1);
  const auto stack = main()->navigationController();
  for (int i = 0; i < 2; ++i) {
    notices[0].opened();
    phone.advance(1);
    EXPECT_EQ(stack->viewControllers().size(), 2) << "the list is there once";
    EXPECT_TRUE(phone.shows("下午三点全员会议"));
    phone.wheel({160, 300}, {0, -2000});
    phone.advance(1);
    EXPECT_FALSE(phone.shows("下午三点全员会议")) << "it stands above";
    stack->pushViewController(std::make_shared<ViewController>(), false);
  }
  const auto begun = std::make_shared<BroadCastSendController>();
  stack->pushViewController(begun, false);
  phone.advance(1);
  for (const bool isText : {true, false}) {
    begun->contentTextView().setText(isText ? "收到" : "");
    if (!isText) begun->setPartnerArray({accountStore().main().first<Person>({"name = %@", "苏晴"})});
    notices[0].opened();
    phone.advance(1);
    EXPECT_TRUE(phone.shows("下午三点全员会议"));
    ASSERT_EQ(stack->viewControllers().size(), 5);
    EXPECT_EQ(stack->viewControllers()[3], begun) << "what has been begun waits below";
    stack->popToViewController(begun, false);
    phone.advance(1);
  }
  postNotification(kApplicationDidBecomeActiveNotification);
}

TEST_F(MessageNotice, OpensItsChatInThePlaceOfAPreview) {
  signIn("linyue");
  const QString path = folders::caches() + "/预算.txt";
  ASSERT_TRUE(files::writeAtomically(path, "12"));
  router::previewFile(path);
  phone.advance(1);
  ASSERT_TRUE(phone.shows("预算"));
  postNotification(kApplicationWillResignActiveNotification);
  chenmoWrites("看一下");
  ASSERT_EQ(notices.size(), 1);
  const auto chat = std::make_shared<ViewController>();
  router::openChat.with([chat](BaseChat*) { return chat; });
  notices[0].opened();
  postNotification(kApplicationDidBecomeActiveNotification);
  phone.advance(1);
  EXPECT_TRUE(chat->view()->window());
  EXPECT_FALSE(phone.shows("预算"));
}

TEST_F(MessageNotice, ClosesWhatWouldLieAboveItsChatAndTakeTheAnswer) {
  signIn("linyue");
  const struct {
    std::function<void()> open;
    const char* shows;
  } cases[] = {
      {[this] {
         phone.tap({300, 44});
       },
       "发起会话"},
      {[this] {
         person_popup::show(accountStore().main().first<Person>({"personId = %u", idOf("malong")}));
       },
       "通话"},
  };
  for (const auto& [open, shows] : cases) {
    open();
    phone.advance(1);
    ASSERT_TRUE(phone.shows(shows));
    postNotification(kApplicationWillResignActiveNotification);
    chenmoWrites("看一下");
    notices.last().opened();
    postNotification(kApplicationDidBecomeActiveNotification);
    phone.advance(1);
    EXPECT_FALSE(phone.shows(shows));
  }
}

TEST_F(MessageNotice, TellsOfAnnouncementsAndMailsToo) {
  signIn("linyue");
  phone.advance(3);
  showTexts(true);
  const Screen behindOthers;
  service.app.announcements().publish(idOf("chenmo"), {.title = "周五停电"});
  phone.advance(1);
  service.mail.deliver(idOf("linyue"), "黄婷", "测试报告", "");
  phone.advance(1);
  ASSERT_EQ(notices.size(), 2);
  EXPECT_EQ(notices[0].text, "周五停电");
  EXPECT_EQ(notices[1].text, "黄婷：测试报告");
}

TEST_F(MessageNotice, OfAMailBeforeTheNewestOrOfSomethingClearedStillLeadsThere) {
  signIn("linyue");
  phone.advance(3);
  postNotification(kApplicationWillResignActiveNotification);
  for (const char* title : {"旧的", "新的"}) {
    service.mail.deliver(idOf("linyue"), "黄婷", title, "");
    phone.advance(1);
  }
  service.im.chat().sendOaNotice(idOf("linyue"), "费用报销", "赵雪梅", "报销单", "<p>已通过");
  phone.advance(1);
  ASSERT_EQ(notices.size(), 3);
  accountStore().save([](SaveContext& save) { RecentChat::removeAll(kRecentOaMsg, save); });
  // Two may come at once.
  showTexts(true);
  Shell::shared()->notifyOfBaseChat(*accountStore().main().first<MailChat>({"title = %@", "旧的"}));
  EXPECT_EQ(notices.takeLast().text, "黄婷：旧的");

  QStringList mails;
  const QScopedValueRollback openItem(router::openItem);
  router::openItem.with([&](BaseChat* item) {
    mails.append(dynamic_cast<MailChat&>(*item).title());
    return nullptr;
  });
  for (const auto& notice : notices) notice.opened();
  phone.advance(1);
  EXPECT_EQ(mails, QStringList({"旧的", "新的"}));
  EXPECT_TRUE(phone.shows("OA消息"));
  EXPECT_TRUE(opened.isEmpty());
  postNotification(kApplicationDidBecomeActiveNotification);
}
