#pragma once

#include "chat/media/paging/zooming_page.h"

struct PhotoPagerDelegate {
  std::function<std::shared_ptr<ZoomingPage>()> makePage;
  // The page has its index and its frame, and comes into view.
  std::function<void(ZoomingPage&)> configurePage;
  std::function<void(int index)> didStartViewingPage;  // it has passed the middle
  std::function<void()> willBeginDragging;
  // The hand or a key has decided for another page than the current one.
  std::function<void()> willLeavePage;
};

// Pictures side by side, turned page by page. Only the pages in view exist, and two more wait to be used
// again. Main thread.
class PhotoPager : public ScrollView {
 public:
  // `padding` is the gap on each side of a page.
  PhotoPager(std::weak_ptr<PhotoPagerDelegate> delegate, double padding);
  ~PhotoPager() override;

  // What a page covers, in the coordinates around the pager.
  void setArea(const QRectF& area);
  // All pages are configured anew; the index is kept within them.
  void reloadData(int count, int index);

  int count() const { return count_; }
  int currentIndex() const { return index_; }  // 0 without pages
  // Nothing happens for a page that doesn't exist.
  void jumpToPageAtIndex(int index, bool animated = false);
  // Left and right, Page Up and Down, Home and End turn; other keys are offered to the current page.
  bool handleKey(const QKeyEvent& event);

  const std::vector<std::shared_ptr<ZoomingPage>>& visiblePages() const { return visible_; }
  template <class Page = ZoomingPage>
  Page* pageDisplayedAtIndex(int index) const {
    for (const auto& page : visible_) {
      if (page->index == index) return static_cast<Page*>(page.get());
    }
    return nullptr;
  }
  template <class Page = ZoomingPage>
  Page* currentPage() const {
    return pageDisplayedAtIndex<Page>(index_);
  }
  QRectF frameForPageAtIndex(int index) const;
  void dropRecycledPages() { recycled_.clear(); }

 protected:
  void offsetDidChange() override;

 private:
  int indexAt(double x) const;
  void layOut();
  void tilePages();
  void recycle(const std::function<bool(const ZoomingPage&)>& isGone);

  const std::weak_ptr<PhotoPagerDelegate> delegate_;
  const std::shared_ptr<ScrollDelegate> events_ = std::make_shared<ScrollDelegate>();
  const double padding_;
  std::vector<std::shared_ptr<ZoomingPage>> visible_, recycled_;
  int count_ = 0;
  int index_ = 0;
  std::optional<int> goal_;  // of a jump under way: keys pressed in a row add up
  bool isPerformingLayout_ = false;
};
