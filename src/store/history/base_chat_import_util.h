#pragma once

#include <QString>

// Fills the account's store with made-up received messages, to try the client with a long history. Each line
// of a text asks for some:
//
//   500|1|你好              so many | kind: 1 from one person, 2 in a chat of several | their text
//   20|2|开会|1001|77       in the chat that person 1001 has begun under the number 77
//
// Senders and members are drawn from the directory, which needs four people besides the user. The messages
// are stored by workers, one for each kind. Any thread.
class BaseChatImportUtil {
 public:
  // Reads every file of the account's folder "import".
  static void setup();
  static void parse(const QString& text);
};
