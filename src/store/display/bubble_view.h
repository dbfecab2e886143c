#pragma once

#include <QList>
#include <QStringList>

class FileTranslation;

// Takes the text of a message apart: words, and tokens in brackets that stand for files and emoticons.
class BubbleView {
 public:
  // "ab[x]cd" gives "ab", "[x]" and "cd". A bracket without its partner is text.
  static QStringList getImageRange(const QString& text);
  // The file of a token that begins with the flag ("[\\INSPICID:"); null when there is none.
  static FileTranslation* validateAttach(const QString& token, const QString& beginFlag,
                                         const QList<FileTranslation*>& attachs);
};
