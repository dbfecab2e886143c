#include "platform/device/modules.h"

#include "platform/base/log.h"
#include "platform/base/main_queue.h"
#include "platform/base/operation_queue.h"

#include <map>
#include <mutex>
#include <QCoreApplication>
#include <QLibrary>

namespace {

struct Module {
  std::once_flag once;
  void* object = nullptr;
};

struct State {
  std::mutex mutex;
  QString folder;
  std::map<QString, Module> byPath;
};

State& state() {
  static auto* const shared = new State();
  return *shared;
}

QString pathOf(const char* name) {
  const std::lock_guard lock(state().mutex);
  if (state().folder.isEmpty()) state().folder = QCoreApplication::applicationDirPath() + "/../lib/yarrowenw";
  return state().folder + "/yarrowen_" + name;
}

}  // namespace

void modules::prepare(const char* name, std::function<void()> then) {
  static auto* const queue = new SerialQueue("modules");  // what it reads stays until the program has ended
  queue->async([path = pathOf(name), then = std::move(then)] {
    QLibrary(path).load();
    if (then) runOnMain(then);
  });
}

void* modules::load(const char* name) {
  const QString path = pathOf(name);
  std::unique_lock lock(state().mutex);
  Module& module = state().byPath[path];
  lock.unlock();

  std::call_once(module.once, [&] {
    QLibrary library(path);
    if (const auto make = reinterpret_cast<void* (*)()>(library.resolve("yarrowenModule"))) {
      module.object = make();
    } else {
      logWarning(QString("No %1 module: %2").arg(name, library.errorString()));
    }
  });
  return module.object;
}

void modules::setFolder(const QString& folder) {
  const std::lock_guard lock(state().mutex);
  state().folder = folder;
}
