#pragma once

#include <functional>
#include <memory>
#include <QString>
#include <vector>

class BarButtonItem;
class View;

// What a screen wants in the navigation bar while it is on top. Changes show at once.
class NavigationItem {
 public:
  using Items = std::vector<std::shared_ptr<BarButtonItem>>;

  const QString& title() const { return title_; }
  void setTitle(const QString& title) { change(title_, title); }
  const std::shared_ptr<View>& titleView() const {
    return titleView_;
  }  // instead of the title, in its own size
  void setTitleView(const std::shared_ptr<View>& view) { change(titleView_, view); }

  const Items& leftItems() const { return left_; }  // from the edge inwards; they replace the back button
  void setLeftItems(const Items& items) { change(left_, items); }
  void setLeftItem(const std::shared_ptr<BarButtonItem>& item) { setLeftItems(item ? Items{item} : Items{}); }
  const Items& rightItems() const { return right_; }
  void setRightItems(const Items& items) { change(right_, items); }
  void setRightItem(const std::shared_ptr<BarButtonItem>& item) {
    setRightItems(item ? Items{item} : Items{});
  }

  // The title of the back button that leads to this screen; the screen's own title without it.
  const std::shared_ptr<BarButtonItem>& backItem() const { return back_; }
  void setBackItem(const std::shared_ptr<BarButtonItem>& item) { change(back_, item); }
  bool hidesBackButton() const { return hidesBack_; }
  void setHidesBackButton(bool hides) { change(hidesBack_, hides); }

 private:
  friend class NavigationBar;
  template <class T>
  void change(T& member, const T& value) {
    if (member == value) return;
    member = value;
    if (changed_) changed_();
  }

  QString title_;
  std::shared_ptr<View> titleView_;
  Items left_, right_;
  std::shared_ptr<BarButtonItem> back_;
  std::function<void()> changed_;  // the bar that shows it
  bool hidesBack_ = false;
};
