#include "harness/bar.h"
#include "platform/views/view.h"
#include "platform/views/window.h"
#include "platform/views/window_stack.h"
#include "reference/pictures.h"

namespace {

// The main window's picture, painted whole into an image like the reference's.
double secondsToPaint(const QImage& expected) {
  static QImage screen = plain::emptyScreen();
  WindowStack& stack = WindowStack::shared();
  stack.layoutIfNeeded();
  const double seconds = secondsOf([&] {
    QPainter painter(&screen);
    stack.paint(painter, screen.rect(), QTransform::fromScale(plain::kScale, plain::kScale), 1);
  });
  if (plain::differenceOf(screen, expected) >= 1) fail("the pictures differ");
  return seconds;
}

std::shared_ptr<Window> boxes() {
  auto window = std::make_shared<Window>();
  window->setBackgroundColor(Qt::white);
  std::shared_ptr<View> group;
  for (int i = 0; i < plain::kBoxes; ++i) {
    if (i % 100 == 0) {
      group = std::make_shared<View>(window->bounds());
      window->addSubview(group);
    }
    const plain::Box box = plain::box(i);
    const auto view = std::make_shared<View>(box.frame);
    view->setBackgroundColor(box.color);
    group->addSubview(view);
  }
  window->setHidden(false);
  return window;
}

template <class Paint>
QImage painted(Paint paint) {
  QImage screen = plain::emptyScreen();
  QPainter painter(&screen);
  painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
  painter.scale(plain::kScale, plain::kScale);
  paint(painter);
  return screen;
}

const Bar manyViews{"views.3000", 2,
                    [] {
                      static const QImage expected = painted(plain::paintBoxes);
                      const auto window = boxes();
                      return secondsToPaint(expected);
                    },
                    plain::secondsOfBoxes};

}  // namespace
