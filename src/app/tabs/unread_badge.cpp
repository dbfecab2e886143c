#include "app/tabs/unread_badge.h"

#include "platform/base/thread_manager.h"
#include "platform/objects/object_context.h"
#include "platform/views/bars/tab_bar.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/receiving/un_recv_message_list.h"

std::shared_ptr<UnreadBadge> UnreadBadge::make(TabBar& bar, size_t numberOfTabs) {
  auto badge = std::make_shared<UnreadBadge>();
  UnreadBadge* const self = badge.get();
  self->bar_ = &bar;
  self->numberOfTabs_ = numberOfTabs;
  self->view_ = std::make_shared<DragableBadgeView>(QRectF(0, 0, 50, 15));
  self->view_->delegate = self->drags_;
  // Whoever clicks on the number means the tab below it.
  self->drags_->shouldDismissWhenSingleClickBadgeView = [&bar](DragableBadgeView&) {
    if (bar.pressed) bar.pressed(0);
    return false;
  };
  self->drags_->didBrokenBadgeView = [self](DragableBadgeView&) { self->didBreak(); };
  self->watch_ = StoreWatch({StoreWatch::of<RecentChat>({"unReadNum", "level", "chat"}),
                             StoreWatch::of<BaseChat>({"unReadNum"}), StoreWatch::of<UnRecvMessageList>()},
                            [self] { self->recount(); });
  return badge;
}

// Counting looks at every row, and many changes come in a heap: a worker counts, and once for all that have
// come meanwhile.
void UnreadBadge::recount() {
  isOutdated_ = isCounting_;
  if (std::exchange(isCounting_, true)) return;
  const auto total = std::make_shared<qint64>();
  ThreadManager::executeInBackgroundWithBlock([total] { *total = readStored(&RecentChat::totalUnReadNum); },
                                              [total, weak = weak_from_this()] {
                                                const auto self = weak.lock();
                                                if (!self) return;
                                                self->isCounting_ = false;
                                                self->show(*total);
                                                if (self->isOutdated_) self->recount();
                                              });
}

void UnreadBadge::show(qint64 total) {
  view_->badgeView()->setText(total > 99 ? "99+" : QString::number(total));
  if (!view_->isDragged()) view_->sizeToFit();
  view_->setHidden(total == 0);
  if (total == 0 || view_->isDragged()) return;
  constexpr double kAboveLowerEdge = 25;
  const QSizeF size = view_->bounds().size();
  view_->setFrame(
      {{bar_->width() / double(2 * numberOfTabs_) + 3, bar_->height() - kAboveLowerEdge - size.height()},
       size});
  bar_->addSubview(view_);
}

void UnreadBadge::didBreak() {
  // Also when nothing could be read: then it stands there again.
  RecentChat::clearUnReadNum(accountStore().main().find<RecentChat>({"level=%d", 0}),
                             [weak = weak_from_this()] {
                               if (const auto self = weak.lock()) self->recount();
                             });
}
