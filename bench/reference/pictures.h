#pragma once

#include <QColor>
#include <QImage>
#include <QRectF>
#include <QString>
#include <QVector>

class QPainter;

// The plain side of the view layer's bars: the pictures below by direct painter calls, on a screen of 320 x
// 568 points at 640 x 1136 pixels, straight into a QImage (ARGB32 premultiplied).
//
// What the views must do to be comparable:
// - one full screen of rows: a tree of views in which each row of conversationRow() is a cell with a picture
// view, three
//   labels, a badge view and a separator, at the places that RowPlaces names. The tree stands and has been
//   laid out; the time is that of painting it whole into an image like the one above;
// - scrolling: a table of 1,000 such rows, moved by kScrollStep points a frame for 300 frames; each frame is
// measured from
//   the new offset to the painted image, with binding, layout and everything else that the frame needs;
// - many views: kBoxes plain views with the frames and colours of box(), 100 to a parent, painted whole.
// The pictures must agree: `differenceOf` tells how much two of them differ.
namespace plain {

inline constexpr int kWidth = 320;
inline constexpr int kHeight = 568;
inline constexpr double kScale = 2;

struct ConversationRow {
  QString name;
  QString text;
  QString time;
  int badge;       // 0: none
  QImage picture;  // 80 x 80 pixels, shown on 40 x 40 points
};
const ConversationRow& conversationRow(int row);  // 0 to 999

// Where a row's parts stand, in points from its upper left corner. Texts stand in their frame as in a label
// of one line: at the left (the time at the right), the baseline 0.95 font sizes below the top. The font is
// "Noto Sans CJK SC", its size in points of the screen, without hinting. Nothing is cut.
struct RowPlaces {
  static constexpr double kHeight = 60;
  static constexpr QRectF kPicture{10, 10, 40, 40};   // corners of 4 points
  static constexpr QRectF kName{60, 10, 180, 19.2};   // 16, black
  static constexpr QRectF kTime{240, 12, 70, 14.4};   // 12, #999999
  static constexpr QRectF kText{60, 34, 220, 16.8};   // 14, #888888
  static constexpr QRectF kBadge{288, 33, 18, 18};    // #f43530, round; its number 12, white, in the middle
  static constexpr QRectF kLine{60, 59.5, 260, 0.5};  // #dcdcdc
};

inline constexpr double kScrollStep = 13;

inline constexpr int kBoxes = 3000;
struct Box {
  QRectF frame;
  QColor color;
};
Box box(int i);

QImage emptyScreen();  // white
// The rows that show at an offset, on white.
void paintRows(QPainter& painter, double offset);
void paintBoxes(QPainter& painter);

double secondsOfRows();                // one full screen
QVector<double> secondsOfScrolling();  // 300 frames
double secondsOfBoxes();

// The mean difference of a colour value, 0 to 255. Below 1 two pictures count as the same.
double differenceOf(const QImage& one, const QImage& other);

}  // namespace plain
