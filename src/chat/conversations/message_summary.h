#pragma once

#include "platform/views/text/attributed_text.h"

#include <QList>

class BaseChat;
class RecentChat;

// What the latest message of a conversation says, in one line: for the rows of all lists of conversations.
// Pictures, voice notes and calls show as small marks, a mention of the user stands out. Main thread.
struct MessageSummary {
  static constexpr double kPictureSide = 17;

  // Emoticons move, so a view of their own shows them. The text keeps their places free.
  struct Emoticon {
    int position = 0;
    QString token;
  };

  AttributedText text;
  QList<Emoticon> emoticons;
  QString words;  // the same where no pictures can be shown

  // Other people's messages begin with who wrote them, unless `showsSender` is false.
  static MessageSummary withRecentChat(const RecentChat& row, bool showsSender, const Font& font);
  // The message or item alone.
  static MessageSummary withConversation(const BaseChat& chat, const Font& font);
};
