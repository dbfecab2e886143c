#pragma once

#include <QString>
#include <vector>

#include "reference/message_data.h"

struct sqlite3;
struct sqlite3_stmt;

// The plain side of the object store's bars: SQLite's C interface and statements written by hand.
//
// What the store must do to be comparable:
// - the same file: one table ZBASECHAT for the whole tree of conversations and messages with the columns of
//   kMessageColumns, the indexes of message_store.cpp, ZRECENTCHAT, Z_PRIMARYKEY; WAL, synchronous=NORMAL;
// - insertMessages: 100,000 one-to-one messages of messageData() in one save into an empty store that holds
// the ten
//   conversations; the time ends when the save has been committed;
// - newestMessages(conversation, 20): by time, newest first, out of 100,000, as whole objects whose texts can
// be read; one
//   run asks for each of the ten conversations. Objects are not in memory yet: open the store anew for each
//   run, and begin to measure when it is open;
// - allMessages(conversation): all 10,000 messages of one conversation, oldest first, in the same way;
// - commitMessage: one new message in a save of its own. The store's time runs from the start of that save to
// the call of
//   the delegate of a live result over the 10,000 messages of that conversation.
class MessageStore {
 public:
  struct Message {
    qint64 key;
    QString content;
    QString style;
    QString atInfos;
    double logTime;
    qint64 recvSid;
    qint64 sendSid;
    qint64 sid;
    qint64 unReadNum;
    qint64 sender;
    qint64 conversation;
    int state;
    int type;
    int status;
    int usbLink;
    bool isAutoReplay;
    QString callTime;
    QString freeswitchIp;
    QString freeswitchPort;
    double endTime;
  };

  explicit MessageStore(
      const QString& path);  // makes the tables and the ten conversations when the file is new
  ~MessageStore();
  MessageStore(const MessageStore&) = delete;
  MessageStore& operator=(const MessageStore&) = delete;

  void insertMessages(int first, int count);
  void commitMessage(int i) { insertMessages(i, 1); }
  std::vector<Message> newestMessages(int conversation, int count);
  std::vector<Message> allMessages(int conversation);

 private:
  sqlite3_stmt* prepare(const char* sql);
  std::vector<Message> read(sqlite3_stmt* statement, size_t expected);

  sqlite3* db_ = nullptr;
  std::vector<sqlite3_stmt*> statements_;
  sqlite3_stmt* begin_;
  sqlite3_stmt* commit_;
  sqlite3_stmt* lastKey_;
  sqlite3_stmt* setLastKey_;
  sqlite3_stmt* insert_;
  sqlite3_stmt* newest_;
  sqlite3_stmt* all_;
};
