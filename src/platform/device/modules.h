#pragma once

#include <functional>
#include <QString>

// The parts of the device layer that link to heavy libraries lie beside the program and are loaded when they
// are first needed. Each hands out one object, whose interface names the module in `kName`. Any thread.
namespace modules {

// An update may replace them while the program runs, and the new ones wouldn't fit it. From now on it has its
// own, loaded or not.
void hold();

void* load(const char* name);
// Reads a large one from the disk on a worker, so that the first load() has less to do. `then` follows on the
// main queue, also when there is none.
void prepare(const char* name, std::function<void()> then = {});

// Null when the module is missing or can't be loaded; that is logged once.
template <class Module>
Module* get() {
  return static_cast<Module*>(load(Module::kName));
}

// For tests: looks there from now on; empty is the program's own folder.
void setFolder(const QString& folder);

}  // namespace modules

// In a module: hands out its object. That is never destroyed, for at the program's end what it holds may
// have gone first.
#define YARROWEN_MODULE(Interface, Implementation) \
  extern "C" Q_DECL_EXPORT void* yarrowenModule() { return static_cast<Interface*>(new Implementation()); }
