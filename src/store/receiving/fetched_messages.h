#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <QtGlobal>

class Parser;

// Messages fetched after a login wait here until there are enough of them to be stored together, in the order
// of their ids. What the program's end takes with it is fetched again. Any thread.
class FetchedMessages {
 public:
  using Messages = std::map<quint64, std::shared_ptr<Parser>>;

  static FetchedMessages& shared();

  // A second one of the same id takes the place of the first. Answers how many wait now.
  size_t put(quint64 recvSid, std::shared_ptr<Parser> message);
  // All that belong to the store that is open now; none is left behind.
  Messages take();

 private:
  std::mutex mutex_;
  Messages messages_;
  quint32 opening_ = 0;
};
