#pragma once

#include "platform/device/desktop_notice.h"

#include <QDBusConnection>
#include <QHash>
#include <QObject>

#include <optional>

// The notices that the desktop shows for this program, by the numbers that it has given them. Main thread.
class NoticeBoard : public QObject {
  Q_OBJECT
 public:
  static NoticeBoard& shared();
  void show(const desktop_notice::Notice& notice);
  void withdraw(const QString& key);
  void withdrawAll();

 private Q_SLOTS:
  void mayComeToFront(quint32 number, const QString& token);
  void wasOpened(quint32 number, const QString& action);
  void wasClosed(quint32 number, quint32 reason);

 private:
  NoticeBoard();
  void close(quint32 number);

  QDBusConnection bus_ = QDBusConnection::sessionBus();
  // By key: what waits for its number, with the newest that has come meanwhile.
  QHash<QString, std::optional<desktop_notice::Notice>> asked_;
  QHash<QString, quint32> numbers_;               // by key: those that a newer one can replace
  QHash<quint32, desktop_notice::Notice> shown_;  // and those that have expired, but may still be listed
  int withdrawals_ = 0;
};
