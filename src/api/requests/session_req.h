#pragma once

#include "api/requests/unsent_request.h"
#include "platform/base/clock.h"
#include "protocol/session/base_req.h"
#include "protocol/session/engine/transaction_list.h"
#include "protocol/session/session_context.h"

#include <atomic>

// Base of the builders that fill the requests to one server. Whoever has filled a record himself sends it
// through the builder of its field: WSSettingReq::send(172, record). Any thread.
template <class Builder, const QLatin1StringView& context>
class SessionReq : public BaseReq<Builder> {
 public:
  using Succ = SendList::SuccessBlock;
  using Fail = SendList::FailureBlock;

  template <class Record>
  static void send(quint16 cmd, Record record, const Succ& succ = {}, const Fail& fail = {}) {
    record.countFields();
    sendAsCounted(cmd, std::move(record), succ, fail);
  }
  // A copy of the record waits for the answer under the transaction id, which is the result.
  template <class Record>
  static quint32 sendWithTransid(quint16 cmd, Record record, quint32 transid, const Succ& succ = {},
                                 const Fail& fail = {}) {
    record.transid = transid;
    TransactionList::getInstance().addData(record, transid);
    send(cmd, std::move(record), succ, [transid, fail] {
      TransactionList::getInstance().removeTransaction(transid);
      if (fail) fail();
    });
    return transid;
  }
  // For what the server would do twice, such as making a group: while a request with the same values in those
  // fields waits for its answer, nothing is sent, and the result is that one's id. Only its blocks run.
  template <auto... fields, class Record>
  static quint32 sendOnce(quint16 cmd, Record record, quint32 transid, const Succ& succ = {},
                          const Fail& fail = {}) {
    const auto pending = TransactionList::getInstance().pending<Record>(
        [&record](const Record& other) { return ((other.*fields == record.*fields) && ...); });
    return pending ? pending->transid : sendWithTransid(cmd, std::move(record), transid, succ, fail);
  }

 protected:
  static SessionContext& session() { return SessionContext::contextWithIdentifier(context); }

  // For a record whose count differs from what it holds.
  template <class Record>
  static void sendAsCounted(quint16 cmd, Record record, const Succ& succ = {}, Fail fail = {}) {
    record.setCmd(cmd);
    // The feed's requests carry ids of posts, which may be those of others here.
    if constexpr (&context == &kWServerContext) {
      if constexpr (requires { record.transid; }) fail = tellingOfUnsent(record.transid, fail);
      if constexpr (requires { record.transId; }) fail = tellingOfUnsent(record.transId, fail);
    }
    session().sendList().addObject(std::make_shared<Record>(std::move(record)), succ, fail);
  }

  // By this number a server tells a login packet that comes again from a new login. It is the time in whole
  // seconds, but never one that was given out just before.
  static quint32 newLoginId() {
    static std::atomic<quint32> last{0};
    constexpr quint32 kJustBefore = 60;
    quint32 before = last;
    quint32 id = 0;
    do {
      id = quint32(Clock::shared().since1970());
      if (before - id < kJustBefore) id = before + 1;
    } while (!last.compare_exchange_weak(before, id));
    return id;
  }

  // Puts a login packet at the head of the list, of which nothing else stays when it is cleared. Without that
  // a packet in flight starts again behind the login.
  template <class Record>
  static void logIn(quint16 cmd, Record record, const QString& host, quint16 port, bool clearSendList) {
    record.setCmd(cmd);
    session().setHost(host);
    session().setPort(port);
    session().sendList().addObject(std::make_shared<Record>(std::move(record)), [clearSendList] {
      if (clearSendList) {
        session().sendList().clear();
      } else {
        session().sendList().resetMutiplyPacktLocation();
      }
    });
  }
};
