#include "chat/screen/rows/message_files.h"

#include "api/accountx.h"
#include "api/singleton_object.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/base/notification_center.h"
#include "platform/base/timer.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/conversations/chat_state.h"
#include "transfer/attachments/chat_attach_recv_list.h"
#include "transfer/file_translation.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/files.h"

#include <QFileInfo>

namespace {

const std::shared_ptr<AttachDownloadOperationDelegate>& telling() {
  static const auto delegate = std::make_shared<
      AttachDownloadOperationDelegate>(AttachDownloadOperationDelegate{
      .attachDownload =
          [](FileTranslation* moved, int process) {
            postNotification(message_files::kDidProgress, QVariant::fromValue(moved), {{"process", process}});
          },
      .attachDownloadServerNoFile =
          [](FileTranslation* missing) {
            postNotification(message_files::kServerHasNoFile, QVariant::fromValue(missing));
          }});
  return delegate;
}

void fetch(const FileTranslation& file, ChatAttachObject::Type type) {
  ChatAttachRecvList::getInstance().push(file, type, telling());
}

struct Awaited {
  const FileTranslation* file;
  std::function<void()> use;
};
std::vector<Awaited> awaited;

// Other tries may take minutes.
bool isInItsFirstTry(const FileTranslation& file) {
  const auto entry = ChatAttachRecvList::getInstance().objectForDownloadingOrWaiting(file);
  return entry && entry->tryCount == 0;
}

void useAwaited(const std::function<bool(const FileTranslation&)>& isTime) {
  for (Awaited& each : std::exchange(awaited, {})) {
    if (!isTime(*each.file)) {
      awaited.push_back(std::move(each));
      continue;
    }
    HPProgressHUD::dismiss();
    if (!each.file->isGone()) each.use();
  }
}

void lookAtAwaited() {
  constexpr double kInterval = 0.2;
  runAfter(kInterval, [] {
    useAwaited([](const FileTranslation& file) { return file.isGone() || !isInItsFirstTry(file); });
    if (!awaited.empty()) lookAtAwaited();
  });
}

}  // namespace

bool message_files::isComplete(const FileTranslation& file) {
  const QFileInfo info(file.absolutePath());
  return info.isFile() && info.size() == file.size();
}

bool message_files::isEdited(const FileTranslation& file) {
  const QFileInfo info(file.absolutePath());
  return file.isOfflineFile() && file.state() & (kChatStateFileTransmited | kChatStateSend) &&
         info.isFile() && info.size() != file.size();
}

QString message_files::titleOf(const FileTranslation& file) {
  const QString name = QFileInfo(file.filePath()).fileName();
  const qsizetype dot = name.lastIndexOf('.');
  return dot > 0 ? name.left(dot) : name;  // ".gitignore" has no ending
}

bool message_files::hasThumbnail(const FileTranslation& file) {
  return !file.thumbFilePath().isEmpty() && files::fileExist(file.thumbFilePath());
}

QString message_files::bestPicture(const FileTranslation& file) {
  if (isComplete(file) || isEdited(file)) return file.absolutePath();
  return file.type() == "png" && hasThumbnail(file) ? file.absoluteThumbPath() : QString();
}

bool message_files::isUserOnline() {
  const Person* own = Accountx::currentAccount()->person();
  return own && own->isOnline();
}

bool message_files::mayFetchUnasked() {
  return SingletonObject::getWNetWorkStatus() == 1 || UserDefaults::standard().flag("kAutoRecvPic");
}

void message_files::fetchThumbnail(const FileTranslation& file) { fetch(file, ChatAttachObject::kThumb); }

void message_files::fetchVoice(const FileTranslation& file) { fetch(file, ChatAttachObject::kVoice); }

void message_files::fetchWholePicture(const FileTranslation& file) {
  // A server that has given its thumbnail has it. One that is asked for before that counts as gone.
  const bool isOnServer =
      (file.state() & (kChatStateThumbTransmited | kChatStateDelete)) == kChatStateThumbTransmited;
  if (file.type() != "png" || isComplete(file) || !isOnServer || !isUserOnline()) return;
  ChatAttachRecvList::getInstance().push(file, ChatAttachObject::kPicture);
}

void message_files::useWhenFetched(const FileTranslation& file, std::function<void()> use) {
  if (!isInItsFirstTry(file)) return use();
  HPProgressHUD::showWithStatus(localized("准备中..."), HPProgressHUD::Mask::kNone);
  awaited.push_back({&file, std::move(use)});
  if (awaited.size() == 1) lookAtAwaited();
}

void message_files::endWaiting() {
  useAwaited([](const FileTranslation&) { return true; });
}

bool message_files::isBeingFetched(const FileTranslation& file) {
  return ChatAttachRecvList::getInstance().downloadingOrWaiting(file);
}

bool message_files::followFetching(const FileTranslation& file) {
  const auto entry = ChatAttachRecvList::getInstance().objectForDownloadingOrWaiting(file);
  if (entry) entry->follow(telling());
  return entry != nullptr;
}

void message_files::clearStaleState(const FileTranslation& file, int bit) {
  accountStore().saveLater([id = file.objectID(), bit](SaveContext& save) {
    auto* row = save.object<FileTranslation>(id);
    if (row && !isBeingFetched(*row)) row->setState(row->state() & ~bit);
  });
}
