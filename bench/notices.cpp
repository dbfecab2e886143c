#include "announcement_reader.h"

namespace {

QByteArray ofThisProcess(const QString& name) {
  QFile file("/proc/self/" + name);
  if (!file.open(QIODevice::ReadOnly)) fail("the system doesn't tell about processes");
  return file.readAll();
}

double residentMegabytes() {
  return ofThisProcess("statm").split(' ').at(1).toDouble() * getpagesize() / 1e6;
}

// Bars run in this order, so no page has been opened yet. A web view already begins to load the engine.
const Bar engine{"notices.engine_before_first_page",
                 1,
                 [] {
                   Reader::shared();
                   return double(ofThisProcess("maps").count("WebEngine"));
                 },
                 [] { return 0.5; },
                 "mappings",
                 1};

const Bar memory{"notices.memory_after_50",
                 1,
                 [] {
                   Reader::shared().read();
                   run(1500);
                   const double afterFirst = residentMegabytes();
                   for (int i = 0; i < 50; ++i) Reader::shared().read();
                   run(1500);
                   return std::max(0.0, residentMegabytes() - afterFirst);
                 },
                 [] { return 30.0; },
                 "MB",
                 1};

}  // namespace
