#pragma once

#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/tree/image.h"

#include <QImage>

struct GestureDelegate;
class ImageView;
class PanGestureRecognizer;
class SBNavigationController;
class Touch;

// What a screen on the stack may say to the way back. Screens that do derive from it.
class pSBNavigationControllerDelegate {
 public:
  virtual ~pSBNavigationControllerDelegate() = default;

  // No keeps the screen; it may have gone back in a way of its own.
  virtual bool sbNavShouldPopViewControllerAnimated(SBNavigationController&, bool /*animated*/) {
    return true;
  }
  virtual bool sbNavShouldPanWithTouch(SBNavigationController&, const Touch&) { return true; }
  // Asked of the screen that comes: what its back button says. A null text: the title of the one below.
  virtual QString sbNavBackTitleForController(SBNavigationController&, ViewController&) { return {}; }
  // A screen that is left, or covered, ends the search over its list.
  virtual void sbNavEndSearch() {}
};

// The stack of all screens. A drag to the right, anywhere on a screen that holds no work, moves it aside with
// its bar; below it shows a picture of the previous one, and past 50 points it goes back there. Every push
// and pop puts away search, keyboard and action sheets, so screens don't.
//
// While a pushed screen is still on its way, further pushes are dropped: an impatient second tap opens
// nothing twice.
class SBNavigationController : public NavigationController {
 public:
  SBNavigationController();
  ~SBNavigationController() override;
  static std::shared_ptr<SBNavigationController> withRoot(const std::shared_ptr<ViewController>& root);
  // One without a root screen, kept as long as the program runs.
  static const std::shared_ptr<SBNavigationController>& shareInstance();

  void viewDidLoad() override;
  void viewWillDisappear(bool animated) override;
  void pushViewController(const std::shared_ptr<ViewController>& controller, bool animated) override;
  // Null when the top screen says no.
  std::shared_ptr<ViewController> popViewControllerAnimated(bool animated) override;
  Controllers popToViewController(const std::shared_ptr<ViewController>& controller, bool animated) override;
  Controllers popToRootViewControllerAnimated(bool animated) override;
  void setViewControllers(const Controllers& controllers, bool animated) override;
  void leftBarButtomItemPop() { popViewControllerAnimated(true); }

  // Screens on which a drag means something else switch it off while they are shown.
  void resetCanDragBack(bool can);
  bool canDragBack() const { return canDragBack_; }
  // The skin has changed: the pictures are taken anew before the next drag.
  void reCapture() { isChange_ = true; }
  // Keeps the pictures up to that index, for a screen that goes back further than by one.
  void resetScreenShots(int index);
  const std::vector<QImage>& screenShotsList() const { return screenShotsList_; }

 private:
  static void endSearch(ViewController* controller);
  void cleanUp();
  bool mayBegin(const Touch& touch);
  void paningGestureReceive(const PanGestureRecognizer& pan);
  void begin();
  void end(bool goesBack);
  void putBack();
  void setTakesTouches(bool takes);
  void moveViewWithX(double x);
  QImage capture();
  void captureAll();

  std::vector<QImage> screenShotsList_;  // of every screen below the top, as it was when it was covered
  std::shared_ptr<PanGestureRecognizer> recognizer_;
  std::shared_ptr<GestureDelegate> answers_;
  std::shared_ptr<View> backgroundView_;  // right below this one's view
  std::shared_ptr<ImageView> lastScreenShotView_;
  std::shared_ptr<View> blackMask_;
  std::weak_ptr<View> stilled_;  // takes no touches while it moves
  std::weak_ptr<ViewController> pushed_;
  int swipe_ = 0;  // counts them
  bool canDragBack_ = true;
  bool isMoving_ = false;     // from the drag's begin until everything is in its place again
  bool isReturning_ = false;  // it has been let go too early
  bool isChange_ = false;
};
