#include "harness/bar.h"

#include <valgrind/callgrind.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <QCoreApplication>
#include <QFile>
#include <QProcess>
#include <QTemporaryDir>
#include <vector>

namespace {

std::vector<Bar>& bars() {
  static std::vector<Bar> all;
  return all;
}

double median(std::vector<double> figures) {
  std::sort(figures.begin(), figures.end());
  const size_t middle = figures.size() / 2;
  return figures.size() % 2 ? figures[middle] : (figures[middle - 1] + figures[middle]) / 2;
}

// Starts this program again under callgrind, for one side of one bar, and reads the sum it leaves behind.
double instructionsOf(const Bar& bar, const char* side) {
  QTemporaryDir folder;
  const QString out = folder.filePath("callgrind");
  QProcess valgrind;
  valgrind.setProcessChannelMode(QProcess::ForwardedErrorChannel);
  valgrind.start("valgrind",
                 {"-q", "--tool=callgrind", "--collect-atstart=no", "--callgrind-out-file=" + out,
                  QCoreApplication::applicationFilePath(), "--side", QString::fromStdString(bar.name), side});
  if (!valgrind.waitForFinished(-1) || valgrind.exitStatus() != QProcess::NormalExit ||
      valgrind.exitCode() != 0) {
    fail(bar.name + ": valgrind failed");
  }
  QFile file(out);
  if (!file.open(QIODevice::ReadOnly)) fail(bar.name + ": callgrind wrote nothing");
  while (!file.atEnd()) {
    const QByteArray line = file.readLine();
    if (line.startsWith("totals:")) return line.mid(7).trimmed().toDouble();
  }
  fail(bar.name + ": callgrind counted nothing");
}

std::string readable(double figure, const std::string& unit) {
  char text[64];
  const char* format = "%.4g %s";
  if (unit != "s") {
    std::snprintf(text, sizeof text, figure >= 1e4 ? "%.0f %s" : format, figure, unit.c_str());
  } else if (figure < 1e-3) {
    std::snprintf(text, sizeof text, format, figure * 1e6, "us");
  } else if (figure < 1) {
    std::snprintf(text, sizeof text, format, figure * 1e3, "ms");
  } else {
    std::snprintf(text, sizeof text, format, figure, "s");
  }
  return text;
}

void runOnce(const Bar& bar) {
  bar.reference();
  bar.ours();
  std::printf("%-36s ran\n", bar.name.c_str());
  std::fflush(stdout);
}

bool measure(const Bar& bar) {
  double ours, reference;
  if (bar.unit == "instructions") {
    ours = instructionsOf(bar, "ours");
    reference = instructionsOf(bar, "reference");
  } else {
    std::vector<double> ourFigures, referenceFigures;
    if (bar.runs > 1) {
      bar.reference();
      bar.ours();
    }
    for (int i = 0; i < bar.runs; ++i) {
      referenceFigures.push_back(bar.reference());
      ourFigures.push_back(bar.ours());
    }
    ours = median(std::move(ourFigures));
    reference = median(std::move(referenceFigures));
  }
  if (!(reference > 0)) fail(bar.name + ": the reference measured nothing");
  const double ratio = ours / reference;
  const bool isReached = ratio <= bar.goal;
  std::printf("%-36s %18s %18s %7.2f %6.2f  %s\n", bar.name.c_str(), readable(ours, bar.unit).c_str(),
              readable(reference, bar.unit).c_str(), ratio, bar.goal, isReached ? "ok" : "short");
  std::fflush(stdout);
  return isReached;
}

}  // namespace

Bar::Bar(std::string name, double goal, Side ours, Side reference, std::string unit, int runs)
    : name(std::move(name)),
      goal(goal),
      ours(std::move(ours)),
      reference(std::move(reference)),
      unit(std::move(unit)),
      runs(runs) {
  bars().push_back(*this);
}

double secondsOf(const std::function<void()>& work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

double processorSecondsOf(const std::function<void()>& work, Whose whose) {
  const auto now = [whose] {
    timespec spent{};
    clock_gettime(whose == Whose::kThisThread ? CLOCK_THREAD_CPUTIME_ID : CLOCK_PROCESS_CPUTIME_ID, &spent);
    return double(spent.tv_sec) + double(spent.tv_nsec) / 1e9;
  };
  const double start = now();
  work();
  return now() - start;
}

double countInstructions(const std::function<void()>& work) {
  CALLGRIND_TOGGLE_COLLECT;
  work();
  CALLGRIND_TOGGLE_COLLECT;
  return 0;
}

void fail(const std::string& why) {
  std::fprintf(stderr, "%s\n", why.c_str());
  std::exit(2);
}

int measureBars(const std::vector<std::string>& words) {
  if (words.size() == 3 && words[0] == "--side") {
    for (const Bar& bar : bars()) {
      if (bar.name == words[1]) (words[2] == "ours" ? bar.ours : bar.reference)();
    }
    return 0;
  }
  const bool isOnce = !words.empty() && words[0] == "--once";
  const std::vector<std::string> parts(words.begin() + (isOnce ? 1 : 0), words.end());
  bool areAllReached = true;
  for (const Bar& bar : bars()) {
    const bool isWanted =
        parts.empty() || std::any_of(parts.begin(), parts.end(), [&](const std::string& part) {
          return bar.name.find(part) != std::string::npos;
        });
    if (!isWanted) continue;
    if (isOnce) {
      runOnce(bar);
    } else {
      areAllReached &= measure(bar);
    }
  }
  return areAllReached ? 0 : 1;
}
