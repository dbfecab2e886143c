#include "platform/device/photos/photo_library.h"

#include "platform/base/clock.h"
#include "platform/base/files.h"
#include "platform/base/notification_center.h"
#include "platform/base/picture_reader.h"
#include "platform/device/photos/folder_watcher.h"
#include "platform/device/photos/picture_file.h"

#include <sys/stat.h>

#include <QBuffer>
#include <QDir>
#include <QStandardPaths>

namespace {

constexpr int kDeepestAlbum = 8;      // a link may lead to the whole disk
constexpr double kCalmSeconds = 0.3;  // files come in heaps
constexpr double kPatience = 2;       // seconds

// The one for pictures first.
QStringList rootFolders() {
  if (const QString own = kPhotoLibraryFolder.text(); !own.isEmpty()) return {QDir(own).absolutePath()};
  QStringList roots;
  for (const auto& [place, name] : {std::pair{QStandardPaths::PicturesLocation, "Pictures"},
                                    {QStandardPaths::MoviesLocation, "Videos"},
                                    {QStandardPaths::MusicLocation, "Music"}}) {
    // A desktop without such a folder names the whole home.
    const QDir folder(QStandardPaths::writableLocation(place));
    roots.append(folder == QDir::home() ? folder.filePath(name) : folder.absolutePath());
  }
  roots.removeDuplicates();
  return roots;
}

// Other than before also when one has been made, mounted or replaced meanwhile, which no watch tells.
QStringList identities(const QStringList& folders) {
  QStringList known;
  for (const QString& folder : folders) {
    struct stat facts {};
    const bool isThere = stat(QFile::encodeName(folder).constData(), &facts) == 0;
    known.append(isThere ? QString("%1 %2 %3").arg(folder).arg(facts.st_dev).arg(facts.st_ino) : folder);
  }
  return known;
}

// When something came into it or went.
QDateTime lastChange(const QString& folder) { return QFileInfo(folder).lastModified(); }

void sortNewestFirst(std::vector<PhotoAsset>& assets) {
  std::sort(assets.begin(), assets.end(), [](const PhotoAsset& a, const PhotoAsset& b) {
    return std::tie(a.creationDate, a.path) > std::tie(b.creationDate, b.path);
  });
}

struct Survey {
  std::vector<PhotoAlbum> albums{{.type = PhotoAlbum::kSavedPhotos, .name = "相机胶卷"}};
  QMap<QString, QDateTime> folders;  // with their last changes

  explicit Survey(const QStringList& roots) {
    for (const QString& root : roots) read(root, root, 0);
    sortNewestFirst(albums.front().assets);
    std::stable_sort(albums.begin() + 1, albums.end(), [](const PhotoAlbum& a, const PhotoAlbum& b) {
      return a.name.localeAwareCompare(b.name) < 0;
    });
  }

  void read(const QDir& root, const QString& path, int depth) {
    if (!seen.insert(QFileInfo(path).canonicalFilePath()).second) return;  // links may lead in a circle
    folders.insert(path, lastChange(path));
    const QDir folder(path);
    // Other programs sort photos into folders such as 2026/12/29, whose last part alone says nothing.
    PhotoAlbum album{.identifier = path, .name = root.relativeFilePath(path)};
    for (const QFileInfo& entry : folder.entryInfoList(QDir::AllEntries | QDir::NoDotAndDotDot, QDir::Name)) {
      if (entry.isDir()) {
        if (depth < kDeepestAlbum) read(root, entry.filePath(), depth + 1);
      } else if (const MediaType type = PhotoAsset::typeOfFile(entry.fileName());
                 type != MediaType::kUnknown && entry.size() > 0) {
        const double date = double(entry.lastModified().toMSecsSinceEpoch()) / 1000;
        album.assets.push_back({entry.filePath(), type, date, entry.size()});
      }
    }
    auto& all = albums.front().assets;
    all.insert(all.end(), album.assets.begin(), album.assets.end());
    sortNewestFirst(album.assets);
    if (depth > 0 && !album.assets.empty()) albums.push_back(std::move(album));
  }

 private:
  std::set<QString> seen;
};

QByteArray encoded(const QImage& picture) {
  const bool isOpaque = !picture.hasAlphaChannel() ||
                        picture_file::onWhite(picture) == picture.convertToFormat(QImage::Format_RGB32);
  QBuffer buffer;
  return (isOpaque ? picture.save(&buffer, "JPEG", 92) : picture.save(&buffer, "PNG")) ? buffer.data()
                                                                                       : QByteArray();
}

}  // namespace

PhotoLibrary::PhotoLibrary() = default;
PhotoLibrary::~PhotoLibrary() = default;

PhotoLibrary& PhotoLibrary::shared() {
  static auto* const library = new PhotoLibrary();
  return *library;
}

PhotoAuthorization PhotoLibrary::authorization() const {
  if (const auto set = authorization_.load()) return *set;
  if (unanswered_ > 0 && MainQueue::isMainThread()) return PhotoAuthorization::kAuthorized;
  const QFileInfo root(rootFolders().first());
  return root.exists() && !root.isReadable() ? PhotoAuthorization::kDenied : PhotoAuthorization::kAuthorized;
}

void PhotoLibrary::setAuthorization(std::optional<PhotoAuthorization> authorization) {
  authorization_ = authorization;
}

std::vector<PhotoAlbum> PhotoLibrary::albums(const Types& types) {
  if (authorization() != PhotoAuthorization::kAuthorized) return {};
  if (isOutdated()) reload();
  std::unique_lock lock(mutex_);
  std::vector<PhotoAlbum> albums = albums_;
  lock.unlock();
  for (PhotoAlbum& album : albums) {
    std::erase_if(album.assets, [&](const PhotoAsset& asset) {
      return std::find(types.begin(), types.end(), asset.mediaType) == types.end();
    });
  }
  std::erase_if(albums, [](const PhotoAlbum& album) {
    return album.type == PhotoAlbum::kAlbum && album.assets.empty();
  });
  return albums;
}

// A watch hears nothing of what other computers put onto a network drive, and there is none when large
// programs have used up all that the desktop has. Screens ask on a worker first; the main thread doesn't wait
// for drives.
bool PhotoLibrary::isOutdated() {
  if (unanswered_ > 0 && MainQueue::isMainThread()) return false;
  std::unique_lock lock(mutex_);
  const auto [roots, folders] = std::pair(roots_, folders_);
  lock.unlock();
  if (roots != identities(rootFolders())) return true;
  if (MainQueue::isMainThread()) return false;
  const auto known = folders.asKeyValueRange();
  return std::any_of(known.begin(), known.end(),
                     [](const auto& folder) { return lastChange(folder.first) != folder.second; });
}

void PhotoLibrary::findAlbums(const Types& types, std::function<void(std::vector<PhotoAlbum>)> found) {
  const auto now = std::make_shared<std::vector<PhotoAlbum>>();
  look([this, types, now] { *now = albums(types); },
       [this, types, now, found = std::move(found)](bool isAnswered) {
         found(isAnswered ? std::move(*now) : albums(types));
       });
}

// A network drive that is out of reach may answer after minutes, or never. Only this queue waits for it; who
// asks gets what is known. A library that was never read is waited for: it may be large.
void PhotoLibrary::look(std::function<void()> atFolders, std::function<void(bool isAnswered)> done) {
  const auto waiting = std::make_shared<decltype(done)>(std::move(done));
  queue_.async([this, atFolders = std::move(atFolders), waiting] {
    atFolders();
    runOnMain([this, waiting] {
      if (const auto answer = std::exchange(*waiting, {})) return answer(true);
      --unanswered_;
    });
  });
  runAfter(unanswered_ > 0 ? 0 : kPatience, [this, waiting] {
    std::unique_lock lock(mutex_);
    const bool isKnown = !roots_.isEmpty();
    lock.unlock();
    if (!*waiting || !isKnown) return;
    ++unanswered_;
    std::exchange(*waiting, {})(false);
  });
}

void PhotoLibrary::reload() {
  static std::mutex oneAtATime;  // else an older look could overtake a newer one
  bool hasChanged = false;
  {
    const std::lock_guard turn(oneAtATime);
    const QStringList folders = rootFolders(), roots = identities(folders);
    Survey survey(folders);
    runOnMain([this, folders = survey.folders.keys()] { watch(folders); });
    const std::lock_guard lock(mutex_);
    hasChanged = roots == roots_ && survey.albums != albums_;
    roots_ = roots;
    folders_ = std::move(survey.folders);
    albums_ = std::move(survey.albums);
  }
  if (hasChanged) postNotification(kPhotoLibraryDidChangeNotification);
}

void PhotoLibrary::watch(const QStringList& folders) {
  const auto lookAgain = [this] {
    if (!calm_.isRunning()) calm_ = Timer::once(kCalmSeconds, [this] { queue_.async([this] { reload(); }); });
  };
  const bool isFirst = !watcher_;
  if (isFirst) watcher_ = std::make_unique<FolderWatcher>(lookAgain);
  // What was put into a new folder before it was watched would go unnoticed.
  if (watcher_->watch(folders) && !isFirst) lookAgain();
}

void PhotoLibrary::save(const QImage& picture, Saved completion) {
  saveLater([picture] { return encoded(picture); }, std::move(completion));
}

void PhotoLibrary::saveData(const QByteArray& data, Saved completion) {
  saveLater([data] { return data; }, std::move(completion));
}

void PhotoLibrary::saveLater(std::function<QByteArray()> data, Saved completion) {
  saving_.async([this, data = std::move(data), completion = std::move(completion)] {
    const bool isSaved = authorization() == PhotoAuthorization::kAuthorized && add(data());
    const auto list = [this, isSaved] {
      if (isSaved) reload();
    };
    look(list, [completion, isSaved](bool) {
      if (completion) completion(isSaved);
    });
  });
}

bool PhotoLibrary::add(const QByteArray& data) {
  const QString ending = QString(PictureReader(data).format()).replace("jpeg", "jpg");
  const QDir folder(rootFolders().first());
  if (PhotoAsset::typeOfFile(ending) != MediaType::kPicture || !folder.mkpath(".")) return false;

  const QDateTime now = Clock::shared().now();
  const QString stem = folder.filePath(now.toString("'IMG_'yyyyMMdd_HHmmss"));
  QString path = stem + '.' + ending;
  for (int count = 2; QFileInfo::exists(path); ++count)
    path = stem + QString("_%1.%2").arg(count).arg(ending);
  if (!files::writeAtomically(path, data)) return false;
  if (QFile file(path); file.open(QIODevice::Append)) file.setFileTime(now, QFile::FileModificationTime);
  return true;
}
