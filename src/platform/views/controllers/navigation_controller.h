#pragma once

#include "platform/views/controllers/view_controller.h"

#include <QRectF>

class ImageView;
class NavigationBar;

struct NavigationDelegate {
  std::function<void(ViewController&, bool animated)> willShowViewController;
  std::function<void(ViewController&, bool animated)> didShowViewController;
};

// A stack of screens under a navigation bar. The top one is shown below the bar; with the bar hidden
// it begins at the top of the screen.
class NavigationController : public ViewController {
 public:
  using Controllers = std::vector<std::shared_ptr<ViewController>>;

  NavigationController();
  ~NavigationController() override;
  static std::shared_ptr<NavigationController> withRoot(const std::shared_ptr<ViewController>& root);

  std::weak_ptr<NavigationDelegate> delegate;

  const Controllers& viewControllers() const { return stack_; }
  std::shared_ptr<ViewController> topViewController() const {
    return stack_.empty() ? nullptr : stack_.back();
  }
  // The top one, or what covers it.
  std::shared_ptr<ViewController> visibleViewController() const;

  virtual void pushViewController(const std::shared_ptr<ViewController>& controller, bool animated);
  // What was taken off; the root stays. The back button and Esc come here too.
  virtual std::shared_ptr<ViewController> popViewControllerAnimated(bool animated);
  virtual Controllers popToViewController(const std::shared_ptr<ViewController>& controller, bool animated);
  virtual Controllers popToRootViewControllerAnimated(bool animated);
  virtual void setViewControllers(const Controllers& controllers, bool animated);
  // A screen has arrived; overrides call the inherited one, which tells the delegate.
  virtual void didShowViewController(ViewController& controller, bool animated);
  bool isMoving() const { return settle_ != nullptr; }

  const std::shared_ptr<NavigationBar>& navigationBar() const { return bar_; }
  bool isNavigationBarHidden() const { return isBarHidden_; }
  void setNavigationBarHidden(bool hidden, bool animated);

  void loadView() override;
  void viewDidLayoutSubviews() override;
  void endTransitions() override;
  bool keyPressed(const QKeyEvent& event) override;
  std::shared_ptr<Responder> keyTarget() override;

 private:
  void show(const Controllers& stack, bool animated);
  void settle();
  void showEdge(double x);
  void placeBar();
  QRectF contentFrame() const;
  void showItems(int direction);

  Controllers stack_;
  std::shared_ptr<View> content_;
  std::shared_ptr<NavigationBar> bar_;
  std::shared_ptr<ImageView> edge_;  // the shadow of the upper screen while it moves
  std::function<void()> settle_;     // ends the transition under way
  int transition_ = 0;               // counts them
  bool isBarHidden_ = false;
};
