#pragma once

#include "chat/media/paging/shown_picture.h"

class Operation;

// One picture on its way from a worker. It ends with this object or with the next start: what hasn't begun
// is never decoded, and a late answer reaches nobody. Main thread.
class PictureLoad {
 public:
  PictureLoad() = default;
  ~PictureLoad() { cancel(); }
  PictureLoad(const PictureLoad&) = delete;
  PictureLoad& operator=(const PictureLoad&) = delete;

  // `read` runs on a worker, `done` afterwards on the main queue.
  void start(std::function<ShownPicture()> read, std::function<void(const ShownPicture&)> done);
  void cancel();
  bool isRunning() const { return operation_ != nullptr; }

 private:
  using Done = std::function<void(const ShownPicture&)>;
  std::shared_ptr<Operation> operation_;
  std::shared_ptr<Done> done_;
};
