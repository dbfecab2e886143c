#pragma once

#include "transfer/stored_file.h"

// An entry of ChatAttachSendList.
class OutgoingAttachment final : public StoredFile {
 public:
  explicit OutgoingAttachment(const FileTranslation& row);

  // It is about to be stopped, and not by the user's wish: it has failed then, unless it is one that sets out
  // again by itself. Any thread.
  void abandon() { isAbandoned_ = true; }
  void didEnd(const TransferEnd& end) override;

 private:
  std::optional<FileFacts> facts(Way way) override;
  bool isPaused() const override;
  void showProgress(FileTranslation& row, int percent) override;

  const bool isOfMessage_;  // which the user can send again
  std::atomic<bool> isAbandoned_{false};
};
