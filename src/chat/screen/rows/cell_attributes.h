#pragma once

#include "utilities/links.h"

#include <QList>
#include <QRectF>
#include <QString>
#include <vector>

class FileTranslation;
class MapInfo;

// A piece of a message that is shown by a view of its own, and its place in the bubble.
struct CellContentAttributes {
  enum Type {
    kText = 0,
    kVoice = 1,
    kPicture = 2,
    kEmoticon = 3,
    kSenderName = 4,
    kFile = 6,  // and videos
    kCall = 8,  // of SingleChatDetail::type 0
    kVideoCall = 9,
    kLocation = 10,
  };

  Type type = kText;
  QString content;  // the text, the emoticon's token, the sender's name
  FileTranslation* translation = nullptr;
  QList<TextLink> linksArray;
  MapInfo* mapInfo = nullptr;
  QRectF rect;
  bool isBehindBreak = false;  // where the sender has begun a new line
};

// How one message is laid out: the pieces in reading order, the bubble in its row, the row. Filled once by
// ChatTableViewCell::cellHighFromChat() or bubble_layout::viewSizeFromChat(), read as often as it is drawn.
struct CellAttributes {
  std::vector<CellContentAttributes> contentAttributes;
  QRectF contentFrame;
  double cellHeight = 0;
  int audioDuration = 0;  // seconds of a voice note; 0: not known
};
