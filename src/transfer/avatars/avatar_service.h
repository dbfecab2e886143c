#pragma once

#include <QHash>
#include <QString>

// The user's own picture has come. The object is the person's id.
inline const QString kSelfAvatarDownloadSucc = "kSelfAvatarDownloadSucc";

// Writes what the avatar server tells into the directory, and has the screens show it. A worker.
class AvatarService {
 public:
  static void didSearchAvatar(const QString& domain, const QHash<qint64, qint64>& times);
  static void didSaveAvatar(qint64 avatarId, qint64 time);
};
