#include "chat/media/paging/photo_pager.h"

#include "platform/base/thread_manager.h"
#include "platform/views/motion/animation.h"

#include <cmath>
#include <QKeyEvent>

PhotoPager::PhotoPager(std::weak_ptr<PhotoPagerDelegate> delegate, double padding)
    : delegate_(std::move(delegate)), padding_(padding) {
  setPagingEnabled(true);
  setShowsHorizontalIndicator(false);
  setShowsVerticalIndicator(false);
  events_->willBeginDragging = [this](ScrollView&) {
    goal_.reset();
    ask(delegate_, &PhotoPagerDelegate::willBeginDragging);
  };
  events_->willEndDragging = [this](ScrollView&, const QPointF&, QPointF& target) {
    if (indexAt(target.x() + width() / 2) != index_) ask(delegate_, &PhotoPagerDelegate::willLeavePage);
  };
  events_->didEndScrollingAnimation = [this](ScrollView&) { goal_.reset(); };
  setDelegate(events_);
}

PhotoPager::~PhotoPager() { ThreadManager::returnFreeMemorySoon(); }

void PhotoPager::setArea(const QRectF& area) {
  const QRectF wanted = area.adjusted(-padding_, 0, padding_, 0).toRect();
  if (wanted == frame()) return;
  isPerformingLayout_ = true;
  withoutAnimation([&] { setFrame(wanted); });
  layOut();
}

void PhotoPager::reloadData(int count, int index) {
  count_ = count;
  index_ = std::clamp(index, 0, std::max(0, count - 1));
  recycle([](const ZoomingPage&) { return true; });
  layOut();
}

void PhotoPager::layOut() {
  isPerformingLayout_ = true;
  goal_.reset();
  withoutAnimation([&] {
    setContentSize({width() * count_, height()});
    setContentOffset({width() * index_, 0});
    for (const auto& page : visible_) page->setFrame(frameForPageAtIndex(page->index));
  });
  isPerformingLayout_ = false;
  tilePages();
}

QRectF PhotoPager::frameForPageAtIndex(int index) const {
  return {width() * index + padding_, 0, width() - 2 * padding_, height()};
}

int PhotoPager::indexAt(double x) const {
  return count_ == 0 || width() <= 0 ? 0 : std::clamp(int(std::floor(x / width())), 0, count_ - 1);
}

void PhotoPager::offsetDidChange() {
  if (isPerformingLayout_) return;
  const int index = indexAt(bounds().center().x());
  const bool isNew = std::exchange(index_, index) != index;
  tilePages();
  if (isNew) ask(delegate_, &PhotoPagerDelegate::didStartViewingPage, index);
}

void PhotoPager::recycle(const std::function<bool(const ZoomingPage&)>& isGone) {
  constexpr size_t kMostRecycled = 2;
  for (const auto& page : std::vector(visible_)) {
    if (!isGone(*page)) continue;
    std::erase(visible_, page);
    page->removeFromSuperview();
    page->prepareForReuse();
    if (recycled_.size() < kMostRecycled) recycled_.push_back(page);
  }
}

void PhotoPager::tilePages() {
  const auto delegate = delegate_.lock();
  if (!delegate || count_ == 0 || bounds().isEmpty()) return;
  const int first = indexAt(bounds().left() + 2 * padding_);
  const int last = indexAt(bounds().right() - 2 * padding_ - 1);
  withoutAnimation([&] {
    recycle([&](const ZoomingPage& page) { return page.index < first || page.index > last; });
    for (int index = first; index <= last; ++index) {
      if (pageDisplayedAtIndex(index)) continue;
      if (recycled_.empty()) recycled_.push_back(delegate->makePage());
      const auto page = visible_.emplace_back(std::move(recycled_.back()));
      recycled_.pop_back();
      page->index = index;
      page->setFrame(frameForPageAtIndex(index));
      insertSubview(page, 0);
      delegate->configurePage(*page);
    }
  });
}

void PhotoPager::jumpToPageAtIndex(int index, bool animated) {
  if (index < 0 || index >= count_) return;
  setContentOffset({width() * index, 0}, animated);
  goal_ = animated ? std::optional(index) : std::nullopt;
}

bool PhotoPager::handleKey(const QKeyEvent& event) {
  if (event.modifiers() & Qt::AltModifier) return false;
  const int from = goal_.value_or(index_);
  const auto turn = [&](int index, bool animated) {
    if (index < 0 || index >= count_ || index == from || isTracking()) return true;
    ask(delegate_, &PhotoPagerDelegate::willBeginDragging);
    ask(delegate_, &PhotoPagerDelegate::willLeavePage);
    // A key that is held would restart the glide again and again, and never arrive.
    jumpToPageAtIndex(index, animated && !event.isAutoRepeat());
    return true;
  };
  switch (event.key()) {
    case Qt::Key_Left:
    case Qt::Key_PageUp:
      return turn(from - 1, true);
    case Qt::Key_Right:
    case Qt::Key_PageDown:
      return turn(from + 1, true);
    case Qt::Key_Home:
      return turn(0, false);
    case Qt::Key_End:
      return turn(count_ - 1, false);
    default:
      return currentPage() && currentPage()->handleKey(event);
  }
}
