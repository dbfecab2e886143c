#include "platform/device/modules.h"

#include "platform/base/log.h"
#include "platform/base/main_queue.h"
#include "platform/base/operation_queue.h"

#include <dlfcn.h>
#include <fcntl.h>

#include <map>
#include <mutex>
#include <QCoreApplication>
#include <QDir>

namespace {

struct Module {
  explicit Module(const QByteArray& path) : file(open(path, O_RDONLY | O_CLOEXEC)) {}
  void* library() const { return dlopen("/proc/self/fd/" + QByteArray::number(file), RTLD_LAZY); }

  const int file;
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

QDir folder() {
  const State& known = state();
  return known.folder.isEmpty() ? QCoreApplication::applicationDirPath() + "/../lib/yarrowenw" : known.folder;
}

Module& moduleAt(const QString& path) {
  return state().byPath.try_emplace(path, QFile::encodeName(path)).first->second;
}

Module& moduleNamed(const char* name) {
  const std::lock_guard lock(state().mutex);
  return moduleAt(folder().filePath(QString("libyarrowen_%1.so").arg(name)));
}

}  // namespace

void modules::hold() {
  const std::lock_guard lock(state().mutex);
  for (const QString& name : folder().entryList({"libyarrowen_*.so"})) moduleAt(folder().filePath(name));
}

void modules::prepare(const char* name, std::function<void()> then) {
  static auto* const queue = new SerialQueue("modules");  // what it reads stays until the program has ended
  queue->async([module = &moduleNamed(name), then = std::move(then)] {
    module->library();
    if (then) runOnMain(then);
  });
}

void* modules::load(const char* name) {
  Module& module = moduleNamed(name);
  std::call_once(module.once, [&] {
    void* const library = module.library();
    if (const auto make =
            reinterpret_cast<void* (*)()>(library ? dlsym(library, "yarrowenModule") : nullptr)) {
      module.object = make();
    } else {
      logWarning(QString("No %1 module: %2").arg(name, dlerror()));
    }
  });
  return module.object;
}

void modules::setFolder(const QString& folder) {
  const std::lock_guard lock(state().mutex);
  state().folder = folder;
}
