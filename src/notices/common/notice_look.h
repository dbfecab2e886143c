#pragma once

#include "platform/views/tree/color.h"
#include "platform/views/tree/view.h"

class ViewController;

// What the screens of announcements, OA notices and broadcasts have in common.
namespace notice_look {

inline const QColor kLine = rgb(205, 208, 209);
inline const QColor kCaption = white(163 / 255.0);
inline const QColor kHead = rgb(236, 237, 242);

// Below the navigation bar.
QRectF page();
// A hairline as wide as the screen.
void addLine(View& parent, double left, double top);
// Of seconds since 2001.
QString timeText(double logTime);
// The navigation bar, whatever the screen before had.
void showBar(const ViewController& screen);

}  // namespace notice_look
