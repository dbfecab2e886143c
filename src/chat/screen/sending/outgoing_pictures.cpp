#include "chat/screen/sending/outgoing_pictures.h"

#include "api/accountx.h"
#include "chat/media/paging/shown_picture.h"
#include "chat/screen/sending/message_sender.h"
#include "platform/base/localized.h"
#include "platform/base/main_queue.h"
#include "platform/base/signal.h"
#include "platform/base/thread_manager.h"
#include "platform/base/timer.h"
#include "platform/device/photos/picture_file.h"
#include "platform/views/tree/image_view.h"
#include "transfer/file_translation.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/files.h"
#include "utilities/images.h"
#include "utilities/prepared_picture.h"

#include <QFileInfo>
#include <QScopeGuard>

namespace {

using outgoing_pictures::Sender;

constexpr double kAlbumQuality = 0.75;
// A picture on a network drive may take minutes to be read, and one that is out of reach never is.
constexpr double kPatience = 3, kLongestAtTheEnd = 10;  // seconds

// Writes picture number `index`; on a worker.
using Write = std::function<bool(int index, const QString& path, const QString& thumbPath)>;

// The ends of the pictures that are being written, each its own. Main thread.
std::vector<Signal>& underWay() {
  static std::vector<Signal> ends;
  return ends;
}

// What is written meanwhile would stand above the pictures, so the screens wait a little.
void showAtWork(const Signal& end) {
  HPProgressHUD::showWithStatus(localized("准备中..."));
  runAfter(kPatience, [end] {
    if (!end.isSet() && HPProgressHUD::isVisible())
      HPProgressHUD::showWithStatus(localized("准备中..."), HPProgressHUD::Mask::kNone);
  });
}

// Without a first id it takes new ones, and shows that it is at work. Each picture becomes a message as soon
// as it is written, so that little is lost whatever happens.
void prepareAndSend(const Sender& sender, int count, Write write, std::optional<quint32> givenId = {},
                    std::function<void(bool isSent)> didEnd = {}) {
  const auto ends = std::vector<Signal>(size_t(count));
  if (!givenId) showAtWork(ends.back());
  std::erase_if(underWay(), &Signal::isSet);
  underWay().insert(underWay().end(), ends.begin(), ends.end());
  ThreadManager::executeInBackgroundWithBlock([=, account = Accountx::currentAccount()] {
    const auto ending = qScopeGuard([&ends] { std::ranges::for_each(ends, &Signal::set); });
    const quint32 firstId = givenId ? *givenId : FileTranslation::getGlobalFileId(quint32(count));
    int written = 0;
    for (int i = 0; i < count; ++i) {
      const quint32 id = firstId + quint32(i);
      const QString name = QString("/%1_%2.png").arg(account->personId()).arg(id);
      const QString path = account->absoluteFilePathWithKFolder("image") + name;
      const QString thumbPath = account->absoluteFilePathWithKFolder("thumb") + name;
      const bool isWritten = write(i, path, thumbPath);
      written += isWritten;
      runOnMain([=] {
        const bool isSent = isWritten && sender->sendPicWithPath(path, id);
        if (!isSent) files::deleteFiles({path, thumbPath});
        if (didEnd) didEnd(isSent);
      });
      ends[size_t(i)].set();
    }
    if (written < count) {
      HPProgressHUD::showErrorWithStatus(localized(written == 0 ? "图片未能发送" : "部分图片未能发送"), 2);
    } else if (!givenId) {
      HPProgressHUD::dismiss();
    }
  });
}

}  // namespace

void outgoing_pictures::finish() {
  for (const Signal& end : std::exchange(underWay(), {})) {
    if (!end.wait(kLongestAtTheEnd)) break;
  }
  MainQueue::shared().runPending();
}

void outgoing_pictures::compressAndSend(const Sender& sender, const QImage& image) {
  prepareAndSend(sender, 1, [image](int, const QString& path, const QString& thumbPath) {
    return PreparedPicture::of(image).write(path, thumbPath);
  });
}

void outgoing_pictures::sendDoodle(const Sender& sender, const QImage& image,
                                   std::function<void(bool isSent)> didEnd) {
  const auto write = [image](int, const QString& path, const QString& thumbPath) {
    return PreparedPicture::of(image, image.size()).write(path, thumbPath);
  };
  prepareAndSend(sender, 1, write, {}, std::move(didEnd));
}

void outgoing_pictures::compressAndSend(const Sender& sender, const QString& path, double rotation) {
  const QString source = files::fullPathOfFile(path), folder = QFileInfo(source).path();
  if (folder == Accountx::absoluteImagePath() || folder == Accountx::absoluteThumbPath()) {
    sender->sendPicWithPath(source, FileTranslation::createFileId());
    return;
  }
  prepareAndSend(sender, 1, [source, rotation](int, const QString& target, const QString& thumbPath) {
    const int side = int(PreparedPicture::room(picture_file::size(source)).width());
    auto picture = PreparedPicture::of(images::rotateInRadians(images::read(source, side), rotation));
    const QByteArray content = files::read(source).value_or(QByteArray());
    if (AnimatedImage::isAnimation(content)) picture.data = content;
    return picture.write(target, thumbPath);
  });
}

bool outgoing_pictures::writeAsset(const PhotoAsset& asset, bool isNormalImage, const QString& path,
                                   const QString& thumbPath) {
  const QSizeF small(PreparedPicture::kThumbnailSide, PreparedPicture::kThumbnailSide);
  const bool goesAsItIs = isNormalImage || ShownPicture::isGif(asset.path);  // else it no longer moved
  const QImage picture = asset.picture(goesAsItIs ? small : PreparedPicture::room(asset.pixelSize()));
  if (picture.isNull()) return false;
  const PreparedPicture prepared{
      .data = goesAsItIs ? asset.data() : images::jpegAtQuality(picture, kAlbumQuality),
      .thumbnail =
          images::jpegAtQuality(images::thumbnailWithImageWithoutScale(picture, small), kAlbumQuality)};
  return prepared.write(path, thumbPath);
}

void outgoing_pictures::sendAssets(const Sender& sender, const std::vector<PhotoAsset>& assets,
                                   bool isNormalImage) {
  if (assets.empty()) return;
  prepareAndSend(sender, int(assets.size()), [=](int index, const QString& path, const QString& thumbPath) {
    return writeAsset(assets[size_t(index)], isNormalImage, path, thumbPath);
  });
}

void outgoing_pictures::sendEmoticon(const Sender& sender, const QString& path, quint32 fileId) {
  const QString thumb = Accountx::currentAccount()->absoluteFilePathWithKFolder("emotionThumb") + '/' +
                        QFileInfo(path).fileName();
  const auto copy = [path, thumb](int, const QString& target, const QString& thumbPath) {
    const QByteArray data = files::read(path).value_or(QByteArray());
    return PreparedPicture{.data = data, .thumbnail = files::read(thumb).value_or(data)}.write(target,
                                                                                               thumbPath);
  };
  prepareAndSend(sender, 1, copy, fileId);
}
