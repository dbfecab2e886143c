#include "support/built_client.h"

#include "platform/base/files.h"
#include "support/project_folders.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

#include <csignal>
#include <QDateTime>
#include <QDirIterator>
#include <QJsonDocument>

BuiltClient::BuiltClient(quint16 routePort, const QStringList& options, const QString& program,
                         const QString& bus, const QString& desktop) {
  auto environment = QProcessEnvironment::systemEnvironment();
  environment.insert("QT_QPA_PLATFORM", "offscreen");
  environment.insert("QT_PLUGIN_PATH", project_folders::build() + "/tests/plugins");
  environment.insert("QT_QPA_GENERIC_PLUGINS", "hand");
  // The desktop of whoever runs this hears nothing of it: no notices, no secrets.
  environment.insert("DBUS_SESSION_BUS_ADDRESS", bus.isEmpty() ? "unix:path=" + home() + "/no-bus" : bus);
  environment.insert("XDG_CURRENT_DESKTOP", desktop);
  environment.insert("KDE_SESSION_VERSION", "5");
  environment.insert("XDG_RUNTIME_DIR", home());
  environment.insert("ASAN_OPTIONS", "detect_leaks=0");
  process_.setProcessEnvironment(environment);
  start(program,
        QStringList{"--home", home(), "--no-guide", "--server", QString("127.0.0.1:%1").arg(routePort)} +
            options);
}

BuiltClient::~BuiltClient() {
  EXPECT_TRUE(process_.error() != QProcess::Crashed) << "The client has crashed";
  if (testing::Test::HasFailure()) std::puts(qPrintable(log()));
  end(SIGKILL);  // before its home goes
}

void BuiltClient::startAgain() {
  // A login is known by its second: a server takes another of the same second for a repetition.
  const qint64 ended = QDateTime::currentSecsSinceEpoch();
  EXPECT_TRUE(waitUntil([&] { return QDateTime::currentSecsSinceEpoch() > ended; }));
  start(process_.program(), process_.arguments());
}

void BuiltClient::killAndStartAgain() {
  end(SIGKILL);
  startAgain();
  // Until the keychain has answered there is no field to type into.
  EXPECT_TRUE(waitUntil([this] {
    process_.write("[]\n");
    return nextLine().value_or("|").contains('|');
  }));
}

void BuiltClient::order(const QJsonArray& words) {
  process_.write(QJsonDocument(words).toJson(QJsonDocument::Compact) + '\n');
  EXPECT_TRUE(nextLine()) << "The client doesn't take the order " << words[0].toString().toStdString();
}

void BuiltClient::signIn(const QString& person) {
  type(person + "@yunshan.example");
  key(Qt::Key_Tab);
  type("yunshan");
  key(Qt::Key_Return);
}

QStringList BuiltClient::commandAtNextLogin() {
  const QString note = home() + "/next-login";
  order({"leave desktop", note});
  return QString::fromUtf8(files::read(note).value_or("")).split('\n');
}

void BuiltClient::keepPicture(const QString& name) {
  const QString folder = qEnvironmentVariable("YARROWEN_PICTURES");
  if (!folder.isEmpty() && QDir().mkpath(folder)) order({"picture", folder + '/' + name + ".png"});
}

QString BuiltClient::log() const {
  QString lines;
  for (QDirIterator it(home() + "/Library/Caches/Logs", QDir::Files); it.hasNext();) {
    QFile file(it.next());
    if (file.open(QIODevice::ReadOnly)) lines += QString::fromUtf8(file.readAll());
  }
  return lines;
}

QStringList BuiltClient::stored(const QString& query) const {
  QDirIterator file(home() + "/Documents", {"*.sqlite"}, QDir::Files, QDirIterator::Subdirectories);
  if (!file.hasNext()) return {};
  QStringList values;
  sqlite3* database = nullptr;
  sqlite3_open_v2(qPrintable(file.next()), &database, SQLITE_OPEN_READONLY, nullptr);
  sqlite3_busy_timeout(database, 1000);
  const auto take = [](void* list, int, char** columns, char**) {
    static_cast<QStringList*>(list)->append(QString::fromUtf8(columns[0]));
    return 0;
  };
  sqlite3_exec(database, query.toUtf8(), take, &values, nullptr);
  sqlite3_close(database);
  return values;
}

bool BuiltClient::comesToStore(const QString& query) const {
  return waitUntil([&] { return hasEnded() || !stored(query).isEmpty(); }) && !stored(query).isEmpty();
}
