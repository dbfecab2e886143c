#pragma once

#include <any>
#include <mutex>
#include <optional>
#include <QHash>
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
  void removeTransaction(quint32 transid);

 private:
  std::mutex mutex_;
  QHash<QString, std::any> entries_;
};
