#pragma once

#include "utilities/links.h"

#include <QHash>
#include <QRectF>

// One run of a bubble's content.
struct AdCellContentAttributes {
  enum Type { kText = 0, kVoice = 1, kPicture = 2, kEmoticon = 3, kFile = 6, kLocation = 10 };

  Type type = kText;
  QString content;  // the text, the emoticon's file, or the address of picture or sound
  QString thumPath = {};
  qint64 size = 0;  // of the whole picture, in bytes
  QList<TextLink> linksArray = {};
  QRectF rect = {};  // in the bubble
};

// The layout of a row with a bubble of the service team. In its texts an emoticon is "/" and a key of one to
// three characters.
class AdCellAttributes {
 public:
  using Emoticons = QHash<QString, QString>;  // key to file
  struct Options {
    bool hasButton = false;
    bool hasTimeLabel = false;
    bool isLimit = false;  // the bubble stands on the right
  };

  static const Emoticons& emoticons();

  // Both append the runs of a text. The first takes the shortest key and keeps the text between emoticons
  // together; the second cuts at every "/" and prefers keys of two characters.
  void seperateTextContent(const QString& text, const Emoticons& table = emoticons());
  void seperateText(const QString& text, const Emoticons& table = emoticons());

  // Place the runs and the bubble, and give the row's height: of texts and emoticons, and of a picture, a
  // voice note or a file that stands alone.
  double cellHighFromChat(const Options& options);
  double cellHighFromChat2(const Options& options);

  QList<AdCellContentAttributes> contentAttributes;
  bool isMenuMsg = false;  // the picture comes from the web
  bool isMy = false;
  int audioDuration = 0;
  QRectF contentFrame;  // the bubble
  double cellHeight = 0;

 private:
  QSizeF sizeAlone(const AdCellContentAttributes& run) const;
  double locate(const QList<QSizeF>& sizes, const Options& options, bool isOnRight);
};
