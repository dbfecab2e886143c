#include "chat/media/paging/picture_load.h"

#include "platform/base/main_queue.h"
#include "platform/base/operation_queue.h"

void PictureLoad::start(std::function<ShownPicture()> read, Done done) {
  // Two at a time bound the memory, however fast the pages are turned.
  static OperationQueue queue("pictures", 2);
  cancel();
  done_ = std::make_shared<Done>([this, done = std::move(done)](const ShownPicture& picture) {
    operation_ = nullptr;
    done(picture);
  });
  operation_ = queue.add({}, [read = std::move(read), waiting = std::weak_ptr(done_)](const Operation&) {
    runOnMain([waiting, picture = read()] {
      if (const auto done = waiting.lock()) (*done)(picture);
    });
  });
}

void PictureLoad::cancel() {
  if (const auto operation = std::exchange(operation_, nullptr)) operation->cancel();
  done_ = nullptr;
}
