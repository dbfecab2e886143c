#include "app/restless/screen_census.h"

#include "platform/base/files.h"
#include "platform/views/controllers/view_controller.h"
#include "platform/views/tree/window.h"
#include "platform/views/tree/window_stack.h"
#include "support/project_folders.h"

#include <QDirIterator>
#include <QRegularExpression>

ScreenCensus::ScreenCensus() {
  // The first base; where that is a template around a screen, that screen.
  const QRegularExpression declaration(R"(\nclass (\w+)(?: final)?\s+: public (\w+)(?:<(\w*)>)?[,\s])");
  const QDir sources(project_folders::source() + "/src");
  QMap<QString, Declaration> classes;
  for (QDirIterator it(sources.path(), {"*.h", "*.cpp"}, QDir::Files, QDirIterator::Subdirectories);
       it.hasNext();) {
    const QString path = it.next();
    const QString text = QString::fromUtf8(files::read(path).value_or(QByteArray()));
    for (const auto& match : declaration.globalMatch(text)) {
      const bool isWrapped = match.captured(2).endsWith("Screen") && match.hasCaptured(3);
      const QString base = !isWrapped                    ? match.captured(2)
                           : match.capturedLength(3) > 0 ? match.captured(3)
                                                         : "ViewController";
      classes[match.captured(1)] = {sources.relativeFilePath(path).section('/', 0, 0), base};
    }
  }
  for (const auto& [name, declared] : classes.asKeyValueRange()) {
    QString root = declared.base;
    while (classes.contains(root) && root != "ViewController") root = classes.value(root).base;
    if (root == "ViewController") screens_[name] = declared;
  }
}

QString ScreenCensus::look() {
  QString front;
  const std::function<void(const View&)> lookAt = [&](const View& view) {
    if (view.isHidden()) return;
    if (const ViewController* screen = view.controller()) {
      front = screen->className().section("::", -1);
      for (QString name = front; screens_.contains(name); name = screens_[name].base) seen_.insert(name);
    }
    for (const auto& subview : view.subviews()) lookAt(*subview);
  };
  for (const auto& window : WindowStack::shared().windows()) lookAt(*window);
  return front;
}

QStringList ScreenCensus::seen() const {
  QStringList names = screens_.keys();
  names.removeIf([this](const QString& name) { return !seen_.contains(name); });
  return names;
}

QStringList ScreenCensus::unseen() const {
  QStringList names = screens_.keys();
  names.removeIf([this](const QString& name) { return seen_.contains(name); });
  return names;
}

QStringList ScreenCensus::unseenRooms() const {
  QSet<QString> rooms;
  for (const Declaration& screen : screens_) rooms.insert(screen.room);
  for (const QString& name : seen_) rooms.remove(screens_[name].room);
  return rooms.values();
}
