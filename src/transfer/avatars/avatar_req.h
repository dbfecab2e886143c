#pragma once

#include <QList>
#include <QStringList>

// What the program asks of the avatar server. The results reach the directory through AvatarService. Any
// thread.
class AvatarReq {
 public:
  static AvatarReq& shareReq();

  void downloadAvatar(const QString& domain, qint64 avatarId);
  // Nothing is asked while another search is under way.
  void searchAvatar(const QStringList& domains, const QList<double>& avatarTimes);
  void cancelAllAvatarOperation();
  // Ends the download, which never ends by itself.
  void waitUntilFinishedAllAvatarOperation();
  // True when nothing is left to fetch.
  bool isExistAvatarDownload() const;
};
