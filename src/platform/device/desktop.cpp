#include "platform/device/desktop.h"

#include "platform/base/main_queue.h"
#include "platform/base/operation_queue.h"

#include <QApplication>
#include <QFileDialog>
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

// The questions to the desktop run there, one after the other.
void ask(std::function<bool()> question, desktop::Answer answer) {
  static auto* const queue = new SerialQueue("desktop");  // an answer may take longer than the program lasts
  queue->async([question = std::move(question), answer = std::move(answer)] {
    const bool isYes = question();
    if (answer) runOnMain([answer, isYes] { answer(isYes); });
  });
}

void handOver(const QString& url, std::function<bool()> isServed, desktop::Answer answer) {
  if (!installed()) {
    return ask([=] { return isServed() && QProcess::startDetached("xdg-open", {url}); }, std::move(answer));
  }
  ask(std::move(isServed), [url, answer = std::move(answer)](bool isYes) {
    const bool isTaken = isYes && installed() && installed()(url);
    if (answer) answer(isTaken);
  });
}

// xdg-open itself reports success for a scheme that nobody serves. A yes is remembered; a missing program may
// be installed at any time. When the machine is too busy to answer, xdg-open may try.
bool hasProgramFor(const QString& type) {
  static QSet<QString> served;
  if (served.contains(type)) return true;
  QProcess query;
  query.start("xdg-mime", {"query", "default", type}, QIODevice::ReadOnly);
  if (!query.waitForFinished(2000)) return query.error() == QProcess::Timedout;
  if (query.readAllStandardOutput().trimmed().isEmpty()) return false;
  served.insert(type);
  return true;
}

bool wouldRun(const QMimeType& type) {
  static const QStringList kinds{"application/x-executable",    "application/x-sharedlib",
                                 "application/x-desktop",       "application/x-ms-dos-executable",
                                 "application/x-msi",           "application/x-java-archive",
                                 "application/x-java-jnlp-file"};
  if (type.inherits("application/json")) return false;  // which counts as a script there
  return std::any_of(kinds.begin(), kinds.end(), [&](const QString& kind) { return type.inherits(kind); });
}

bool isServed(const QString& path, bool isTest) {
  const QMimeDatabase types;
  const QMimeType type = types.mimeTypeForFile(path);
  if (!QFileInfo(path).isFile() || type.isDefault() || wouldRun(type)) return false;
  if (wouldRun(types.mimeTypeForFile(path, QMimeDatabase::MatchContent))) return false;
  // Many programs name a type as it was once called, as archive managers do that of "a.rar".
  const auto isOpened = [&types](const QString& name) {
    return hasProgramFor(name) || std::ranges::any_of(types.mimeTypeForName(name).aliases(), hasProgramFor);
  };
  if (isTest || isOpened(type.name())) return true;
  // An editor for plain text is offered for every kind of it, as the desktop does itself.
  return std::ranges::any_of(type.allAncestors(), [&](const QString& parent) {
    return parent != "application/octet-stream" && isOpened(parent);
  });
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

void desktop::openUrl(const QString& address, Answer answer) {
  const QUrl parsed(address, QUrl::StrictMode);
  const QString scheme = parsed.isValid() ? parsed.scheme() : QString();
  const auto isServed = [scheme, isTest = bool(installed())] {
    // Browsers are found in more ways than that.
    return !scheme.isEmpty() &&
           (isTest || scheme.startsWith("http") || hasProgramFor("x-scheme-handler/" + scheme));
  };
  handOver(scheme == "mailto" ? visiblePartOf(address) : address, isServed, std::move(answer));
}

void desktop::canOpenFile(const QString& path, Answer answer) {
  ask([path, isTest = bool(installed())] { return isServed(path, isTest); }, std::move(answer));
}

void desktop::openFile(const QString& path, Answer answer) {
  const QString whole = QFileInfo(path).absoluteFilePath();
  handOver(
      installed() ? QUrl::fromLocalFile(whole).toString() : whole,
      [whole, isTest = bool(installed())] { return isServed(whole, isTest); }, std::move(answer));
}

void desktop::chooseFiles(bool mayBeSeveral, std::function<void(const QStringList&)> chosen) {
  if (QApplication::activeModalWidget()) return;  // a double click has opened it already
  static QString latest;                          // one letter after the other takes its files from there
  const QString folder = QFileInfo(latest).isDir() ? latest : QDir::homePath();
  auto* const dialog = new QFileDialog(QApplication::activeWindow(), "选择文件", folder);
  dialog->setAttribute(Qt::WA_DeleteOnClose);
  dialog->setFileMode(mayBeSeveral ? QFileDialog::ExistingFiles : QFileDialog::ExistingFile);
  dialog->setNameFilter("所有文件 (*)");
  dialog->setLabelText(QFileDialog::LookIn, "位置：");
  dialog->setLabelText(QFileDialog::FileName, "文件名：");
  dialog->setLabelText(QFileDialog::FileType, "文件类型：");
  dialog->setLabelText(QFileDialog::Accept, "选择");
  dialog->setLabelText(QFileDialog::Reject, "取消");
  QObject::connect(dialog, &QFileDialog::filesSelected, dialog,
                   [chosen = std::move(chosen)](const QStringList& files) {
                     latest = QFileInfo(files.value(0)).path();
                     chosen(files);
                   });
  dialog->open();
}

void desktop::setUrlOpener(std::function<bool(const QString& url)> opener) {
  installed() = std::move(opener);
}
