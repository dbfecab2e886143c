#include "chat/media/browser/vb_photo.h"

#include "api/accountx.h"
#include "api/singleton_object.h"
#include "chat/screen/rows/message_files.h"
#include "directory/person.h"
#include "platform/base/notification_center.h"
#include "platform/base/thread_manager.h"
#include "platform/objects/save_context.h"
#include "platform/views/controls/progress_ring.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "transfer/attachments/chat_attach_recv_list.h"
#include "transfer/file_translation.h"
#include "transfer/offline_files/down_load_file_operation.h"
#include "transfer/offline_files/offline_file_queues.h"
#include "utilities/files.h"
#include "utilities/images.h"

#include <cmath>

namespace {

using message_files::isEdited;

bool isComplete(const FileTranslation& file) {
  return isEdited(file) ||
         (!file.filePath().isEmpty() && qint64(files::fileSize(file.absolutePath())) >= file.size());
}

bool isOwn(const FileTranslation& file) { return file.state() & kChatStateSend; }

void startOfflineFile(FileTranslation& file, const std::weak_ptr<AttachDownloadOperationDelegate>& delegate) {
  auto operation = file.operation();
  const bool isNew = !operation;
  if (isNew) {
    accountStore().save([id = file.objectID()](SaveContext& save) {
      if (auto* row = save.object<FileTranslation>(id)) {
        row->setState((row->state() | kChatStateWaiting) & ~kChatStatePause);
      }
    });
    operation = file.createOperation();
  }
  if (auto* download = dynamic_cast<DownLoadFileOperation*>(operation.get())) download->setDelegate(delegate);
  if (isNew && operation) ThreadManager::addOperation(operation, offline_file_queues::of(file));
}

}  // namespace

VBPhoto::Ptr VBPhoto::photoWithImage(const QImage& image) {
  const auto photo = std::make_shared<VBPhoto>();
  photo->givenImage_ = image;
  photo->image_ = ShownPicture::of(image);
  return photo;
}

VBPhoto::Ptr VBPhoto::photoWithFilePath(const QString& path) {
  const auto photo = std::make_shared<VBPhoto>();
  photo->setPhotoPath(path);
  return photo;
}

VBPhoto::Ptr VBPhoto::photowithFiletranslation(FileTranslation* file) {
  const auto photo = std::make_shared<VBPhoto>();
  photo->file_ = file;
  photo->adoptWholeFile();
  return photo;
}

FileTranslation* VBPhoto::filetranslation() const { return file_ && !file_->isGone() ? file_ : nullptr; }

void VBPhoto::adoptWholeFile() {
  const FileTranslation* file = filetranslation();
  if (!file || !files::fileExist(file->absolutePath())) return;
  const auto size = qint64(files::fileSize(file->absolutePath()));
  if (size != file->size() && !isEdited(*file)) return;
  setPhotoPath(file->absolutePath());
  fileSize_ = size;
}

void VBPhoto::setPhotoPath(const QString& path) {
  photoPath_ = path;
  isGif = ShownPicture::isGif(path);
}

double VBPhoto::rotation() const { return rotationCount * M_PI_2; }

// Loading.

void VBPhoto::loadUnderlyingImageAndNotify() {
  if (std::exchange(loadingInProgress_, true)) return;
  if (image_.isNull()) image_ = ShownPicture::of(givenImage_);
  if (!image_.isNull()) return imageLoadingComplete();
  if (photoPath_.isEmpty()) adoptWholeFile();  // it may have come for somebody else
  if (!photoPath_.isEmpty()) return loadImageFromFileAsync();
  if (!filetranslation()) imageLoadingComplete();
}

void VBPhoto::loadImageFromFileAsync() {
  load_.start([path = photoPath_] { return ShownPicture::read(path); },
              [this](const ShownPicture& picture) {
                const auto kept = shared_from_this();
                image_ = picture;
                if (picture.isNull() && fetchDamagedPictureAgain()) return;
                imageLoadingComplete();
              });
}

void VBPhoto::imageLoadingComplete() {
  loadingInProgress_ = false;
  if (!image_.isNull()) preview_ = {};
  followFileState();
  postNotification(kVBPhotoLoadingDidEndNotification, QVariant::fromValue(quintptr(this)));
}

void VBPhoto::followFileState() {
  if (const auto* file = filetranslation()) isLongPressedSupported = file->state() & kChatStateFileTransmited;
}

void VBPhoto::unloadUnderlyingImage() {
  load_.cancel();
  loadingInProgress_ = false;
  image_ = preview_ = {};
}

ShownPicture VBPhoto::substituteImage() const {
  if (!image_.isNull()) return image_;
  if (!preview_.isNull()) return preview_;
  const FileTranslation* file = filetranslation();
  const ShownPicture thumbnail = file ? ShownPicture::readStill(file->absoluteThumbPath()) : ShownPicture();
  return thumbnail.isNull() ? ShownPicture::named("blue122/dialogue_img") : thumbnail;
}

void VBPhoto::forceSetUnderlyingImage() {
  if (!image_.isNull()) return;
  const FileTranslation* file = filetranslation();
  if (!photoPath_.isEmpty()) {
    preview_ = ShownPicture::whileReading(
        photoPath_, [&] { return file ? images::read(file->absoluteThumbPath()) : thumbnail; });
    // The other frames of an animation are read meanwhile.
    if (preview_.isNull()) (isGif ? preview_ : image_) = ShownPicture::readStill(photoPath_);
    return followFileState();
  }
  constexpr qint64 kQuicklyRead = 819200;
  if (file && (file->size() <= kQuicklyRead || !files::fileExist(file->absoluteThumbPath()))) {
    preview_ = ShownPicture::readStill(file->absolutePath());
  }
}

std::function<QImage()> VBPhoto::wholeImageReader() const {
  if (givenImage_.isNull() && photoPath_.isEmpty()) return {};
  return [given = givenImage_, path = photoPath_, angle = rotation()] {
    return images::rotateInRadians(given.isNull() ? images::read(path) : given, angle);
  };
}

// Fetching.

bool VBPhoto::mayDownload() const {
  const FileTranslation* file = filetranslation();
  const Person* user = Accountx::currentAccount()->person();
  if (!file || !user || !user->isOnline()) return false;
  if (!file->isOfflineFile() || !file->chat()) return true;
  if (isOwn(*file)) return false;  // the servers keep it for its receivers
  const BaseChat* conversation = file->chat()->conversation();
  if ((conversation ? conversation : file->chat())->isClosed()) return false;
  return SingletonObject::getWNetWorkStatus() != 0;
}

bool VBPhoto::downloadIfNeed() {
  if (!mayDownload() || isComplete(*filetranslation())) return false;
  download();
  return true;
}

void VBPhoto::download() {
  FileTranslation* file = filetranslation();
  if (!download_) {
    download_ = std::make_shared<AttachDownloadOperationDelegate>();
    download_->attachDownload = [this](FileTranslation* row, int process) {
      attachDownload(row->fileId(), process);
    };
    download_->attachDownloadServerNoFile = [this](FileTranslation*) { imageLoadingComplete(); };
  }
  if (file->isOfflineFile()) {
    if (file->chat()) startOfflineFile(*file, download_);
    return;
  }
  auto& list = ChatAttachRecvList::getInstance();
  if (const auto entry = list.objectForDownloadingOrWaiting(*file)) {
    // It may be the thumbnail, which its row waits for as well. The picture follows.
    entry->follow(download_);
    entry->tryCount = 0;
    return list.push(entry);
  }
  const auto entry = std::make_shared<ChatAttachObject>(*file, ChatAttachObject::kPicture, download_);
  asked_ = entry;
  list.push(entry);
}

void VBPhoto::withdrawDownload() {
  const auto entry = asked_.lock();
  const bool isWantedElsewhere = entry && entry->delegates.size() > 1;
  if (!entry || isWantedElsewhere) return;
  auto& list = ChatAttachRecvList::getInstance();
  list.withdraw(entry);
  list.postpone(entry);
}

void VBPhoto::attachDownload(qint64 fileId, int process) {
  const FileTranslation* file = filetranslation();
  if (!file || file->fileId() != fileId) return;
  if (process == 100 && !isComplete(*file)) {  // that was its thumbnail
    return runOnMain([self = weak_from_this()] {
      const auto kept = self.lock();
      if (!kept) return;
      kept->downloadIfNeed();
      postNotification(kVBPhotoThumbnailDidComeNotification, QVariant::fromValue(quintptr(kept.get())));
    });
  }
  if (const auto ring = spinner.lock()) ring->setProgress(process / 100.0, true);
  if (process < 100) return;
  setPhotoPath(file->absolutePath());
  if (loadingInProgress_ || !spinner.expired()) loadImageFromFileAsync();
}

// Once, and what is there stays until another has come whole: the server may have none any more. A picture
// that was sent as a file stays in any case, since other programs may know it.
bool VBPhoto::fetchDamagedPictureAgain() {
  const FileTranslation* file = filetranslation();
  if (!mayDownload() || isOwn(*file) || file->isOfflineFile() || std::exchange(wasFetchedAgain_, true))
    return false;
  setPhotoPath({});
  download();
  return true;
}
