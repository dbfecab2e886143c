#pragma once

#include <functional>
#include <QSocketNotifier>
#include <QStringList>
#include <set>

// Tells when something in some folders has come, gone or been written to its end. Qt's own watcher tells of a
// new file only while that is still empty. Main thread.
class FolderWatcher {
 public:
  explicit FolderWatcher(std::function<void()> changed);
  ~FolderWatcher();

  // These and no others from now on. Answers whether one of them is new.
  bool watch(const QStringList& folders);

 private:
  const int descriptor_;
  QSocketNotifier notifier_{QSocketNotifier::Read};
  std::set<int> watches_;
};
