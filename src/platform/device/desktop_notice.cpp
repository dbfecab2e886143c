#include "platform/device/desktop_notice.h"

#include <QCoreApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QHash>

namespace {

const QString kService = "org.freedesktop.Notifications";
const QString kPath = "/org/freedesktop/Notifications";

std::function<void(const desktop_notice::Notice&)>& installed() {
  static std::function<void(const desktop_notice::Notice&)> presenter;
  return presenter;
}

// The notices that the desktop shows, by the numbers that it has given them.
class Notices : public QObject {
  Q_OBJECT
 public:
  static Notices& shared() {
    static auto* notices = new Notices();
    return *notices;
  }

  void show(const desktop_notice::Notice& notice) {
    auto call = QDBusMessage::createMethodCall(kService, kPath, kService, "Notify");
    // Desktops read the text as markup, and it comes from others.
    call << QCoreApplication::applicationName() << numbers_.value(notice.key) << QString() << notice.title
         << notice.text.toHtmlEscaped() << QStringList{"default", "打开"}
         << QVariantMap{{"category", "im.received"}} << -1;
    auto* reply = new QDBusPendingCallWatcher(bus_.asyncCall(call), this);
    connect(reply, &QDBusPendingCallWatcher::finished, this, [this, notice](QDBusPendingCallWatcher* own) {
      const QDBusPendingReply<quint32> number = *own;
      own->deleteLater();
      if (number.isError()) return;
      shown_.remove(numbers_.value(notice.key));
      numbers_.insert(notice.key, number.value());
      shown_.insert(number.value(), notice);
    });
  }

 private Q_SLOTS:
  void wasOpened(quint32 number, const QString&) {
    const auto notice = shown_.value(number);
    if (notice.opened) notice.opened();
  }
  void wasClosed(quint32 number, quint32) {
    const auto notice = shown_.take(number);
    if (numbers_.value(notice.key) == number) numbers_.remove(notice.key);
  }

 private:
  Notices() {
    bus_.connect(kService, kPath, kService, "ActionInvoked", this, SLOT(wasOpened(quint32, QString)));
    bus_.connect(kService, kPath, kService, "NotificationClosed", this, SLOT(wasClosed(quint32, quint32)));
  }

  QDBusConnection bus_ = QDBusConnection::sessionBus();
  QHash<QString, quint32> numbers_;
  QHash<quint32, desktop_notice::Notice> shown_;
};

}  // namespace

void desktop_notice::show(const Notice& notice) {
  if (installed()) return installed()(notice);
  Notices::shared().show(notice);
}

void desktop_notice::setPresenter(std::function<void(const Notice& notice)> presenter) {
  installed() = std::move(presenter);
}

#include "desktop_notice.moc"
