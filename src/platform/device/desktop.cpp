#include "platform/device/desktop.h"

#include <QFileInfo>
#include <QMimeDatabase>
#include <QProcess>
#include <QSet>
#include <QUrl>

namespace {

std::function<bool(const QString&)>& installed() {
  static std::function<bool(const QString&)> opener;
  return opener;
}

// xdg-open itself reports success for a scheme that nobody serves. The question holds up the screen, so a yes
// is remembered; a missing program may be installed at any time.
bool hasProgramFor(const QString& type) {
  static QSet<QString> served;
  if (served.contains(type)) return true;
  QProcess query;
  query.start("xdg-mime", {"query", "default", type}, QIODevice::ReadOnly);
  if (!query.waitForFinished(2000) || query.readAllStandardOutput().trimmed().isEmpty()) return false;
  served.insert(type);
  return true;
}

bool wouldRun(const QMimeType& type) {
  static const QStringList kinds{"application/x-executable",    "application/x-sharedlib",
                                 "application/x-desktop",       "application/x-ms-dos-executable",
                                 "application/x-msi",           "application/x-java-archive",
                                 "application/x-java-jnlp-file"};
  return std::any_of(kinds.begin(), kinds.end(), [&](const QString& kind) { return type.inherits(kind); });
}

// Links come from anybody, and some mail programs attach whatever file of this machine a link names. So only
// what the user sees in the draft goes there.
QString visiblePartOf(const QString& mail) {
  static const QStringList visible{"to", "cc", "subject", "body"};
  QStringList fields = mail.section('?', 1).section('#', 0, 0).split('&', Qt::SkipEmptyParts);
  fields.removeIf([](const QString& field) { return !visible.contains(field.section('=', 0, 0).toLower()); });
  const QString address = mail.section('?', 0, 0).section('#', 0, 0);
  return fields.isEmpty() ? address : address + '?' + fields.join('&');
}

}  // namespace

bool desktop::openUrl(const QString& address) {
  const QUrl parsed(address, QUrl::StrictMode);
  if (!parsed.isValid() || parsed.scheme().isEmpty()) return false;
  const QString url = parsed.scheme() == "mailto" ? visiblePartOf(address) : address;
  if (installed()) return installed()(url);
  // Browsers are found in more ways than that.
  const bool isServed =
      parsed.scheme().startsWith("http") || hasProgramFor("x-scheme-handler/" + parsed.scheme());
  return isServed && QProcess::startDetached("xdg-open", {url});
}

bool desktop::canOpenFile(const QString& path) {
  const QMimeDatabase types;
  const QMimeType type = types.mimeTypeForFile(path);
  if (!QFileInfo(path).isFile() || type.isDefault() || wouldRun(type)) return false;
  if (wouldRun(types.mimeTypeForFile(path, QMimeDatabase::MatchContent))) return false;
  return installed() || hasProgramFor(type.name());
}

bool desktop::openFile(const QString& path) {
  if (!canOpenFile(path)) return false;
  const QString whole = QFileInfo(path).absoluteFilePath();
  if (installed()) return installed()(QUrl::fromLocalFile(whole).toString());
  return QProcess::startDetached("xdg-open", {whole});
}

void desktop::setUrlOpener(std::function<bool(const QString& url)> opener) {
  installed() = std::move(opener);
}
