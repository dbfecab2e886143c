#include "support/sql_work.h"

#include <sqlite3.h>

#include <atomic>

namespace {

constexpr int kGrain = 10;
std::atomic<qint64> allSteps{0};

int countSteps(void*) {
  allSteps += kGrain;
  return 0;
}

int watch(sqlite3* connection, char**, const sqlite3_api_routines*) {
  sqlite3_progress_handler(connection, kGrain, countSteps, nullptr);
  return SQLITE_OK;
}

// Before any test opens a store.
[[maybe_unused]] const int registered = sqlite3_auto_extension(reinterpret_cast<void (*)()>(watch));

}  // namespace

SqlWork::SqlWork() : start_(allSteps) {}

qint64 SqlWork::steps() const { return allSteps - start_; }
