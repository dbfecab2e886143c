#pragma once

#include <functional>
#include <memory>

class Parser;
class SessionRunner;

// The requests of a session on their way to the server, one packet in flight at a time. Any thread may call;
// the calls take effect one after the other, and never wait.
class SendList {
 public:
  using Record = std::shared_ptr<Parser>;
  // Gets the acknowledgement: a MessageNoneSid with the server's message id for chat messages, else a bare
  // header.
  using SuccessBlock = std::function<void(const Record& acknowledgement)>;
  using FailureBlock = std::function<void()>;

  explicit SendList(SessionRunner& runner) : runner_(runner) {}

  // Appends a request. Exactly one of the blocks runs, on the main thread: success when the last piece of the
  // packet is acknowledged, failure when it is refused or given up.
  void addObject(const Record& record, SuccessBlock succ, FailureBlock fail);
  void addObject(const Record& record);
  // Runs the step just before the record joins the list, with nothing in between; a login packet goes to the
  // head. Without network the record fails at once and the step does not run.
  void addObject(const Record& record, const std::function<void()>& before);

  // Drops everything; each dropped request fails.
  void clear();
  // Takes the packet in flight back: it starts again at its first piece.
  void resetMutiplyPacktLocation();
  // Drops the packet in flight, never a waiting one, and goes on with the next.
  void deleteCurrentSend();
  // Takes the packet in flight off the list and reports its failure.
  void deleteCacheForSendFail();

 private:
  SessionRunner& runner_;
};
