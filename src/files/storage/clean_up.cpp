#include "files/storage/clean_up.h"

#include "api/account_events.h"
#include "api/shell.h"
#include "files/folder/local_files.h"
#include "platform/base/log.h"
#include "platform/objects/database.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "store/account/db_manager.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/recent_chat.h"
#include "store/items/affiche.h"
#include "store/receiving/deleted_messages.h"
#include "store/receiving/unconfirmed_messages.h"
#include "transfer/file_translation.h"
#include "transfer/transfers.h"
#include "utilities/dates.h"
#include "utilities/files.h"
#include "utilities/images.h"
#include "utilities/object_cache.h"

#include <QFileInfo>

namespace {

constexpr double kEver = std::numeric_limits<double>::infinity();

// One-to-one chats and public groups are none of these: they stay, without their messages.
const QByteArray kIsRecord =
    "Z_ENT IN (SELECT Z_ENT FROM Z_PRIMARYKEY WHERE Z_NAME IN ('BroadCast', 'PublicGroupChatDetail', "
    "'SysChat', 'SingleChatDetail', 'GroupChatDetail', 'GroupChat', 'ValidationChatDetail', 'OAMsg', "
    "'Affiche', 'ServiceChat'))";
// Backgrounds and files may belong to no chat at all, and even null is "not in" an empty table.
const QByteArray kLostChat = "ZCHAT IS NOT NULL AND ZCHAT NOT IN (SELECT Z_PK FROM ZBASECHAT)";
const QByteArray kNotAtServer = "(ZSID IS NULL OR ZSID = 0)";

bool runAll(Database& database, const QByteArrayList& statements) {
  return std::ranges::all_of(statements, [&](const QByteArray& sql) { return database.run(sql); });
}

bool deleteRecords(Database& database, const QByteArray& condition,
                   const std::vector<StoredValue>& arguments = {}) {
  return DeletedMessages::remember(database, condition, arguments) &&
         database.run("DELETE FROM ZBASECHAT WHERE " + condition, arguments);
}

// What has belonged to deleted rows alone.
bool deleteLeftovers(Database& database) {
  return runAll(database, {"DELETE FROM Z_1PARTNERS WHERE Z_1JOINCHATS NOT IN (SELECT Z_PK FROM ZBASECHAT)",
                           "DELETE FROM ZCHATBACKGROUND WHERE " + kLostChat,
                           "DELETE FROM ZMAPINFO WHERE Z_PK NOT IN "
                           "(SELECT ZMAPINFO FROM ZBASECHAT WHERE ZMAPINFO IS NOT NULL)"});
}

// The conversations that stay hold a copy of their last message, and the mark of a mention.
const QByteArray kIsEmpty =
    "Z_ENT IN (SELECT Z_ENT FROM Z_PRIMARYKEY WHERE Z_NAME IN ('SingleChat', 'PublicGroupChat')) AND "
    "Z_PK NOT IN (SELECT ZSINGLECHAT FROM ZBASECHAT WHERE ZSINGLECHAT IS NOT NULL) AND "
    "Z_PK NOT IN (SELECT ZCHAT FROM ZBASECHAT WHERE ZCHAT IS NOT NULL)";

bool forgetLastMessages(Database& database) {
  const QByteArray ofEmptyOnes = "ZCHAT IN (SELECT Z_PK FROM ZBASECHAT WHERE " + kIsEmpty + ')';
  return runAll(database, {"DELETE FROM ZFILETRANSLATION WHERE " + kNotAtServer + " AND " + ofEmptyOnes,
                           "UPDATE ZRECENTCHAT SET ZUNREADNUM = 0 WHERE " + ofEmptyOnes}) &&
         database.run(
             "UPDATE ZBASECHAT SET ZCONTENT = NULL, ZATINFOS = NULL, ZMAPINFO = NULL, ZUNREADNUM = 0, "
             "ZSTYLE = REPLACE(ZSTYLE, ?, '') WHERE " +
                 kIsEmpty,
             {kAtMeFlag});
}

// Not every line renews the time of its multi-person chat, and none may outlive it.
bool deleteRecordsBefore(Database& database, double since2001) {
  const QByteArray isOld = kIsRecord +
                           " AND ZLOGTIME < ? AND Z_PK NOT IN (SELECT ZGROUPCHAT FROM ZBASECHAT WHERE "
                           "ZGROUPCHAT IS NOT NULL AND ZLOGTIME >= ?)";
  return deleteRecords(database, isOld, {since2001, since2001}) && forgetLastMessages(database) &&
         runAll(database,
                {"DELETE FROM ZRECENTCHAT WHERE " + kLostChat, "DELETE FROM ZSERVICEMSG WHERE " + kLostChat,
                 "UPDATE ZBASECHAT SET ZRECENTCHAT = NULL WHERE ZRECENTCHAT IS NOT NULL AND "
                 "Z_PK NOT IN (SELECT ZCHAT FROM ZRECENTCHAT)",
                 "DELETE FROM ZFILETRANSLATION WHERE " + kLostChat + " AND " + kNotAtServer}) &&
         deleteLeftovers(database);
}

bool deleteAllRecords(Database& database) {
  return deleteRecords(database, kIsRecord) && DeletedMessages::dropAnnounced(database) &&
         forgetLastMessages(database) &&
         runAll(database,
                {"DELETE FROM ZBASECHAT WHERE Z_ENT IN (SELECT Z_ENT FROM Z_PRIMARYKEY WHERE Z_NAME = "
                 "'MailChat')",
                 "UPDATE ZBASECHAT SET ZUNREADNUM = 0",
                 "UPDATE ZBASECHAT SET ZRECENTCHAT = NULL WHERE Z_PK IN (SELECT ZCHAT FROM ZRECENTCHAT)",
                 "DELETE FROM ZRECENTCHAT", "DELETE FROM ZSERVICEMSG",
                 "DELETE FROM ZFILETRANSLATION WHERE " + kNotAtServer}) &&
         deleteLeftovers(database);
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

  accountStore().save([&](SaveContext& save) {
    unconfirmed_messages::willDelete(
        before1970 ? dates::timeSinceReferenceWithTimeSince1970(*before1970) : kEver, save);
  });
  QString error;
  const bool areRowsGone = accountStore().runClosed(
      [&](Database& database) {
        if (!before1970) return deleteAllRecords(database);
        return deleteRecordsBefore(database, dates::timeSinceReferenceWithTimeSince1970(*before1970));
      },
      &error);
  if (!areRowsGone) logError("The records could not be cleaned: " + error);
  const bool isListRight = !accountStore().save(&RecentChat::listNewestOfAll).isFailure();
  // Transfers that were still waiting for their turn have told nobody of their end.
  DbManager::pauseInterruptedTransfers();
  // Before any new message can bring a file.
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
  Shell::shared()->reloadBadge();
  for (SessionContext* context : SessionContext::allContext()) context->startOperations();
}
