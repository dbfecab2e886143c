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

const Person* senderOfMessage(const FileTranslation& file) {
  return file.chat() && file.chat()->conversation() ? file.chat()->sender() : nullptr;
}

// Each sender counts his ids by the clock, so two may have the same.
bool areOneFile(const FileTranslation& one, const FileTranslation& other) {
  const Person *first = senderOfMessage(one), *second = senderOfMessage(other);
  return one.fileId() == other.fileId() && one.sId() == other.sId() && (!first || !second || first == second);
}

bool isFree(const FileTranslation& file, const QString& path, bool isThumb) {
  const auto owners =
      file.context().find<FileTranslation>({isThumb ? "thumbFilePath = %@" : "filePath = %@", path});
  if (!owners.isEmpty()) {
    return std::ranges::all_of(owners, [&](const auto* owner) { return areOneFile(*owner, file); });
  }
  // A video has its place before it is fetched, and whatever stands there would be played in its stead.
  return !file.isOfflineFile() || !(files::fileExist(path) || file_places::crossesPartial(file, path));
}

}  // namespace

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
