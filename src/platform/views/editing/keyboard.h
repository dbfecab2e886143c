#pragma once

#include <QRectF>
#include <QString>

struct Notification;

// The phone's keyboard. A desktop has none on the screen; screens still hear of it when an editor becomes
// first responder, so that their bars come and go at the right moments. Its height is Phone::keyboardHeight.
namespace keyboard {

// Posted to the notification center.
inline const QString kWillShow = "KeyboardWillShow";
inline const QString kDidShow = "KeyboardDidShow";
inline const QString kWillHide = "KeyboardWillHide";
inline const QString kDidHide = "KeyboardDidHide";

bool isShown();
// Where it will be, on the screen: at the lower edge, or just below it when it goes.
QRectF frame(const Notification& notification);
double duration(const Notification& notification);

// For the one who knows the first responder.
void setShown(bool shown);

}  // namespace keyboard
