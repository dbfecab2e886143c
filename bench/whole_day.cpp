#include "harness/bar.h"

#include <QCoreApplication>
#include <QProcess>
#include <QRandomGenerator>
#include <QTemporaryDir>

// The client as programs/whole_day.cpp plays it.

namespace {

QString program() { return QCoreApplication::applicationDirPath() + "/whole_day"; }

QStringList play(const QString& role, int colleagues, int pictures) {
  QProcess service;
  QString port;
  do {
    service.waitForFinished();
    port = QString::number(QRandomGenerator::system()->bounded(24'000, 32'000));
    service.start(program(), {"service", port, QString::number(colleagues), QString::number(pictures)});
  } while (!service.waitForReadyRead(60'000));
  const QTemporaryDir home;
  QProcess client;
  client.setProcessChannelMode(QProcess::ForwardedErrorChannel);
  client.start(program(), {role, home.path(), port, QString::number(colleagues)});
  const bool hasEnded = client.waitForFinished(300'000);
  client.kill();
  client.waitForFinished();
  service.kill();
  service.waitForFinished();
  if (!hasEnded || client.exitCode() != 0) fail(role.toStdString() + ": the day has no end");
  return QString(client.readAllStandardOutput()).trimmed().split(' ');
}

// 10,000 messages in 500 conversations.
double missed(int index) {
  static const QStringList figures = play("busy", 500, 0);
  return figures.value(index).toDouble();
}

const Bar first{"missed.first_turn", 1, [] { return missed(0); }, [] { return 0.05; }, "s", 1};
const Bar longest{"missed.longest_turn", 1, [] { return missed(1); }, [] { return 0.016; }, "s", 1};
// 5,000 messages, 500 of them pictures.
const Bar memory{"day.memory",        1,    [] { return play("day", 250, 500).value(0).toDouble(); },
                 [] { return 60.0; }, "MB", 1};

}  // namespace
