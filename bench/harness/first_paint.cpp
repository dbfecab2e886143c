#include "harness/first_paint.h"

#include <unistd.h>

#include <cstdio>
#include <QApplication>
#include <QFile>
#include <QProcess>
#include <QTimer>
#include <QWidget>

#include "harness/bar.h"

namespace {

class Watcher : public QObject {
 public:
  Watcher(QObject* parent, std::function<bool()> isReady) : QObject(parent), isReady_(std::move(isReady)) {
    parent->installEventFilter(this);
  }

  bool eventFilter(QObject* object, QEvent* event) override {
    auto* widget = qobject_cast<QWidget*>(object);
    if (event->type() == QEvent::Paint && widget && widget->isWindow() && (!isReady_ || isReady_())) {
      // The turn after this event: the window has been painted and handed to the screen.
      QTimer::singleShot(0, [] {
        QFile memory("/proc/self/statm");
        const bool isOpen = memory.open(QIODevice::ReadOnly);
        const double pages = isOpen ? memory.readAll().split(' ').value(1).toDouble() : 0;
        std::printf("painted %.3f\n", pages * double(sysconf(_SC_PAGESIZE)) / 1e6);
        std::fflush(stdout);
        _exit(0);
      });
    }
    return QObject::eventFilter(object, event);
  }

 private:
  std::function<bool()> isReady_;
};

}  // namespace

void endAtFirstPaint(std::function<bool()> isReady) { new Watcher(qApp, std::move(isReady)); }

Start startToFirstPaint(const QString& program, const QStringList& arguments) {
  const QString path =
      program.contains('/') ? program : QCoreApplication::applicationDirPath() + '/' + program;
  QProcess process;
  process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
  Start start{};
  start.seconds = secondsOf([&] {
    process.start(path, arguments);
    while (!process.canReadLine() && process.waitForReadyRead(30000)) {
    }
  });
  const QByteArray line = process.readLine();
  if (!line.startsWith("painted ")) fail(path.toStdString() + " painted nothing");
  start.megabytes = line.mid(8).trimmed().toDouble();
  process.waitForFinished();
  return start;
}
