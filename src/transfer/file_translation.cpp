#include "transfer/file_translation.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/base/clock.h"
#include "platform/base/thread_manager.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "transfer/attachments/chat_attach_recv_list.h"
#include "transfer/attachments/chat_attach_send_list.h"
#include "transfer/offline_files/down_load_file_operation.h"
#include "transfer/offline_files/offline_file_queues.h"
#include "transfer/offline_files/upload_file_operation.h"
#include "utilities/data_util.h"
#include "utilities/files.h"

#include <algorithm>
#include <iterator>
#include <mutex>
#include <QFileInfo>

namespace {

const QString kGlobleFileIdKey = "kGlobleFileIdKey";
constexpr quint32 kMostInARow = 9;  // pictures that are sent together
constexpr quint32 kMetSoon = 600;   // in seconds

// The settings on the disk are ahead of what is given out: however the program ends, the next one gives no id
// out again, and most files needn't touch them.
class FileIds {
 public:
  static FileIds& shared() {
    static auto* const ids = new FileIds;  // workers may ask until the very end
    return *ids;
  }

  quint32 take(quint32 count) {
    const std::scoped_lock lock(mutex_);
    readSettings();
    const quint32 first = std::max(last_ + 1, now());
    last_ = first + count;
    if (last_ > reserved_) writeAhead();
    return first;
  }

  void keepClearOf(quint32 taken) {
    const std::scoped_lock lock(mutex_);
    readSettings();
    // Who is far ahead isn't met now, and would only lead away from the clock.
    if (taken < std::max(last_, now()) + kMetSoon) last_ = std::max(last_, taken + kMostInARow);
  }

  void reserve() {
    const std::scoped_lock lock(mutex_);
    readSettings();
    if (std::max(last_, now()) + FileTranslation::kReservedSeconds / 2 > reserved_) writeAhead();
  }

  void handBack() {
    const std::scoped_lock lock(mutex_);
    readSettings();
    UserDefaults::standard().set(kGlobleFileIdKey, reserved_ = last_);
  }

 private:
  static quint32 now() { return quint32(Clock::shared().since1970()); }

  void readSettings() {
    const quint32 stored = UserDefaults::standard().value(kGlobleFileIdKey).toUInt();
    if (stored != reserved_) last_ = reserved_ = stored;
  }

  void writeAhead() {
    reserved_ = std::max(last_, now()) + FileTranslation::kReservedSeconds;
    UserDefaults::standard().set(kGlobleFileIdKey, reserved_);
    UserDefaults::standard().synchronize();
  }

  std::mutex mutex_;
  quint32 last_ = 0, reserved_ = 0;
};

struct Folder {
  const char* name;
  DataUtil::FileType icon;
  QStringList extensions;
};
const Folder& folderFor(const QString& fileName) {
  static const Folder folders[] = {
      {"doc",
       DataUtil::kDocument,
       {"txt", "doc", "docx", "xls", "xlsx", "ppt", "pptx", "pps", "pdf", "wps", "et", "dps", "xml"}},
      {"fileImage", DataUtil::kPicture, {"bmp", "jpeg", "jpg", "gif", "png", "ico", "tif", "tiff"}},
      {"video",
       DataUtil::kVideo,
       {"mp4", "mov", "qt", "avi", "mpeg", "mpg", "wmv", "rmvb", "movie", "rm", "asf", "flv", "swf", "3gp"}},
      {"music",
       DataUtil::kMusic,
       {"m4a", "wav", "mp3", "wma", "ra", "ram", "midi", "aif", "aiff", "au", "amr", "mid"}},
      {"other", DataUtil::kOther, {}},
  };
  const QString extension = QFileInfo(fileName).suffix().toLower();
  auto folder = std::ranges::find_if(
      folders, [&](const Folder& folder) { return folder.extensions.contains(extension); });
  return folder == std::end(folders) ? *std::prev(std::end(folders)) : *folder;
}

bool isOffline(const QString& type) { return type == "file" || type == "imgFile" || type == "video"; }

Image icon(const QString& name, int type) {
  return DataUtil::getUIImageWithExtenstion(QFileInfo(name).suffix().toUpper(), type);
}

// A picture that has come and is sent on has its thumbnail already. That may be called otherwise, since many
// senders give all their pictures the same name.
QString thumbnailPathOf(const FileTranslation& picture, SaveContext& save) {
  const QString path = picture.filePath();
  const auto known =
      path.isEmpty() ? QList<FileTranslation*>() : save.find<FileTranslation>({"filePath = %@", path});
  for (const auto* file : known) {
    if (!file->thumbFilePath().isEmpty()) return file->thumbFilePath();
  }
  return Accountx::currentAccount()->filePathWithKFolder("thumb") + '/' + picture.name() + ".png";
}

// The message whose transfer state a file shares. An announcement keeps its own.
BaseChat* stateOwner(const FileTranslation& file) {
  auto* chat = file.chat();
  return chat && chat->kind() == kRecentAffiche ? nullptr : chat;
}

QString nameOfOperation(const FileTranslation& file, const QString& upload, const QString& download) {
  auto* chat = file.chat();
  bool isSent = chat && chat->state() & kChatStateSend;
  qint64 sender = chat && chat->sender() ? chat->sender()->personId() : 0;
  bool isSingle = dynamic_cast<SingleChatDetail*>(chat);
  return QStringList{isSent ? upload : download, QString::number(file.fileId()), QString::number(sender),
                     QString::number(isSingle)}
      .join('-');
}

}  // namespace

qint64 FileTranslation::state() const {
  auto* chat = stateOwner(*this);
  return chat ? chat->state() : storedState();
}

void FileTranslation::setState(const qint64& state) {
  if (auto* chat = stateOwner(*this)) {
    chat->setState(qint16(state));
  } else {
    setStoredState(state);
  }
}

qint64 FileTranslation::offset() const { return storedOffset(); }

void FileTranslation::setOffset(const qint64& offset) {
  // Whoever watches the message sees its state change with every step. Pictures show no progress.
  if (type() != "png" && chat() && chat()->kind() == 0)
    chat()->setState(chat()->state() ^ kChatStateUpdateProcess);
  setStoredOffset(offset);
}

QList<FileTranslation*> FileTranslation::fileTranslationSet(const QString& path, SaveContext& save,
                                                            quint32 fileId, const QString& type) {
  if (path.isNull()) return {};
  auto* file = save.create<FileTranslation>();
  file->setFileId(fileId);
  file->setType(type);
  file->setFilePath(QString(path).remove(files::applicationDocumentsDirectory()));
  const QFileInfo info(path);
  file->setName(isOffline(type) ? info.fileName() : info.completeBaseName());
  if (type == "png") file->setThumbFilePath(thumbnailPathOf(*file, save));
  file->setSize(qint64(files::fileSize(path)));
  return {file};
}

FileTranslation* FileTranslation::copy(SaveContext& save) const {
  auto* file = save.create<FileTranslation>();
  file->setType(type());
  file->setFileId(fileId());
  file->setFilePath(filePath());
  file->setSize(size());
  file->setOffset(offset());
  file->setThumbFilePath(thumbFilePath());
  file->setUnRead(unRead());
  file->setDuplicateTag(duplicateTag());
  file->setName(name());
  return file;
}

QList<quint32> FileTranslation::createFileIds(quint32 count) {
  if (count == 0) return {};
  QList<quint32> ids;
  quint32 first = getGlobalFileId(count);
  for (quint32 i = 0; i < count; ++i) ids.append(first + i);
  return ids;
}

quint32 FileTranslation::getGlobalFileId(quint32 count) { return FileIds::shared().take(count); }
void FileTranslation::keepClearOf(quint32 fileId) { FileIds::shared().keepClearOf(fileId); }
void FileTranslation::reserveFileIds() { FileIds::shared().reserve(); }
void FileTranslation::handBackFileIds() { FileIds::shared().handBack(); }

QString FileTranslation::absolutePath() const { return files::fullPathOfFile(filePath()); }

QString FileTranslation::tmpFilePath() const {
  const QString path = absolutePath();
  return path.isNull() ? path : path + ".tmp";
}

QString FileTranslation::absoluteThumbPath() const {
  if (!thumbFilePath().isEmpty()) return files::fullPathOfFile(thumbFilePath());
  if (filePath().isEmpty()) return {};
  return files::fullPathOfFile(Accountx::currentAccount()->filePathWithKFolder("thumb") + '/' +
                               QFileInfo(filePath()).fileName());
}

QString FileTranslation::fileDir() const {
  if (isOfflineFile()) return Accountx::currentAccount()->filePathWithKFolder(folderFor(name()).name);
  return filePath().isEmpty() ? QString() : QFileInfo(filePath()).path();
}

Image FileTranslation::fileImage() const {
  static const QStringList folders = {"doc", "fileImage", "video", "music", "other"};
  return icon(name(), std::max(0, int(folders.indexOf(QFileInfo(fileDir()).fileName()))));
}

Image FileTranslation::byExtenstionReturnFileImage() const { return icon(name(), folderFor(name()).icon); }

bool FileTranslation::isOfflineFile() const { return isOffline(type()); }
bool FileTranslation::isCircleFile() const { return type() == "circleImage"; }

bool FileTranslation::isAllFileUpload() const {
  const Predicate isUnfinished =
      chat() ? Predicate("type = %@ and chat = %@ and chat.state & %d = 0 and chat.state & %d > 0", type(),
                         chat(), kChatStateFileTransmited, kChatStateSend)
             : Predicate("type = %@ and sId = %lld and state & %d = 0 and state & %d > 0", type(), sId(),
                         kChatStateFileTransmited, kChatStateSend);
  int count = 0;
  accountStore().read([&](ObjectContext& context) { count = context.count<FileTranslation>(isUnfinished); });
  return count == 0;
}

QStringList FileTranslation::attachinfo(const QList<FileTranslation*>& files) {
  QStringList texts;
  for (auto* file : files) {
    texts.append(
        QString("%1|%2|%3|%4").arg(file->fileId()).arg(file->size()).arg(file->height()).arg(file->width()));
  }
  return texts;
}

QString FileTranslation::operationName() const {
  return nameOfOperation(*this, "UploadFileOperation", "DownLoadFileOperation");
}

QString FileTranslation::attachOperationName(bool isThumb) const {
  return (isThumb ? "thumb" : "") +
         nameOfOperation(*this, "AttachUploadOperation", "AttachDownloadOperation");
}

std::shared_ptr<Operation> FileTranslation::operation() const {
  return ThreadManager::operationWithName(operationName(), offline_file_queues::of(*this));
}

void FileTranslation::cancelOperation(OperationQueue& queue) const {
  if (auto operation = ThreadManager::operationWithName(operationName(), queue)) operation->cancel();
}

std::shared_ptr<Operation> FileTranslation::createOperation() const {
  cancelOperation(offline_file_queues::of(*this));
  if (chat() && chat()->state() & kChatStateSend) return std::make_shared<UploadFileOperation>(*this);
  return std::make_shared<DownLoadFileOperation>(*this);
}

void FileTranslation::pause() const {
  cancelOperation(offline_file_queues::of(*this));
  ChatAttachRecvList::getInstance().removeOne(*this);
  // One that has only waited for its turn tells nobody of its end.
  accountStore().save([&](SaveContext& save) {
    auto* row = save.take(this);
    if (!row || row->state() & kChatStateDelete) return;
    const bool isMoved = row->state() & kChatStateFileTransmited;
    const bool isUntold = isMoved && (row->state() & (kChatStateSend | kChatStateSucc)) == kChatStateSend;
    row->setState((row->state() | (isMoved ? 0 : kChatStatePause) | (isUntold ? kChatStateFail : 0)) &
                  ~kChatStateWaiting);
  });
}

void FileTranslation::checkThumbImageDownload(std::weak_ptr<AttachDownloadOperationDelegate> delegate) const {
  if (!thumbFilePath().isEmpty() && files::fileExist(thumbFilePath())) return;
  const Person* user = Accountx::currentAccount()->person();
  if (!user || !user->isOnline()) return;
  ChatAttachRecvList::getInstance().push(*this, ChatAttachObject::kThumb, std::move(delegate));
}

bool FileTranslation::isOnItsWay() const {
  const auto offline = operation();
  return (offline && !offline->isCancelled()) ||
         ChatAttachRecvList::getInstance().downloadingOrWaiting(*this) ||
         ChatAttachSendList::getInstance().uploadingOrWaiting(fileId());
}

void FileTranslation::willSave() {
  // A conversation has a row of its own for the file of its latest message: both are read or neither.
  auto* conversation = chat() ? chat()->conversation() : nullptr;
  if (conversation && conversation->logTime() == chat()->logTime()) {
    for (auto* file : conversation->fileTranslations()) {
      if (file->filePath() == filePath()) file->setUnRead(unRead());
    }
  }
  StoredObject::willSave();
}
