#include "platform/device/photos/folder_watcher.h"

#include <sys/inotify.h>
#include <unistd.h>

#include <algorithm>
#include <QFile>

FolderWatcher::FolderWatcher(std::function<void()> changed)
    : descriptor_(inotify_init1(IN_NONBLOCK | IN_CLOEXEC)) {
  if (descriptor_ < 0) return;
  notifier_.setSocket(descriptor_);
  notifier_.setEnabled(true);
  QObject::connect(&notifier_, &QSocketNotifier::activated, [this, changed = std::move(changed)] {
    char events[4096];
    while (read(descriptor_, events, sizeof events) > 0) {
    }
    changed();
  });
}

FolderWatcher::~FolderWatcher() {
  notifier_.setEnabled(false);
  if (descriptor_ >= 0) close(descriptor_);
}

bool FolderWatcher::watch(const QStringList& folders) {
  std::set<int> watches;
  for (const QString& folder : folders) {
    const int watch = inotify_add_watch(descriptor_, QFile::encodeName(folder).constData(),
                                        IN_CREATE | IN_CLOSE_WRITE | IN_ATTRIB | IN_MOVE | IN_DELETE);
    if (watch >= 0) watches.insert(watch);
  }
  for (const int old : watches_) {
    if (!watches.contains(old)) inotify_rm_watch(descriptor_, old);
  }
  const bool hasNew = !std::includes(watches_.begin(), watches_.end(), watches.begin(), watches.end());
  watches_ = std::move(watches);
  return hasNew;
}
