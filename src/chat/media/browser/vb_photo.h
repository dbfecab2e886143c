#pragma once

#include "chat/media/paging/picture_load.h"

class ChatAttachObject;
class FileTranslation;
class ProgressRing;
struct AttachDownloadOperationDelegate;

// Posted whenever a load ends, with or without a picture; the object is the photo's address as a quintptr.
inline const QString kVBPhotoLoadingDidEndNotification = "VBPHOTO_LOADING_DID_END_NOTIFICATION";
// The same of a thumbnail that has come while the picture itself is still to be fetched.
inline const QString kVBPhotoThumbnailDidComeNotification = "VBPHOTO_THUMBNAIL_DID_COME_NOTIFICATION";

// One picture of the VBPhotoBrowser: in memory, in a file, or a transferred file that may still have to be
// fetched. Files are decoded on a worker. Main thread.
class VBPhoto : public std::enable_shared_from_this<VBPhoto> {
 public:
  using Ptr = std::shared_ptr<VBPhoto>;
  static Ptr photoWithImage(const QImage& image);
  static Ptr photoWithFilePath(const QString& path);
  static Ptr photowithFiletranslation(FileTranslation* file);  // of the main context

  QString caption;                      // null: none
  QImage thumbnail;                     // of a file without a row, when it is at hand
  bool isLongPressedSupported = false;  // a transferred file's follows its state whenever it has loaded
  bool isGif = false;
  int rotationCount = 0;                // quarter turns clockwise that the user has given it
  std::weak_ptr<ProgressRing> spinner;  // of the page that shows it

  double rotation() const;  // radians
  bool isRotationLandscape() const { return rotationCount % 2 != 0; }
  const QString& photoPath() const { return photoPath_; }  // empty while there is no whole file
  void setPhotoPath(const QString& path);
  FileTranslation* filetranslation() const;  // null also once its row has gone
  qint64 fileSize() const { return fileSize_; }

  // Null until it has been loaded.
  const ShownPicture& underlyingImage() const { return image_; }
  void loadUnderlyingImageAndNotify();
  void unloadUnderlyingImage();
  bool isReadingFile() const { return load_.isRunning(); }
  // What can be shown at once: the picture, else what forceSetUnderlyingImage() was given, else the
  // thumbnail, else a placeholder.
  ShownPicture substituteImage() const;
  // The best that its files have and that can be read on the spot; for the opening animation.
  void forceSetUnderlyingImage();
  // Reads all of its pixels, turned as the user has turned it; to be called on a worker. Empty without any.
  std::function<QImage()> wholeImageReader() const;

  // Whether a server has the file for this user, and can be asked.
  bool mayDownload() const;
  // True when the file is on its way.
  bool downloadIfNeed();
  void attachDownload(qint64 fileId, int process);  // 0 to 100
  // Its page was left: the pictures that are looked at come first.
  void withdrawDownload();

 private:
  void loadImageFromFileAsync();
  void download();
  bool fetchDamagedPictureAgain();
  void adoptWholeFile();
  void followFileState();
  void imageLoadingComplete();

  ShownPicture image_, preview_;
  QImage givenImage_;  // has no file from which it could be loaded again
  QString photoPath_;
  FileTranslation* file_ = nullptr;
  qint64 fileSize_ = 0;
  std::shared_ptr<AttachDownloadOperationDelegate> download_;
  std::weak_ptr<ChatAttachObject> asked_;  // what this photo itself has put on the list
  PictureLoad load_;
  bool loadingInProgress_ = false;
  bool wasFetchedAgain_ = false;
};
