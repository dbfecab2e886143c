#include "store/receiving/save_backlog.h"

#include "platform/base/main_queue.h"
#include "platform/base/thread_manager.h"
#include "platform/base/timer.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"

namespace {

constexpr double kRetryPause = 3;

}  // namespace

void SaveBacklog::save(std::function<void(SaveContext&)> change, std::function<void()> didSave) {
  const quint32 opening = accountStore().opening();
  // A late handler of the account before this one finds no store.
  if (!readStored([](ObjectContext&) { return true; })) return;
  {
    const std::scoped_lock lock(mutex_);
    waiting_[++last_] = {opening, std::move(change), std::move(didSave)};
  }
  flush();
}

void SaveBacklog::flush() {
  std::map<quint64, Entry> made;
  bool hasBegun = false;
  const SaveResult result = accountStore().save([&](SaveContext& save) {
    hasBegun = true;
    {
      const quint32 opening = accountStore().opening();
      const std::scoped_lock lock(mutex_);
      std::erase_if(waiting_, [&](const auto& item) { return item.second.opening != opening; });
      made = waiting_;
    }
    for (const auto& item : made) item.second.change(save);
  });

  const bool isStoreOpen = accountStore().opening() != 0;
  const std::scoped_lock lock(mutex_);
  if (hasBegun && !result.isFailure()) {
    for (const auto& [number, entry] : made) {
      if (waiting_.erase(number) && entry.didSave) runOnMain(entry.didSave);
    }
  } else if (isStoreOpen && !std::exchange(willTryAgain_, true)) {
    const auto tryAgain = [self = shared_from_this()] {
      {
        const std::scoped_lock lock(self->mutex_);
        self->willTryAgain_ = false;
      }
      self->flush();
    };
    runAfter(kRetryPause, tryAgain, ThreadManager::getInstance().serialOperQueue());
  }
}
