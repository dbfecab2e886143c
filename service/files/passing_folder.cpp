#include "service/files/passing_folder.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>
#include <cstdlib>
#include <memory>
#include <QTemporaryDir>

namespace {

constexpr char kPrefix[] = "yarrowen-files-";

// Whoever holds a folder may remove it. The system lets go of it when the program ends, however that comes
// about.
class Hold {
 public:
  Hold(const QString& folder, bool waits)
      : file_(open(QFile::encodeName(folder).constData(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC)),
        isHeld_(file_ >= 0 && flock(file_, waits ? LOCK_EX : LOCK_EX | LOCK_NB) == 0) {}
  ~Hold() {
    if (file_ >= 0) close(file_);
  }
  Hold(const Hold&) = delete;
  explicit operator bool() const { return isHeld_; }

 private:
  const int file_;
  const bool isHeld_;
};

class Folder {
 public:
  Folder() {
    // A service that starts just now may take the new folder for an abandoned one until it is held.
    do {
      folder_ = std::make_unique<QTemporaryDir>(QDir::temp().filePath(QString(kPrefix) + "XXXXXX"));
      hold_ = std::make_unique<Hold>(folder_->path(), true);
    } while (folder_->isValid() && !QFileInfo::exists(folder_->path()));
  }
  QString path() const { return folder_->path(); }

 private:
  std::unique_ptr<Hold> hold_;
  std::unique_ptr<QTemporaryDir> folder_;  // removed while it is still held
};

}  // namespace

QString passing_folder::path() {
  static const Folder folder;
  // Programs that play the servers may end without destructors.
  [[maybe_unused]] static const int isKnown = std::at_quick_exit([] { QDir(path()).removeRecursively(); });
  return folder.path();
}

void passing_folder::removeAbandoned() {
  const auto found = QDir::temp().entryInfoList({QString(kPrefix) + '*'}, QDir::Dirs | QDir::NoSymLinks);
  for (const QFileInfo& folder : found) {
    if (folder.ownerId() != geteuid()) continue;
    if (const Hold hold(folder.filePath(), false); hold) QDir(folder.filePath()).removeRecursively();
  }
}
