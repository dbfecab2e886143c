#pragma once

#include "platform/base/notification_center.h"

#include <vector>

class ChatView;
class FileTranslation;

// Shows in a table how the files of its messages get on, for as long as it exists. Main thread.
class TransferProgress {
 public:
  explicit TransferProgress(const std::shared_ptr<ChatView>& table);

 private:
  void attachDownloadServerNoFile(FileTranslation& file);

  const std::shared_ptr<ChatView> table_;
  std::vector<Observation> observations_;
};
