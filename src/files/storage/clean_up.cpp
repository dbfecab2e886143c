#include "files/storage/clean_up.h"

#include "api/account_events.h"
#include "api/shell.h"
#include "files/folder/local_files.h"
#include "platform/base/log.h"
#include "platform/objects/closed_store.h"
#include "platform/objects/save_context.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "store/account/db_manager.h"
#include "store/conversations/chat_background.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/map_info.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/public_group_chat_detail.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/history/conversation_messages.h"
#include "store/items/affiche.h"
#include "store/items/broad_cast.h"
#include "store/items/mail_chat.h"
#include "store/items/oa_msg.h"
#include "store/items/service_chat.h"
#include "store/items/service_msg.h"
#include "store/items/sys_chat.h"
#include "store/items/validation_chat_detail.h"
#include "store/receiving/deleted_messages.h"
#include "store/receiving/unconfirmed_messages.h"
#include "transfer/file_places.h"
#include "transfer/file_translation.h"
#include "transfer/transfers.h"
#include "utilities/dates.h"
#include "utilities/files.h"
#include "utilities/images.h"
#include "utilities/object_cache.h"

#include <QFileInfo>

namespace {

constexpr double kEver = std::numeric_limits<double>::infinity();

// Files of posts and covers belong to no chat.
constexpr const char* kOfNoPost = "sId = 0";

// One-to-one chats and public groups are none of these: they stay, without their messages.
ClosedStore::Rows records(const Predicate& which = {}) {
  return ClosedStore::rows<BroadCast, PublicGroupChatDetail, SysChat, SingleChatDetail, GroupChatDetail,
                           GroupChat, ValidationChatDetail, OAMsg, Affiche, ServiceChat>(which);
}

void deleteRecords(ClosedStore& store, const ClosedStore::Rows& which) {
  DeletedMessages::remember(store, which);
  store.remove(which);
}

// What has belonged to deleted rows alone.
void deleteLeftovers(ClosedStore& store) {
  store.removeLost(store.rows<ChatBackground>(), "chat");
  store.removeUnheld(store.rows<MapInfo>());
}

// The conversations that stay hold a copy of their last message, and the mark of a mention.
void forgetLastMessages(ClosedStore& store) {
  const Predicate hasMessages = Predicate("self in %@", store.distinct<SingleChatDetail>("singleChat")) ||
                                Predicate("self in %@", store.distinct<GroupChatDetail>("groupChat")) ||
                                Predicate("self in %@", store.distinct<PublicGroupChatDetail>("chat"));
  const auto empty = store.distinct<SingleChat>("self", !hasMessages) +
                     store.distinct<GroupChat>("self", !hasMessages) +
                     store.distinct<PublicGroupChat>("self", !hasMessages);
  store.remove(store.rows<FileTranslation>(Predicate("chat in %@", empty) && kOfNoPost));
  store.set(store.rows<RecentChat>({"chat in %@", empty}), {{"unReadNum", 0}});
  const Predicate isEmpty("self in %@", empty);
  store.set(store.rows<BaseChat>(isEmpty),
            {{"content", {}}, {"sender", {}}, {"atInfos", {}}, {"mapInfo", {}}, {"unReadNum", 0}});
  store.set(store.rows<BaseChat>(isEmpty && Predicate("style contains %@", kAtMeFlag)), {{"style", {}}});
}

// After a long absence only the newest messages were fetched. Those that the server has merely announced
// before one that goes now are as old: nobody is called to them any more, nor do they come when the history
// is opened.
void dropAnnouncedBefore(ClosedStore& store, double since2001) {
  const Predicate isOld("logTime < %@", since2001);
  const qint64 newestOld = std::max({store.maximum<SingleChatDetail>("recvSid", isOld).integer(),
                                     store.maximum<GroupChatDetail>("recvSid", isOld).integer(),
                                     store.maximum<PublicGroupChatDetail>("recvSid", isOld).integer()});
  DeletedMessages::dropAnnounced(store, {"recvSid <= %@", newestOld});
}

// Not every line renews the time of its multi-person chat, and none may outlive it. Nor does it take away
// what the user has written there and not sent yet.
void deleteRecordsBefore(ClosedStore& store, double since2001) {
  dropAnnouncedBefore(store, since2001);
  const auto alive = store.distinct<GroupChatDetail>("groupChat", {"logTime >= %@", since2001}) +
                     store.distinct<GroupChat>("self", "inputContent != nil");
  deleteRecords(store, records({"logTime < %@ and not (self in %@)", since2001, alive}));
  forgetLastMessages(store);
  store.removeLost(store.rows<RecentChat>(), "chat");
  store.removeLost(store.rows<ServiceMsg>(), "chat");
  store.removeLost(store.rows<FileTranslation>(kOfNoPost), "chat");
  deleteLeftovers(store);
}

void deleteAllRecords(ClosedStore& store) {
  deleteRecords(store, records());
  DeletedMessages::dropAnnounced(store);
  forgetLastMessages(store);
  store.remove(store.rows<MailChat>());
  store.set(store.rows<BaseChat>(), {{"unReadNum", 0}, {"recentChat", {}}});
  store.remove(store.rows<RecentChat>());
  store.remove(store.rows<ServiceMsg>());
  store.remove(store.rows<FileTranslation>(kOfNoPost));
  deleteLeftovers(store);
}

void settleMarks(SaveContext& save) {
  for (auto* chat : save.find<BaseChat>("unReadNum > 0")) {
    if (chat->isConversation()) ConversationMessages::settleMarks(*chat, save);
  }
}

local_files::Entries ownEntriesOf(const QString& folder) {
  return QFileInfo(folder).isSymLink() ? local_files::Entries() : local_files::entriesOf(folder);
}

// Nobody else has a file that is still to be sent, be it with a message or with a post.
bool isUnsent(const FileTranslation& file) {
  constexpr int kHasArrived = kChatStateSucc | kChatStateFileTransmited;
  const auto state = file.state();
  if (!(state & kChatStateSend)) return false;
  return file.chat() ? (state & (kHasArrived | kChatStateFail)) != kHasArrived
                     : !(state & kChatStateFileTransmited);
}

// The files that stay, though they lie among those to be deleted. A message that was forwarded has that of an
// older one. None when the store can't tell: nothing may be deleted then.
std::optional<QSet<QString>> spared(bool sparesAllOfRecords) {
  return readStored([&](ObjectContext& store) {
    std::optional<QSet<QString>> paths(std::in_place);
    for (const auto* file : store.find<FileTranslation>()) {
      const BaseChat* record = file->chat();
      if (record && !record->conversation() && !dynamic_cast<const Affiche*>(record)) continue;  // a copy
      if (isUnsent(*file) || (sparesAllOfRecords && record))
        *paths << file->absolutePath() << file->absoluteThumbPath();
    }
    return paths;
  });
}

bool deleteFilesOf(const FolderUnit& unit, double createdBefore1970, const QSet<QString>& spared) {
  return std::ranges::all_of(unit.pathArray, [&](const QString& folder) {
    return clean_up::deleteAllFilesAtPath(folder, createdBefore1970, spared);
  });
}

}  // namespace

FolderUnit clean_up::folderUnit(Group group) {
  const auto account = Accountx::currentAccount();
  if (account->account().isEmpty()) return {};
  switch (group) {
    case kPictureCache:
      return {{Accountx::absoluteThumbPath(), Accountx::absoluteImagePath(), images::cacheImageDirectory(),
               account->absoluteFilePathWithKFolder("circle/attachThumb"),
               account->absoluteFilePathWithKFolder("circle/attach"),
               account->absoluteFilePathWithKFolder("locationImage")}};
    case kVoiceCache:
      return {{Accountx::absoluteSendAudioPath(), Accountx::absoluteRecvAudioPath()}};
    default:
      return {{Accountx::absoluteMusicPath(), Accountx::absoluteDocPath(), Accountx::absoluteVideoPath(),
               Accountx::absoluteOtherPath(), Accountx::absoluteImageFilePath()}};
  }
}

void clean_up::sumFolderUnit(FolderUnit& unit) {
  unit.size = 0;
  for (const QString& folder : unit.pathArray) unit.size += local_files::sizeOf(ownEntriesOf(folder));
}

// The folders themselves stay: a transfer may be about to write there.
bool clean_up::cleanWithFolderUnit(const FolderUnit& unit) {
  const auto unsent = spared(false);
  return unsent && deleteFilesOf(unit, kEver, *unsent);
}

bool clean_up::deleteAllFilesAtPath(const QString& folder, double createdBefore1970,
                                    const QSet<QString>& spared) {
  bool areAllGone = true;
  for (const auto& entry : ownEntriesOf(folder)) {
    const QString path = folder + '/' + entry.name;
    if (entry.created < createdBefore1970 && !spared.contains(path)) areAllGone &= files::deleteFile(path);
  }
  return areAllGone;
}

bool clean_up::cleanRecords(std::optional<double> before1970) {
  const FolderUnit pictures = folderUnit(kPictureCache), voices = folderUnit(kVoiceCache);
  // No list shows what is left there of an announcement that has gone.
  const auto account = Accountx::currentAccount();
  const FolderUnit ofAnnouncements{{account->absoluteFilePathWithKFolder("affiche/contentImage"),
                                    account->absoluteFilePathWithKFolder("affiche/att")}};
  // The handlers first, or one of them could begin a transfer behind the others' end.
  const auto contexts = SessionContext::allContext();
  for (SessionContext* context : contexts) context->pauseServiceQueue();
  transfers::cancelAllAndWait();
  const auto partials = file_places::partialsOfMessages();

  accountStore().save([&](SaveContext& save) {
    unconfirmed_messages::willDelete(
        before1970 ? dates::timeSinceReferenceWithTimeSince1970(*before1970) : kEver, save);
  });
  QString error;
  const bool areRowsGone = accountStore().runClosed(
      [&](ClosedStore& store) {
        if (!before1970) return deleteAllRecords(store);
        deleteRecordsBefore(store, dates::timeSinceReferenceWithTimeSince1970(*before1970));
      },
      &error);
  if (!areRowsGone) logError("The records could not be cleaned: " + error);
  if (areRowsGone && !before1970) DbManager::deleteDamagedStores(*account);
  const bool isListRight = !accountStore()
                                .save([](SaveContext& save) {
                                  RecentChat::listNewestOfAll(save);
                                  settleMarks(save);
                                })
                                .isFailure();
  // Transfers that were still waiting for their turn have told nobody of their end.
  DbManager::pauseInterruptedTransfers();
  // Before any new message can bring a file.
  file_places::removeAbandoned(partials);
  const double limit = before1970.value_or(kEver);
  const auto stillUsed = spared(true);
  const bool isDone = areRowsGone && isListRight && stillUsed && deleteFilesOf(pictures, limit, *stillUsed) &&
                      deleteFilesOf(voices, limit, *stillUsed) &&
                      deleteFilesOf(ofAnnouncements, kEver, *stillUsed);

  for (SessionContext* context : contexts) context->resumeServiceQueue();
  return isDone;
}

void clean_up::didCleanRecords() {
  ObjectCache::shared().removeAllObjects();
  account_events::didCleanRecords.run(Accountx::currentAccount());
  Shell::shared()->reloadAllVc();
  for (SessionContext* context : SessionContext::allContext()) context->startOperations();
}
