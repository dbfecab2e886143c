#include <unistd.h>

#include <QApplication>
#include <QFile>
#include <QGenericPlugin>
#include <QJsonArray>
#include <QJsonDocument>
#include <QKeyEvent>
#include <QSessionManager>
#include <QSocketNotifier>
#include <QWidget>

namespace {

// The only one at the first order; web pages bring further ones later.
QWidget& phoneWindow() {
  static QWidget* window = QApplication::topLevelWidgets().constFirst();
  return *window;
}

void sendKey(QWidget& window, int key, const QString& text) {
  QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, text);
  QCoreApplication::sendEvent(&window, &event);
}

void tap(QWidget& window, const QPointF& point) {
  const QSizeF phone(320, 568);
  const double zoom = std::min(window.width() / phone.width(), window.height() / phone.height());
  const QPointF at = QRectF(window.rect()).center() + (point - QRectF({}, phone).center()) * zoom;
  for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
    const auto held = type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton;
    QMouseEvent event(type, at, at, Qt::LeftButton, held, Qt::NoModifier);
    QCoreApplication::sendEvent(&window, &event);
  }
}

// Asks as a desktop does whose user leaves, and notes what it would start at his next login.
void leaveDesktop(const QString& path) {
  auto* session = qApp->findChild<QSessionManager*>();
  Q_EMIT qApp->saveStateRequest(*session);
  QFile file(path);
  if (file.open(QFile::WriteOnly)) file.write(session->restartCommand().join('\n').toUtf8());
}

void obey(const QJsonArray& order) {
  QWidget& window = phoneWindow();
  const QString verb = order[0].toString();
  if (verb == "key") sendKey(window, order[1].toInt(), {});
  if (verb == "tap") tap(window, {order[1].toDouble(), order[2].toDouble()});
  if (verb == "minimise") window.showMinimized();
  if (verb == "resize") window.resize(order[1].toInt(), order[2].toInt());
  if (verb == "close") window.close();
  if (verb == "picture") window.grab().save(order[1].toString());
  if (verb == "leave desktop") leaveDesktop(order[1].toString());
  if (verb == "type") {
    for (const char32_t character : order[1].toString().toUcs4()) {
      sendKey(window, Qt::Key_unknown, QString::fromUcs4(&character, 1));
    }
  }
}

}  // namespace

// A user's hand inside the built client: Qt loads it as it would an input device. It reads one order a line
// from the standard input and answers each with a line, which has a "|" while a field has the caret.
// BuiltClient is the other end.
class Hand : public QGenericPlugin {
  Q_OBJECT
  Q_PLUGIN_METADATA(IID QGenericPluginFactoryInterface_iid FILE "hand.json")

 public:
  QObject* create(const QString&, const QString&) override {
    auto* notifier = new QSocketNotifier(STDIN_FILENO, QSocketNotifier::Read);
    connect(notifier, &QSocketNotifier::activated, notifier, [] {
      QByteArray line;
      for (char byte = 0; byte != '\n'; line += byte) {
        if (read(STDIN_FILENO, &byte, 1) != 1) _exit(1);  // the test has gone
      }
      obey(QJsonDocument::fromJson(line).array());
      const bool hasCaret = phoneWindow().testAttribute(Qt::WA_InputMethodEnabled);
      if (write(STDOUT_FILENO, hasCaret ? "|\n" : " \n", 2) != 2) _exit(1);
    });
    return notifier;
  }
};

#include "hand.moc"
