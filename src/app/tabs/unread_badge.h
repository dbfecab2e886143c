#pragma once

#include "platform/objects/store_watch.h"
#include "ui_kit/status/dragable_badge_view.h"

class TabBar;

// How much is unread in all conversations, over the right part of the first tab's picture. It lives in the
// tab bar, and so comes and goes with it. It follows the store; who drags it away has read everything. Main
// thread.
class UnreadBadge : public std::enable_shared_from_this<UnreadBadge> {
 public:
  static std::shared_ptr<UnreadBadge> make(TabBar& bar, size_t numberOfTabs);

  // For what no save has told.
  void recount();

 private:
  void show(qint64 total);
  void didBreak();

  TabBar* bar_ = nullptr;
  size_t numberOfTabs_ = 0;
  std::shared_ptr<DragableBadgeView> view_;
  std::shared_ptr<DragableBadgeDelegate> drags_ = std::make_shared<DragableBadgeDelegate>();
  StoreWatch watch_;
  bool isCounting_ = false;
  bool isOutdated_ = false;  // the count under way
};
