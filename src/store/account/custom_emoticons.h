#pragma once

#include <QList>
#include <QString>

// The pictures that the signed-in user has added to the emoticons. They lie in the account's folders
// "emotion" and "emotionThumb", each under the same name in both. Any thread; adding is work for a worker.
namespace custom_emoticons {

inline constexpr int kMost = 191;
// Posted when one has been added or deleted.
inline const QString kDidChange = "CustomEmoticonsDidChange";

struct Item {
  QString path;
  QString thumbPath;  // the picture itself when it has no smaller one
};
// The newest first.
QList<Item> all();

enum class Added { kYes, kFull, kFailed };
// An animated picture is kept as it is, any other is made small enough to be sent at once, after it has
// been turned clockwise by `rotation` radians.
Added add(const QString& picturePath, double rotation = 0);

}  // namespace custom_emoticons
