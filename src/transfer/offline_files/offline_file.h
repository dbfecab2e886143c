#pragma once

#include "transfer/attach_download_operation_delegate.h"
#include "transfer/stored_file.h"

// The offline file of a message has come a step further, or its transfer has ended. Main thread; the object
// is the message, a BaseChat*. How far it is stands in the row's offset and size.
inline const QString kFileDownUploadNotification = "kFileDownUploadNotification";

// The file of a message on its way to or from the file proxy. When one has gone up, its receivers are told,
// and when one has come, its sender.
class OfflineFile final : public StoredFile {
 public:
  explicit OfflineFile(const FileTranslation& row) : StoredFile(row) {}

  // Main thread.
  std::weak_ptr<AttachDownloadOperationDelegate> delegate;

  // A video that came with a chat message may lie at the attachment server instead. False for other files.
  bool fetchAsAttachment();

 private:
  std::optional<FileFacts> facts(Way way) override;
  void didEnd(const TransferEnd& end) override;
  void didSaveProgress() override { notifyProgress(); }
  void showProgress(FileTranslation& row, int percent) override;

  void notifyProgress();
  void sendMessage();

  bool isUpload_ = false;
  QList<quint32> receiverIds_;
};
