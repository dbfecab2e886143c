#include "transfer/file_places.h"

#include "directory/person.h"
#include "platform/objects/object_context.h"
#include "store/conversations/base_chat.h"
#include "transfer/file_translation.h"
#include "utilities/files.h"

#include <algorithm>
#include <QFileInfo>

namespace {

const QString kPartialEnding = ".tmp";

bool isFree(const FileTranslation& file, const QString& path, bool isThumb) {
  const auto owners =
      file.context().find<FileTranslation>({isThumb ? "thumbFilePath = %@" : "filePath = %@", path});
  if (!owners.isEmpty()) {
    using file_places::Identity;
    return std::ranges::all_of(owners,
                               [&](const auto* owner) { return Identity(*owner).isOneWith(Identity(file)); });
  }
  // A video has its place before it is fetched, and whatever stands there would be played in its stead.
  return !file.isOfflineFile() || !(files::fileExist(path) || file_places::crossesPartial(file, path));
}

}  // namespace

file_places::Identity::Identity(const FileTranslation& file) : fileId(file.fileId()), sId(file.sId()) {
  const BaseChat* message = file.chat();
  if (message && message->conversation() && message->sender()) senderId = message->sender()->personId();
}

bool file_places::Identity::isOneWith(const Identity& other) const {
  return fileId == other.fileId && sId == other.sId &&
         (senderId == 0 || other.senderId == 0 || senderId == other.senderId);
}

QString file_places::numbered(const QString& name, int number) {
  if (number == 0) return name;
  const QFileInfo info(name);
  const QString extension = info.suffix().isEmpty() ? QString() : '.' + info.suffix();
  return info.completeBaseName() + '(' + QString::number(number) + ')' + extension;
}

bool file_places::crossesPartial(const FileTranslation& file, const QString& path) {
  QStringList paths{path + kPartialEnding};
  if (path.endsWith(kPartialEnding)) paths.append(path.chopped(kPartialEnding.size()));
  return files::fileExist(paths.first()) ||
         file.context().count<FileTranslation>({"filePath in %@", paths}) > 0;
}

QString file_places::forAttachment(const FileTranslation& file, const QString& folder, const QString& name,
                                   bool isThumb) {
  for (int number = 0;; ++number) {
    const QString path = folder + '/' + numbered(name, number);
    if (isFree(file, path, isThumb)) return path;
  }
}
