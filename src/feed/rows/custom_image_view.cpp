#include "feed/rows/custom_image_view.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "feed/models/picture_metrics.h"
#include "platform/base/thread_manager.h"
#include "platform/views/motion/animation.h"
#include "platform/views/tree/phone.h"
#include "transfer/attachments/chat_attach_recv_list.h"
#include "transfer/file_translation.h"
#include "transfer/web_cache/view_file_loader.h"
#include "transfer/web_cache/web_pictures.h"
#include "utilities/files.h"
#include "utilities/images.h"
#include "utilities/object_cache.h"
#include "utilities/theme.h"

#include <QFile>

namespace {

// By the stored path of the file; the cost is in bytes.
ObjectCache& thumbnails() {
  static ObjectCache cache(32 << 20);
  return cache;
}

// A still picture is cut to the pixels that are shown, so that painting it is a plain copy.
std::shared_ptr<const AnimatedImage> readThumbnail(const QString& path, double scale) {
  QFile file(path);
  if (file.open(QIODevice::ReadOnly) && file.peek(3) == "GIF")
    return AnimatedImage::decode(file.readAll(), scale);
  const int side = int(picture_metrics::kSide * scale);
  const QImage whole = images::read(path, 8 * side);
  if (whole.isNull()) return nullptr;
  const int shorter = std::min(whole.width(), whole.height());
  QImage square = whole.copy((whole.width() - shorter) / 2, (whole.height() - shorter) / 2, shorter, shorter)
                      .scaled(side, side, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  square.convertTo(square.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
  square.setDevicePixelRatio(scale);
  return std::make_shared<AnimatedImage>(AnimatedImage{.frames = {{square}}});
}

QString thumbPathOf(const FileTranslation& file) { return files::fullPathOfFile(file.thumbFilePath()); }

}  // namespace

// A missing thumbnail is wanted as long as this lives: those that were scrolled past would keep the ones in
// view waiting, and whatever comes in the chats.
class CustomImageView::Request {
 public:
  Request(const FileTranslation& file, const std::function<void()>& didArrive)
      : answers_(std::make_shared<AttachDownloadOperationDelegate>()) {
    answers_->attachDownload = [didArrive](FileTranslation*, int process) {
      if (process == 100) didArrive();
    };
    // Another view may have asked for it.
    if (const auto known = list_.objectForDownloadingOrWaiting(file)) known->follow(answers_);
    file.checkThumbImageDownload(answers_);
    entry_ = list_.objectForDownloadingOrWaiting(file);
  }
  ~Request() {
    answers_.reset();
    if (const auto entry = entry_.lock(); entry && !entry->isFollowed()) list_.withdraw(entry);
  }

 private:
  ChatAttachRecvList& list_ = ChatAttachRecvList::getInstance();
  std::shared_ptr<AttachDownloadOperationDelegate> answers_;
  std::weak_ptr<ChatAttachObject> entry_;
};

CustomImageView::CustomImageView() {
  setUserInteractionEnabled(true);
  setContentMode(ContentMode::kAspectFill);
}

void CustomImageView::setFileTranslation(FileTranslation* file) {
  if (file == fileTranslation_ && hasPicture_) return;
  if (std::exchange(isFromWeb_, false)) view_file_loader::cancelCurrentImageLoad(ref(this));
  fileTranslation_ = file;
  // Until the end, so that the same file keeps its place among those that wait.
  const auto former = std::exchange(request_, nullptr);
  const auto known = file ? thumbnails().objectForKey<Picture>(file->thumbFilePath()) : std::nullopt;
  show(known.value_or(nullptr));
  if (file && !known) load();
}

void CustomImageView::setStrFileTranslation(const QString& url) {
  setFileTranslation(nullptr);
  isFromWeb_ = true;
  setClipsToBounds(true);
  web_pictures::show(ref(this), url, Image(image()), true);
}

void CustomImageView::load() {
  FileTranslation* const file = fileTranslation_;
  const QString path = thumbPathOf(*file);
  if (path.isEmpty() || !files::fileExist(path)) {
    request_ = std::make_shared<Request>(*file, [this] { load(); });
    return;
  }
  const auto picture = std::make_shared<Picture>();
  ThreadManager::executeInBackgroundWithBlock(
      [picture, path, scale = Phone::shared().scale] { *picture = readThumbnail(path, scale); },
      [view = weak(this), picture, key = file->thumbFilePath(), file] {
        if (!*picture) return;
        const auto& frames = (*picture)->frames;
        thumbnails().setObject(*picture, key,
                               double(frames.size()) * double(frames.front().image.sizeInBytes()));
        const auto kept = view.lock();
        if (kept && kept->fileTranslation_ == file) kept->show(*picture);
      });
}

void CustomImageView::show(const Picture& picture) {
  hasPicture_ = picture != nullptr;
  const bool moves = picture && picture->frames.size() > 1;
  setClipsToBounds(picture &&
                   picture->frames.front().image.width() != picture->frames.front().image.height());
  setAnimation(moves ? picture : nullptr);
  if (moves) return;
  if (picture) return setImage(picture->frames.front().image);
  const Person* user = Accountx::currentAccount()->person();
  setImage(themeImage(user && user->isOnline() ? "blue122/colleague_img" : "blue122/colleague_img_no"));
}
