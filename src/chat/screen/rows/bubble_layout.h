#pragma once

#include "chat/screen/rows/cell_attributes.h"

#include <QSizeF>

class BaseChat;

// How a message is cut into pieces, and where these stand in its bubble.
namespace bubble_layout {

inline constexpr double kMaximumWidth = 190;  // of what stands on a line
inline constexpr double kGap = 3;             // before each piece of the first line
inline constexpr double kRowGap = 15;         // below the bubble
inline constexpr double kTimeLabelRoom = 14 * 1.2 + 4 + 2 + 9;
constexpr double startOfContent(bool isOnRight) { return isOnRight ? 15 : 24; }

// Lays a message out and gives the height of its bubble. `attributes` has to be fresh. `isLimit` cuts the
// text for a summary. Without a text of its own the message's display text is taken.
double viewSizeFromChat(const BaseChat& chat, CellAttributes& attributes, bool hasTimeLabel, bool hasButton,
                        bool isLimit, const QString& content = {});
// Cuts a message into its pieces, without measuring them: enough for a summary in one line.
void seperateContent(const BaseChat& chat, CellAttributes& attributes, bool isLimit, const QString& content);
// Finds the place of the next piece, on the current line or on a new one.
QRectF locateContentInRect(QRectF& content, QRectF& line, const QSizeF& size);

bool isMine(const BaseChat& chat);
// Not on another device of the user.
bool isWrittenHere(const BaseChat& chat);
// Written at the user's computer: an own message that stands on the left.
bool isFromPC(const BaseChat& chat);

}  // namespace bubble_layout
