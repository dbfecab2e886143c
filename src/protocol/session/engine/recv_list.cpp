#include "protocol/session/engine/recv_list.h"

void RecvList::add(const QByteArray& packet) {
  std::lock_guard lock(mutex_);
  packets_.push_back(packet);
}

std::optional<QByteArray> RecvList::takeNext() {
  std::lock_guard lock(mutex_);
  if (packets_.empty()) return std::nullopt;
  QByteArray packet = std::move(packets_.front());
  packets_.pop_front();
  isHandling_ = true;
  return packet;
}

bool RecvList::finishCurrent() {
  std::lock_guard lock(mutex_);
  return std::exchange(isHandling_, false);
}

void RecvList::clear() {
  std::lock_guard lock(mutex_);
  packets_.clear();
}

void RecvList::deleteCurrentRecv() {
  std::lock_guard lock(mutex_);
  isHandling_ = false;
}
