#include "ui_kit/navigation/pager_view_controller.h"

#include "platform/views/controls/page_dots.h"
#include "platform/views/scrolling/scroll_view.h"

#include <cmath>

PagerViewController::PagerViewController()
    : scrollView_(std::make_shared<ScrollView>()),
      pageControl_(std::make_shared<PageDots>()),
      scrolling_(std::make_shared<ScrollDelegate>()) {
  scrollView_->setPagingEnabled(true);
  scrollView_->setShowsHorizontalIndicator(false);
  scrollView_->setShowsVerticalIndicator(false);
  scrolling_->didScroll = [this](ScrollView&) { scrolled(); };
  // A finger that stops a move sent by the program decides from there.
  scrolling_->willBeginDragging = [this](ScrollView&) { scrolled(); };
  scrolling_->didEndDecelerating = [this](ScrollView&) { setPagesTakeTouches(); };
  scrolling_->didEndScrollingAnimation = [this](ScrollView&) { endChange(); };
  scrollView_->setDelegate(scrolling_);
}

PagerViewController::~PagerViewController() = default;

std::shared_ptr<ViewController> PagerViewController::child(int page) const {
  const auto& children = childViewControllers();
  return page >= 0 && page < int(children.size()) ? children[size_t(page)] : nullptr;
}

int PagerViewController::page() const {
  const double width = scrollView_->width();
  return width > 0 ? int(std::floor((scrollView_->contentOffset().x() - width * 0.5) / width)) + 1 : 0;
}

// Pages.

void PagerViewController::viewDidLoad() {
  ViewController::viewDidLoad();
  scrollView_->setFrame(view()->bounds());
  view()->addSubview(scrollView_);
}

void PagerViewController::viewDidLayoutSubviews() {
  ViewController::viewDidLayoutSubviews();
  if (scrollView_->frame() == view()->bounds()) return;
  scrollView_->setFrame(view()->bounds());
  placePages();
  scrollView_->setContentOffset({shown_ * scrollView_->width(), 0});
}

void PagerViewController::placePages() {
  const double width = scrollView_->width(), height = scrollView_->height();
  const auto& children = childViewControllers();
  for (size_t i = 0; i < children.size(); ++i) {
    children[i]->view()->setFrame({double(i) * width, 0, width, height});
    if (!children[i]->view()->superview()) scrollView_->addSubview(children[i]->view());
  }
  scrollView_->setContentSize({width * double(children.size()), height});
}

// Appearance.

void PagerViewController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  placePages();
  pageControl_->setNumberOfPages(int(childViewControllers().size()));
  if (const auto shown = child(shown_)) shown->beginAppearanceTransition(true, animated);
}

void PagerViewController::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  if (const auto shown = child(shown_)) shown->endAppearanceTransition();
}

void PagerViewController::viewWillDisappear(bool animated) {
  endChange();
  if (const auto shown = child(shown_)) shown->beginAppearanceTransition(false, animated);
  ViewController::viewWillDisappear(animated);
}

void PagerViewController::viewDidDisappear(bool animated) {
  if (const auto shown = child(shown_)) shown->endAppearanceTransition();
  ViewController::viewDidDisappear(animated);
}

// Changes.

void PagerViewController::beginChange(int to, bool animated) {
  coming_ = to;
  if (const auto old = child(shown_)) old->beginAppearanceTransition(false, animated);
  if (const auto next = child(to)) next->beginAppearanceTransition(true, animated);
}

void PagerViewController::endChange() {
  if (!coming_) return;
  const int old = std::exchange(shown_, *std::exchange(coming_, std::nullopt));
  pageControl_->setCurrentPage(shown_);
  if (const auto gone = child(old)) gone->endAppearanceTransition();
  if (const auto next = child(shown_)) next->endAppearanceTransition();
  setPagesTakeTouches();
}

void PagerViewController::setPagesTakeTouches() {
  for (const auto& controller : childViewControllers()) controller->view()->setUserInteractionEnabled(true);
}

void PagerViewController::changePage() { moveTo(pageControl_->currentPage()); }

void PagerViewController::moveTo(int page) {
  // There are no pages before it appears for the first time.
  if (page == coming_.value_or(shown_) || page >= pageControl_->numberOfPages() || !child(page)) return;
  endChange();
  beginChange(page, true);
  child(shown_)->view()->setUserInteractionEnabled(false);
  scrollView_->setContentOffset({page * scrollView_->width(), 0}, true);
}

void PagerViewController::scrolled() {
  if (coming_ || page() == shown_ || !child(page())) return;
  beginChange(page(), true);
  endChange();
}
