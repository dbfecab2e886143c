#include "files/folder/local_files.h"

#include "api/accountx.h"
#include "transfer/file_places.h"
#include "utilities/data_util.h"
#include "utilities/files.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <QFile>
#include <QRegularExpression>

local_files::Entries local_files::entriesOf(const QString& folder) {
  const std::unique_ptr<DIR, int (*)(DIR*)> listing(opendir(QFile::encodeName(folder).constData()), closedir);
  Entries entries;
  while (const dirent* entry = listing ? readdir(listing.get()) : nullptr) {
    const std::string_view name = entry->d_name;
    struct statx facts;
    if (name == "." || name == ".." ||
        statx(dirfd(listing.get()), entry->d_name, AT_SYMLINK_NOFOLLOW,
              STATX_TYPE | STATX_SIZE | STATX_BTIME | STATX_CTIME, &facts) != 0) {
      continue;
    }
    struct stat target;
    const bool isFile =
        S_ISREG(facts.stx_mode) ||
        (S_ISLNK(facts.stx_mode) && fstatat(dirfd(listing.get()), entry->d_name, &target, 0) == 0 &&
         S_ISREG(target.st_mode));
    const bool knowsBirth = (facts.stx_mask & STATX_BTIME) && facts.stx_btime.tv_sec > 0;
    // A copy keeps the time at which its original was written.
    const statx_timestamp& time = knowsBirth ? facts.stx_btime : facts.stx_ctime;
    entries.push_back(
        {QFile::decodeName(entry->d_name), facts.stx_size, double(time.tv_sec) + time.tv_nsec / 1e9, isFile});
  }
  return entries;
}

local_files::Entries local_files::ofType(int type, const QString& folder) {
  Entries entries = entriesOf(folder);
  std::erase_if(entries, [&](const Entry& entry) {
    if (!entry.isFile || entry.name.startsWith(u'.')) return true;  // file managers leave notes there
    // Half a drawing would be sent as if it were whole.
    return type == DataUtil::kPicture ? entry.name.endsWith(u".tmp")
                                      : file_places::isPartial(folder + '/' + entry.name);
  });
  std::ranges::sort(entries, [](const Entry& one, const Entry& other) {
    return one.created != other.created ? one.created > other.created : one.name < other.name;
  });
  return entries;
}

QString local_files::folderOfType(int type) {
  switch (type) {
    case DataUtil::kDocument:
      return Accountx::absoluteDocPath();
    case DataUtil::kPicture:
      return Accountx::absoluteImageFilePath();
    case DataUtil::kVideo:
      return Accountx::absoluteVideoPath();
    case DataUtil::kMusic:
      return Accountx::absoluteMusicPath();
    case DataUtil::kOther:
      return Accountx::absoluteOtherPath();
    default:
      return {};
  }
}

quint64 local_files::sizeOf(const Entries& entries) {
  quint64 sum = 0;
  for (const Entry& entry : entries) sum += entry.size;
  return sum;
}

QString local_files::freePath(const QString& folder, const QString& title, const QString& extension,
                              const QString& untitled) {
  static const QRegularExpression separators(R"([/\\\x00-\x1f\x7f])"), leading(R"(^[.\s]+)");
  const QString name = QString(title).replace(separators, "_").remove(leading);
  const QString stem = folder + '/' + (name.isEmpty() ? untitled : files::safeFileName(name));
  QString path = stem + '.' + extension;
  for (int counter = 0; files::fileExist(path) || file_places::isReserved(path); ++counter) {
    path = stem + '(' + QString::number(counter) + ")." + extension;
  }
  return path;
}
