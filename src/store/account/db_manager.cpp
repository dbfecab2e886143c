#include "store/account/db_manager.h"

#include "api/accountx.h"
#include "api/shell.h"
#include "directory/department.h"
#include "directory/directory_state.h"
#include "directory/domain.h"
#include "directory/person.h"
#include "platform/base/clock.h"
#include "platform/base/main_queue.h"
#include "platform/base/operation_queue.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/closed_store.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/account/dao_factory.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/public_group_chat_detail.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/receiving/unconfirmed_messages.h"
#include "transfer/file_translation.h"
#include "utilities/files.h"
#include "utilities/store_setup.h"

#include <algorithm>
#include <atomic>
#include <QDir>
#include <QFileInfo>
#include <QSet>

namespace {

std::atomic<bool> showsProgress = false;
std::atomic<bool> isUnchecked = false;  // the open store was there before, and nobody has put it right yet

SerialQueue& updateQueue() {
  static auto* queue = new SerialQueue("updateQueue");
  return *queue;
}

// What is sent is on the phone. Without it the phone has lost the file of a delivered message and was
// fetching it again.
bool isFetchedAgain(const FileTranslation& file) {
  constexpr int kMoving = kChatStateSucc | kChatStateFileStarted;
  return (file.chat()->state() & kMoving) == kMoving && !files::fileExist(file.absolutePath());
}

void pause(FileTranslation& file, SaveContext&) {
  auto* chat = file.chat();
  chat->setState(chat->state() | kChatStatePause);
  if (chat->state() & kChatStateSend && !isFetchedAgain(file)) chat->setState(chat->state() | kChatStateFail);
}

// Files that a sudden end has left in between, and what becomes of each.
struct Remains {
  Predicate files;
  void (*settle)(FileTranslation& file, SaveContext& save);
};

std::vector<Remains> interruptedTransfers() {
  return {{{"(type in %@) && chat != nil && (chat.state&%d)=0 && (chat.state&%d)=0 && (((chat.state&%d)>1 || "
            "(chat.state&%d)>1) && (chat.state&%d)=0)",
            QStringList{"video", "file", "imgFile"}, kChatStateFileTransmited, kChatStateDelete,
            kChatStateFileStarted, kChatStateWaiting, kChatStatePause},
           pause},
          {{"(type in %@) && (chat.state&%d)=0 && (chat.state&%d)=0 && (chat.state&%d)=0 && "
            "((chat.state&%d)>1 || (chat.state&%d)>1)",
            QStringList{"png", "amr", "afficheImage", "afficheAttach"}, kChatStateFileTransmited,
            kChatStateDelete, kChatStatePause, kChatStateFileStarted, kChatStateWaiting},
           pause}};
}

// Their bytes are at the proxy, but the session has ended before the receivers were told.
Remains unannouncedFiles() {
  constexpr int kIsUp = kChatStateSend | kChatStateFileStarted | kChatStateFileTransmited;
  return {{"(type in %@) && (chat.state&%d)=%d", QStringList{"video", "file", "imgFile"},
           kIsUp | kChatStateSucc | kChatStateFail, kIsUp},
          [](FileTranslation& file, SaveContext& save) {
            if (file.chat()->conversation()) file.chat()->sendFailDealInContext(save);
          }};
}

// Their message may have gone out, but the program has ended before their upload began.
Remains unsentAttachments() {
  return {{"(type in %@) && (chat.state&%d)=%d", QStringList{"png", "amr"},
           kChatStateSend | kChatStateFileTransmited | kChatStateFail, kChatStateSend},
          [](FileTranslation& file, SaveContext&) {
            auto* message = file.chat();
            if (message->conversation() && !isFetchedAgain(file))
              message->setState(message->state() | kChatStateFail);
          }};
}

// Looking for them reads nearly all messages that have files. After years a slow disk needs many seconds for
// that, so nobody has to wait for the writer or for other work meanwhile, and what has been set going again
// is left alone.
void settleLater(std::vector<Remains> remains) {
  static auto* const queue = new SerialQueue("interruptedTransfers");
  queue->async(forThisAccount([remains = std::move(remains)] {
    const auto found = readStored([&](ObjectContext& store) {
      std::vector<QList<ObjectId>> found;
      for (const Remains& some : remains) {
        found.emplace_back();
        for (const auto* file : store.find<FileTranslation>(some.files))
          found.back().append(file->objectID());
      }
      return found;
    });
    if (std::ranges::all_of(found, &QList<ObjectId>::isEmpty)) return;
    accountStore().saveLater([remains, found](SaveContext& save) {
      for (size_t i = 0; i < remains.size(); ++i) {
        for (auto* file : save.find<FileTranslation>(Predicate("self in %@", found[i]) && remains[i].files)) {
          if (!file->isOnItsWay()) remains[i].settle(*file, save);
        }
      }
    });
  }));
}

// Leaves each partner the row of the newest call.
bool removeDoubledCallRecords() {
  SaveResult result = accountStore().save([](SaveContext& save) {
    QSet<qint64> seen;
    for (auto* row :
         save.find<RecentChat>({"type = %d", kRecentCallRecord}, Sort::descending("chat.recvSid"))) {
      auto* call = dynamic_cast<SingleChatDetail*>(row->chat());
      auto* partner = call && call->singleChat() ? call->singleChat()->partners().value(0) : nullptr;
      if (!partner) continue;
      if (seen.contains(partner->personId())) save.remove(row);
      seen.insert(partner->personId());
    }
  });
  return !result.isFailure();
}

bool breakRingsOfDepartments() {
  return !accountStore()
              .save([](SaveContext& save) { Department::breakRings(save.find<Department>(), save); })
              .isFailure();
}

// What each account's store needs once. A step that answers false runs again at the next check.
struct Step {
  const char* key;
  bool (*run)();
};
constexpr Step kSteps[] = {{"updateOldRecordKey-1.5.0", removeDoubledCallRecords},
                           {"departmentRings", breakRingsOfDepartments}};

QString suspicionOf(const Accountx& account) { return account.account() + "-suspectStore"; }

void removePartnersOfMessages(ClosedStore& store) {
  store.set(store.rows<PublicGroupChatDetail, SingleChatDetail, GroupChatDetail>(), {{"partners", {}}});
}

// The next synchronisation asks for everything that is newer than the newest row.
template <class Node>
void askForAllOf(ClosedStore& store) {
  constexpr int kAsked = kStateOpen | kStateGranted;
  for (const StoredValue& state : store.distinct<Node>("state"))
    store.set(store.rows<Node>({"state = %@", state}), {{"state", state.integer() | kAsked}});
}

void forgetDirectoryTimes(ClosedStore& store) {
  store.set(store.rows<Person>(), {{"updateTime", 0}});
  store.set(store.rows<Department>(), {{"updateTime", 0}});
  askForAllOf<Department>(store);
  askForAllOf<Domain>(store);
}

}  // namespace

QString DbManager::storePath(const Accountx& account) {
  const QString folder = account.accountPath();
  return folder.isNull() ? folder : folder + '/' + kStoreFileName;
}

bool DbManager::setupDbWithAccount(std::shared_ptr<Accountx> account) {
  if (!account) account = Accountx::currentAccount();
  const QString path = storePath(*account);
  if (path.isNull()) return false;
  updateQueue().finish();
  ObjectStore& store = accountStore();
  const bool isThere = QFileInfo::exists(path);
  if (!isThere || store.path() != path) {
    store.close();
    files::createFolder(account->accountPath());
    if (!setupCoreDataStackWithAutoMigratingSqliteStoreNamedUrl(store, path)) return false;
    isUnchecked = isThere;
  }
  if (isUnchecked.exchange(false)) {
    unconfirmed_messages::storeDidOpen();
    checkDataBaseWithAccount(account);
  }
  return true;
}

void DbManager::openAhead(const Accountx& account) {
  updateQueue().async([path = storePath(account)] {
    if (QFileInfo::exists(path)) isUnchecked = accountStore().open(path);
  });
}

void DbManager::suspectStore(const Accountx& account) {
  UserDefaults::standard().set(suspicionOf(account), true);
}

bool DbManager::isStoreSuspect(const Accountx& account) {
  return UserDefaults::standard().has(suspicionOf(account));
}

void DbManager::putDamagedStoreAside(const Accountx& account, std::function<void(bool)> completion) {
  UserDefaults::standard().remove(suspicionOf(account));
  accountStore().close();
  updateQueue().async([path = storePath(account), completion = std::move(completion)] {
    const bool isDamaged = ClosedStore::isDamaged(path);
    const QString aside = path + Clock::shared().now().toString(".yyyyMMdd-HHmmss");
    if (isDamaged) QFile::rename(path + "-wal", aside + "-wal");  // it holds the latest changes
    runOnMain(
        [completion, wasPutAside = isDamaged && QFile::rename(path, aside)] { completion(wasPutAside); });
  });
}

void DbManager::deleteDamagedStores(const Accountx& account) {
  QDir folder(account.accountPath());
  for (const QString& name : folder.entryList({kStoreFileName + ".*"}, QDir::Files)) folder.remove(name);
}

void DbManager::checkDataBaseWithAccount(const std::shared_ptr<Accountx>& account) {
  if (!accountStore().isOpen() || !account || account->account().isEmpty()) return;
  updateQueue().sync([&] {
    auto remains = interruptedTransfers();
    remains.push_back(unannouncedFiles());
    remains.push_back(unsentAttachments());
    settleLater(std::move(remains));
    for (const Step& step : kSteps) {
      auto& defaults = UserDefaults::standard();
      const QString key = account->account() + '-' + step.key;
      if (defaults.text(key) == "1") continue;
      defaults.set(key, QString(step.run() ? "1" : "0"));
      defaults.synchronize();
    }
  });
  if (showsProgress.exchange(false)) runOnMain([] { Shell::shared()->dismissProgress(); });
}

void DbManager::pauseInterruptedTransfers() { settleLater(interruptedTransfers()); }

void DbManager::prepareSetupDb(const std::shared_ptr<Accountx>& account) {
  auto& defaults = UserDefaults::standard();
  const QString partnersKey = account->account() + "-updateOldRecordKey-0";
  const QString timesKey = account->account() + "-updateOldRecordKey-3";
  if (defaults.has(partnersKey) && defaults.has(timesKey)) return;
  Accountx::setCurrentAccount(account);
  runOnMainAndWait([] {
    if (Shell::shared()->isProgressVisible()) return;
    Shell::shared()->showProgress();
    showsProgress = true;
  });
  updateQueue().sync([&] {
    auto queue = DaoFactory::getDatabaseQueue(account);
    const bool isDone = queue && queue->run([&](ClosedStore& store) {
      if (!defaults.has(partnersKey)) removePartnersOfMessages(store);
      if (!defaults.has(timesKey)) forgetDirectoryTimes(store);
    });
    DaoFactory::clean();
    if (!isDone) return;
    defaults.set(partnersKey, QString("1"));
    defaults.set(timesKey, QString("1"));
    defaults.synchronize();
  });
}
