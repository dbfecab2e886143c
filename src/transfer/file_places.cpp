#include "transfer/file_places.h"

#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "transfer/file_translation.h"
#include "utilities/files.h"

#include <algorithm>
#include <QFileInfo>
#include <QRegularExpression>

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
  // What a deleted message has left there would be shown or played in its stead. Of these files, only a video
  // lies among those that the user puts there.
  return !files::fileExist(path) && !(file.isOfflineFile() && file_places::crossesPartial(file, path));
}

// A file that is still to be fetched has its place already.
bool isTaken(const FileTranslation& file, SaveContext& save) {
  return files::fileExist(file.absolutePath()) || file_places::crossesPartial(file, file.filePath()) ||
         save.count<FileTranslation>({"filePath = %@ and self != %@", file.filePath(), &file}) > 0;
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

// Programs know a packed archive and the parts of a divided one by the whole of their endings.
QString file_places::numbered(const QString& name, qint64 number) {
  if (number == 0) return name;
  static const QRegularExpression ending(R"((\.tar|\.part\d+)?\.[^.]+$)",
                                         QRegularExpression::CaseInsensitiveOption);
  const auto found = ending.match(name);
  return QString(name).insert(found.hasMatch() ? found.capturedStart() : name.size(),
                              '(' + QString::number(number) + ')');
}

bool file_places::crossesPartial(const FileTranslation& file, const QString& path) {
  QStringList paths{path + kPartialEnding};
  if (path.endsWith(kPartialEnding)) paths.append(path.chopped(kPartialEnding.size()));
  return files::fileExist(paths.first()) ||
         file.context().count<FileTranslation>({"filePath in %@", paths}) > 0;
}

void file_places::takeForReceived(FileTranslation& file, SaveContext& save) {
  const QString folder = file.fileDir() + '/';
  // What is shown keeps its name, but no name leads out of the folder.
  const QString name = files::safeFileName(file.name());
  auto* last =
      save.first<FileTranslation>({"name = %@ and type = %@ and self != %@", file.name(), file.type(), &file},
                                  Sort::descending("duplicateTag"));
  int number = last ? last->duplicateTag() + 1 : 0;
  file.setFilePath(folder + numbered(name, number));
  while (isTaken(file, save)) file.setFilePath(folder + numbered(name, ++number));
  file.setDuplicateTag(number);
}

bool file_places::isReserved(const QString& path) {
  const QString inDocuments = QString(path).remove(files::applicationDocumentsDirectory());
  return readStored([&](ObjectContext& store) {
    return store.count<FileTranslation>({"filePath in %@", QStringList{inDocuments, path}}) > 0;
  });
}

QString file_places::shownName(const QString& path) {
  const QString inDocuments = QString(path).remove(files::applicationDocumentsDirectory());
  const QString given = readStored([&](ObjectContext& store) {
    const auto* file =
        store.first<FileTranslation>({"filePath = %@ and type = 'afficheAttach'", inDocuments});
    return file ? file->name() : QString();
  });
  return QFileInfo(given.isEmpty() ? path : given).fileName();
}

bool file_places::isPartial(const QString& path) {
  return path.endsWith(kPartialEnding) && isReserved(path.chopped(kPartialEnding.size()));
}

file_places::Partials file_places::partialsOfMessages() {
  const Predicate isPartial("offset > 0 and chat.state & %d > 0 and chat.state & %d = 0", kChatStateRecv,
                            kChatStateFileTransmited);
  Partials partials{{}, accountStore().opening()};
  accountStore().read([&](ObjectContext& store) {
    for (const auto* file : store.find<FileTranslation>(isPartial)) {
      if (file->isOfflineFile()) partials.paths.append(file->tmpFilePath());
    }
  });
  return partials;
}

void file_places::removeAbandoned(const Partials& partials) {
  for (const QString& path : partials.paths) {
    if (!isPartial(path) && accountStore().opening() == partials.opening) files::deleteFile(path);
  }
}

QString file_places::forAttachment(const FileTranslation& file, const QString& folder, const QString& name,
                                   bool isThumb) {
  // Some senders call all their pictures the same. Then the file's id finds a place sooner than counting.
  constexpr qint64 kCounted = 3;
  for (qint64 number = 0;; number = number == kCounted ? std::max(kCounted + 1, file.fileId()) : number + 1) {
    const QString path = folder + '/' + numbered(name, number);
    if (isFree(file, path, isThumb)) return path;
  }
}
