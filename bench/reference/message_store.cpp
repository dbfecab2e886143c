#include "reference/message_store.h"

#include <sqlite3.h>

#include <QFile>

#include "harness/bar.h"

namespace {

constexpr int kConversationEntity = 2;

// Every attribute and to-one relationship of the tree, each once, also where several of its entities have it.
const char* const kSchema = R"(
CREATE TABLE ZBASECHAT (
  Z_PK INTEGER PRIMARY KEY, Z_ENT INTEGER,
  ZCONTENT VARCHAR, ZSTYLE VARCHAR, ZATINFOS VARCHAR, ZLOGTIME TIMESTAMP,
  ZSENDSID INTEGER, ZRECVSID INTEGER, ZSID INTEGER, ZSTATE INTEGER, ZUNREADNUM INTEGER, ZISAUTOREPLAY INTEGER,
  ZSENDER INTEGER, ZRECENTCHAT INTEGER, ZMAPINFO INTEGER, ZCHATBACKGROUND INTEGER,
  ZINPUTCONTENT VARCHAR, ZTYPE INTEGER, ZSTATUS INTEGER, ZUSBLINK INTEGER,
  ZCALLTIME VARCHAR, ZFREESWITCHIP VARCHAR, ZFREESWITCHPORT VARCHAR, ZENDTIME TIMESTAMP, ZSINGLECHAT INTEGER,
  ZCHATID INTEGER, ZEXIT INTEGER, ZCREATER INTEGER, ZGROUPCHAT INTEGER,
  ZCHATSTATE INTEGER, ZORDERID INTEGER, ZVALIDATETYPE INTEGER, ZNAME VARCHAR, ZSYNOPSIS VARCHAR,
  ZUPDATETIME TIMESTAMP, ZISEVERDOWNLOAD INTEGER, ZCHAT INTEGER,
  ZMAILSID VARCHAR, ZMAILBOX VARCHAR, ZSENDERNAME VARCHAR, ZTITLE VARCHAR, ZSUBJECT VARCHAR, ZHTMLCONTENT VARCHAR,
  ZRECEIVENAME VARCHAR, ZSYSNAME VARCHAR, ZISRECEIPTED INTEGER,
  ZVALIDATIONTYPE INTEGER, ZREQID INTEGER, ZGROUPSID INTEGER, ZREPLAYCONTENT VARCHAR);
CREATE INDEX ZBASECHAT_RECVSID ON ZBASECHAT (ZRECVSID);
CREATE INDEX ZBASECHAT_SENDSID ON ZBASECHAT (ZSENDSID);
CREATE INDEX ZBASECHAT_SINGLECHAT ON ZBASECHAT (ZSINGLECHAT, ZLOGTIME);
CREATE INDEX ZBASECHAT_GROUPCHAT ON ZBASECHAT (ZGROUPCHAT, ZLOGTIME);
CREATE INDEX ZBASECHAT_CHAT ON ZBASECHAT (ZCHAT, ZLOGTIME);
CREATE TABLE ZRECENTCHAT (Z_PK INTEGER PRIMARY KEY, Z_ENT INTEGER, ZTYPE INTEGER, ZLEVEL INTEGER,
  ZLASTUPDATETIME TIMESTAMP, ZUNREADNUM INTEGER, ZCHAT INTEGER);
CREATE TABLE Z_PRIMARYKEY (Z_ENT INTEGER PRIMARY KEY, Z_NAME VARCHAR, Z_SUPER INTEGER, Z_MAX INTEGER);
INSERT INTO Z_PRIMARYKEY VALUES (1, 'BaseChat', 0, 10), (2, 'SingleChat', 1, 0), (3, 'SingleChatDetail', 1, 0);
)";

#define MESSAGE_COLUMNS                                                                                      \
  "Z_PK, ZCONTENT, ZSTYLE, ZATINFOS, ZLOGTIME, ZRECVSID, ZSENDSID, ZSID, ZUNREADNUM, ZSENDER, ZSINGLECHAT, " \
  "ZSTATE, "                                                                                                 \
  "ZTYPE, ZSTATUS, ZUSBLINK, ZISAUTOREPLAY, ZCALLTIME, ZFREESWITCHIP, ZFREESWITCHPORT, ZENDTIME"

void check(int result, sqlite3* db) {
  if (result != SQLITE_OK && result != SQLITE_DONE && result != SQLITE_ROW) fail(sqlite3_errmsg(db));
}

void bindText(sqlite3_stmt* statement, int at, const QString& text) {
  sqlite3_bind_text16(statement, at, text.utf16(), int(text.size() * 2), SQLITE_STATIC);
}

QString text(sqlite3_stmt* statement, int column) {
  const auto* bytes = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
  return bytes ? QString::fromUtf8(bytes, sqlite3_column_bytes(statement, column)) : QString();
}

}  // namespace

MessageStore::MessageStore(const QString& path) {
  const bool isNew = !QFile::exists(path);
  check(sqlite3_open(QFile::encodeName(path).constData(), &db_), db_);
  check(sqlite3_exec(db_, "PRAGMA journal_mode=WAL; PRAGMA synchronous=NORMAL", nullptr, nullptr, nullptr),
        db_);
  if (isNew) {
    check(sqlite3_exec(db_, kSchema, nullptr, nullptr, nullptr), db_);
    for (int i = 0; i < kConversations; ++i) {
      const QByteArray sql = "INSERT INTO ZBASECHAT (Z_PK, Z_ENT) VALUES (" + QByteArray::number(i + 1) +
                             ", " + QByteArray::number(kConversationEntity) + ")";
      check(sqlite3_exec(db_, sql.constData(), nullptr, nullptr, nullptr), db_);
    }
  }
  begin_ = prepare("BEGIN IMMEDIATE");
  commit_ = prepare("COMMIT");
  lastKey_ = prepare("SELECT Z_MAX FROM Z_PRIMARYKEY WHERE Z_ENT = 1");
  setLastKey_ = prepare("UPDATE Z_PRIMARYKEY SET Z_MAX = ? WHERE Z_ENT = 1");
  insert_ = prepare(
      "INSERT INTO ZBASECHAT (Z_PK, Z_ENT, ZCONTENT, ZSTYLE, ZLOGTIME, ZRECVSID, ZSENDSID, ZSID, ZSTATE, "
      "ZUNREADNUM, "
      "ZISAUTOREPLAY, ZSENDER, ZSINGLECHAT, ZTYPE, ZSTATUS, ZUSBLINK) "
      "VALUES (?, 3, ?, ?, ?, ?, ?, 0, ?, 0, 0, ?, ?, -1, -1, -1)");
  newest_ = prepare("SELECT " MESSAGE_COLUMNS
                    " FROM ZBASECHAT WHERE ZSINGLECHAT = ? ORDER BY ZLOGTIME DESC LIMIT ?");
  all_ = prepare("SELECT " MESSAGE_COLUMNS " FROM ZBASECHAT WHERE ZSINGLECHAT = ? ORDER BY ZLOGTIME");
}

MessageStore::~MessageStore() {
  for (auto* statement : statements_) sqlite3_finalize(statement);
  sqlite3_close(db_);
}

sqlite3_stmt* MessageStore::prepare(const char* sql) {
  sqlite3_stmt* statement = nullptr;
  check(sqlite3_prepare_v2(db_, sql, -1, &statement, nullptr), db_);
  statements_.push_back(statement);
  return statement;
}

void MessageStore::insertMessages(int first, int count) {
  const auto run = [this](sqlite3_stmt* statement) {
    check(sqlite3_step(statement), db_);
    sqlite3_reset(statement);
  };
  run(begin_);
  check(sqlite3_step(lastKey_), db_);
  qint64 key = sqlite3_column_int64(lastKey_, 0);
  sqlite3_reset(lastKey_);
  for (int i = first; i < first + count; ++i) {
    const MessageData data = messageData(i);
    sqlite3_bind_int64(insert_, 1, ++key);
    bindText(insert_, 2, data.content);
    bindText(insert_, 3, data.style);
    sqlite3_bind_double(insert_, 4, data.logTime);
    sqlite3_bind_int64(insert_, 5, data.recvSid);
    sqlite3_bind_int64(insert_, 6, data.sendSid);
    sqlite3_bind_int(insert_, 7, data.state);
    sqlite3_bind_int64(insert_, 8, data.sender);
    sqlite3_bind_int64(insert_, 9, data.conversation + 1);
    run(insert_);
  }
  sqlite3_bind_int64(setLastKey_, 1, key);
  run(setLastKey_);
  run(commit_);
}

std::vector<MessageStore::Message> MessageStore::newestMessages(int conversation, int count) {
  sqlite3_bind_int(newest_, 1, conversation + 1);
  sqlite3_bind_int(newest_, 2, count);
  return read(newest_, size_t(count));
}

std::vector<MessageStore::Message> MessageStore::allMessages(int conversation) {
  sqlite3_bind_int(all_, 1, conversation + 1);
  return read(all_, 10000);
}

std::vector<MessageStore::Message> MessageStore::read(sqlite3_stmt* s, size_t expected) {
  std::vector<Message> messages;
  messages.reserve(expected);
  int result;
  while ((result = sqlite3_step(s)) == SQLITE_ROW) {
    Message& m = messages.emplace_back();
    m.key = sqlite3_column_int64(s, 0);
    m.content = text(s, 1);
    m.style = text(s, 2);
    m.atInfos = text(s, 3);
    m.logTime = sqlite3_column_double(s, 4);
    m.recvSid = sqlite3_column_int64(s, 5);
    m.sendSid = sqlite3_column_int64(s, 6);
    m.sid = sqlite3_column_int64(s, 7);
    m.unReadNum = sqlite3_column_int64(s, 8);
    m.sender = sqlite3_column_int64(s, 9);
    m.conversation = sqlite3_column_int64(s, 10);
    m.state = sqlite3_column_int(s, 11);
    m.type = sqlite3_column_int(s, 12);
    m.status = sqlite3_column_int(s, 13);
    m.usbLink = sqlite3_column_int(s, 14);
    m.isAutoReplay = sqlite3_column_int(s, 15);
    m.callTime = text(s, 16);
    m.freeswitchIp = text(s, 17);
    m.freeswitchPort = text(s, 18);
    m.endTime = sqlite3_column_double(s, 19);
  }
  check(result, db_);
  sqlite3_reset(s);
  return messages;
}
