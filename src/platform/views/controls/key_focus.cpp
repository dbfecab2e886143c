#include "platform/views/controls/key_focus.h"

#include "platform/base/clock.h"
#include "platform/views/bars/navigation_bar.h"
#include "platform/views/bars/search_bar.h"
#include "platform/views/controls/control.h"
#include "platform/views/editing/edit_menu.h"
#include "platform/views/editing/text_field.h"
#include "platform/views/lists/cell_layer.h"
#include "platform/views/lists/grid_view.h"
#include "platform/views/lists/table_view_cell.h"
#include "platform/views/lists/walked_list.h"
#include "platform/views/scrolling/scroll_view.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/long_press_gesture_recognizer.h"
#include "platform/views/tree/window.h"
#include "platform/views/tree/window_stack.h"

#include <algorithm>
#include <array>
#include <QKeyEvent>

namespace {

constexpr int kItem = -1;              // in place of a press place: the item that a list has chosen
constexpr double kBackdrop = 2 / 3.0;  // what takes more of its row or screen only lies behind the rest
constexpr double kAir = 8;             // around what is scrolled into view

double areaOf(const QSizeF& size) { return size.width() * size.height(); }

// The row or item that holds the view, else its window.
const View& roomOf(const View& view) {
  const View* room = &view;
  while (room->superview() && !dynamic_cast<const CellLayer*>(room->superview())) room = room->superview();
  return *room;
}

bool isInItem(const View& view) { return roomOf(view).superview(); }

// A row uncovers by itself what it has aside.
ScrollView* scrollAround(const View& view) {
  auto* around = view.enclosing<ScrollView>();
  while (around && isInItem(*around)) around = around->enclosing<ScrollView>();
  return around;
}

// What runs takes no press, but the ring tells which one is meant.
void catchContent(const View& view) {
  for (auto* around = scrollAround(view); around; around = scrollAround(*around)) {
    const QPointF now = around->contentOffset();
    around->setContentOffset(around->isDecelerating() ? around->restingOffset(now) : now);
  }
}

bool isPlain(const QKeyEvent& event) {
  return !(event.modifiers() & ~(Qt::KeypadModifier | Qt::ShiftModifier));
}

bool isWalking(const QKeyEvent& event) {
  constexpr std::array kKeys{Qt::Key_Up,     Qt::Key_Down,     Qt::Key_Left, Qt::Key_Right,
                             Qt::Key_PageUp, Qt::Key_PageDown, Qt::Key_Home, Qt::Key_End};
  return isPlain(event) && !(event.modifiers() & Qt::ShiftModifier) &&
         std::ranges::find(kKeys, event.key()) != kKeys.end();
}

bool isTab(const QKeyEvent& event) {
  return isPlain(event) && (event.key() == Qt::Key_Tab || event.key() == Qt::Key_Backtab);
}

bool isArrow(int key) { return key >= Qt::Key_Left && key <= Qt::Key_Down; }

// Editors, and pages of the web, have keys of their own. A label becomes first only to show its menu.
bool takesKeys(const View& view) {
  return view.canBecomeFirstResponder() && !dynamic_cast<const Label*>(&view);
}

bool hasKeys(const View& view, const QRectF& place) { return takesKeys(view) && place == view.bounds(); }

bool takesCaret(View& view) { return view.textInput() && view.canBecomeFirstResponder(); }

bool beginsSearch(const View& view) {
  const auto* const search = view.enclosing<SearchBar>();
  return search && search->beginsSearch();
}

bool isInBar(const View& view) { return view.enclosing<NavigationBar>(); }

bool isWayBack(const View& view) {
  const auto* const bar = view.enclosing<NavigationBar>();
  return bar && view.convert(view.bounds(), bar).center().x() < bar->width() / 2;
}

// The part of it that nothing around it cuts off.
QRectF seenPart(const View& view, QRectF onScreen) {
  for (const View* around = &view; around; around = around->superview()) {
    if (around->clipsToBounds() || !around->superview())
      onScreen &= around->convert(around->bounds(), nullptr);
  }
  return onScreen;
}

// Its middle first: there a finger would press.
template <class Test>
std::optional<QPointF> findPoint(const QRectF& rect, const Test& test) {
  constexpr std::array kParts{0.5, 0.25, 0.75, 0.08, 0.92};
  if (rect.isEmpty()) return {};
  for (const double down : kParts) {
    for (const double along : kParts) {
      const QPointF point(rect.left() + rect.width() * along, rect.top() + rect.height() * down);
      if (test(point)) return point;
    }
  }
  return {};
}

bool isHit(const QPointF& point, const View& in) {
  const View* const hit = WindowStack::shared().hitTest(point);
  return hit && hit->isDescendantOf(&in);
}

bool waitsForLongPress(const QPointF& point) {
  for (const View* view = WindowStack::shared().hitTest(point); view; view = view->superview()) {
    const bool waits = std::ranges::any_of(view->gestureRecognizers(), [](const auto& gesture) {
      return gesture->isEnabled() && dynamic_cast<const LongPressGestureRecognizer*>(gesture.get());
    });
    if (waits) return true;
  }
  return false;
}

std::vector<View*> fieldsIn(const View& view) {
  std::vector<View*> fields;
  for (const auto& subview : view.subviews()) {
    if (subview->isHidden()) continue;
    if (dynamic_cast<const TextField*>(subview.get())) fields.push_back(subview.get());
    std::ranges::copy(fieldsIn(*subview), std::back_inserter(fields));
  }
  return fields;
}

std::shared_ptr<Window> frontWindow() {
  const auto& menu = EditMenu::shared().window();
  return menu ? menu : WindowStack::shared().windowForKeys();
}

View* writerIn(const Window& window) {
  auto* const writer = dynamic_cast<View*>(WindowStack::shared().firstResponder().get());
  const bool isWriting =
      writer && writer->window() == &window && takesKeys(*writer) && !writer->pressPlaces().empty();
  return isWriting ? writer : nullptr;
}

// Whoever comes to a list from below comes to its last row, and not to what another one holds.
bool isInOtherRow(const View& view, const View* from) {
  for (View* around = view.superview(); around; around = around->superview()) {
    auto* const list = dynamic_cast<WalkedList*>(around);
    const View* const row = list ? list->walkedItem() : nullptr;
    if (row && view.isDescendantOf(row)) return !from || !from->isDescendantOf(around);
  }
  return false;
}

}  // namespace

// What stays together in the order.
struct KeyFocus::Group {
  QRectF rect;  // on the screen
  std::vector<Stop> stops;
};

std::optional<KeyFocus::Stop> KeyFocus::stopAt(const QPointF& point) {
  for (View* view = WindowStack::shared().hitTest(point); view; view = view->superview()) {
    const auto places = view->pressPlaces();
    for (size_t i = places.size(); i-- > 0;) {  // the later ones lie on the earlier
      if (places[i].contains(view->fromScreen(point)) && isStop(*view, places[i]))
        return Stop{ref(view), int(i), view->convert(places[i], nullptr)};
    }
    if (dynamic_cast<const CellLayer*>(view->superview())) return {};
  }
  return {};
}

bool KeyFocus::isStop(const View& view, const QRectF& place) {
  return hasKeys(view, place) || areaOf(place.size()) < kBackdrop * areaOf(roomOf(view).bounds().size());
}

// As one reads: by rows, then from the left.
std::vector<KeyFocus::Stop> KeyFocus::flatten(std::vector<Group> groups) {
  std::ranges::stable_sort(groups, {}, [](const Group& group) { return group.rect.center().y(); });
  std::vector<Stop> stops;
  for (auto row = groups.begin(); row != groups.end();) {
    const double bottom = row->rect.bottom();
    const auto end = std::find_if(row + 1, groups.end(),
                                  [=](const Group& next) { return next.rect.center().y() >= bottom; });
    std::stable_sort(
        row, end, [](const Group& one, const Group& other) { return one.rect.left() < other.rect.left(); });
    for (; row != end; ++row) stops.insert(stops.end(), row->stops.begin(), row->stops.end());
  }
  return stops;
}

std::vector<KeyFocus::Stop> KeyFocus::stopsIn(View& view) {
  std::vector<Group> groups;
  collect(view, groups);
  return flatten(std::move(groups));
}

void KeyFocus::collect(View& view, std::vector<Group>& groups) {
  if (view.isHidden() || view.alpha() < 0.01 || !view.isUserInteractionEnabled()) return;
  const auto places = view.pressPlaces();
  for (size_t i = 0; i < places.size(); ++i) {
    const QRectF rect = view.convert(places[i], nullptr);
    if (isStop(view, places[i])) groups.push_back({rect, {{ref(&view), int(i), rect}}});
  }
  if (view.textInput()) return;  // what stands in a field is for the mouse

  auto* const list = dynamic_cast<WalkedList*>(&view);
  std::vector<Group> inside;
  if (View* const item = list ? list->walkedItem() : nullptr) {
    const QRectF rect = item->convert(item->bounds(), nullptr);
    inside.push_back({rect, {{ref(&view), kItem, rect}}});
    const auto held = stopsIn(*item);
    inside.back().stops.insert(inside.back().stops.end(), held.begin(), held.end());
  }
  const bool scrolls = dynamic_cast<const ScrollView*>(&view);
  for (const auto& subview : std::vector(view.subviews())) {
    if (!list || !dynamic_cast<const CellLayer*>(subview.get())) {
      collect(*subview, scrolls ? inside : groups);
      continue;
    }
    // Rows with fields are a form: it is filled in from one to the next.
    for (View* const field : fieldsIn(*subview)) {
      if (!field->isDescendantOf(list->walkedItem())) collect(*field, inside);
    }
  }
  if (!inside.empty()) groups.push_back({view.convert(view.bounds(), nullptr), flatten(std::move(inside))});
}

// Where a press meets the stop and nothing else in it.
std::optional<QPointF> KeyFocus::pointOf(const Stop& stop) {
  return findPoint(seenPart(*stop.view, stop.rect), [&](const QPointF& point) {
    const auto met = stopAt(point);
    return stop.index == kItem ? !met && isHit(point, *stop.view) : met == stop;
  });
}

bool KeyFocus::isInReach(const Stop& stop) {
  const auto isInFront = [](const View& view, const QRectF& rect) {
    return findPoint(seenPart(view, rect), [&](const QPointF& point) { return isHit(point, view); });
  };
  if (stop.index == kItem) return isInFront(*stop.view, stop.rect).has_value();
  if (pointOf(stop)) return true;
  // Further down in what scrolls?
  const auto* const around = scrollAround(*stop.view);
  if (!around || !around->isScrollEnabled() || stop.rect.isEmpty()) return false;
  const QRectF window = around->convert(around->bounds(), nullptr);
  const QRectF content(QPointF(), around->contentSize());
  const QPointF middle = around->fromScreen(stop.rect.center());
  return !window.contains(stop.rect.center()) && content.contains(middle) && isInFront(*around, window);
}

std::vector<KeyFocus::Stop> KeyFocus::stops() const {
  const auto window = frontWindow();
  if (!window) return {};
  WindowStack::shared().layoutIfNeeded();
  auto stops = stopsIn(*window);
  std::erase_if(stops, [](const Stop& stop) { return !isInReach(stop); });
  // Tab and Return after a text are to send it. The way back, which would lose it, ends the bar.
  const auto bar = std::ranges::find_if(stops, [](const Stop& stop) { return isInBar(*stop.view); });
  const auto end = std::find_if(bar, stops.end(), [](const Stop& stop) { return !isInBar(*stop.view); });
  std::stable_partition(bar, end, [](const Stop& stop) { return !isWayBack(*stop.view); });
  return stops;
}

std::optional<KeyFocus::Stop> KeyFocus::listInFront() const {
  const auto stops = this->stops();
  const auto list = std::ranges::max_element(stops, {}, [](const Stop& stop) {
    const QRectF rect = stop.view->convert(stop.view->bounds(), nullptr);
    return stop.index == kItem ? areaOf(seenPart(*stop.view, rect).size()) : -1.0;
  });
  return list != stops.end() && list->index == kItem ? std::optional(*list) : std::nullopt;
}

std::optional<KeyFocus::Stop> KeyFocus::here() const {
  const auto window = frontWindow();
  if (!window) return {};
  if (View* const writer = writerIn(*window))
    return Stop{ref(writer), 0, writer->convert(writer->bounds(), nullptr)};
  for (auto place = places_.rbegin(); place != places_.rend(); ++place) {
    const auto view = place->view.lock();
    if (!view || view->window() != window.get()) continue;
    const auto mark = markOf(*view, place->index);
    if (!mark) continue;
    const Stop stop{view, place->index, mark->view->convert(mark->rect, nullptr)};
    if (isInReach(stop)) return stop;
  }
  return {};
}

std::optional<KeyFocus::Ring> KeyFocus::markOf(View& view, int index) {
  if (auto* const list = index == kItem ? dynamic_cast<WalkedList*>(&view) : nullptr) {
    View* const item = list->walkedItem();
    return item ? std::optional(Ring{item, item->bounds()}) : std::nullopt;
  }
  const auto places = view.pressPlaces();
  return index < int(places.size()) ? std::optional(Ring{&view, places[size_t(index)]}) : std::nullopt;
}

std::optional<KeyFocus::Ring> KeyFocus::ring() const {
  const auto window = isShown_ ? frontWindow() : nullptr;
  if (!window || writerIn(*window)) return {};
  for (auto place = places_.rbegin(); place != places_.rend(); ++place) {
    const auto view = place->view.lock();
    if (view && view->window() == window.get()) return markOf(*view, place->index);
  }
  return {};
}

std::shared_ptr<View> KeyFocus::field() const {
  const auto shown = ring();
  if (!shown || !takesCaret(*shown->view)) return nullptr;
  const auto now = here();  // not on a screen that is on its way out
  return now && now->view.get() == shown->view ? now->view : nullptr;
}

void KeyFocus::repaint() const {
  if (const auto shown = ring()) shown->view->setNeedsDisplay();
}

void KeyFocus::hide() {
  repaint();
  isShown_ = false;
}

// While a screen slides in, the place on the one before is out of reach, and stays for whoever comes back.
void KeyFocus::write() {
  const auto left = ring() ? here() : std::nullopt;
  if (!left) return;
  repaint();
  forget(*left->view);
}

void KeyFocus::forget(const View& view) {
  std::erase_if(places_, [&](const Place& place) {
    const auto kept = place.view.lock();
    return !kept || kept->isDescendantOf(&view);
  });
}

// False when somebody refuses to give the caret away, or to take it.
bool KeyFocus::enter(const Stop& stop, bool fromEnd, bool mayBeginSearch, bool isArrival) {
  View& view = *stop.view;
  repaint();
  const QRectF place = view.convert(view.bounds(), nullptr) & stop.rect;
  // The next field of a form comes into view as well.
  const bool isInForm = dynamic_cast<const TextField*>(&view) && isInItem(view);
  const double air = isInForm ? place.height() : kAir;
  for (auto* around = scrollAround(view); around; around = scrollAround(*around)) {
    const QRectF rect(around->fromScreen(place.topLeft()), place.size());
    around->scrollRectToVisible(rect.adjusted(-kAir, -air, kAir, air), false);
  }
  if (stop.index != kItem && takesCaret(view) && (mayBeginSearch || !beginsSearch(view))) {
    if (!view.becomeFirstResponder()) return false;
  } else if (View* const writer = writerIn(*view.window()); writer && !writer->resignFirstResponder()) {
    return false;
  }
  if (auto* const list = stop.index == kItem ? dynamic_cast<WalkedList*>(&view) : nullptr)
    list->enterWalk(fromEnd, !isArrival);
  std::erase_if(places_, [&](const Place& place) {
    const auto kept = place.view.lock();
    return !kept || kept->window() == view.window();
  });
  places_.push_back({stop.view, stop.index, isArrival});
  isShown_ = true;
  repaint();
  return true;
}

// Tab begins where one writes or searches, else with what is in view below the bar. It stops once in each
// view: arrows lead through its places. Whoever only passes by a search doesn't begin it.
bool KeyFocus::step(int way) {
  auto stops = this->stops();
  const auto writes = [](const Stop& stop) { return takesCaret(*stop.view); };
  auto now = here();
  const auto isArrival = [&](const Place& place) {
    return place.isArrival && place.view.lock() == now->view;
  };
  if (now && way > 0 && std::ranges::any_of(places_, isArrival) && std::ranges::any_of(stops, writes))
    now.reset();
  std::erase_if(stops, [&](const Stop& stop) {
    const bool isHere = now && now->view == stop.view;
    return stop.index > 0 && !(isHere && now->index == stop.index);
  });
  if (now && now->index > 0)
    std::erase_if(stops, [&](const Stop& stop) { return stop.view == now->view && stop.index == 0; });
  const int count = int(stops.size());
  int at = now ? int(std::ranges::find(stops, *now) - stops.begin()) : count;
  if (at == count) {
    const auto isBelow = [](const Stop& stop) { return !isInBar(*stop.view) && pointOf(stop); };
    auto first = std::ranges::find_if(stops, writes);
    if (first == stops.end()) first = std::ranges::find_if(stops, isBelow);
    at = first == stops.end() ? 0 : int(first - stops.begin());
    if (way > 0) --at;
  }
  for (int tried = 1; tried <= count; ++tried) {
    const Stop& next = stops[size_t(((at + way * tried) % count + count) % count)];
    if (way < 0 && isInOtherRow(*next.view, now ? now->view.get() : nullptr)) continue;
    if (enter(next, way < 0, !now)) return true;
  }
  return false;
}

// To the nearest place in that direction; across only in the same row. The middle of a long message may lie
// screens away: what is in view of it counts.
bool KeyFocus::goTowards(const Stop& from, Qt::Key key, std::vector<Stop> stops) {
  if (!isArrow(key)) return false;
  const bool isAcross = key == Qt::Key_Left || key == Qt::Key_Right;
  const double sign = key == Qt::Key_Right || key == Qt::Key_Down ? 1 : -1;
  const auto gap = [](double start, double end, double otherStart, double otherEnd) {
    return std::max(0.0, 1 + std::max(otherStart - end, start - otherEnd));  // neighbours touch
  };
  const auto inView = [](const Stop& stop) {
    const QRectF seen = seenPart(*stop.view, stop.rect);
    return seen.isEmpty() ? stop.rect : seen;
  };
  const auto costOf = [&, a = inView(from)](const Stop& stop) {
    const QRectF b = inView(stop);
    const QPointF way = (b.center() - a.center()) * sign;
    const double ahead = isAcross ? way.x() : way.y();
    const double aside = isAcross ? gap(a.top(), a.bottom(), b.top(), b.bottom())
                                  : gap(a.left(), a.right(), b.left(), b.right());
    return ahead < 1 || aside > (isAcross ? 0 : ahead) ? -1 : ahead + 3 * aside;
  };
  std::erase_if(stops, [&](const Stop& stop) { return stop == from || costOf(stop) < 0; });
  const auto nearest = std::ranges::min_element(stops, {}, costOf);
  return nearest != stops.end() && enter(*nearest, sign < 0);
}

// Through the places of a view, the rows of a list, or to a neighbour.
bool KeyFocus::walk(const Stop& from, Qt::Key key) {
  repaint();
  const auto enterList = [this](const std::shared_ptr<View>& list) {
    return enter({list, kItem, list->convert(list->bounds(), nullptr)}, false);
  };
  if (from.view->walk(key)) return from.index != kItem || enterList(from.view);
  auto stops = this->stops();
  std::vector<Group> places;  // read by themselves, whatever else stands beside them
  for (const Stop& stop : stops) {
    if (stop.view == from.view && from.index != kItem) places.push_back({stop.rect, {stop}});
  }
  const auto own = flatten(std::move(places));
  if (goTowards(from, key, own)) return true;
  // At the end of a line on to the next one, as one reads.
  const bool isAcross = key == Qt::Key_Left || key == Qt::Key_Right;
  const auto now = std::ranges::find(own, from);
  if (key == Qt::Key_Right && now != own.end() && now + 1 != own.end()) return enter(now[1], false);
  if (key == Qt::Key_Left && now != own.end() && now != own.begin()) return enter(now[-1], true);
  // From within an item to the next, from beside the items to them. Across only a grid leads.
  for (auto view = ref(from.view->superview()); view; view = ref(view->superview())) {
    const auto list = std::ranges::find(stops, Stop{view, kItem, {}});
    if (list == stops.end() || (isAcross && !dynamic_cast<const GridView*>(view.get()))) continue;
    const bool isInside = from.view->isDescendantOf(dynamic_cast<WalkedList&>(*view).walkedItem());
    const bool isBelow = list->rect.center().y() > from.rect.center().y();
    const bool leadsThere = !isAcross && (!isArrow(key) || isBelow == (key == Qt::Key_Down));
    if (isInside ? view->walk(key) : leadsThere) return enterList(view);
  }
  if (from.index == kItem && !isAcross) {  // what an item holds is neither above nor below it
    const View* const item = dynamic_cast<WalkedList&>(*from.view).walkedItem();
    std::erase_if(stops, [&](const Stop& stop) { return stop.view->isDescendantOf(item); });
    // Above and below its rows a list may have more to read.
    auto inList = stops;
    std::erase_if(inList, [&](const Stop& stop) { return !stop.view->isDescendantOf(from.view.get()); });
    auto* const list = dynamic_cast<ScrollView*>(from.view.get());
    if (goTowards(from, key, inList) || (list && list->ScrollView::walk(key))) return true;
  }
  return goTowards(from, key, stops);
}

bool KeyFocus::isWay(const QKeyEvent& event) { return isTab(event) || isWalking(event); }

bool KeyFocus::move(const QKeyEvent& event) {
  if (isTab(event))
    return step(event.key() == Qt::Key_Tab && !(event.modifiers() & Qt::ShiftModifier) ? 1 : -1);
  const auto window = isWalking(event) ? frontWindow() : nullptr;
  if (!window) return false;
  const auto key = Qt::Key(event.key());
  auto now = here();
  // After the mouse they don't go on from a button, but with what is in front.
  if (now && now->index != kItem && !isShown_ && !writerIn(*window)) now.reset();
  // In a list the first arrow only shows where they are.
  if (now && now->index == kItem && !isShown_ && isArrow(key)) return enter(*now, false);
  if (now && walk(*now, key)) return true;
  // The list in front, else what scrolls there.
  const bool isFar = !isArrow(key);
  if (const auto list = !now || isFar ? listInFront() : std::nullopt) {
    if (!enter(*list, false)) return false;
    if (isFar) walk(*list, key);
    return true;
  }
  const QPointF middle = window->convert(window->bounds().center(), nullptr);
  auto view = ref(WindowStack::shared().hitTest(middle));
  if (view && isInItem(*view)) view = nullptr;  // in a list they go on from where the ring is
  for (; view; view = ref(view->superview())) {
    if (view->walk(key)) return true;
  }
  return !now && step(1);
}

void KeyFocus::arrive() {
  if (const auto list = listInFront()) enter(*list, false, false, true);
}

bool KeyFocus::use(const QKeyEvent& event) {
  const int key = event.key();
  const bool isMenu = key == Qt::Key_Menu || (key == Qt::Key_F10 && event.modifiers() == Qt::ShiftModifier);
  const auto shown = ring();
  if (!shown) return isMenu && openMenuAtCaret();
  const bool isPress = key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Space;
  const bool isMine = isMenu || (isPress && isPlain(event) && !(event.modifiers() & Qt::ShiftModifier));
  if (isMine) catchContent(*shown->view);
  const auto now = here();
  if (!now) return false;
  if (isWalking(event))  // past its ends a menu stays
    return walk(*now, Qt::Key(event.key())) || EditMenu::shared().isVisible();
  if (isMine && !event.isAutoRepeat()) press(*now, isMenu);
  return isMine;
}

void KeyFocus::press(const Stop& stop, bool isSecondary) {
  WindowStack::shared().layoutIfNeeded();
  auto point = isSecondary ? findPoint(seenPart(*stop.view, stop.rect), waitsForLongPress) : pointOf(stop);
  if (stop.index == kItem && !isSecondary) {
    // A row that can't be chosen stands for its switch.
    View* const item = dynamic_cast<WalkedList&>(*stop.view).walkedItem();
    const auto* const cell = dynamic_cast<const TableViewCell*>(item);
    const auto held = stopsIn(*item);
    const bool isSwitch = cell && cell->selectionStyle() == CellSelectionStyle::kNone && held.size() == 1 &&
                          dynamic_cast<const Control*>(held.front().view.get());
    if ((isSwitch || !point) && !held.empty()) point = pointOf(held.front());
  }
  if (!point) return;
  press(*point, isSecondary);
}

void KeyFocus::press(const QPointF& point, bool isSecondary) {
  const double now = Clock::shared().uptime();
  for (const auto phase : {Touch::Phase::kBegan, Touch::Phase::kEnded})
    WindowStack::shared().touch(Touch::kByKey, phase, point, now, isSecondary);
  if (EditMenu::shared().isVisible()) step(1);
}

// Elsewhere in the text it would take the selection away.
bool KeyFocus::openMenuAtCaret() {
  const auto window = frontWindow();
  View* const writer = window ? writerIn(*window) : nullptr;
  if (!writer || !writer->textInput()) return false;
  const QRectF caret = writer->textInput()->inputMethodQuery(Qt::ImCursorRectangle).toRectF();
  const QPointF point = writer->convert(caret.center(), nullptr);
  if (!isHit(point, *writer) || !waitsForLongPress(point)) return false;
  press(point, true);
  return true;
}

Qt::CursorShape KeyFocus::pointerAt(const QPointF& point) {
  const auto stop = stopAt(point);
  if (!stop) return Qt::ArrowCursor;
  if (stop->view->textInput()) return Qt::IBeamCursor;
  return hasKeys(*stop->view, stop->view->pressPlaces().at(size_t(stop->index))) ? Qt::ArrowCursor
                                                                                 : Qt::PointingHandCursor;
}
