// Pictures, files and places on their way into a chat and out of it.
#include "api/account_events.h"
#include "api/shell.h"
#include "app/chat/chat_room.h"
#include "chat/history/message_pages_controller.h"
#include "chat/input/emoticons/define_emotion_list_view.h"
#include "chat/input/emoticons/define_emotion_scroll_view.h"
#include "chat/management/chat_manage_controller.h"
#include "chat/media/browser/vb_photo.h"
#include "chat/screen/history_clearing.h"
#include "chat/screen/rows/chat_location_view.h"
#include "chat/screen/rows/map_pictures.h"
#include "chat/screen/rows/message_files.h"
#include "chat/screen/rows/qxr_progress_view.h"
#include "chat/screen/sending/latest_photo_tip_view.h"
#include "chat/screen/sending/outgoing_pictures.h"
#include "directory/directory_state.h"
#include "files/folder/local_files.h"
#include "platform/base/localized.h"
#include "platform/base/pictures.h"
#include "platform/base/timer_list.h"
#include "platform/base/user_defaults.h"
#include "platform/device/photos/photo_library.h"
#include "platform/device/photos/picture_file.h"
#include "platform/objects/save_context.h"
#include "platform/views/tree/application_notices.h"
#include "service/messages/sample_messages.h"
#include "service/web/map_picture.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/map_info.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "support/built_program.h"
#include "support/full_disk.h"
#include "support/test_camera.h"
#include "transfer/records/message_attach_recv_ack.h"
#include "ui_kit/navigation/direction_mp_movie_player_view_controller.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/data_util.h"
#include "utilities/images.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <QFileInfo>
#include <QImageWriter>
#include <QPainter>
#include <QScopedValueRollback>
#include <thread>

namespace {

QImage landscape(const QSize& size) {
  QImage picture(size, QImage::Format_RGB32);
  QLinearGradient sky(0, 0, 0, size.height());
  sky.setStops({{0, QColor(0x3f7fc4)}, {0.6, QColor(0xfbe0b5)}, {0.61, QColor(0x3f8f7b)}});
  QPainter(&picture).fillRect(picture.rect(), sky);
  return picture;
}

class Attachments : public ChatRoom {
 protected:
  void receive(SampleMessages::Kind kind) {
    samples.send(kind, other(), me());
    phone.advance(1);
  }
  void more(const QString& button) {
    tap(*chat().inputBar()->moreButton());
    tap(button);
  }

  const QString photo = library.add("湖.jpg", landscape({1200, 800}));
  const QString report = library.addData("季度报告.pdf", QByteArray(300'000, 'x'));
  SampleMessages samples{service, library.path()};
};

TEST_F(Attachments, APictureIsSeenWholeWheneverItsThumbnailArrives) {
  for (const double delay : {0.1, 0.1, 0.1, 0.2, 0.27, 0.3, 0.35, 0.4, 0.5}) {
    service.attachments.setFaults({.stallAt = 10});
    samples.send(SampleMessages::kPicture, other(), me());
    phone.advance(delay);
    service.attachments.setFaults({});
    phone.advance(1);
    EXPECT_TRUE(chat().chatView()->isScrollingAtBottom()) << delay;
  }
  service.attachments.setFaults({.stallAt = 10});
  samples.send(SampleMessages::kPicture, other(), me());
  phone.advance(0.7);
  phone.wheel({160, 250}, {0, -30});
  service.attachments.setFaults({});
  phone.advance(2.5);
  EXPECT_TRUE(chat().chatView()->isScrollingAtBottom()) << "under a turning wheel";
  // Also while older messages are read.
  service.attachments.setFaults({.stallAt = 10});
  receive(SampleMessages::kPicture);
  for (int i = 0; i < 3; ++i) phone.key(Qt::Key_PageUp);
  phone.settle();
  ASSERT_FALSE(chat().chatView()->cellOf(&last()));
  service.attachments.setFaults({});
  phone.advance(1);
  for (int i = 0; i < 4; ++i) phone.key(Qt::Key_PageDown);
  phone.settle();
  EXPECT_EQ(cellOf(last()).baseView()->width(), 232);
}

TEST_F(Attachments, TheWayToTheFirstUnreadMessageEndsThereThoughPicturesAppearOnIt) {
  stack()->popToRootViewControllerAnimated(false);
  receive(SampleMessages::kVoice);
  for (int i = 0; i < 12; ++i) receive(SampleMessages::kPicture);
  router::openChatWithPerson(person("pengbo"));
  phone.advance(1);
  tap("13条新消息");
  phone.advance(1);
  ChatView& table = *chat().chatView();
  const int first = int(messages().size()) - 13;
  EXPECT_DOUBLE_EQ(table.contentOffset().y(), table.rectForRow({0, first}).top());
}

TEST_F(Attachments, WhoReadsDownToTheNewestIsNotToldOfWhatHeHasPassed) {
  for (int i = 0; i < 8; ++i) receive(SampleMessages::kPicture);
  for (int i = 0; i < 5; ++i) phone.key(Qt::Key_PageUp);
  stack()->pushViewController(std::make_shared<ViewController>(), false);
  for (int i = 0; i < 8; ++i) receive(SampleMessages::kPicture);
  stack()->popViewControllerAnimated(false);
  phone.advance(1);
  for (int i = 0; i < 20; ++i) {
    phone.key(Qt::Key_PageDown);
    phone.advance(0.2);
  }
  EXPECT_TRUE(chat().chatView()->isScrollingAtBottom());
  EXPECT_FALSE(phone.shows("条新消息"));
}

// Below some of these texts' heights a picture comes into view with the first points of the way.
TEST_F(Attachments, APictureTakesNobodyBackToTheEndWhoIsJustLeavingIt) {
  for (int lines = 12; lines < 24; ++lines) {
    stack()->popToRootViewControllerAnimated(false);
    for (int i = 0; i < 3; ++i) receive(SampleMessages::kPicture);
    BaseChatSendVo text;
    text.type = 1;
    text.recverIds = {me()};
    text.context = QStringList(lines, "x").join("\n");
    service.im.chat().sendText(other(), text);
    phone.advance(1);
    router::openChatWithPerson(person("pengbo"));
    phone.advance(1);
    tap("4条新消息");
    ChatView& table = *chat().chatView();
    const int first = int(messages().size()) - 4;
    EXPECT_DOUBLE_EQ(table.contentOffset().y(), table.rectForRow({0, first}).top()) << lines;
  }
}

TEST_F(Attachments, TheBrowserShowsAndForwardsThePictureThatIsTappedAmongAllOfTheChat) {
  QString forwarded;
  const QScopedValueRollback route(router::forwardPicture);
  router::forwardPicture.openedBy([&](const QString& path, double) { forwarded = path; });
  receive(SampleMessages::kPicture);
  BaseChat& first = last();
  service.sendFile(other(), me(), "湖.jpg", *files::read(photo));
  phone.advance(1);
  BaseChat& asFile = last();
  tap(asFile);
  receive(SampleMessages::kPicture);
  for (const auto& [message, place] : {std::pair(&asFile, "2/3"), {&first, "1/3"}, {&last(), "3/3"}}) {
    chat().chatView()->scrollToRow({0, chat().chatView()->indexOf(message)}, ScrollPosition::kMiddle, false);
    phone.settle();
    tap(*message);
    EXPECT_TRUE(phone.shows(place)) << place;
    phone.rightClick({160, 280});
    phone.advance(0.5);
    tap("转发");
    EXPECT_EQ(forwarded, fileOf(*message).absolutePath());
  }
}

TEST_F(Attachments, AReceivedPictureShowsItsThumbnailOpensAndBecomesAnEmoticonThatIsSent) {
  service.attachments.setFaults({.stallAt = 10});
  receive(SampleMessages::kPicture);
  BaseChat& message = last();
  EXPECT_TRUE(partOf<QXRProgressView>(cellOf(message)));
  service.attachments.setFaults({});
  phone.advance(1);
  EXPECT_FALSE(partOf<QXRProgressView>(cellOf(message)));
  EXPECT_EQ(cellOf(message).baseView()->width(), 232);
  EXPECT_TRUE(chat().chatView()->isScrollingAtBottom());

  tap(message);
  EXPECT_EQ(files::read(fileOf(message).absolutePath()), files::read(photo));
  phone.keepPicture("chat-browser");
  phone.key(Qt::Key_Escape);
  phone.advance(1);

  choose(message, "添加至表情");
  phone.advance(2);
  tap(*chat().inputBar()->emotionButton());
  tap("自定义表情");
  const auto& pages = *DefineEmotionListView::shared()->listView();
  const QPointF first = pages.convert(pages.rectOfSlot(1).center(), nullptr);
  phone.press(first);
  phone.advance(0.3);
  phone.keepPicture("chat-own-emoticons");
  phone.release();
  phone.advance(1);
  ASSERT_NE(&last(), &message);
  EXPECT_TRUE(isOn(service.attachments, last()));
  EXPECT_TRUE(files::fileExist(fileOf(last()).absoluteThumbPath()));
}

TEST_F(Attachments, AForwardedPictureHasItsOwnThumbnailThoughOthersAreCalledTheSame) {
  for (const Qt::GlobalColor colour : {Qt::red, Qt::blue}) {
    QImage picture(300, 200, QImage::Format_RGB32);
    picture.fill(colour);
    BaseChatSendVo message;
    message.type = 1;
    message.recverIds = {me()};
    message.files = {service.offerAttachment(other(), "image", images::jpegData(picture))};
    message.context = QString("[\\INSPICID:%1]").arg(message.files[0].attachId);
    service.im.chat().sendText(other(), message);
    phone.advance(1);
  }
  BaseChat& received = last();
  tap(received);  // only this one is fetched whole
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  choose(received, "转发");
  tap(person("pengbo")->name());
  tap("发送");
  phone.advance(1);
  ASSERT_NE(&last(), &received);
  EXPECT_EQ(files::read(fileOf(last()).absoluteThumbPath()),
            files::read(fileOf(received).absoluteThumbPath()));
}

TEST_F(Attachments, APictureThatIsFirstSeenByLeafingHasItsSizeInTheChatAfterwards) {
  Reachability::fix(NetworkKind::kMobile);  // no thumbnail comes unasked
  constexpr int kAway = 7;                  // beyond the chat's edge
  for (int i = 0; i <= kAway; ++i) receive(SampleMessages::kPicture);
  const BaseChat& first = *messages().at(messages().size() - 1 - kAway);
  for (int i = 0; i < 2; ++i) tap(last());
  for (int i = 0; i < kAway; ++i) {
    phone.key(Qt::Key_Left);
    phone.advance(1);
  }
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  chat().chatView()->scrollToRow({0, chat().chatView()->indexOf(&first)}, ScrollPosition::kMiddle, false);
  phone.settle();
  EXPECT_EQ(cellOf(first).baseView()->width(), 232);
}

TEST_F(Attachments, APictureThatWasNeverOpenedIsPassedOnWhole) {
  for (const bool isInHistory : {false, true}) {
    receive(SampleMessages::kPicture);
    BaseChat& received = last();
    ASSERT_FALSE(files::fileExist(fileOf(received).absolutePath()));
    if (isInHistory) {
      const auto history = router::openHistory.make(received.conversation());
      stack()->pushViewController(history, false);
      phone.advance(1);
      const auto& table = dynamic_cast<MessagePagesController&>(*history).chatView();
      phone.rightClick(ScreenDriver::middleOf(*table->cellOf(&received)->baseView()));
      phone.advance(0.5);
      tap("转发");
    } else {
      choose(received, "转发");
    }
    tap(person("pengbo")->name());
    tap("发送");
    phone.advance(1);
    ASSERT_NE(&last(), &received);
    EXPECT_EQ(files::read(fileOf(last()).absolutePath()), files::read(photo)) << isInHistory;
  }
}

TEST_F(Attachments, OnASlowLineAPictureIsPassedOnWholeAsSoonAsItHasCome) {
  receive(SampleMessages::kPicture);
  BaseChat& received = last();
  const auto forwardLast = [&] {
    service.attachments.setFaults({.stallAt = 100});
    choose(last(), "转发");
    tap(person("pengbo")->name());
    tap("发送");
    phone.advance(2);
  };
  forwardLast();
  EXPECT_EQ(&last(), &received);
  service.attachments.setFaults({});
  phone.advance(2);
  ASSERT_NE(&last(), &received);
  EXPECT_EQ(files::read(fileOf(last()).absolutePath()), files::read(photo));

  receive(SampleMessages::kPicture);
  const BaseChat& second = last();
  forwardLast();
  message_files::endWaiting();
  EXPECT_NE(&last(), &second) << "the program ends";
}

TEST_F(Attachments, AnOpenPictureOutlastsABrokenConnection) {
  receive(SampleMessages::kPicture);
  service.attachments.setFaults({.cutAt = 100});
  tap(last());
  service.attachments.setFaults({});
  phone.advance(5);
  EXPECT_EQ(files::read(fileOf(last()).absolutePath()), files::read(photo));
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  // Also when the session has ended with the network, and with it all downloads.
  receive(SampleMessages::kPicture);
  service.attachments.setFaults({.stallAt = 100});
  tap(last());
  Reachability::fix(NetworkKind::kNone);
  phone.advance(20);
  service.attachments.setFaults({});
  Reachability::fix(NetworkKind::kWifi);
  phone.advance(20);
  EXPECT_EQ(files::read(fileOf(last()).absolutePath()), files::read(photo));
  // Also one that is turned to in the moment in which the network comes back.
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  receive(SampleMessages::kPicture);
  const BaseChat& next = last();
  tap(*messages().at(messages().size() - 2));
  Reachability::fix(NetworkKind::kNone);
  phone.advance(20);
  phone.key(Qt::Key_Right);
  phone.advance(0.1);
  Reachability::fix(NetworkKind::kWifi);
  phone.advance(20);
  EXPECT_EQ(files::read(fileOf(next).absolutePath()), files::read(photo));
  phone.key(Qt::Key_Escape);
}

TEST_F(Attachments, PicturesThatAreLeafedPastOnASlowLineDontHoldUpTheOneThatIsLookedAt) {
  for (int i = 0; i < 11; ++i) receive(SampleMessages::kPicture);
  const auto isHere = [pictures = messages()](int pagesBack) {
    return message_files::isComplete(fileOf(*pictures.at(pictures.size() - 1 - pagesBack)));
  };
  service.attachments.setFaults({.stallAt = 100});
  tap(last());
  for (int i = 0; i < 6; ++i) receive(SampleMessages::kVoice);  // the line is busy with them
  for (int i = 0; i < 10; ++i) {
    phone.key(Qt::Key_Left);
    phone.advance(0.5);
  }
  service.attachments.setFaults({});
  phone.advance(3);
  EXPECT_TRUE(isHere(10));
  EXPECT_TRUE(isHere(0)) << "what has been begun is ended";
  EXPECT_FALSE(isHere(7));
  for (int i = 0; i < 3; ++i) phone.key(Qt::Key_Right);
  phone.advance(3);
  EXPECT_TRUE(isHere(7)) << "when one comes back to it";
  phone.key(Qt::Key_Escape);
}

TEST_F(Attachments, LargePicturesThatAreLeafedPastMakeWayForTheOneThatIsLookedAt) {
  receive(SampleMessages::kPicture);
  const BaseChat& small = last();
  const auto size = files::fileSize(photo);
  files::writeAtomically(photo, *files::read(photo) + QByteArray(500'000, 'x'));
  for (int i = 0; i < 6; ++i) receive(SampleMessages::kPicture);
  service.attachments.setFaults({.stallAt = qint64(size) + 1});
  tap(last());
  for (int i = 0; i < 6; ++i) {
    phone.advance(0.5);
    phone.key(Qt::Key_Left);
  }
  phone.advance(2);
  EXPECT_TRUE(message_files::isComplete(fileOf(small)));
  service.attachments.setFaults({});
  phone.advance(3);
  EXPECT_TRUE(message_files::isComplete(fileOf(last()))) << "it goes on afterwards";
  phone.key(Qt::Key_Escape);
}

TEST_F(Attachments, WhoOpensAPictureIsToldThatTheDiskIsFull) {
  files::writeAtomically(photo, *files::read(photo) + QByteArray(6'000'000, 'x'));
  receive(SampleMessages::kPicture);
  const FullDisk full(4'000'000);
  tap(last());
  EXPECT_TRUE(phone.shows("文件未能保存，请检查存储空间！"));
  phone.keepPicture("chat-browser-full-disk");
  phone.key(Qt::Key_Escape);
}

TEST_F(Attachments, WhatIsUploadedBehindOtherFilesIsSeenWhenItIsThere) {
  for (const auto answer : {MessageAttachRecvAck::kNoFile, MessageAttachRecvAck::kNotNow}) {
    service.attachments.setFaults({.answer = answer});
    receive(SampleMessages::kPicture);
    receive(SampleMessages::kVoice);
    phone.advance(400);
    service.attachments.setFaults({});
    phone.advance(60);
    EXPECT_TRUE(files::fileExist(fileOf(*messages().at(messages().size() - 2)).absoluteThumbPath()))
        << answer;
    EXPECT_TRUE(message_files::isComplete(fileOf(last()))) << answer;
  }
}

TEST_F(Attachments, APictureThatIsStillToComeIsSeenWhateverTheUserDoesMeanwhile) {
  receive(SampleMessages::kPicture);
  BaseChat& here = last();
  const std::pair<const char*, std::function<void()>> cases[] = {
      {"turns the pages to it",
       [&] {
         tap(here);
         phone.key(Qt::Key_End);
         phone.advance(15);
         phone.key(Qt::Key_Escape);
       }},
      {"turns the pages to it, loses the network and gets a slow one",
       [&] {
         tap(here);
         phone.key(Qt::Key_End);
         Reachability::fix(NetworkKind::kNone);
         phone.advance(15);
         service.attachments.setFaults({.stallAt = 10});
         Reachability::fix(NetworkKind::kWifi);
         phone.advance(5);
         service.attachments.setFaults({});
         phone.advance(5);
         phone.key(Qt::Key_Escape);
       }},
      {"opens its menu",
       [&] {
         phone.rightClick(ScreenDriver::middleOf(*cellOf(last()).baseView()));
         phone.advance(0.5);
         phone.key(Qt::Key_Escape);
         phone.advance(15);
       }},
      {"loses the network",
       [&] {
         Reachability::fix(NetworkKind::kNone);
         phone.advance(15);
         Reachability::fix(NetworkKind::kWifi);
       }},
      {"has no room for it until he deletes something",
       [&] {
         const FullDisk full;
         service.attachments.setFaults({});
         phone.advance(15);
       }},
  };
  for (const auto& [name, does] : cases) {
    service.attachments.setFaults({.answer = MessageAttachRecvAck::kNoFile});
    receive(SampleMessages::kPicture);
    does();
    service.attachments.setFaults({});
    phone.advance(120);
    EXPECT_EQ(cellOf(last()).baseView()->width(), 232) << "who " << name;
    chat().chatView()->scrollToRow({0, chat().chatView()->indexOf(&here)}, ScrollPosition::kMiddle, false);
    phone.settle();
  }
}

TEST_F(Attachments, OnAMobileNetworkAPictureWaitsForATap) {
  Reachability::fix(NetworkKind::kMobile);
  phone.advance(10);
  receive(SampleMessages::kPicture);
  EXPECT_FALSE(files::fileExist(fileOf(last()).absoluteThumbPath()));
  tap(last());
  EXPECT_TRUE(files::fileExist(fileOf(last()).absoluteThumbPath()));

  UserDefaults::standard().set("kAutoRecvPic", true);
  receive(SampleMessages::kPicture);
  UserDefaults::standard().remove("kAutoRecvPic");
  EXPECT_TRUE(files::fileExist(fileOf(last()).absoluteThumbPath())) << "unless the user wants it at once";
}

TEST_F(Attachments, AFileIsFetchedPausedResumedAndOpenedByTaps) {
  const QByteArray budget = QByteArray("rent 1200\n").repeated(3000);
  service.sendFile(other(), me(), "预算.txt", budget);
  phone.advance(1);
  int feedbacks = 0;
  network.fate = [&](bool, const QByteArray& datagram) {
    feedbacks += Messagex::fastParseWithData(datagram)->mCmd == 270;
    return LoopbackNetwork::Copies{0};
  };
  EXPECT_TRUE(phone.shows("未接收"));
  EXPECT_FALSE(partOf<QXRProgressView>(cellOf(last())));
  service.fileProxy.setFaults({.stallAt = 15'000});
  tap(last());
  EXPECT_TRUE(partOf<QXRProgressView>(cellOf(last())));
  tap(last());
  EXPECT_TRUE(phone.shows("已暂停"));
  EXPECT_EQ(partOf<QXRProgressView>(cellOf(last()))->progress(), 50);
  phone.keepPicture("chat-file-paused");
  const QFileInfo partial(fileOf(last()).tmpFilePath());
  const auto listed = local_files::ofType(DataUtil::kDocument, partial.path());
  EXPECT_TRUE(partial.exists());
  EXPECT_EQ(std::ranges::count(listed, partial.fileName(), &local_files::Entry::name), 0)
      << "half of it could be sent as a file";
  service.fileProxy.setFaults({});
  tap(last());
  EXPECT_EQ(files::read(fileOf(last()).absolutePath()), budget);
  EXPECT_FALSE(partOf<QXRProgressView>(cellOf(last())));

  files::deleteFile(fileOf(last()).absolutePath());
  tap(last());
  EXPECT_TRUE(files::fileExist(fileOf(last()).absolutePath()));
  EXPECT_EQ(feedbacks, 1);
  tap(last());
  EXPECT_TRUE(phone.shows("完成")) << "its preview";
  tap("完成");

  service.fileProxy.setFaults({.answer = 2});
  service.sendFile(other(), me(), "旧预算.txt", budget);
  phone.advance(1);
  tap(last());
  EXPECT_TRUE(phone.shows("已过期"));
  service.fileProxy.setFaults({});
  service.sendFile(other(), me(), ".gitignore", "build/\n");
  phone.advance(1);
  EXPECT_TRUE(phone.shows(".gitignore"));

  chat().sendFileWithPath(report);
  phone.advance(1);
  EXPECT_EQ(feedbacks, 1) << "only of what has come";
  network.fate = nullptr;
}

TEST_F(Attachments, WhatHasComeOfAFileGoesWithItsMessage) {
  service.fileProxy.setFaults({.stallAt = 15'000});
  const auto fetchHalf = [&](const QString& name) {
    service.sendFile(other(), me(), name, QByteArray(30'000, 'x'));
    phone.advance(1);
    tap(last());
    tap(last());
    return fileOf(last()).tmpFilePath();
  };
  const QString cleared = fetchHalf("预算.xlsx");
  const qint64 newestCleared = last().recvSid();
  const QString paused = fetchHalf("演示.mp4");
  ASSERT_TRUE(files::fileExist(cleared));
  clearHistory(*chat().singleOrGroupChat(), newestCleared, {});
  phone.advance(1);
  EXPECT_FALSE(files::fileExist(cleared)) << "it would lie in the own folder like a file";
  EXPECT_TRUE(files::fileExist(paused)) << "that one can still go on";

  router::openCleanUp();
  phone.advance(2);
  tap("清理全部记录");
  tap("清理全部记录");
  phone.advance(2);
  EXPECT_FALSE(files::fileExist(paused));

  stack()->popToRootViewControllerAnimated(false);
  router::openChatWithPerson(person("pengbo"));
  phone.advance(1);
  const QString deleted = fetchHalf("名单.docx");
  ASSERT_TRUE(files::fileExist(deleted));
  router::push(std::make_shared<ChatManageController>(ChatQueryManager::kSingleChats));
  phone.advance(1);
  tap("编辑");
  phone.tap({160, 130});
  tap("删除");
  tap("删除");
  EXPECT_FALSE(files::fileExist(deleted));
}

TEST_F(Attachments, TheSenderOfAFileIsToldThatItHasComeWhereverTheUserIsByThen) {
  for (const QString name : {"预算.txt", "演示.mp4"}) {
    service.sendFile(other(), me(), name, QByteArray(30'000, 'x'));
    phone.advance(1);
    int feedbacks = 0;
    network.fate = [&](bool, const QByteArray& datagram) {
      feedbacks += Messagex::fastParseWithData(datagram)->mCmd == 270;
      return LoopbackNetwork::Copies{0};
    };
    service.fileProxy.setFaults({.stallAt = 15'000});
    tap(last());
    const QString path = fileOf(last()).absolutePath();
    phone.key(Qt::Key_Escape);
    phone.advance(1);
    service.fileProxy.setFaults({});
    phone.advance(1);
    EXPECT_TRUE(files::fileExist(path));
    EXPECT_EQ(feedbacks, 1);
    network.fate = nullptr;
    router::openChatWithPerson(person("pengbo"));
    phone.advance(1);
  }
}

TEST_F(Attachments, ADocumentThatHasBeenEditedIsForwardedAsItIsNow) {
  service.sendFile(other(), me(), "预算.txt", "rent 1200\n");
  phone.advance(1);
  tap(last());
  const QString path = fileOf(last()).absolutePath();
  // First the colleague's message is forwarded, then the own one.
  for (const QByteArray edited : {"rent 1200, from May 1300\n", "rent 1300\n"}) {
    ASSERT_TRUE(files::writeAtomically(path, edited));
    choose(last(), "转发");
    tap(person("pengbo")->name());
    EXPECT_TRUE(phone.shows(QString("TXT %1B").arg(edited.size())));
    tap("发送");
    phone.advance(1);
    EXPECT_EQ(last().state() & kOutcome, kArrived);
    EXPECT_EQ(service.fileProxy.files.content(me(), quint32(fileOf(last()).fileId())), edited);
  }
  // One that hasn't gone out is the user's own as well.
  Reachability::fix(NetworkKind::kNone);
  phone.advance(10);
  chat().sendFileWithPath(path);
  phone.advance(1);
  ASSERT_TRUE(last().state() & kChatStateFail);
  ASSERT_TRUE(files::writeAtomically(path, "rent 1350, from June\n"));
  choose(last(), "转发");
  EXPECT_EQ(stack()->topViewController()->title(), localized("selectTransmitChat"));
}

TEST_F(Attachments, OfSeveralVersionsTheOneThatWasClickedLastIsForwarded) {
  for (const QByteArray version : {"rent 1200\n", "rent 1250\n"}) {
    service.sendFile(other(), me(), "2026年度办公用品集中采购项目预算汇总表.txt", version);
    phone.advance(1);
    tap(last());
  }
  phone.rightClick(ScreenDriver::middleOf(*cellOf(*messages().at(messages().size() - 2)).baseView()));
  phone.advance(0.5);
  choose(last(), "转发");
  tap(person("pengbo")->name());
  EXPECT_TRUE(phone.shows("总表(1)\nTXT"));
  tap("发送");
  phone.advance(1);
  EXPECT_EQ(service.fileProxy.files.content(me(), quint32(fileOf(last()).fileId())), "rent 1250\n");
}

TEST_F(Attachments, ASentDocumentThatWasAwayAndIsBackOpensAndIsNotSentAgain) {
  service.sendFile(other(), me(), "预算.txt", "rent 1200\n");
  phone.advance(1);
  tap(last());
  const QString path = fileOf(last()).absolutePath();
  int announcements = 0;
  network.fate = [&](bool isFromClient, const QByteArray& datagram) {
    announcements += isFromClient && Messagex::fastParseWithData(datagram)->mCmd == 41;
    return LoopbackNetwork::Copies{0};
  };
  chat().sendFileWithPath(path);
  phone.advance(1);
  ASSERT_TRUE(QFile::rename(path, path + ".old"));
  phone.tapView(*cellOf(last()).baseView());
  phone.advance(0.3);
  EXPECT_TRUE(phone.shows("已删除") && phone.shows("文件不存在"));
  phone.advance(1);
  ASSERT_TRUE(QFile::rename(path + ".old", path));
  tap(last());
  EXPECT_TRUE(phone.shows("完成")) << "its preview";
  tap("完成");
  EXPECT_FALSE(phone.shows("已删除"));
  EXPECT_EQ(announcements, 1);
  network.fate = nullptr;
}

TEST_F(Attachments, ADoubleClickFetchesAFileAndSendsOneFailedMessageAgain) {
  const QByteArray budget = QByteArray("rent 1200\n").repeated(3000);
  service.sendFile(other(), me(), "预算.txt", budget);
  phone.advance(1);
  service.fileProxy.setFaults({.stallAt = 15'000});
  phone.doubleTap(ScreenDriver::middleOf(*cellOf(last()).baseView()));
  phone.advance(1);
  EXPECT_FALSE(phone.shows("已暂停"));
  service.fileProxy.setFaults({});
  service.fileProxy.hangUp();
  phone.advance(10);

  const auto first = messages().size();
  Reachability::fix(NetworkKind::kNone);
  phone.advance(1);
  for (const char* text : {"一", "二", "三"}) {
    chat().sendText(text, {});
    phone.advance(1);
  }
  Reachability::fix(NetworkKind::kWifi);
  phone.advance(10);
  phone.doubleTap(ScreenDriver::middleOf(*partOf<Button>(cellOf(*messages()[first]))));
  phone.advance(2);
  ASSERT_EQ(messages().size(), first + 3);
  EXPECT_TRUE(messages()[first]->state() & kChatStateFail);
  EXPECT_TRUE(messages()[first + 1]->state() & kChatStateFail);
  EXPECT_EQ(last().state() & kOutcome, kChatStateSucc);
}

TEST_F(Attachments, AMapIsFetchedOnceAndAnErrorPageIsNotKept) {
  const auto hasMap = [] { return !partOf<ChatLocationView>(cellOf(last()))->image().pixels().isNull(); };
  const SiteSettingsOverride site(kMapPictureService, service.http.url(kMapPath).toString());
  service.http.requests.clear();
  {
    const SiteSettingsOverride key(kMapPictureKey, "wrong");
    receive(SampleMessages::kPlace);
    ASSERT_TRUE(BuiltProgram::waitUntil([&] {
      chat().chatView()->reloadData();
      phone.advance(0.02);
      return service.http.requests.size() >= 2;
    }));
    EXPECT_FALSE(files::fileExist(map_pictures::pathOf(*last().mapInfo())));
  }
  const SiteSettingsOverride key(kMapPictureKey, kMapKey);
  receive(SampleMessages::kPlace);
  ASSERT_TRUE(BuiltProgram::waitUntil([&] {
    chat().chatView()->reloadData();
    phone.advance(0.02);
    return hasMap();
  }));
  const auto isRight = [](const HttpServer::Request& request) {
    return request.query.queryItemValue("key") == kMapKey;
  };
  EXPECT_EQ(std::ranges::count_if(service.http.requests, isRight), 1);
  EXPECT_EQ(service.http.requests.last().query.toString(),
            QString("location=120.141200,30.258700&zoom=15&size=190*120&markers=small,0x008000,0:120.141200,"
                    "30.258700&key=") +
                kMapKey);
  EXPECT_TRUE(
      map_pictures::pathOf(*last().mapInfo()).endsWith("/locationImage/30.258700_120.141200_15.000000.jpg"));
  phone.keepPicture("chat-place");
}

TEST_F(Attachments, AlbumCameraAndDoodleBoardSendPicturesOfTheRightSize) {
  const auto expectSent = [&](const BaseChat& message, const QSize& size, const QSize& thumbnail) {
    EXPECT_EQ(message.content(), QString("[\\INSPICID:%1]").arg(fileOf(message).fileId()));
    EXPECT_EQ(picture_file::size(fileOf(message).absolutePath()), size);
    EXPECT_EQ(picture_file::size(fileOf(message).absoluteThumbPath()), thumbnail);
    EXPECT_EQ(message.state() & kOutcome, kArrived);
    EXPECT_TRUE(isOn(service.attachments, message));
  };
  library.add("塔.jpg", landscape({400, 800}));
  library.add("长截图.jpg", landscape({600, 6000}));
  more("照片");
  for (const int item : {2, 1, 0}) {
    phone.tap({80.0 * item + 68, 64 + 16});
    phone.advance(0.5);
  }
  phone.key(Qt::Key_Return);
  phone.advance(2);
  expectSent(*messages().last(3)[0], {960, 640}, {200, 133});
  expectSent(*messages().last(2)[0], {400, 800}, {100, 200});
  expectSent(last(), {400, 4000}, {20, 200});

  const TestCamera camera;
  more("拍照");
  camera.show(landscape({1512, 2016}));
  phone.advance(0.5);
  tap("拍照");
  tap("使用照片");
  expectSent(last(), {720, 960}, {150, 200});
  EXPECT_EQ(library.pictures().size(), 4u);

  chat().compressAndSend(library.add("宽截图.png", landscape({1920, 1080})), 0);
  phone.advance(1);
  expectSent(last(), {960, 540}, {200, 112});
  for (int i = 0; i < 2; ++i) {  // the second time as an answer to the first
    choose(last(), "涂鸦");
    phone.drag({100, 200}, {200, 300});
    tap("发送");
    expectSent(last(), {960, 1437}, {133, 200});  // what the drawing points at is as sharp as before
  }

  const auto animation = files::read(":/animations/emoticon122/ku.gif");
  chat().compressAndSend(library.addData("酷.gif", *animation), 0);
  phone.advance(1);
  EXPECT_TRUE(files::read(fileOf(last()).absolutePath()) == animation) << "it goes on moving";

  const auto count = messages().size();
  choose(last(), "涂鸦");
  phone.drag({100, 200}, {200, 300});
  tap("发送");
  ASSERT_EQ(messages().size(), count + 1);
  EXPECT_TRUE(isOn(service.attachments, last()));
  phone.keepPicture("chat-pictures");
}

TEST_F(Attachments, ADoodleLeavesWithItsPictureOrStays) {
  const auto draw = [this] {
    more("涂鸦");
    phone.drag({60, 200}, {200, 300});
  };
  draw();
  // A notice leads to another chat, whose board is the same one.
  router::openChatWithPerson(person("suqing"));
  phone.advance(1);
  const auto* second = &chat();
  more("涂鸦");
  {
    const FullDisk full;
    tap("发送");
    phone.advance(2);
  }
  ASSERT_EQ(&chat(), second);
  EXPECT_TRUE(messages().isEmpty());
  more("涂鸦");
  tap("发送");
  ASSERT_EQ(&chat(), second);
  ASSERT_EQ(messages().size(), 1);
  EXPECT_TRUE(isOn(service.attachments, last()));
}

TEST_F(Attachments, ChosenPhotosAreMessagesBeforeTheProgramEnds) {
  std::vector<PhotoAsset> photos;
  for (int i = 0; i < 6; ++i) {
    const QString path = library.add(QString("%1.jpg").arg(i), landscape({3000, 2000}));
    const auto album = PhotoLibrary::shared().albums();
    photos.push_back(*std::ranges::find(album.front().assets, path, &PhotoAsset::path));
  }
  const auto sender = std::make_shared<MessageSender>(*chat().singleOrGroupChat(), false);
  outgoing_pictures::sendAssets(sender, photos, false);
  outgoing_pictures::finish();
  EXPECT_EQ(accountStore().main().count<SingleChatDetail>({"singleChat = %@", chat().singleOrGroupChat()}),
            6);
  outgoing_pictures::sendAssets(sender, {photos[0]}, true);
  phone.advance(1);
  EXPECT_EQ(files::read(fileOf(last()).absolutePath()), files::read(photos[0].path))
      << "in its original size";

  const QByteArray moving =
      files::read(pictures::animationPath("blue122/dialogue_voice_L@2x.gif")).value_or(QByteArray());
  library.addData("动图.gif", moving);
  outgoing_pictures::sendAssets(sender, {library.pictures().front()}, false);
  phone.advance(1);
  EXPECT_EQ(files::read(fileOf(last()).absolutePath()), moving) << "an animation goes on moving";

  library.add("屏幕.png", landscape({3000, 2000}));
  outgoing_pictures::sendAssets(sender, {library.pictures().front()}, true);
  phone.advance(1);
  const auto screenshot = VBPhoto::photowithFiletranslation(&fileOf(last()));
  screenshot->forceSetUnderlyingImage();
  EXPECT_TRUE(screenshot->underlyingImage().isNull()) << "the window doesn't wait until it has been read";
  EXPECT_EQ(screenshot->substituteImage().size(), QSizeF(3000, 2000)) << "nor does it jump then";

  const auto copies = [] { return QDir(Accountx::absoluteImagePath()).entryList(QDir::Files); };
  const QStringList before = copies();
  library.addData("大.jpg", *files::read(photo) + QByteArray(5 << 20, 'x'));
  outgoing_pictures::sendAssets(sender, {library.pictures().front()}, true);
  phone.advance(1);
  EXPECT_TRUE(phone.shows("图片大小超过5M"));
  EXPECT_EQ(copies(), before) << "what was refused takes no room";
  tap("确定");
}

TEST_F(Attachments, APhotoOnADriveThatIsOutOfReachHoldsNobodyUp) {
  // Whoever opens it waits for somebody to write into it.
  const QString path = library.path("网盘.jpg");
  const QByteArray name = QFile::encodeName(path);
  ASSERT_EQ(mkfifo(name.constData(), 0600), 0);
  const auto wait = [](double seconds) { TimerList::shared().fireDue(Clock::shared().uptime() + seconds); };
  const auto mayGoOn = [] { return !HPProgressHUD::sharedView().superview()->isUserInteractionEnabled(); };

  const auto sender = std::make_shared<MessageSender>(*chat().singleOrGroupChat(), false);
  outgoing_pictures::sendAssets(sender, {{path, MediaType::kPicture}}, false);
  MainQueue::shared().runPending();
  EXPECT_FALSE(mayGoOn()) << "what is written now would stand above it";
  wait(5);
  MainQueue::shared().runPending();
  EXPECT_TRUE(mayGoOn());

  std::atomic<bool> hasEnded = false;
  std::thread time([&] {
    for (int i = 0; i < 3000 && !hasEnded; ++i) {
      wait(20);
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    EXPECT_TRUE(hasEnded) << "the program can be closed";
    const int writer = open(name.constData(), O_WRONLY | O_NONBLOCK);
    QFile::remove(path);
    close(writer);
  });
  outgoing_pictures::finish();
  hasEnded = true;
  time.join();
  phone.advance(0.5);
  EXPECT_TRUE(phone.shows("图片未能发送"));
}

TEST_F(Attachments, WhatIsSentRightBeforeItsUserLeavesReachesItsReceivers) {
  for (int i = 0; i < 7; ++i) library.add(QString("%1.jpg").arg(i), landscape({2000, 1500}));
  const auto photos = library.pictures();
  const auto sender = std::make_shared<MessageSender>(*chat().singleOrGroupChat(), false);
  const auto end = [] {
    postNotification(kApplicationWillTerminateNotification);
    account_events::willTerminate.run(Accountx::currentAccount());
  };
  outgoing_pictures::sendAssets(sender, photos, false);
  end();
  const auto sent =
      accountStore().main().find<SingleChatDetail>({"singleChat = %@", chat().singleOrGroupChat()});
  EXPECT_EQ(sent.size(), photos.size());
  for (BaseChat* message : sent) EXPECT_TRUE(isOn(service.attachments, *message));

  const QString report = Accountx::absoluteDocPath() + "/月报.docx";
  ASSERT_TRUE(files::writeAtomically(report, QByteArray(20 << 20, 'x')));
  sender->sendFileWithPath(report);
  end();
  phone.advance(1);
  EXPECT_TRUE(isOn(service.fileProxy, last()));
  EXPECT_EQ(last().state() & kOutcome, kArrived) << "its receivers know of it";

  service.fileProxy.setFaults({.stallAt = 1000});
  sender->sendFileWithPath(report);
  main()->logout();
  phone.advance(1);
  tap("退出登录");
  service.fileProxy.setFaults({});
  phone.advance(2);
  ASSERT_FALSE(main()) << "the next shift can sign in";
  enter();
  EXPECT_TRUE(isOn(service.fileProxy, last()));
  EXPECT_EQ(last().state() & kOutcome, kArrived);
}

TEST_F(Attachments, ALargePictureWithoutAThumbnailOpensWithoutHoldingTheWindow) {
  for (const char* format : {"png", "jpg"}) {
    const QString path = library.path() + "/平面图." + format;
    QImageWriter writer(path);
    writer.setProgressiveScanWrite(true);
    ASSERT_TRUE(writer.write(landscape({3000, 2000})));
    const auto picture = VBPhoto::photoWithFilePath(path);
    picture->forceSetUnderlyingImage();
    EXPECT_TRUE(picture->underlyingImage().isNull()) << format;
    EXPECT_EQ(picture->substituteImage().size(), QSizeF(3000, 2000))
        << "it doesn't jump when it has been read";
    picture->loadUnderlyingImageAndNotify();
    phone.advance(1);
    EXPECT_FALSE(picture->underlyingImage().isNull()) << format;
  }
}

TEST_F(Attachments, APhotoJustTakenIsOfferedOnce) {
  const auto tip = [] { return partOf<LatestPhotoTipView>(*chat().view()); };
  const auto openPanel = [&] {
    tap(*chat().inputBar()->moreButton());
    const bool isOffered = tip();
    if (!isOffered) tap(*chat().inputBar()->moreButton());
    return isOffered;
  };
  const auto take = [&](int secondsAgo) {
    QFile file(photo);
    file.open(QIODevice::Append);
    file.setFileTime(Clock::shared().now().addSecs(-secondsAgo), QFile::FileModificationTime);
    PhotoLibrary::shared().reload();
  };
  take(12);
  EXPECT_FALSE(openPanel());
  take(5);
  ASSERT_TRUE(openPanel());
  phone.tap({20, 100});
  phone.advance(1);
  EXPECT_FALSE(tip());
  EXPECT_FALSE(stack()->presentedViewController()) << "a tap beside it isn't meant for it";
  tap(*chat().inputBar()->moreButton());
  take(2);
  ASSERT_TRUE(openPanel());
  phone.tapText("照片");
  phone.advance(1);
  EXPECT_TRUE(stack()->presentedViewController()) << "it keeps nobody from choosing another";
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  take(0);
  ASSERT_TRUE(openPanel());
  phone.keepPicture("chat-more");
  tap(*tip()->tipDetailView());
  phone.key(Qt::Key_Return);
  phone.advance(2);
  EXPECT_TRUE(isOn(service.attachments, last()));
  EXPECT_FALSE(openPanel());
}

TEST_F(Attachments, EveryKindIsForwardedAndKeepsItsFileOrPlaceWhenSentAgainInEveryChat) {
  service.im.groups().create("值班", "", other(), {me(), other()}, ServerTime::now());
  main()->logoutAndBackToLogoWithoutNotice();
  phone.advance(3);
  enter();
  QList<BaseChat*> originals;
  for (const auto kind :
       {SampleMessages::kPicture, SampleMessages::kVoice, SampleMessages::kPlace, SampleMessages::kFile}) {
    receive(kind);
    originals.append(&last());
  }
  tap(last());
  phone.keepPicture("chat-kinds");
  const std::function<void()> chats[] = {
      [&] { router::openChatWithPerson(person("tianyuan")); },
      [&] {
        router::openChatWithPersons({person("pengbo"), person("tianyuan")});
      },
      [&] {
        router::openChat(accountStore().main().first<PublicGroupChat>({"name = %@", "值班"}));
      },
      [&] { router::openMyComputer(); }};
  for (const auto& open : chats) {
    open();
    phone.advance(1);
    SCOPED_TRACE(chat().title().toStdString());
    const auto before = messages().size();
    Reachability::fix(NetworkKind::kNone);
    phone.advance(1);
    for (const BaseChat* original : originals) {
      chat().sendCopyOf(*original);
      phone.advance(0.5);
    }
    ASSERT_EQ(messages().size(), before + 4);
    phone.keepPicture("chat-kinds-failed");
    Reachability::fix(NetworkKind::kWifi);
    phone.advance(10);
    for (const BaseChat* original : originals) {
      SCOPED_TRACE(original->content().toStdString());
      BaseChat& failed = *messages()[before];
      EXPECT_TRUE(failed.state() & kChatStateFail);
      chat().chatView()->scrollToRow({0, int(before)}, ScrollPosition::kTop, false);
      phone.advance(0.1);
      tap(*partOf<Button>(cellOf(failed)));
      EXPECT_TRUE(failed.isGone());
      if (original->mapInfo()) {
        EXPECT_EQ(last().state() & kOutcome, kChatStateSucc);
        ASSERT_TRUE(last().mapInfo());
        EXPECT_EQ(last().mapInfo()->latitude(), double(30.2587f));
      } else {
        EXPECT_EQ(last().state() & kOutcome, kArrived);
        const bool isFile = &open == &chats[3] || original == originals.last();
        EXPECT_TRUE(isFile ? isOn(service.fileProxy, last()) : isOn(service.attachments, last()));
      }
    }
    EXPECT_EQ(messages().size(), before + 4);
  }
}

TEST_F(Attachments, APictureWhoseUploadFailsOrNeverBeganIsShownAsFailed) {
  service.attachments.setFaults({.stallAt = 100});
  chat().compressAndSend(photo, 0);
  phone.advance(1);
  EXPECT_TRUE(partOf<QXRProgressView>(cellOf(last())));
  service.attachments.setFaults({});
  phone.advance(1);
  EXPECT_FALSE(partOf<QXRProgressView>(cellOf(last())));
  service.attachments.setFaults({.cutAt = 100});
  chat().compressAndSend(photo, 0);
  phone.advance(10);
  service.attachments.setFaults({});
  phone.advance(5);
  EXPECT_EQ(last().state() & kOutcome, kArrived) << "the line was back soon";
  service.attachments.setFaults({.cutAt = 100});
  chat().compressAndSend(photo, 0);
  phone.advance(130);
  ASSERT_TRUE(partOf<Button>(cellOf(last())));
  service.attachments.setFaults({});
  tap(*partOf<Button>(cellOf(last())));
  EXPECT_FALSE(partOf<Button>(cellOf(last())));
  // The one that it has replaced stays away.
  const auto count = messages().size();
  main()->logoutAndBackToLogoWithoutNotice();
  phone.advance(3);
  enter();
  EXPECT_EQ(messages().size(), count);

  // As the end of the program leaves it when only the message has gone out.
  accountStore().save(
      [](SaveContext& save) { save.take(&last())->setState(kChatStateSend | kChatStateSucc); });
  main()->logoutAndBackToLogoWithoutNotice();
  phone.advance(3);
  enter();
  BaseChat& failed = last();
  EXPECT_TRUE(partOf<Button>(cellOf(failed)));
  choose(failed, "删除");
  EXPECT_TRUE(failed.isGone());
}

// The server has the message of the first one as well, and the acknowledgement of the second is lost.
TEST_F(Attachments, APictureThatIsSentAgainTakesThePlaceOfTheFirst) {
  const auto losesAnswers = [](bool isFromClient, const QByteArray&) {
    return isFromClient ? LoopbackNetwork::Copies{0} : LoopbackNetwork::Copies{};
  };
  const auto signInAgain = [this] {
    main()->logoutAndBackToLogoWithoutNotice();
    phone.advance(3);
    network.fate = nullptr;
    enter();
    phone.advance(5);
  };
  const auto sendAgain = [this] { tap(*partOf<Button>(cellOf(last()))); };
  const auto before = messages().size();
  service.attachments.setFaults({.cutAt = 100});
  chat().compressAndSend(photo, 0);
  phone.advance(130);
  service.attachments.setFaults({});
  network.fate = losesAnswers;
  sendAgain();
  signInAgain();
  EXPECT_EQ(messages().size(), before + 1);
  EXPECT_EQ(last().state() & kOutcome, kArrived);

  // The first one has no acknowledgement either, and the user is offline when he sends it again.
  service.attachments.setFaults({.cutAt = 100});
  network.fate = losesAnswers;
  chat().compressAndSend(photo, 0);
  phone.advance(30);
  service.attachments.setFaults({});
  sendAgain();
  signInAgain();
  EXPECT_EQ(messages().size(), before + 2);
  sendAgain();  // its picture is still missing
  signInAgain();
  EXPECT_EQ(messages().size(), before + 2);
  EXPECT_EQ(last().state() & kOutcome, kArrived);
}

TEST_F(Attachments, WhatMayNotBeSentIsRefused) {
  const auto before = messages().size();
  chat().sendPicWithPath(library.addData("大.png", QByteArray(5'242'881, 'x')), 7);
  phone.advance(1);
  EXPECT_TRUE(phone.shows("图片大小超过5M"));
  tap("确定");
  chat().sendFileWithPath(library.path("没有.txt"));
  phone.advance(0.3);
  EXPECT_TRUE(phone.shows("文件不存在"));
  EXPECT_EQ(messages().size(), before);

  const auto bar = [&](int bits) {
    accountStore().save([&](SaveContext& save) { save.take(person("pengbo"))->setPersonState(bits); });
  };
  const int state = person("pengbo")->storedPersonState();
  bar(state | kStateNoFiles);
  chat().sendFileWithPath(report);
  EXPECT_TRUE(last().content().startsWith("您被禁止发送文件给"));
  chat().sendPicWithPath(library.addData("正好.png", QByteArray(5'242'880, 'x')), 8);
  EXPECT_EQ(last().content(), "[\\INSPICID:8]");
  bar(state | kStateNoChat);
  chat().sendLocationData({30, 120, 15, "公司"});
  EXPECT_FALSE(last().mapInfo());
  bar(state);
}

TEST_F(Attachments, ClearingTheOwnComputersChatStopsItsUploadsAndKeepsTheFiles) {
  router::openMyComputer();
  phone.advance(1);
  EXPECT_FALSE(chat().inputBar()->voiceButton()->superview());
  service.fileProxy.setFaults({.stallAt = 1000});
  chat().sendFileWithPath(report);
  phone.advance(1);
  const auto upload = fileOf(last()).operation();
  ASSERT_TRUE(upload);
  tap("清空");
  tap("取消");
  EXPECT_FALSE(messages().isEmpty());
  tap("清空");
  tap("确定");
  EXPECT_TRUE(upload->isFinished());
  EXPECT_TRUE(messages().isEmpty());
  EXPECT_FALSE(chat().singleOrGroupChat()->recentChat());
  EXPECT_TRUE(files::fileExist(report));
  EXPECT_TRUE(phone.shows("我的电脑能够实现"));
  accountStore().save(
      [&](SaveContext& save) { save.take(person("malong"))->setPersonState(kStateNoChat | kStateNoFiles); });
  chat().sendText("到了", {});
  phone.advance(1);
  EXPECT_EQ(last().content(), "到了") << "no notice that he may not write";
  EXPECT_EQ(last().state() & kOutcome, kChatStateSucc);
}

TEST_F(Attachments, WhatIsSentToTheOwnComputerWaitsUntilThatIsOn) {
  const auto open = [&] {
    router::openMyComputer();
    phone.advance(1);
  };
  const auto signInAnew = [&] {
    main()->logoutAndBackToLogoWithoutNotice();
    phone.advance(3);
    renewPhone();  // now it is that computer
    enter();
    open();
  };
  open();
  chat().sendText("钥匙在前台", {});
  chat().sendFileWithPath(report);
  phone.advance(2);
  signInAnew();
  ASSERT_EQ(messages().size(), 2);
  EXPECT_EQ(messages().first()->content(), "钥匙在前台");
  tap(last());
  EXPECT_EQ(files::read(fileOf(last()).absolutePath()), files::read(report));
  signInAnew();
  EXPECT_TRUE(messages().isEmpty()) << "what has been read there is done with";
}

TEST_F(Attachments, TheColleagueSendsWhatHeIsAskedFor) {
  service.colleague.thinkingTime = 1;
  samples.teachColleague();
  chat().sendText("把照片发我一下", {});
  phone.advance(4);
  EXPECT_EQ(fileOf(last()).type(), "png");
}

TEST_F(Attachments, AFilmPlaysOverTheChatAndThePictureInTheBrowserIsForwarded) {
  service.sendFile(other(), me(), "年会.mp4", "The player says what it makes of this.");
  phone.advance(1);
  tap(last());
  tap(last());
  ASSERT_TRUE(dynamic_cast<DirectionMPMoviePlayerViewController*>(stack()->visibleViewController().get()));
  EXPECT_FALSE(stack()->canDragBack());
  // Another chat, from a notice of the desktop, is not opened beneath it.
  router::openChatWithPerson(person("suqing"));
  phone.advance(1);
  EXPECT_FALSE(stack()->presentedViewController());
  EXPECT_TRUE(phone.shows("苏晴"));
  router::openChatWithPerson(person("pengbo"));
  phone.advance(1);
  EXPECT_TRUE(stack()->canDragBack());

  receive(SampleMessages::kPicture);
  tap(last());
  phone.longPress({160, 280});
  phone.advance(1);
  tap("转发");
  EXPECT_EQ(stack()->topViewController()->title(), localized("selectTransmitChat"));
  EXPECT_TRUE(phone.shows(localized("selectTransmitChat")));
}

TEST_F(Attachments, AVoiceNoteThatTheServerHasLostIsToldAndNotForwarded) {
  Reachability::fix(NetworkKind::kMobile);  // nothing is fetched unasked
  phone.advance(10);
  receive(SampleMessages::kVoice);
  accountStore().save([](SaveContext& save) { save.take(&fileOf(last()))->setFileId(4711); });
  tap(last());
  phone.clock.advance(700);  // the sender might still be uploading it
  phone.advance(1);
  EXPECT_TRUE(phone.shows("语音不存在！"));
  tap(localized("confirm"));
  choose(last(), "转发");
  EXPECT_TRUE(dynamic_cast<ChatViewController*>(stack()->topViewController().get()));
}

}  // namespace

TEST_F(Attachments, APlaceLeadsNowhereAndACallOnlyTellsWhoIsBarred) {
  receive(SampleMessages::kPlace);
  const QStringList texts = phone.texts();
  ASSERT_TRUE(partOf<ChatLocationView>(cellOf(last())));
  tap(*partOf<ChatLocationView>(cellOf(last())));
  EXPECT_EQ(phone.texts(), texts);

  accountStore().save([&](SaveContext& save) {
    auto* call = save.create<SingleChatDetail>();
    call->setSingleChat(static_cast<SingleChat*>(save.take(chat().singleOrGroupChat())));
    call->setSender(save.take(person("pengbo")));
    call->setType(0);
    call->setContent("未接来电");
    call->setLogTime(last().logTime());
  });
  const BaseChat& call =
      *chat().chatView()->chatArray.emplace_back(accountStore().main().first<SingleChatDetail>("type = 0"));
  chat().chatView()->reloadDataAndCache();
  phone.advance(1);
  const auto count = messages().size();
  tap(call);
  EXPECT_EQ(messages().size(), count);
  phone.rightClick(ScreenDriver::middleOf(*cellOf(call).baseView()));
  phone.advance(0.5);
  EXPECT_FALSE(phone.shows("复制"));

  accountStore().save([&](SaveContext& save) { save.take(person("pengbo"))->setPersonState(kStateNoChat); });
  tap(call);
  ASSERT_EQ(messages().size(), count + 1);
  EXPECT_TRUE(last().content().startsWith("您被禁止发送消息给彭博")) << last().content().toStdString();
}
