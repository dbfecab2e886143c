#pragma once

#include "platform/views/controllers/view_controller.h"

#include <optional>

class PageDots;
class ScrollView;
struct ScrollDelegate;

// Shows its child controllers side by side, one a page. Only the one that is seen hears that it appears. Who
// wants dots adds pageControl() to a view and calls changePage() when it is pressed.
class PagerViewController : public ViewController {
 public:
  PagerViewController();
  ~PagerViewController() override;

  const std::shared_ptr<ScrollView>& scrollView() const { return scrollView_; }
  const std::shared_ptr<PageDots>& pageControl() const { return pageControl_; }

  int page() const;  // the one whose middle is nearest
  void previousPage() { moveTo(page() - 1); }
  void nextPage() { moveTo(page() + 1); }
  void changePage();  // to the page control's

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void viewDidDisappear(bool animated) override;
  void viewDidLayoutSubviews() override;
  bool shouldAutomaticallyForwardAppearanceMethods() const override { return false; }

 private:
  void placePages();
  void moveTo(int page);
  void scrolled();
  void beginChange(int to, bool animated);
  void endChange();
  std::shared_ptr<ViewController> child(int page) const;
  void setPagesTakeTouches();

  std::shared_ptr<ScrollView> scrollView_;
  std::shared_ptr<PageDots> pageControl_;
  std::shared_ptr<ScrollDelegate> scrolling_;
  int shown_ = 0;              // has been told that it appears
  std::optional<int> coming_;  // is on its way there, sent by the program
};
