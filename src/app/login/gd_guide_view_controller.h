#pragma once

#include "platform/views/controllers/view_controller.h"
#include "platform/views/scrolling/scroll_view.h"

class ImageView;
class OverlayWindow;

// Slides in above everything: the pages that introduce the program on its first start, or the picture that
// the organisation wants to be seen at launch. Main thread.
class GDGuideViewController final : public ViewController {
 public:
  // The pages; the last one has a button that ends them.
  static void show();
  // The launch picture, for three seconds. Nothing when there is none.
  static void showAdGuid();
  static void hide();

  void loadView() override;

 private:
  static std::shared_ptr<GDGuideViewController> sharedGuide();
  void showGuide();
  void showGuideWithIds();
  void slideIn(const std::shared_ptr<OverlayWindow>& window);
  void hideGuide();
  void scrolled(const ScrollView& pages);
  void showNextPage();

  std::shared_ptr<OverlayWindow> window_;  // while it is shown
  std::shared_ptr<ScrollView> pageScroll_;
  std::shared_ptr<ImageView> guideDot_;
  std::shared_ptr<ImageView> adGuideView_;
  ScrollDelegate scrolls_;
  bool animating_ = false;
};
