#pragma once

#include <QImage>
#include <QList>
#include <QString>

// The plain side of scrolling through the feed: posts by direct painter calls, straight into an image of 640
// x 1008 pixels, which is the room below the navigation bar. All lines are broken and all pictures are at
// their size beforehand; a frame only draws.
namespace plain {

struct FeedComment {
  int author;
  QString text;
};
struct FeedPost {
  int author;
  qint64 time;  // since 1970
  QString text;
  bool hasEmoticon;  // behind the text
  int pictures;
  QList<int> likers;  // the newest first
  QList<FeedComment> comments;
};
FeedPost feedPost(int number);  // from 1; later ones have higher numbers

inline constexpr int kFeedPeople = 30;  // from 1, who is the user and writes nothing
QString feedName(int person);
QColor feedPictureColor(int post, int index);

inline constexpr double kFeedTop = 210;  // the first row begins there; above it all is white
inline constexpr double kFeedRoom = 504;

// The posts from `count` down to 1.
class Feed {
 public:
  explicit Feed(int count);

  double height() const { return height_; }
  const QImage& paint(double offset);

 private:
  struct Run {
    QPointF baseline;
    QString text;
    QColor color;
    bool isSmall;
  };
  struct Row {
    double top, bottom;
    QList<std::pair<QRectF, QColor>> boxes;
    QList<std::pair<QRectF, QImage>> pictures;
    QList<Run> runs;
  };
  using Pieces = QList<std::pair<QString, bool>>;  // a text, and whether it is a link

  static double addText(Row& row, const Pieces& pieces, QPointF corner, double width, double indent = 0);
  static double addAnswers(Row& row, const FeedPost& post, double top);
  static Row rowOf(int number, double top);

  QList<Row> rows_;
  double height_ = kFeedTop;
  QImage screen_{640, int(2 * kFeedRoom), QImage::Format_ARGB32_Premultiplied};
};

}  // namespace plain
