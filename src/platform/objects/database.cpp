#include "platform/objects/database.h"

#include "platform/objects/text_match.h"

#include <sqlite3.h>
#include <exception>
#include <QFile>

namespace {

constexpr int kPatience = 10000;  // for a second program on the same file; our own saves never meet

QString argumentText(sqlite3_value* value) {
  auto* bytes = reinterpret_cast<const char*>(sqlite3_value_text(value));
  return bytes ? QString::fromUtf8(bytes, sqlite3_value_bytes(value)) : QString();
}

// TEXT_MATCH(text, wanted, how)
void textMatch(sqlite3_context* context, int, sqlite3_value** arguments) {
  // SQLite keeps the matcher for as long as the wanted text is the same.
  auto* kept = static_cast<objects::TextMatcher*>(sqlite3_get_auxdata(context, 1));
  auto* matcher =
      kept ? kept : new objects::TextMatcher(argumentText(arguments[1]), sqlite3_value_int(arguments[2]));
  auto* bytes = reinterpret_cast<const char*>(sqlite3_value_text(arguments[0]));
  sqlite3_result_int(context,
                     matcher->matches({bytes ? bytes : "", size_t(sqlite3_value_bytes(arguments[0]))}));
  if (!kept)
    sqlite3_set_auxdata(context, 1, matcher,
                        [](void* old) { delete static_cast<objects::TextMatcher*>(old); });
}

}  // namespace

QString objects::columnText(sqlite3_stmt* statement, int column) {
  auto* bytes = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
  return bytes ? QString::fromUtf8(bytes, sqlite3_column_bytes(statement, column)) : QString();
}

Database::Rows::Rows(Rows&& other) noexcept
    : database_(other.database_), statement_(other.statement_), isCached_(other.isCached_) {
  other.statement_ = nullptr;
}

Database::Rows::~Rows() {
  if (!statement_) return;
  if (isCached_) {
    sqlite3_reset(statement_);
    sqlite3_clear_bindings(statement_);
  } else {
    sqlite3_finalize(statement_);
  }
}

bool Database::Rows::next() {
  if (!statement_) return false;
  int code = sqlite3_step(statement_);
  if (code == SQLITE_ROW) return true;
  if (code != SQLITE_DONE) database_->fail();
  return false;
}

bool Database::Rows::isNull(int column) const {
  return sqlite3_column_type(statement_, column) == SQLITE_NULL;
}
qint64 Database::Rows::integer(int column) const { return sqlite3_column_int64(statement_, column); }
double Database::Rows::real(int column) const { return sqlite3_column_double(statement_, column); }
QString Database::Rows::text(int column) const { return objects::columnText(statement_, column); }

StoredValue Database::Rows::value(int column) const {
  switch (sqlite3_column_type(statement_, column)) {
    case SQLITE_INTEGER:
      return integer(column);
    case SQLITE_FLOAT:
      return real(column);
    case SQLITE_NULL:
      return {};
    default:
      return text(column);
  }
}

void Database::Rows::bind(int position, const StoredValue& value) {
  if (!statement_) return;
  if (value.isInteger()) {
    sqlite3_bind_int64(statement_, position, value.integer());
  } else if (value.isReal()) {
    sqlite3_bind_double(statement_, position, value.real());
  } else if (value.isId()) {
    sqlite3_bind_int64(statement_, position, value.id().key());
  } else if (value.isText()) {
    QByteArray utf8 = value.text().toUtf8();
    sqlite3_bind_text(statement_, position, utf8.constData(), utf8.size(), SQLITE_TRANSIENT);
  } else {
    sqlite3_bind_null(statement_, position);
  }
}

bool Database::open(const QString& path, bool mayCreate) {
  // SQLite would count its memory, under one lock for all threads.
  [[maybe_unused]] static const int configured = sqlite3_config(SQLITE_CONFIG_MEMSTATUS, 0);
  close();
  clearError();
  int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX | (mayCreate ? SQLITE_OPEN_CREATE : 0);
  if (sqlite3_open_v2(QFile::encodeName(path).constData(), &handle_, flags, nullptr) != SQLITE_OK) {
    fail();
    QString reason = error_;
    close();
    error_ = reason;
    return false;
  }
  setPatience(kPatience);
  sqlite3_create_function(handle_, "TEXT_MATCH", 3, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, textMatch,
                          nullptr, nullptr);
  return true;
}

void Database::close() {
  for (auto& [sql, statement] : statements_) sqlite3_finalize(statement);
  statements_.clear();
  if (handle_) sqlite3_close_v2(handle_);
  handle_ = nullptr;
}

void Database::setPatience(int milliseconds) { sqlite3_busy_timeout(handle_, milliseconds); }

void Database::fail() {
  if (hasFailed()) return;
  isBusy_ = handle_ && sqlite3_errcode(handle_) == SQLITE_BUSY;
  error_ = QString::fromUtf8(handle_ ? sqlite3_errmsg(handle_) : "The file is not open");
}

Database::Rows Database::query(const QByteArray& sql, const std::vector<StoredValue>& arguments) {
  sqlite3_stmt* statement = nullptr;
  bool isCached = true;
  if (!handle_) {
    fail();
    return {*this, nullptr, false};
  }
  auto found = statements_.find(sql);
  if (found != statements_.end() && !sqlite3_stmt_busy(found->second)) {
    statement = found->second;
  } else {
    isCached = found == statements_.end();  // the same query inside its own rows gets a statement of its own
    if (sqlite3_prepare_v3(handle_, sql.constData(), sql.size() + 1, isCached ? SQLITE_PREPARE_PERSISTENT : 0,
                           &statement, nullptr) != SQLITE_OK) {
      fail();
      return {*this, nullptr, false};
    }
    if (isCached) statements_.emplace(sql, statement);
  }
  Rows rows(*this, statement, isCached);
  // Some errors, such as a full disk, end the transaction at once. What was changed after that would stay.
  if (hasFailed() && sqlite3_get_autocommit(handle_) && !sqlite3_stmt_readonly(statement))
    return {*this, nullptr, false};
  int position = 0;
  for (auto& argument : arguments) rows.bind(++position, argument);
  return rows;
}

bool Database::run(const QByteArray& sql, const std::vector<StoredValue>& arguments) {
  Rows rows = query(sql, arguments);
  if (!rows.statement_) return false;
  int code;
  while ((code = sqlite3_step(rows.statement_)) == SQLITE_ROW) {
  }
  if (code != SQLITE_DONE) fail();
  return code == SQLITE_DONE;
}

bool Database::attempt(const std::function<void()>& block) {
  try {
    block();
    return true;
  } catch (const std::exception& thrown) {
    if (!hasFailed()) error_ = QString::fromUtf8(thrown.what());
    return false;
  }
}

int Database::changedRows() const { return handle_ ? sqlite3_changes(handle_) : 0; }
