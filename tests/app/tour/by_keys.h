#pragma once

#include "support/screen_driver.h"

#include <set>

// Goes about a screen by keys alone and tells what they don't lead to.
class ByKeys {
 public:
  explicit ByKeys(ScreenDriver& phone) : phone_(phone) {}

  // The controls that a click would press. Afterwards everything is scrolled as before.
  QStringList unreached();
  // Leads the keys to what lies there, and presses it. False when they don't get there.
  bool press(const QPointF& point, int key = Qt::Key_Return);

 private:
  // What has the ring or the caret, and the list of which it is a row.
  struct Place {
    const View* view = nullptr;
    QRectF rect;  // on the screen
    const View* list = nullptr;
    const View* stop() const { return list ? list : view; }
  };
  static Place place();
  Place go(int key);
  // Presses the key until the test is passed; back to where it was when that doesn't come.
  template <class Test>
  bool goUntil(int key, const Test& test);
  template <class Test>
  void goTowards(const QPointF& point, const Test& test);
  void goRound();
  bool goToNextRow(const View* list, std::initializer_list<int> keys);
  QStringList missed() const;

  ScreenDriver& phone_;
  std::set<const View*> seen_;
  std::set<QString> seenInRows_;
  std::vector<const View*> lists_;
};
