#include "store/feed/cover_service.h"

#include "api/account_events.h"
#include "api/services/other_service.h"
#include "platform/base/main_queue.h"
#include "platform/base/notification_center.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/records/trans_ack2.h"
#include "store/account/account_store.h"
#include "store/conversations/chat_state.h"
#include "store/feed/dong_tai_service.h"
#include "store/feed/dongtai_cover.h"
#include "store/feed/feed_rows.h"
#include "store/feed/records/get_dongtai_background_result.h"
#include "transfer/attach_download_operation_delegate.h"
#include "transfer/attachments/chat_attach_recv_list.h"
#include "transfer/attachments/chat_attach_send_list.h"
#include "transfer/file_translation.h"
#include "utilities/files.h"
#include "utilities/prepared_picture.h"

// A cover's row names the file that is shown; its FileTranslation may be on the way to the next one. The row
// takes the server's time only when that file is in place, so a download that fails is tried again.
namespace {

constexpr qint16 kUnfinished = 0, kInPlace = 1;

// The server's times of the covers that are being downloaded, by person.
QHash<qint64, quint32>& comingTimes() {
  static QHash<qint64, quint32> times;
  return times;
}

qint64 userId() { return Accountx::currentAccount()->personId(); }

DongtaiCover* coverOf(qint64 personId, ObjectContext& context) {
  return context.first<DongtaiCover>({"personId = %lld", personId});
}

FileTranslation* fileOf(qint64 personId, ObjectContext& context) {
  return context.first<FileTranslation>({"type = %@ and sId = %lld", feed::kCircleCover, personId});
}

bool isStillToUpload(const FileTranslation& file) {
  return (file.state() & kChatStateSend) && !(file.state() & kChatStateFileTransmited);
}

QString pathFor(qint64 fileId) {
  return Accountx::currentAccount()->filePathWithKFolder("circle/headerImage") +
         QString("/%1.png").arg(fileId);
}

// Makes the person's rows stand for that file, which is to go this way.
DongtaiCover& aimAt(qint64 personId, qint64 fileId, qint64 size, ChatState way, SaveContext& save) {
  DongtaiCover* cover = coverOf(personId, save);
  if (!cover) cover = save.create<DongtaiCover>();
  cover->setPersonId(personId);
  cover->setFileId(fileId);
  FileTranslation* file = fileOf(personId, save);
  if (!file || file->fileId() != fileId) {
    if (file) save.remove(file);  // a transfer that still runs for it ends with it
    file = save.create<FileTranslation>();
    file->setType(feed::kCircleCover);
    file->setSId(personId);
    file->setFileId(fileId);
    file->setSize(size);
    file->setName(QString("%1.png").arg(fileId));
    file->setFilePath(pathFor(fileId));
    file->setThumbFilePath("");
  }
  file->setState(way | kChatStateWaiting);
  return *cover;
}

void didReplace(qint64 personId, const QString& oldPath, const QString& newPath) {
  if (!oldPath.isEmpty() && oldPath != newPath) files::deleteFile(oldPath);
  postNotification(kDongtaiCoverDidChangeNotification, personId);
}

void attachDownload(FileTranslation* file, int process) {
  if (process != 100) return;
  const qint64 personId = file->sId();
  QString oldPath;
  const SaveResult result = accountStore().save([&](SaveContext& save) {
    DongtaiCover* cover = coverOf(personId, save);
    if (!cover || cover->fileId() != file->fileId()) return;
    oldPath = cover->filePath();
    cover->setFilePath(file->filePath());
    cover->setState(kInPlace);
    cover->setUpdateTime(std::max<double>(cover->updateTime(), comingTimes().take(personId)));
  });
  if (!result.isFailure()) didReplace(personId, oldPath, file->filePath());
}

void download(qint64 personId) {
  static const auto answers = std::make_shared<AttachDownloadOperationDelegate>(
      AttachDownloadOperationDelegate{.attachDownload = attachDownload});
  if (const FileTranslation* file = fileOf(personId, accountStore().main())) {
    ChatAttachRecvList::getInstance().push(*file, ChatAttachObject::kCover, answers);
  }
}

// The server is told at once, without waiting for the upload.
void upload() {
  const FileTranslation* file = fileOf(userId(), accountStore().main());
  if (!file) return;
  ChatAttachSendList::getInstance().push(*file);
  DongTaiService::dongtaiBackgroundSet(file->fileId(), file->filePath());
}

void getDongtaiBackGroundCallBack(const GetDongtaiBackgroundResult& answer) {
  if (answer.fileid == 0 || answer.updatetime == 0) return;
  ObjectContext& store = accountStore().main();
  const DongtaiCover* cover = coverOf(answer.contactid, store);
  const FileTranslation* file = fileOf(answer.contactid, store);
  // What the user has just chosen is newer than anything that the server can know.
  if (cover && file && (file->state() & kChatStateSend) &&
      (cover->state() == kUnfinished || isStillToUpload(*file))) {
    if (cover->fileId() != answer.fileid || isStillToUpload(*file)) return;
  }
  const bool isInPlace =
      cover && cover->filePath() == pathFor(answer.fileid) && files::fileExist(cover->filePath());
  const bool isOutdated =
      cover && cover->fileId() != answer.fileid && answer.updatetime <= cover->updateTime();
  const bool isComing = !isInPlace && file && file->fileId() == answer.fileid &&
                        ChatAttachRecvList::getInstance().downloadingOrWaiting(*file);
  if (isOutdated || isComing) return;

  const SaveResult result = accountStore().save([&](SaveContext& save) {
    if (!isInPlace)
      return void(aimAt(answer.contactid, answer.fileid, answer.filesize, kChatStateRecv, save));
    DongtaiCover* row = save.take(cover);
    row->setState(kInPlace);
    row->setUpdateTime(std::max<double>(row->updateTime(), answer.updatetime));
  });
  if (isInPlace || result.isFailure()) return;
  comingTimes().insert(answer.contactid, answer.updatetime);
  download(answer.contactid);
}

void setDongtaiBackGroundCallBack(const TransAck2& answer) {
  if (answer.state != 0) return;
  accountStore().save([&](SaveContext& save) {
    DongtaiCover* cover = coverOf(userId(), save);
    if (!cover) return;
    cover->setState(kInPlace);
    cover->setUpdateTime(answer.update_time);
  });
}

template <class Record>
Observation observeAnswer(const QString& name, void (*handle)(const Record&)) {
  return observe(name, [handle](const Notification& notice) {
    if (const auto record = notice.object.value<std::shared_ptr<Record>>()) handle(*record);
  });
}

}  // namespace

void CoverService::prepare() {
  static const Observation gets =
      observeAnswer(kGetDongtaiBackgroundResultNotification, getDongtaiBackGroundCallBack);
  static const Observation sets =
      observeAnswer(kSetDongtaiBackgroundResultNotification, setDongtaiBackGroundCallBack);
  // One that was chosen without a network has reached nobody.
  account_events::didComeOnline.add([](const Accountx::Ptr&) { dongtaiBackgroundReload(); });
  account_events::didReturnToLogin.add([](const Accountx::Ptr&) { comingTimes().clear(); });
}

QString CoverService::pathOf(qint64 personId) {
  const DongtaiCover* cover = coverOf(personId, accountStore().main());
  return cover ? files::fullPathOfFile(cover->filePath()) : QString();
}

void CoverService::ask(qint64 personId) { DongTaiService::dongtaiBackgroundGet(personId); }

// The old picture goes only when the new one is written and stored.
bool CoverService::dongtaiBackgroundSet(const QByteArray& jpeg) {
  const quint32 fileId = FileTranslation::createFileId();
  const QString path = pathFor(fileId);
  if (jpeg.isEmpty() || !PreparedPicture{.data = jpeg}.write(files::fullPathOfFile(path))) return false;
  QString oldPath;
  const SaveResult result = accountStore().save([&](SaveContext& save) {
    DongtaiCover& cover = aimAt(userId(), fileId, jpeg.size(), kChatStateSend, save);
    oldPath = cover.filePath();
    cover.setFilePath(path);
    cover.setState(kUnfinished);
    cover.setUpdateTime(0);
  });
  if (!result.saved) {
    files::deleteFile(path);
    return false;
  }
  runOnMain(forThisAccount([oldPath, path] {
    didReplace(userId(), oldPath, path);
    upload();
  }));
  return true;
}

void CoverService::dongtaiBackgroundReload() {
  ObjectContext& store = accountStore().main();
  const DongtaiCover* cover = coverOf(userId(), store);
  const FileTranslation* file = fileOf(userId(), store);
  if (!cover || !file || (cover->state() == kInPlace && !isStillToUpload(*file))) return;
  const bool isOwnFile = file->state() & kChatStateSend;
  accountStore().save([&](SaveContext& save) {
    save.take(file)->setState((isOwnFile ? kChatStateSend : kChatStateRecv) | kChatStateWaiting);
  });
  isOwnFile ? upload() : download(userId());
}
