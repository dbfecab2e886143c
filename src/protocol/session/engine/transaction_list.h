#pragma once

#include <any>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <QString>

// What was asked, kept until the answer with the same transaction id arrives. Any thread.
class TransactionList {
 public:
  struct Transaction {
    QString key;  // the id as decimal text
    std::any data;
  };

  static TransactionList& getInstance();
  // The next id of a program-wide counter; never 0.
  static quint32 createTransId();

  // Stored when the call returns. The first data of an id stays.
  void addData(std::any data, quint32 transid);
  // Takes the entry out.
  std::optional<Transaction> getTransaction(quint32 transid);
  // A copy of its data, or nothing.
  std::any lookUp(quint32 transid);
  void removeTransaction(quint32 transid);

  // The last request of that kind whose answer can still come, of those that the block accepts.
  template <class Request>
  std::optional<Request> pending(const std::function<bool(const Request&)>& accepts) {
    std::optional<Request> found;
    findPending([&](const std::any& data) {
      const auto* request = std::any_cast<Request>(&data);
      if (!request || !accepts(*request)) return false;
      found = *request;
      return true;
    });
    return found;
  }
  // The session has ended: no answer comes any more. Those that are being handled still find their requests,
  // which go with the end of the next session.
  void giveUp();

 private:
  struct Entry {
    std::any data;
    double patience;  // until that uptime the answer can come
  };
  void findPending(const std::function<bool(const std::any&)>& accepts);

  std::mutex mutex_;
  std::map<quint32, Entry> entries_;
};
