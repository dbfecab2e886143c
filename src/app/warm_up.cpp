#include "app/warm_up.h"

#include "platform/base/pictures.h"
#include "platform/base/thread_manager.h"
#include "store/account/account_model.h"
#include "utilities/dates.h"

#include <sys/mman.h>
#include <unistd.h>

#include <cstdlib>
#include <QFontDatabase>

namespace {

// The start fills some megabytes of the heap, and taking them page by page is a sixth of its time. This asks
// for large pages there; where the system has none, nothing changes.
void prepareHeap() {
  constexpr size_t kBytes = 8 << 20, kLargePage = 2 << 20;
  // Once a block of this size has been freed, the C library takes the next from the heap, and keeps its room.
  void* volatile block = std::malloc(kBytes);
  std::free(block);
  block = std::malloc(kBytes);
  std::free(block);
  // The heap goes on with the next whole one. What is left out is never touched, and so takes no memory. The
  // C library notes a block's size before it: within the large page, that would already make small ones of
  // it.
  [[maybe_unused]] static void* volatile leftOut;
  constexpr size_t kNote = 2 * sizeof(size_t);
  leftOut = std::malloc(kLargePage - size_t(block) % kLargePage - kNote);
  block = std::malloc(kBytes);
  const auto page = size_t(sysconf(_SC_PAGESIZE));
  madvise(static_cast<char*>(block) - size_t(block) % page, kBytes, MADV_HUGEPAGE);
  std::free(block);
}

}  // namespace

void warm_up::begin(bool signsInByItself) {
  prepareHeap();
  ThreadManager::executeInBackgroundWithBlock([] { QFontDatabase::families(); });
  if (!signsInByItself) return;
  ThreadManager::executeInBackgroundWithBlock([] {
    accountModel();
    dates::dateString(0);  // calendars and time zones
  });
  // The portraits that come with the program, at the scale at which a list shows them.
  ThreadManager::executeInBackgroundWithBlock([] {
    for (int i = 0; !pictures::named(QString("header/%1.png").arg(i), 1).isNull(); ++i) {
    }
  });
}
