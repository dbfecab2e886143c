#include "directory/person.h"
#include "platform/base/delegate.h"
#include "platform/objects/object_store.h"
#include "store/account/account_model.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"

#include "harness/bar.h"
#include "platform/objects/live_results.h"
#include "platform/objects/save_context.h"
#include "reference/message_data.h"
#include "reference/message_store.h"

#include <QTemporaryDir>

// The object store against SQLite's C interface, with the account's own model. See reference/message_store.h
// for what both sides do.

namespace {

constexpr int kMessages = 100000;
constexpr int kPersons = 40;

void insertMessages(SaveContext& save, int first, int count) {
  auto conversations = save.find<SingleChat>();
  auto persons = save.find<Person>();
  for (int i = first; i < first + count; ++i) {
    MessageData data = messageData(i);
    auto* message = save.create<SingleChatDetail>();
    message->setContent(data.content);
    message->setStyle(data.style);
    message->setLogTime(data.logTime);
    message->setRecvSid(data.recvSid);
    message->setSendSid(data.sendSid);
    message->setState(data.state);
    message->setSender(persons[int(data.sender) - 1]);
    message->setSingleChat(conversations[data.conversation]);
  }
}

void open(ObjectStore& store, const QString& path) {
  QString error;
  if (!store.open(path, &error)) fail(error.toStdString());
  if (store.main().count<Person>() > 0) return;
  store.save([](SaveContext& save) {
    for (int i = 0; i < kConversations; ++i) save.create<SingleChat>();
    for (int i = 0; i < kPersons; ++i) save.create<Person>();
  });
}

// Files with all messages, made once for both sides.
struct Files {
  QTemporaryDir folder;
  QString ours = folder.filePath(QStringLiteral("ours.sqlite"));
  QString reference = folder.filePath(QStringLiteral("reference.sqlite"));

  static Files& filled() {
    static Files files;
    static bool isFilled = false;
    if (!std::exchange(isFilled, true)) {
      ObjectStore store(accountModel());
      open(store, files.ours);
      store.save([](SaveContext& save) { insertMessages(save, 0, kMessages); });
      MessageStore(files.reference).insertMessages(0, kMessages);
    }
    return files;
  }
};

const Bar insert{"objects.insert_100000", 1.5,
                 [] {
                   QTemporaryDir folder;
                   ObjectStore store(accountModel());
                   open(store, folder.filePath(QStringLiteral("store.sqlite")));
                   double seconds = secondsOf(
                       [&] { store.save([](SaveContext& save) { insertMessages(save, 0, kMessages); }); });
                   if (store.main().count<SingleChatDetail>() != kMessages) fail("messages are missing");
                   return seconds;
                 },
                 [] {
                   QTemporaryDir folder;
                   MessageStore store(folder.filePath(QStringLiteral("store.sqlite")));
                   return secondsOf([&] { store.insertMessages(0, kMessages); });
                 }};

double readOurs(const Sort& sort, int limit, size_t expected) {
  ObjectStore store(accountModel());
  open(store, Files::filled().ours);
  auto conversations = store.main().find<SingleChat>();
  QList<SingleChatDetail*> messages;
  double seconds = secondsOf([&] {
    for (auto* conversation : conversations) {
      messages = store.main().find<SingleChatDetail>({"singleChat = %@", conversation}, sort, limit);
      keep(messages);
      if (limit == 0) break;
    }
  });
  if (size_t(messages.size()) != expected || messages[1]->content().isEmpty()) fail("messages are missing");
  return seconds;
}

const Bar newest{"objects.newest_20", 2.0, [] { return readOurs(Sort::descending("logTime"), 20, 20); },
                 [] {
                   MessageStore store(Files::filled().reference);
                   return secondsOf([&] {
                     for (int i = 0; i < kConversations; ++i) keep(store.newestMessages(i, 20));
                   });
                 }};

const Bar all{"objects.whole_objects", 1.5, [] { return readOurs("logTime", 0, kMessages / kConversations); },
              [] {
                MessageStore store(Files::filled().reference);
                return secondsOf([&] { keep(store.allMessages(0)); });
              }};

// One message after the other: a single one is too short to measure.
constexpr int kCommits = 50;

const Bar live{
    "objects.live_insert", 2.0,
    [] {
      struct Screen : std::enable_shared_from_this<Screen> {
        LiveResultsDelegate delegate;
      };
      static int next = kMessages;
      ObjectStore store(accountModel());
      open(store, Files::filled().ours);
      auto list =
          store.live<SingleChatDetail>({"singleChat = %@", store.main().first<SingleChat>()}, "logTime");
      auto screen = std::make_shared<Screen>();
      int calls = 0;
      screen->delegate.didChangeObject = [&](const ListChange& change) { calls += change.newIndex > 0; };
      list->delegate = delegateOf(screen.get(), &Screen::delegate);
      double seconds = secondsOf([&] {
        for (int i = 0; i < kCommits; ++i) {
          store.save([](SaveContext& save) { insertMessages(save, next, 1); });
          next += kConversations;
        }
      });
      if (calls != kCommits) fail("the list has missed messages");
      return seconds / kCommits;
    },
    [] {
      static int next = kMessages;
      MessageStore store(Files::filled().reference);
      double seconds = secondsOf([&] {
        for (int i = 0; i < kCommits; ++i, next += kConversations) store.commitMessage(next);
      });
      return seconds / kCommits;
    }};

}  // namespace
