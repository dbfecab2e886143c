#pragma once

#include <deque>
#include <mutex>
#include <optional>
#include <QByteArray>

// What a session has received and acknowledged, but not yet passed on to its services. Any thread.
class RecvList {
 public:
  void add(const QByteArray& packet);
  // The oldest packet becomes the one being handled.
  std::optional<QByteArray> takeNext();
  // False when the packet being handled was dropped meanwhile.
  bool finishCurrent();

  // Drops every waiting packet.
  void clear();
  // Drops the packet being handled, as long as no service has it.
  void deleteCurrentRecv();

 private:
  std::mutex mutex_;
  std::deque<QByteArray> packets_;
  bool isHandling_ = false;
};
