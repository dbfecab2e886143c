#pragma once

#include "transfer/attach_download_operation_delegate.h"
#include "transfer/file_places.h"
#include "transfer/stored_file.h"

// Main thread: a picture that was fetched whole has become the FileTranslation's missing thumbnail as well.
inline const QString kThumbnailDidComeNotification = "kThumbnailDidComeNotification";

// One wanted download from the attachment server. It chooses the file's place when the row has none yet.
class ChatAttachObject final : public StoredFile {
 public:
  enum Type : qint32 {
    kPicture = 1,
    kThumb = 2,
    kVoice = 3,
    kVideo = 4,
    // These three need a row that has its path.
    kAfficheImage = 5,
    kAfficheAttach = 6,
    kCover = 8,
  };

  ChatAttachObject(const FileTranslation& translation, qint32 type,
                   std::weak_ptr<AttachDownloadOperationDelegate> delegate = {})
      : StoredFile(translation), identity(translation), type(type), delegates{std::move(delegate)} {}

  // Main thread. For whoever wants a file that others have asked for already.
  void follow(const std::weak_ptr<AttachDownloadOperationDelegate>& delegate);
  bool isFollowed() const;

  const file_places::Identity identity;
  const qint32 type;
  // Main thread.
  std::vector<std::weak_ptr<AttachDownloadOperationDelegate>> delegates;

 private:
  bool isEqual(const TransferFile& other) const override;
  std::optional<FileFacts> facts(Way way) override;
  void make(const Change& change, TransferState& state) const override;
  void didEnd(const TransferEnd& end) override;
  bool isWorthSaving(int percent) override;
  void showProgress(FileTranslation& row, int percent) override;
  void tellServerHasNone(FileTranslation& row) const;

  // Below the documents folder; null for what has no place of its own.
  QString newPath(const FileTranslation& row, qint32 type) const;
  bool makeMissingThumbnail() const;

  int savedTenth_ = 0;
};
