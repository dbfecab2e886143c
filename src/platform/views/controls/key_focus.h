#pragma once

#include <memory>
#include <optional>
#include <QPointF>
#include <QRectF>
#include <vector>

class QKeyEvent;
class View;

// Where the keys are while nobody writes. Tab and Shift+Tab go through all that can be pressed on the screen
// in front, arrows through a list and to the next neighbour. Return and Space press like a finger, the menu
// key like the right mouse button. A ring marks the place from the first of these keys to the next touch. A
// letter takes it off that screen only: back on the one before, the next arrow goes on from there.
//
// Views say by View::pressPlaces() what can be pressed, and by View::walk() where an arrow leads.
class KeyFocus {
 public:
  // Tab, or a key that walks.
  static bool isWay(const QKeyEvent& event);
  // For the place with the ring, before anybody else hears of the key.
  bool use(const QKeyEvent& event);
  // With a key that nobody has used.
  bool move(const QKeyEvent& event);
  // A key has brought another screen, which tells where the arrows go on. Tab still begins anew there.
  void arrive();
  void hide();
  void write();                   // a letter comes, whose place isn't the one with the ring
  void forget(const View& view);  // the ring leaves what is in it
  void repaint() const;           // before the ring goes, and after it has come

  struct Ring {
    static constexpr double kMargin = 4;  // so far it may stand out
    View* view;
    QRectF rect;  // in bounds coordinates
  };
  std::optional<Ring> ring() const;
  bool isShown() const { return isShown_; }
  std::shared_ptr<View> field() const;  // with the ring, but without the caret yet: a search to begin

  // A hand where a press does more than choose a row.
  static Qt::CursorShape pointerAt(const QPointF& point);

 private:
  // One of the view's press places, the whole of an editor, or the item that a list has chosen.
  struct Place {
    std::weak_ptr<View> view;
    int index;
    bool isArrival = false;
  };
  struct Stop {
    std::shared_ptr<View> view;
    int index;
    QRectF rect;  // on the screen
    bool operator==(const Stop& other) const { return view == other.view && index == other.index; }
  };
  struct Group;

  static std::optional<Stop> stopAt(const QPointF& point);
  static bool isStop(const View& view, const QRectF& place);
  static std::optional<Ring> markOf(View& view, int index);
  static std::vector<Stop> stopsIn(View& view);
  static void collect(View& view, std::vector<Group>& groups);
  static std::vector<Stop> flatten(std::vector<Group> groups);
  static std::optional<QPointF> pointOf(const Stop& stop);
  static bool isInReach(const Stop& stop);

  std::vector<Stop> stops() const;
  std::optional<Stop> listInFront() const;
  std::optional<Stop> here() const;
  bool enter(const Stop& stop, bool fromEnd, bool mayBeginSearch = false, bool isArrival = false);
  bool step(int way);
  bool walk(const Stop& from, Qt::Key key);
  bool goTowards(const Stop& from, Qt::Key key, std::vector<Stop> stops);
  void press(const Stop& stop, bool isSecondary);
  void press(const QPointF& point, bool isSecondary);
  bool openMenuAtCaret();

  std::vector<Place> places_;  // the last one on each screen, the latest at the end
  bool isShown_ = false;
};
