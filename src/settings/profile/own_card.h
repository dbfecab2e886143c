#pragma once

#include <functional>
#include <QImage>

// Changes to the user's own card. The store takes a change only when the server has it, whether or not the
// screen that asked is still there. Every request carries the whole card, so they go one after the other.
// Main thread.
namespace own_card {

// A failure has been told to the user already.
using Done = std::function<void(bool succeeded)>;

enum class Field { kSex, kPost, kRemark, kMobile, kTel, kEmail, kHeadPic };

// Posted when the store has taken one.
inline const QString kChanged = "ownCardChanged";

// Empty while the card hasn't come. The sex is "1" for male and "2" for female.
QString value(Field field);
void change(Field field, const QString& value, Done done);
// Scales the picture, uploads it and makes it the user's own.
void changeAvatar(const QImage& square, Done done);

}  // namespace own_card
