#include "support/screen_driver.h"

#include "platform/views/controllers/view_controller.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/window_stack.h"

#include <gtest/gtest.h>
#include <algorithm>
#include <QDir>
#include <QKeyEvent>
#include <QLineF>

namespace {

constexpr double kFrame = 1 / 60.0;
constexpr double kDoubleClick = 0.36;  // seconds after which a click is one of its own

void collect(View& view, std::vector<View*>& found) {
  if (view.isHidden() || view.alpha() < 0.01) return;
  if (!view.shownText().isEmpty()) found.push_back(&view);
  for (const auto& subview : view.subviews()) collect(*subview, found);
}

// Back to front, as they are painted.
std::vector<View*> viewsWithText() {
  std::vector<View*> found;
  for (const auto& window : WindowStack::shared().windows()) collect(*window, found);
  return found;
}

// Whatever a test is about: words that a label leaves out without points are lost to the user.
void expectNoDroppedText(const View& view) {
  static QSet<QString> told;
  if (view.isHidden() || view.alpha() < 0.01) return;
  const auto* label = dynamic_cast<const Label*>(&view);
  if (label && !label->bounds().isEmpty() && label->dropsText() && !told.contains(label->text())) {
    told.insert(label->text());
    ADD_FAILURE() << "A label of " << label->width() << " x " << label->height() << " in a "
                  << qPrintable(label->superview()->className())
                  << " drops lines without an ellipsis: " << label->text().toStdString();
  }
  for (const auto& subview : view.subviews()) expectNoDroppedText(*subview);
}

}  // namespace

ScreenDriver::ScreenDriver() : window(std::make_shared<Window>()) {
  window->setBackgroundColor(Qt::white);
  window->makeKeyAndVisible();
}

ScreenDriver::~ScreenDriver() {
  for (int finger = 0; finger < 10; ++finger) {
    WindowStack::shared().touch(finger, Touch::Phase::kCancelled, points_[finger], clock.uptime());
  }
  window->endEditing();
  window->setHidden(true);
  key(Qt::Key_Shift);  // the next driver's Return isn't the second of this one's
  settle();
}

void ScreenDriver::show(const std::shared_ptr<View>& view) {
  window->addSubview(view);
  settle();
}

void ScreenDriver::show(const std::shared_ptr<ViewController>& controller) {
  window->setRootViewController(controller);
  settle();
}

void ScreenDriver::advance(double seconds) {
  WindowStack& stack = WindowStack::shared();
  ManualClock::settle();
  stack.layoutIfNeeded();
  for (double rest = seconds; rest > 1e-9; rest -= kFrame) {
    clock.advance(std::min(rest, kFrame));
    stack.layoutIfNeeded();
  }
  for (const auto& shown : stack.windows()) expectNoDroppedText(*shown);
}

void ScreenDriver::press(const QPointF& point, int finger) {
  points_[finger] = point;
  WindowStack::shared().touch(finger, Touch::Phase::kBegan, point, clock.uptime());
  settle();
}

void ScreenDriver::move(const QPointF& point, int finger) {
  points_[finger] = point;
  WindowStack::shared().touch(finger, Touch::Phase::kMoved, point, clock.uptime());
  settle();
}

void ScreenDriver::release(int finger) {
  WindowStack::shared().touch(finger, Touch::Phase::kEnded, points_[finger], clock.uptime());
  settle();
}

void ScreenDriver::aim(const QPointF& point) {
  const double passed = clock.uptime() - lastClickEnd_;
  const bool isSamePlace = QLineF(point, lastClick_).length() < 30;
  if (isSamePlace && passed < kDoubleClick) advance(kDoubleClick - passed);
}

void ScreenDriver::tap(const QPointF& point) {
  aim(point);
  click(point);
}

void ScreenDriver::doubleTap(const QPointF& point) {
  tap(point);
  advance(0.1);
  click(point);
}

void ScreenDriver::click(const QPointF& point) {
  press(point);
  advance(0.08);
  release();
  lastClick_ = point;
  lastClickEnd_ = clock.uptime();
}

void ScreenDriver::longPress(const QPointF& point, double seconds) {
  aim(point);
  press(point);
  advance(seconds);
  release();
}

void ScreenDriver::rightClick(const QPointF& point) {
  constexpr int kFinger = 9;
  WindowStack::shared().touch(kFinger, Touch::Phase::kBegan, point, clock.uptime(), true);
  advance(0.08);
  points_[kFinger] = point;
  release(kFinger);
}

void ScreenDriver::drag(const QPointF& from, const QPointF& to, double seconds) {
  aim(from);
  press(from);
  const int steps = std::max(1, int(seconds / kFrame));
  for (int step = 1; step <= steps; ++step) {
    advance(kFrame);
    move(from + (to - from) * step / steps);
  }
  release();
}

void ScreenDriver::wheel(const QPointF& point, const QPointF& delta) {
  WindowStack::shared().wheel({point, delta});
  settle();
}

bool ScreenDriver::tapText(const QString& text) {
  const View* view = viewShowing(text);
  if (!view) {
    ADD_FAILURE() << "Nothing shows \"" << text.toStdString()
                  << "\" but: " << texts().join(" | ").toStdString();
    return false;
  }
  tapView(*view);
  return true;
}

bool ScreenDriver::key(int key, Qt::KeyboardModifiers modifiers, const QString& text) {
  const bool isUsed = WindowStack::shared().key(QKeyEvent(QEvent::KeyPress, key, modifiers, text));
  settle();
  return isUsed;
}

void ScreenDriver::type(const QString& text) {
  for (qsizetype i = 0; i < text.size(); ++i) {
    const qsizetype length = text[i].isHighSurrogate() ? 2 : 1;
    key(Qt::Key_unknown, Qt::NoModifier, text.mid(i, length));
    i += length - 1;
  }
}

QStringList ScreenDriver::texts() const {
  auto views = viewsWithText();
  std::stable_sort(views.begin(), views.end(), [](const View* one, const View* other) {
    const QPointF a = middleOf(*one), b = middleOf(*other);
    return std::abs(a.y() - b.y()) > 4 ? a.y() < b.y() : a.x() < b.x();
  });
  QStringList texts;
  for (const View* view : views) texts << view->shownText();
  return texts;
}

bool ScreenDriver::shows(const QString& text) const {
  const auto views = viewsWithText();
  return std::any_of(views.begin(), views.end(),
                     [&](const View* view) { return view->shownText().contains(text); });
}

View* ScreenDriver::viewShowing(const QString& text) const {
  const auto views = viewsWithText();
  const auto found =
      std::find_if(views.rbegin(), views.rend(), [&](const View* view) { return view->shownText() == text; });
  return found == views.rend() ? nullptr : *found;
}

QPointF ScreenDriver::middleOf(const View& view) { return view.convert(view.bounds().center(), nullptr); }

QImage ScreenDriver::picture(double scale) { return WindowStack::shared().picture(scale); }

QColor ScreenDriver::pixel(const QPointF& point) { return picture(2).pixelColor((point * 2).toPoint()); }

void ScreenDriver::keepPicture(const QString& name) {
  const QString folder = qEnvironmentVariable("YARROWEN_PICTURES");
  if (folder.isEmpty()) return;
  QDir().mkpath(folder);
  picture().save(folder + '/' + name + ".png");
}
