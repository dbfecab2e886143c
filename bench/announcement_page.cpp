// A program of its own: its reference links the web engine, which the bars of notices.cpp must find unloaded.
#include "announcement_reader.h"

#include <QWebEngineView>

namespace {

// What the last page leaves to be tidied up counts for neither side.
double afterAPause(const std::function<double()>& side) {
  [[maybe_unused]] static const double first = Reader::shared().read();  // sets the engine up for both
  run(300);
  return side();
}

double bareView() {
  std::optional<QWebEngineView> view;
  return secondsOf([&] {
    view.emplace().resize(320, 504);
    view->setHtml(Reader::kHtml);
    view->show();
    Reader::waitForRed([&] { return view->grab({Reader::kProbed, QSize(1, 1)}).toImage().pixelColor(0, 0); });
  });
}

const Bar second{"notices.second_announcement",
                 1.5,
                 [] { return afterAPause([] { return Reader::shared().read(); }); },
                 [] { return afterAPause(bareView); },
                 "s",
                 9};

}  // namespace
