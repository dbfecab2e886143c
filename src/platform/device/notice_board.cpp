#include "platform/device/notice_board.h"
#include "platform/base/folders.h"

#include <QCoreApplication>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QFileInfo>
#include <QGuiApplication>
#include <QIcon>

namespace {

const QString kService = "org.freedesktop.Notifications";
const QString kPath = "/org/freedesktop/Notifications";

// The program's icon belongs to no theme of the desktop, so it is handed over as a file. Empty without one.
QString iconFile() {
  const QString path = folders::caches() + "/icon.png";
  return QFileInfo::exists(path) || QGuiApplication::windowIcon().pixmap(128).save(path) ? path : QString();
}

}  // namespace

NoticeBoard& NoticeBoard::shared() {
  static auto* board = new NoticeBoard();
  return *board;
}

NoticeBoard::NoticeBoard() {
  bus_.connect(kService, kPath, kService, "ActivationToken", this, SLOT(mayComeToFront(quint32, QString)));
  bus_.connect(kService, kPath, kService, "ActionInvoked", this, SLOT(wasOpened(quint32, QString)));
  bus_.connect(kService, kPath, kService, "NotificationClosed", this, SLOT(wasClosed(quint32, quint32)));
}

void NoticeBoard::show(const desktop_notice::Notice& notice) {
  // Nothing can take the place of a notice that has no number yet.
  if (const auto asked = asked_.find(notice.key); asked != asked_.end()) {
    *asked = notice;
    return;
  }
  asked_.insert(notice.key, std::nullopt);
  auto call = QDBusMessage::createMethodCall(kService, kPath, kService, "Notify");
  // Desktops read the text as markup, and it comes from others. The sound is the program's own.
  call << QCoreApplication::applicationName() << numbers_.value(notice.key) << iconFile() << notice.title
       << notice.text.toHtmlEscaped() << QStringList{"default", "打开"}
       << QVariantMap{{"category", "im.received"}, {"suppress-sound", true}}
       << (notice.stays ? 0 : -1);  // else as long as the desktop likes
  auto* reply = new QDBusPendingCallWatcher(bus_.asyncCall(call), this);
  connect(reply, &QDBusPendingCallWatcher::finished, this,
          [this, notice, before = withdrawals_](QDBusPendingCallWatcher* own) {
            const QDBusPendingReply<quint32> number = *own;
            own->deleteLater();
            if (before != withdrawals_) {
              if (!number.isError()) close(number.value());
              return;
            }
            if (!number.isError()) {
              shown_.remove(numbers_.value(notice.key));
              numbers_.insert(notice.key, number.value());
              shown_.insert(number.value(), notice);
            }
            if (const auto next = asked_.take(notice.key)) show(*next);
          });
}

void NoticeBoard::withdraw(const QString& key) {
  numbers_.remove(key);
  shown_.removeIf([&](const auto& shown) {
    if (shown.value().key != key) return false;
    close(shown.key());
    return true;
  });
}

void NoticeBoard::withdrawAll() {
  ++withdrawals_;
  asked_.clear();
  numbers_.clear();
  for (const quint32 number : std::exchange(shown_, {}).keys()) close(number);
}

void NoticeBoard::close(quint32 number) {
  bus_.send(QDBusMessage::createMethodCall(kService, kPath, kService, "CloseNotification") << number);
}

// Comes before the notice is opened; the window that is then raised takes it from there.
void NoticeBoard::mayComeToFront(quint32, const QString& token) {
  qputenv("XDG_ACTIVATION_TOKEN", token.toUtf8());
}

void NoticeBoard::wasOpened(quint32 number, const QString&) {
  const auto notice = shown_.value(number);
  if (notice.opened) notice.opened();
}

void NoticeBoard::wasClosed(quint32 number, quint32 reason) {
  constexpr quint32 kExpired = 1;  // some desktops go on listing those
  const QString key = shown_.value(number).key;
  if (numbers_.value(key) == number) numbers_.remove(key);
  if (reason != kExpired) shown_.remove(number);
}
