#pragma once

#include "platform/objects/stored_value.h"

#include <functional>
#include <QByteArray>
#include <QString>
#include <unordered_map>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace objects {
// Of the row at which the statement stands; null for NULL.
QString columnText(sqlite3_stmt* statement, int column);
}  // namespace objects

// One connection to an SQLite file, for one thread at a time. Values reach a statement only as bound
// arguments.
//
//   auto rows = database.query("SELECT Z_ENT, Z_NAME FROM Z_PRIMARYKEY");
//   while (rows.next()) numbers[rows.text(1)] = rows.integer(0);
//   database.run("UPDATE ZDEPARTMENT SET ZSTATE = ZSTATE | ? WHERE ZSTATE & ? = 0", {4, 4});
class Database {
 public:
  // A prepared statement on loan: it goes back to the connection when this object ends.
  class Rows {
   public:
    Rows(Rows&& other) noexcept;
    Rows& operator=(Rows&&) = delete;
    ~Rows();

    // Steps to the next row; false at the end and after an error, which the connection keeps.
    bool next();
    bool isNull(int column) const;
    qint64 integer(int column) const;
    double real(int column) const;
    QString text(int column) const;
    StoredValue value(int column) const;

    void bind(int position, const StoredValue& value);
    sqlite3_stmt* statement() const { return statement_; }

   private:
    friend class Database;
    Rows(Database& database, sqlite3_stmt* statement, bool isCached)
        : database_(&database), statement_(statement), isCached_(isCached) {}
    Database* database_;
    sqlite3_stmt* statement_;
    bool isCached_;
  };

  Database() = default;
  ~Database() { close(); }
  Database(const Database&) = delete;
  Database& operator=(const Database&) = delete;

  bool open(const QString& path, bool mayCreate = true);
  void close();
  sqlite3* handle() const { return handle_; }

  Rows query(const QByteArray& sql, const std::vector<StoredValue>& arguments = {});
  // Runs a statement to its end; false when it failed.
  bool run(const QByteArray& sql, const std::vector<StoredValue>& arguments = {});
  // Runs the block; false when it has thrown, which is the error then.
  bool attempt(const std::function<void()>& block);
  // Rows that the last statement changed.
  int changedRows() const;

  // The first error since the last clearError(); null when there was none. When it has ended the transaction,
  // nothing is changed any more until then.
  const QString& error() const { return error_; }
  bool hasFailed() const { return !error_.isNull(); }
  // The error was that another connection writes to the file.
  bool isBusy() const { return isBusy_; }
  void clearError() { error_ = QString(), isBusy_ = false; }
  // How long a statement waits for another connection that writes to the file.
  void setPatience(int milliseconds);

 private:
  void fail();

  sqlite3* handle_ = nullptr;
  QString error_;
  bool isBusy_ = false;
  struct Hash {
    size_t operator()(const QByteArray& sql) const { return qHash(sql); }
  };
  std::unordered_map<QByteArray, sqlite3_stmt*, Hash> statements_;
};
