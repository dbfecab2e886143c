#pragma once

#include <QtGlobal>

#include <functional>
#include <map>
#include <memory>
#include <mutex>

class SaveContext;

// Changes that build on each other. What can't be saved is saved later, while the account's store stays open,
// and none overtakes an earlier one. Any thread.
class SaveBacklog : public std::enable_shared_from_this<SaveBacklog> {
 public:
  // `change` must bear being made twice. `didSave` follows once, on the main queue.
  void save(std::function<void(SaveContext&)> change, std::function<void()> didSave = {});

 private:
  struct Entry {
    quint32 opening;  // of the store
    std::function<void(SaveContext&)> change;
    std::function<void()> didSave;
  };

  void flush();

  std::mutex mutex_;  // is never held during a save
  std::map<quint64, Entry> waiting_;
  quint64 last_ = 0;
  bool willTryAgain_ = false;
};
