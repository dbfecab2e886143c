#include "chat/screen/chat_feed.h"
#include "chat/screen/chat_view_controller.h"

#include "api/accountx.h"
#include "chat/input/voice/audio_controller.h"
#include "chat/screen/sending/outgoing_pictures.h"
#include "directory/person.h"
#include "harness/bar.h"
#include "platform/base/folders.h"
#include "platform/objects/save_context.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/window.h"
#include "reference/amr_encoding.h"
#include "reference/photos.h"
#include "store/account/account_store.h"
#include "store/account/db_manager.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "transfer/file_translation.h"
#include "utilities/files.h"
#include "utilities/images.h"
#include "utilities/object_cache.h"

#include <malloc.h>
#include <sys/resource.h>

#include <QApplication>
#include <QElapsedTimer>
#include <QTemporaryDir>
#include <QTimer>
#include <thread>

namespace {

constexpr int kLong = 100000, kShort = 100, kArriving = 500;

// Received messages of everyday length, the first with that id.
void receive(SaveContext& save, SingleChat& chat, int first, int count) {
  static const QString kTexts[] = {"收到，我下午把方案发给大家。", "好的",
                                   "会议改到 15:30，地点不变，请提前十分钟到。",
                                   "OK，代码已经提交，麻烦帮忙看一下 🙏"};
  for (int i = first; i < first + count; ++i) {
    auto* message = save.create<SingleChatDetail>();
    message->setSingleChat(&chat);
    message->setSender(chat.partners().first());
    message->setContent(kTexts[i % 4] + QString::number(i));
    message->setLogTime(700000000 + i * 20.0);
    message->setRecvSid(i);
    message->setState(kChatStateRecv | kChatStateSucc);
    chat.setRecvSid(i);
  }
}

// An account with a long chat, a short one and an empty one, and a phone on which they are opened.
struct Chats {
  QTemporaryDir home;
  Screen screen;
  std::shared_ptr<Window> window = std::make_shared<Window>();
  std::shared_ptr<SBNavigationController> stack =
      SBNavigationController::withRoot(std::make_shared<ViewController>());
  ObjectId longChat, shortChat, emptyChat;

  Chats() {
    folders::setHome(home.path());
    const auto account = std::make_shared<Accountx>();
    account->setAccount("linyue@yunshan.example");
    account->setPersonId(1);
    Accountx::setCurrentAccount(account);
    if (!DbManager::setupDbWithAccount()) fail("no store");
    accountStore().save([](SaveContext& save) { save.create<Person>()->setPersonId(1); });
    longChat = fill(2, kLong);
    shortChat = fill(3, kShort);
    emptyChat = fill(4, 0);
    window->setRootViewController(stack);
    window->makeKeyAndVisible();
    screen.show();
    paint();
  }

  static ObjectId fill(int partnerId, int count) {
    ObjectId id;
    accountStore().save([&](SaveContext& save) {
      auto* partner = save.create<Person>();
      partner->setPersonId(partnerId);
      auto* chat = save.create<SingleChat>();
      chat->setPartners({partner});
      receive(save, *chat, 1, count);
      id = chat->objectID();
    });
    return id;
  }

  std::shared_ptr<ChatViewController> open(const ObjectId& chat) {
    auto shown = ChatViewController::withBaseChat(accountStore().main().object<BaseChat>(chat));
    stack->pushViewController(shown, false);
    paint();
    return shown;
  }
  void close() {
    stack->popToRootViewControllerAnimated(false);
    paint();
  }
  void paint() {
    QApplication::processEvents();
    screen.repaint();
  }

  // From the tap to the painted messages.
  double secondsToOpen(const ObjectId& chat) {
    std::shared_ptr<ChatViewController> shown;
    const double seconds = secondsOf([&] { shown = open(chat); });
    if (shown->chatView()->chatArray.size() != ChatFeed::kPage) fail("the newest messages are missing");
    close();
    return seconds;
  }

  // Scrolls back until the chat has that many rows.
  static void pageUpTo(ChatViewController& shown, qsizetype rows) {
    while (shown.chatView()->chatArray.size() < rows) pageUp(shown);
  }
  static void pageUp(ChatViewController& shown) {
    ChatView& table = *shown.chatView();
    const qsizetype before = table.chatArray.size();
    table.setContentOffset({0, -1});
    table.layoutIfNeeded();
    if (table.chatArray.size() != before + ChatFeed::kPage) fail("no page has come");
  }

  // A page of older messages, with that many rows below it.
  double secondsForPage(qsizetype rows) {
    static std::map<qsizetype, std::shared_ptr<SBNavigationController>> stacks;
    auto& own = stacks[rows];
    if (!own) own = SBNavigationController::withRoot(std::make_shared<ViewController>());
    window->setRootViewController(own);
    if (own->viewControllers().size() == 1 || rows < 1000) {
      own->popToRootViewControllerAnimated(false);
      own->pushViewController(
          ChatViewController::withBaseChat(accountStore().main().object<BaseChat>(longChat)), false);
    }
    paint();
    auto& shown = static_cast<ChatViewController&>(*own->topViewController());
    pageUpTo(shown, std::max(rows, shown.chatView()->chatArray.size() + 5 * ChatFeed::kPage));
    const double seconds = secondsOf([&] { pageUp(shown); });
    window->setRootViewController(stack);
    return seconds;
  }

  // What stays on the heap of a chat that was read to its beginning, once the account's store is closed.
  double megabytesLeft() {
    const auto heap = [] { return double(mallinfo2().uordblks + mallinfo2().hblkhd) / 1e6; };
    const double before = heap();
    pageUpTo(*open(longChat), kLong);
    close();
    accountStore().close();
    paint();
    const double after = heap();
    if (!DbManager::setupDbWithAccount()) fail("no store");
    const auto all = accountStore().main().find<SingleChat>();
    longChat = all[0]->objectID();
    shortChat = all[1]->objectID();
    emptyChat = all[2]->objectID();
    return after - before;
  }

  // Of all threads, with moving emoticons and the caret in the minimised window.
  double wakeUpsPerSecond() {
    constexpr int kSeconds = 5;
    accountStore().save([this](SaveContext& save) {
      for (auto* message :
           save.find<SingleChatDetail>({"singleChat = %@", save.object<SingleChat>(shortChat)})) {
        message->setContent("[/:WEIXIAO][/:KU]");
      }
    });
    open(shortChat);
    screen.showMinimized();
    const auto wait = [](int seconds) {
      QEventLoop loop;
      QTimer::singleShot(seconds * 1000, &loop, &QEventLoop::quit);
      loop.exec();
      rusage usage{};
      getrusage(RUSAGE_SELF, &usage);
      return usage.ru_nvcsw;
    };
    const long before = wait(2);
    const long after = wait(kSeconds);
    screen.showNormal();
    close();
    return double(after - before) / kSeconds;
  }

  PhotoAsset photo() const {
    const QString path = home.filePath("photo.jpg");
    if (!QFile::exists(path)) plain::writePhoto(path);
    return {path, MediaType::kPicture};
  }

  // The longest turn of the main queue from the choice of nine photos to their nine rows.
  double longestStallForPhotos() {
    static const ObjectId chat = fill(5, 0);
    const auto shown = open(chat);
    const auto sender = std::make_shared<MessageSender>(*shown->singleOrGroupChat(), false);
    const auto wanted = shown->chatView()->chatArray.size() + 9;
    const std::vector assets(9, photo());
    double longest = secondsOf([&] { outgoing_pictures::sendAssets(sender, assets, false); });
    while (shown->chatView()->chatArray.size() < wanted) {
      longest = std::max(longest, secondsOf([] { QApplication::processEvents(QEventLoop::AllEvents); }));
    }
    close();
    return longest;
  }

  // Upwards through a thousand pictures, each with a thumbnail of its own, as fast as a fling goes.
  double longestFrameOverPictures() {
    constexpr int kPictures = 1000;
    static const ObjectId chat = [this] {
      const ObjectId id = fill(6, kPictures);
      const QByteArray thumbnail = images::jpegAtQuality(photo().picture({200, 200}), 0.75);
      accountStore().save([&](SaveContext& save) {
        for (auto* message : save.find<SingleChatDetail>({"singleChat = %@", save.object<SingleChat>(id)})) {
          auto* file = save.create<FileTranslation>();
          file->setType("png");
          file->setThumbFilePath(home.filePath(QString("thumb%1.png").arg(message->recvSid())));
          file->setChat(message);
          if (QFile thumb(file->thumbFilePath()); thumb.open(QIODevice::WriteOnly)) thumb.write(thumbnail);
        }
      });
      return id;
    }();
    ObjectCache::shared().removeAllObjects();
    const auto shown = open(chat);
    ChatView& table = *shown->chatView();
    double longest = 0;
    while (table.chatArray.size() < kPictures || table.contentOffset().y() > 0) {
      longest = std::max(longest, secondsOf([&] {
                           table.setContentOffset(table.contentOffset() - QPointF(0, 150));
                           paint();
                         }));
    }
    close();
    return longest;
  }

  // The longest time for which the screen doesn't answer while a worker stores one message after the other.
  double longestStall() {
    const auto shown = open(emptyChat);
    const int before = int(shown->chatView()->chatArray.size());
    std::thread worker([this] {
      for (int i = 0; i < kArriving; ++i) {
        accountStore().save([this](SaveContext& save) {
          auto* chat = save.object<SingleChat>(emptyChat);
          receive(save, *chat, int(chat->recvSid()) + 1, 1);
        });
      }
    });
    qint64 longest = 0;
    QElapsedTimer turn;
    const auto& messages = shown->chatView()->chatArray;
    while (messages.size() < before + kArriving) {
      turn.start();
      QApplication::processEvents();
      longest = std::max(longest, turn.nsecsElapsed());
    }
    worker.join();
    for (int i = before + 1; i < messages.size(); ++i) {
      if (messages[i]->recvSid() != messages[i - 1]->recvSid() + 1) fail("messages are out of order");
    }
    close();
    return double(longest) / 1e9;
  }
};

Chats& chats() {
  static auto* chats = new Chats;  // the store's threads end with the process
  return *chats;
}

const Bar heap{"chat.heap_after_signing_out", 1,    [] { return chats().megabytesLeft(); },
               [] { return 20.0; },           "MB", 1};
const Bar wakeUps{"chat.wake_ups_minimised", 1,    [] { return chats().wakeUpsPerSecond(); },
                  [] { return 1.0; },        "/s", 1};
// However long the conversation is.
const Bar openLong{"chat.open", 1.33, [] { return chats().secondsToOpen(chats().longChat); },
                   [] { return chats().secondsToOpen(chats().shortChat); }};
const Bar page{"chat.page", 1.5, [] { return chats().secondsForPage(kLong - 2000); },
               [] { return chats().secondsForPage(150); }};
const Bar stall{"chat.stall", 1, [] { return chats().longestStall(); }, [] { return 0.016; }};

const Bar pictures{"chat.pictures",      1,   [] { return chats().longestFrameOverPictures(); },
                   [] { return 0.016; }, "s", 3};

const Bar ninePhotos{"chat.ninePhotos",    1,   [] { return chats().longestStallForPhotos(); },
                     [] { return 0.016; }, "s", 3};

const Bar photo{
    "chat.photo", 1.5,
    [] {
      const PhotoAsset asset = chats().photo();
      return secondsOf([&] {
        if (!outgoing_pictures::writeAsset(asset, false, asset.path + ".1", asset.path + ".2"))
          fail("no picture");
      });
    },
    [] {
      const QString path = chats().photo().path;
      return secondsOf([&] { plain::writePictureAndThumbnail(path, path + ".3.jpg", path + ".4.jpg"); });
    }};

// A minute of something like a voice.
const std::vector<short>& speech() {
  static const auto samples = [] {
    std::vector<short> made(60 * 8000);
    for (size_t i = 0; i < made.size(); ++i)
      made[i] = short(9000 * std::sin(i * 0.002) * std::sin(i * 0.2 + 30 * std::sin(i * 0.001)));
    return made;
  }();
  return samples;
}

const Bar voice{"chat.voice",
                1.2,
                [] {
                  const QString path = chats().home.filePath("note");
                  const PcmSound sound{.samples = {reinterpret_cast<const char*>(speech().data()),
                                                   qsizetype(2 * speech().size())}};
                  files::writeAtomically(path + ".caf", sound.toCaf());
                  QFile::remove(path + ".amr");
                  const double seconds = secondsOf([&] { AudioController::getAMRFile(path + ".caf"); });
                  if (files::fileSize(path + ".amr") != 6 + 32 * 3000) fail("the note is not whole");
                  return seconds;
                },
                [] { return secondsOf([] { keep(plain::amrOf(speech())); }); },
                "s",
                7};

}  // namespace
