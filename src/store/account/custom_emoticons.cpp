#include "store/account/custom_emoticons.h"

#include "api/accountx.h"
#include "platform/base/clock.h"
#include "platform/base/main_queue.h"
#include "platform/base/notification_center.h"
#include "platform/views/tree/image_view.h"
#include "utilities/files.h"
#include "utilities/images.h"
#include "utilities/prepared_picture.h"

#include <mutex>
#include <QDir>

namespace {

constexpr qint64 kLargest = 5 << 20;  // that can be sent

PreparedPicture encoded(const QString& path, double rotation) {
  const QByteArray content = files::read(path).value_or(QByteArray());
  if (AnimatedImage::isAnimation(content)) return {content, content, {}};
  return PreparedPicture::of(images::rotateInRadians(images::read(path, PreparedPicture::kSide), rotation));
}

// The list is sorted by when files were changed last.
bool write(const QString& path, const QByteArray& data, const QDateTime& time) {
  if (!files::writeAtomically(path, data)) return false;
  QFile file(path);
  return file.open(QIODevice::ReadWrite) && file.setFileTime(time, QFileDevice::FileModificationTime);
}

}  // namespace

QList<custom_emoticons::Item> custom_emoticons::all() {
  const auto account = Accountx::currentAccount();
  const QDir folder(account->absoluteFilePathWithKFolder("emotion"));
  const QDir thumbs(account->absoluteFilePathWithKFolder("emotionThumb"));
  QList<Item> items;
  if (account->account().isEmpty()) return items;
  for (const QString& name : folder.entryList(QDir::Files, QDir::Time)) {
    if (name.endsWith(".tmp")) continue;
    const QString path = folder.filePath(name);
    items.append({path, thumbs.exists(name) ? thumbs.filePath(name) : path});
  }
  return items;
}

custom_emoticons::Added custom_emoticons::add(const QString& picturePath, double rotation) {
  static std::mutex adding;  // names are given out one after the other
  const PreparedPicture picture = encoded(picturePath, rotation);
  const auto account = Accountx::currentAccount();
  if (account->account().isEmpty() || picture.isNull() || picture.data.size() > kLargest)
    return Added::kFailed;

  std::lock_guard lock(adding);
  if (all().size() >= kMost) return Added::kFull;
  const QDir folder(account->absoluteFilePathWithKFolder("emotion"));
  const QDir thumbs(account->absoluteFilePathWithKFolder("emotionThumb"));
  if (!files::createFolder(folder.path()) || !files::createFolder(thumbs.path())) return Added::kFailed;
  const QString pattern = AnimatedImage::isAnimation(picture.data) ? "%1_%2.gif" : "%1_%2.png";
  auto second = qint64(Clock::shared().since1970());
  const auto name = [&] { return pattern.arg(account->personId()).arg(second); };
  while (folder.exists(name())) ++second;
  const QDateTime time = QDateTime::fromSecsSinceEpoch(second);
  write(thumbs.filePath(name()), picture.thumbnail, time);  // the picture serves without it as well
  if (!write(folder.filePath(name()), picture.data, time)) {
    files::deleteFile(thumbs.filePath(name()));
    return Added::kFailed;
  }
  runOnMain([] { postNotification(kDidChange); });
  return Added::kYes;
}
