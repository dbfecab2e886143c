#pragma once

#include <functional>
#include <memory>
#include <QHash>
#include <QString>

class CommDataService;

// Hears the results of the avatar client, on its worker.
struct AvatarSyncDelegate {
  // By person, the time of a picture that is newer than was asked for.
  std::function<void(const QString& domain, const QHash<qint64, qint64>& times)> didSearchAvatar;
  std::function<void(qint64 avatarId, qint64 time)> didSaveAvatar;
};

// How the avatar server is reached, and where its pictures go. An operation keeps the settings that it began
// with. Any thread.
struct AvatarConfiguration {
  static constexpr quint16 kPort = 12010;

  QString host;  // empty while nobody is signed in
  quint16 port = kPort;
  int timeout = 30;
  QString account;
  QString password;
  QString accountPath;
  std::shared_ptr<CommDataService> commDataDelegate;
  QString loginCommand;
  AvatarSyncDelegate avatarSyncDelegate;

  static AvatarConfiguration getInstance();
  // Lowers the password. Without a login command the one before stays: "login" at first.
  static void configuration(AvatarConfiguration settings);
};
