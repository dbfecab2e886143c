#include "platform/base/user_defaults.h"

#include "platform/base/folders.h"
#include "platform/base/log.h"
#include "platform/base/operation_queue.h"
#include "platform/base/property_list.h"

#include <QFile>

namespace {

SerialQueue& writer() {
  static SerialQueue* queue = new SerialQueue("UserDefaults");
  return *queue;
}

}  // namespace

UserDefaults& UserDefaults::standard() {
  static UserDefaults* defaults = new UserDefaults(folders::home() + "/defaults.plist");
  return *defaults;
}

UserDefaults::UserDefaults(const QString& path) : path_(path) {
  const std::optional<QVariant> stored = property_list::readFile(path);
  if (stored) {
    values_ = stored->toMap();
  } else if (QFile::exists(path)) {
    logError("The settings can't be read; starting with none");
  }
}

bool UserDefaults::has(const QString& key) const {
  std::lock_guard lock(mutex_);
  return values_.contains(key);
}

QVariant UserDefaults::value(const QString& key) const {
  std::lock_guard lock(mutex_);
  return values_.value(key);
}

QString UserDefaults::text(const QString& key) const { return value(key).toString(); }

bool UserDefaults::flag(const QString& key, bool whenAbsent) const {
  const QVariant stored = value(key);
  return stored.isValid() ? stored.toBool() : whenAbsent;
}

UserDefaults::~UserDefaults() {
  writer().finish();
  synchronize();
}

void UserDefaults::set(const QString& key, const QVariant& value) {
  std::lock_guard lock(mutex_);
  if (values_.value(key) == value) return;
  if (value.isValid()) {
    values_.insert(key, value);
  } else {
    values_.remove(key);
  }
  isChanged_ = true;
  if (isWriteQueued_) return;
  isWriteQueued_ = true;
  writer().async([this] { synchronize(); });
}

bool UserDefaults::synchronize() {
  std::lock_guard writing(writing_);
  QVariantMap values;
  {
    std::lock_guard lock(mutex_);
    isWriteQueued_ = false;
    if (!isChanged_) return true;
    isChanged_ = false;
    values = values_;
  }
  if (property_list::writeFile(path_, values)) return true;
  logError("The settings can't be written");
  std::lock_guard lock(mutex_);
  isChanged_ = true;
  return false;
}
