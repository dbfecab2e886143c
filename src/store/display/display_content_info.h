#pragma once

#include "platform/views/text/text_range.h"
#include "utilities/emoticon_manager.h"

#include <optional>
#include <QList>
#include <QString>
#include <QUrl>

class ObjectContext;

// A stored text as it is shown, copied and forwarded: with the people mentioned in it written out. The text
// is stored without them; "3,42|9,0" says that person 42 is mentioned at position 3 and everybody at 9.
// Positions count in the stored text. People whom the directory doesn't know are left out.
class DisplayContentInfo {
 public:
  // Null when there is no text.
  QString displayContent;
  // Of a chat text: whether it mentions the user, or everybody.
  bool hasAtMe = false;
  // Of a chat text: it mentions somebody of whom the directory may still tell.
  bool waitsForPerson = false;
  // Of a feed text: where mentions stand once emoticons are replaced, the links behind them, and the
  // emoticons. Unset when nobody is mentioned.
  QList<TextRange> atRanges;
  QList<QUrl> urls;
  std::optional<EmoticonDic> emoticonDic;
  // Of a feed text: everybody whom it mentions, also those whom the directory doesn't know yet.
  QList<qint64> personIds;

  // A chat text has a space where somebody is mentioned; a feed text has nothing there. A list that doesn't
  // fit the text mentions nobody. People are looked up in the context.
  void parseForBaseChat(const QString& content, const QString& atInfos, ObjectContext& context);
  void parse(const QString& content, const QString& atInfos, ObjectContext& context);
};
