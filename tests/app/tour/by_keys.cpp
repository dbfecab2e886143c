#include "app/tour/by_keys.h"

#include "platform/views/controls/control.h"
#include "platform/views/controls/key_focus.h"
#include "platform/views/editing/text_field.h"
#include "platform/views/lists/walked_list.h"
#include "platform/views/scrolling/scroll_view.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/window_stack.h"

#include <algorithm>
#include <functional>

namespace {

constexpr int kMost = 60;  // places, or rows of a list

void forEachView(View& view, const std::function<void(View&)>& block) {
  block(view);
  for (const auto& subview : view.subviews()) forEachView(*subview, block);
}

// What is reached in one row of a list is reached in all that look alike: their cells take turns in showing
// them. Null elsewhere.
QString kindInRow(const View& view) {
  const View* around = view.superview();
  while (around && !dynamic_cast<const WalkedList*>(around)) around = around->superview();
  if (!around || view.superview() == around) return {};
  return QString("%1 in %2 at %3").arg(view.className(), view.superview()->className()).arg(view.frame().x());
}

const Control* controlAt(const QPointF& point) {
  const View* view = WindowStack::shared().hitTest(point);
  while (view && !dynamic_cast<const Control*>(view)) view = view->superview();
  return static_cast<const Control*>(view);
}

}  // namespace

ByKeys::Place ByKeys::place() {
  WindowStack& stack = WindowStack::shared();
  const auto ring = stack.keyFocus().ring();
  if (!ring) {
    auto* const writer = dynamic_cast<View*>(stack.firstResponder().get());
    if (!writer || !writer->textInput()) return {};
    return {writer, writer->convert(writer->bounds(), nullptr)};
  }
  Place place{ring->view, ring->view->convert(ring->rect, nullptr)};
  for (View* view = ring->view; view; view = view->superview()) {
    auto* const list = dynamic_cast<WalkedList*>(view);
    if (list && list->walkedItem() == ring->view) place.list = view;
  }
  return place;
}

ByKeys::Place ByKeys::go(int key) {
  phone_.key(key);
  const Place now = place();
  seen_.insert(now.view);
  if (now.view) seenInRows_.insert(kindInRow(*now.view));
  if (now.list && !std::ranges::count(lists_, now.list)) lists_.push_back(now.list);
  return now;
}

void ByKeys::goRound() {
  const View* const start = go(Qt::Key_Tab).stop();
  for (int presses = 0; presses < kMost && go(Qt::Key_Tab).stop() != start;) ++presses;
}

bool ByKeys::goToNextRow(const View* list, std::initializer_list<int> keys) {
  for (const int key : keys) {
    for (int presses = 0; presses < kMost && place().list != list; ++presses) go(Qt::Key_Tab);
    const View* const row = place().view;
    for (int presses = 0; presses < 5 && place().view == row; ++presses) go(key);  // a high row is read first
    if (place().list == list && place().view != row) return true;
  }
  return false;
}

template <class Test>
bool ByKeys::goUntil(int key, const Test& test) {
  for (int presses = 0; presses < kMost && !test(place()); ++presses) {
    const Place before = place();
    if (go(key).view == before.view && place().rect == before.rect) break;
  }
  return test(place());
}

template <class Test>
void ByKeys::goTowards(const QPointF& point, const Test& test) {
  for (int turns = 0; turns < 3 && !test(place()); ++turns) {
    const QPointF way = point - place().rect.center();
    goUntil(way.y() > 0 ? Qt::Key_Down : Qt::Key_Up, [&](const Place& place) {
      return test(place) || (point.y() >= place.rect.top() && point.y() < place.rect.bottom());
    });
    goUntil(point.x() > place().rect.center().x() ? Qt::Key_Right : Qt::Key_Left, test);
  }
}

// To the stop around it, through its rows, and in the row to what the pointer would show a hand for.
bool ByKeys::press(const QPointF& point, int key) {
  const auto isThere = [&](const Place& place) { return place.rect.contains(point); };
  const auto isAround = [&](const Place& place) {
    const View* const stop = place.stop();
    return stop && stop->convert(stop->bounds(), nullptr).contains(point);
  };
  if (!place().view) go(Qt::Key_Down);  // the first Tab would begin a search
  if (!goUntil(Qt::Key_Tab, isAround)) return false;
  goTowards(point, isThere);
  const View* const row = place().view;
  if (place().list && KeyFocus::pointerAt(point) != Qt::ArrowCursor) {
    goUntil(Qt::Key_Tab, [&](const Place& place) {
      return place.view != row && place.stop()->convert(place.stop()->bounds(), nullptr).contains(point);
    });
  }
  // Of several places in one view the smallest lies on top.
  for (const QRectF& inner : place().view->pressPlaces()) {
    const QRectF rect = place().view->convert(inner, nullptr);
    if (rect.contains(point))
      goTowards(rect.center(), [&](const Place& place) { return place.rect == rect; });
  }
  if (!isThere(place())) return false;
  phone_.key(key);
  return true;
}

QStringList ByKeys::missed() const {
  constexpr double kStep = 6;
  const QSizeF screen = Phone::shared().size;
  std::set<const View*> told;
  QStringList missed;
  for (double y = Phone::shared().statusBarHeight + kStep / 2; y < screen.height(); y += kStep) {
    for (double x = kStep / 2; x < screen.width(); x += kStep) {
      const Control* const control = controlAt({x, y});
      // What stands in a field has its key there, and a backdrop does what Esc does.
      const bool isMeant = control && control->isEnabled() && !control->enclosing<TextField>() &&
                           control->width() * control->height() < screen.width() * screen.height() / 2;
      if (!isMeant || seen_.contains(control) || !told.insert(control).second) continue;
      if (const QString kind = kindInRow(*control); !kind.isNull() && seenInRows_.contains(kind)) continue;
      missed << QString("%1 in %2 at %3, %4")
                    .arg(control->className(), control->superview()->className())
                    .arg(x)
                    .arg(y);
    }
  }
  return missed;
}

QStringList ByKeys::unreached() {
  std::vector<std::pair<ScrollView*, QPointF>> offsets;
  for (const auto& window : WindowStack::shared().windows()) {
    forEachView(*window, [&](View& view) {
      if (auto* const scroll = dynamic_cast<ScrollView*>(&view))
        offsets.emplace_back(scroll, scroll->contentOffset());
    });
  }
  const auto restore = [&] {
    for (const auto& [scroll, offset] : offsets) scroll->setContentOffset(offset);
    phone_.settle();
  };
  go(Qt::Key_Down);  // the first Tab would begin a search
  goRound();
  for (size_t i = 0; i < lists_.size(); ++i) {
    for (const auto& keys : {std::initializer_list<int>{Qt::Key_Up}, {Qt::Key_Down, Qt::Key_Right}}) {
      restore();
      for (int rows = 0; rows < 12 && goToNextRow(lists_[i], keys); ++rows) goRound();
    }
  }
  restore();
  return missed();
}
