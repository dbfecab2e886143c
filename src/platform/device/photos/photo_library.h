#pragma once

#include "platform/base/operation_queue.h"
#include "platform/base/site_settings.h"
#include "platform/base/timer.h"
#include "platform/device/photos/photo_asset.h"

#include <optional>

class FolderWatcher;

inline constexpr SiteSetting kPhotoLibraryFolder{"photoLibraryFolder"};

// Posted when assets or albums have come, gone or changed; ask for the albums again and compare.
inline const QString kPhotoLibraryDidChangeNotification = "PhotoLibraryDidChangeNotification";

enum class PhotoAuthorization { kNotDetermined = 0, kRestricted = 1, kDenied = 2, kAuthorized = 3 };

// The user's pictures, films and music: his folders of these names, or the one that the site settings name.
// Each folder below them is an album. They are read when first asked for, and watched from then on; a worker
// that asks also gets what no watch has told. Any thread. Small pictures for lists come from Thumbnails.
class PhotoLibrary {
 public:
  using Types = std::vector<MediaType>;

  static PhotoLibrary& shared();

  // Denied when the folder is there and may not be read.
  PhotoAuthorization authorization() const;
  void setAuthorization(std::optional<PhotoAuthorization> authorization);  // for tests

  // The album of everything ("相机胶卷") first, also when it is empty; then those by name that hold something
  // of these types. None without authorization.
  std::vector<PhotoAlbum> albums(const Types& types = {MediaType::kPicture});
  // For screens: a library with many pictures takes long to read. Answers on the main queue, with what was
  // there before when a drive is silent.
  void findAlbums(const Types& types, std::function<void(std::vector<PhotoAlbum>)> found);

  // Adds a picture, as JPEG, or as PNG when it has transparent parts; or the bytes of a picture file as they
  // are. The completion comes on the main queue, when the library lists it.
  using Saved = std::function<void(bool isSaved)>;
  void save(const QImage& picture, Saved completion = {});
  void saveData(const QByteArray& data, Saved completion = {});

  // Looks at the folders now, and tells what has changed.
  void reload();

 private:
  PhotoLibrary();
  ~PhotoLibrary();
  bool isOutdated();
  // On the queue; then, or when a drive doesn't answer in time, the rest on the main queue. Any thread.
  void look(std::function<void()> atFolders, std::function<void(bool isAnswered)> done);
  void watch(const QStringList& folders);
  bool add(const QByteArray& data);
  void saveLater(std::function<QByteArray()> data, Saved completion);

  SerialQueue queue_{"photo library"}, saving_{"saved photos"};
  std::atomic<std::optional<PhotoAuthorization>> authorization_;
  // The looks for which a drive still takes too long. Main asks it nothing meanwhile.
  std::atomic<int> unanswered_ = 0;

  std::mutex mutex_;
  QStringList roots_;                 // the identities of the folders from which the albums were read
  std::vector<PhotoAlbum> albums_;    // with assets of all types
  QMap<QString, QDateTime> folders_;  // all that were read, with their last changes then

  // Main thread.
  std::unique_ptr<FolderWatcher> watcher_;
  Timer calm_;
};
