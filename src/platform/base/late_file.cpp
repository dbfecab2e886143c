#include "platform/base/late_file.h"

#include "platform/base/folders.h"
#include "platform/base/operation_queue.h"
#include "platform/base/property_list.h"

#include <vector>

namespace {

SerialQueue& lateWriter() {
  static auto* const queue = new SerialQueue("late files");
  return *queue;
}

struct All {
  std::mutex mutex;
  std::vector<std::function<void()>> saves;
};
All& all() {
  static auto* const all = new All;
  return *all;
}

}  // namespace

LateFile::LateFile(const QString& name) : name_(name) {
  const std::scoped_lock lock(all().mutex);
  all().saves.emplace_back([this] { save(); });
}

QVariant LateFile::newest() const {
  return unwritten_ ? *unwritten_
                    : property_list::readFile(folders::conf() + '/' + name_).value_or(QVariant());
}

QVariant LateFile::read() {
  const std::scoped_lock lock(mutex_);
  return newest();
}

void LateFile::write(const QVariant& value) {
  const std::scoped_lock lock(mutex_);
  keep(value);
}

void LateFile::change(const std::function<void(QVariant&)>& change) {
  const std::scoped_lock lock(mutex_);
  QVariant value = newest();
  change(value);
  keep(std::move(value));
}

void LateFile::keep(QVariant value) {
  unwritten_ = std::move(value);
  lateWriter().async([this] { save(); });
}

void LateFile::waitUntilWritten() {
  lateWriter().sync([] {
    const std::scoped_lock lock(all().mutex);
    for (const auto& save : all().saves) save();
  });
}

void LateFile::save() {
  std::unique_lock lock(mutex_);
  const auto value = unwritten_;
  if (!value) return;  // several changes in one go
  lock.unlock();
  const bool isWritten = property_list::writeFile(folders::conf() + '/' + name_, *value);
  lock.lock();
  // What a full disk has not taken goes with the next change.
  if (isWritten && unwritten_ == value) unwritten_.reset();
}
