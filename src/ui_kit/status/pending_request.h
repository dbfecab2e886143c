#pragma once

#include "platform/base/notification_center.h"
#include "platform/base/timer.h"
#include "protocol/codec/parser.h"
#include "protocol/session/session_context_delegate.h"

#include <list>

// What a screen waits for, of its requests to the message server. It shows the progress display, picks each
// request's own answer, and ends the display when that comes, when the request can't be sent (with the
// network notice), or after 17 seconds (with the time-out notice). An answer after that still counts. Which
// requests are pending doesn't depend on screens: TransactionList knows. Keep this as a member: no block runs
// after it has gone, so they may capture `this`. Main thread.
//
//   request_.await<TransAck>(CommManager::deleteCustomGroup(id, time), [this](const TransAck& ack) {...});
//   request_.awaitNotice(kCreateGroup, CommManager::createPublicGroup(name), [this](const QVariant& object) {
//     ...
//   });
class PendingRequest {
 public:
  static constexpr double kTimeOut = 17;
  enum class Progress {
    kPleaseWait,  // "请稍候..."
    kSpinner,     // without a text
    kNone,        // nothing shows, and a failure is not told either
  };
  struct Options {
    Progress progress = Progress::kPleaseWait;
    // Not sent, or not answered in time: puts back what the screen has shown in advance.
    std::function<void()> failed = {};
  };

  PendingRequest();
  ~PendingRequest();
  PendingRequest(const PendingRequest&) = delete;
  PendingRequest& operator=(const PendingRequest&) = delete;

  // The answer is the record of that class with the transaction id. The services have stored it, and the
  // progress display has been dismissed, when the block runs. An id of 0 says that nothing was sent, since
  // what was to be changed has gone: then nobody waits.
  template <class Answer>
  void await(quint32 transid, std::function<void(const Answer&)> answered, Options options) {
    if (transid == 0) {
      if (options.failed) options.failed();
      return;
    }
    awaitRecord<Answer>(
        transid, [transid](const Answer& answer) { return answer.transid == transid; }, std::move(answered),
        std::move(options));
  }
  template <class Answer>
  void await(quint32 transid, std::function<void(const Answer&)> answered = {}) {
    await<Answer>(transid, std::move(answered), Options{Progress::kPleaseWait, {}});
  }

  // The same for an answer that is known by something else.
  template <class Answer>
  void awaitRecord(quint32 transid, std::function<bool(const Answer&)> isOwn,
                   std::function<void(const Answer&)> answered, Options options) {
    Entry& entry = begin(transid, std::move(options));
    entry.isAnswer = [isOwn = std::move(isOwn)](const Parser& record) {
      const auto* answer = dynamic_cast<const Answer*>(&record);
      return answer && isOwn(*answer);
    };
    entry.answered = [answered = std::move(answered)](const Parser& record) {
      if (answered) answered(static_cast<const Answer&>(record));
    };
  }

  // The answer is the next notification of that name whose object `isOwn` accepts; without it, the next one.
  // It takes the place of an earlier request that waits for the same name. `transid` is 0 for a request that
  // has none.
  using Answered = std::function<void(const QVariant& object)>;
  using IsOwn = std::function<bool(const QVariant& object)>;
  void awaitNotice(const QString& name, quint32 transid, Answered answered, IsOwn isOwn, Options options);
  void awaitNotice(const QString& name, quint32 transid, Answered answered, IsOwn isOwn = {});

  // For before a request: whether there is a network. Says so when there is none.
  static bool checkNetwork();

  // Nobody wants the answers any more.
  void cancel();

  // Shows the network notice for every request that the session fails to send, whoever made it. The own ones
  // go on waiting.
  bool tellsOfEveryFailure = false;

 private:
  struct Entry {
    quint32 transid = 0;
    Options options;
    Timer timeOut;  // runs while somebody waits
    std::function<bool(const Parser&)> isAnswer;
    std::function<void(const Parser&)> answered;
    QString notice;
    Observation observation;
  };

  Entry& begin(quint32 transid, Options options);
  Entry finish(const Entry& entry);
  bool showsProgress() const;
  void didHandle(const Parser& record);
  void didNotSend(quint32 transid);

  std::list<Entry> entries_;
  Observation unsent_;
  const std::shared_ptr<SessionContextDelegate> session_ = std::make_shared<SessionContextDelegate>();
};
