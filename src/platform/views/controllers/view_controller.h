#pragma once

#include "platform/views/tree/responder.h"

#include <functional>
#include <vector>

class NavigationController;
class NavigationItem;
class TabBarController;
class TabBarItem;
class View;

// A screen, or a part of one: it makes its view, hears when that comes and goes, and may hold other
// controllers. The order is viewDidLoad, viewWillAppear, viewDidAppear, viewWillDisappear, viewDidDisappear;
// an override calls the inherited one first.
class ViewController : public Responder {
 public:
  ViewController() = default;
  ~ViewController() override;

  // The view is made when it is first asked for.
  const std::shared_ptr<View>& view();
  bool isViewLoaded() const { return view_ != nullptr; }
  void setView(std::shared_ptr<View> view);  // null: it is made anew when needed
  virtual void loadView();
  virtual void viewDidLoad() {}
  virtual void viewWillAppear(bool /*animated*/) {}
  virtual void viewDidAppear(bool /*animated*/) {}
  virtual void viewWillDisappear(bool /*animated*/) {}
  virtual void viewDidDisappear(bool /*animated*/) {}
  virtual void viewWillLayoutSubviews() {}
  virtual void viewDidLayoutSubviews() {}
  // The view lies in a window, also while the screen is still on its way in or out.
  bool isVisible() const;

  // Also the title in the navigation bar and on the tab.
  const QString& title() const { return title_; }
  virtual void setTitle(const QString& title);

  // Controllers inside this one. The caller places their views.
  const std::vector<std::shared_ptr<ViewController>>& childViewControllers() const { return children_; }
  ViewController* parentViewController() const { return parent_; }
  void addChildViewController(const std::shared_ptr<ViewController>& child);
  void removeFromParentViewController();
  virtual void willMoveToParentViewController(ViewController*) {}
  virtual void didMoveToParentViewController(ViewController*) {}

  // Children appear and disappear with this one, unless it says no and calls these two on them itself.
  virtual bool shouldAutomaticallyForwardAppearanceMethods() const { return true; }
  void beginAppearanceTransition(bool isAppearing, bool animated);
  void endAppearanceTransition();

  // Another screen over this one. It covers the whole window; what is covered disappears.
  using Completion = std::function<void()>;
  virtual void presentViewController(const std::shared_ptr<ViewController>& controller, bool animated,
                                     Completion completion = {});
  // Takes away what this one presents, else the presented screen to which this one belongs. The completion
  // always comes, after the disappearing is over.
  virtual void dismissViewControllerAnimated(bool animated, Completion completion = {});
  // What this one, or a controller around it, presents; who presents this one.
  std::shared_ptr<ViewController> presentedViewController() const;
  ViewController* presentingViewController() const;
  bool isBeingPresented() const { return isBeingPresented_; }
  bool isBeingDismissed() const { return isBeingDismissed_; }
  // On its way into a controller that holds it.
  bool isMovingToParentViewController() const { return isMovingTo_; }

  // What slides in or out, above this one or inside, has arrived.
  virtual void endTransitions();

  // What the controllers around this one show of it.
  const std::shared_ptr<NavigationItem>& navigationItem();
  const std::shared_ptr<TabBarItem>& tabBarItem();
  NavigationController* navigationController() const;  // the nearest one around this; null without one
  TabBarController* tabBarController() const;

  // Where keys go while no editor wants them: the innermost controller that is in front.
  virtual std::shared_ptr<Responder> keyTarget();
  Responder* nextResponder() const override;

 protected:
  bool isBelowAnother() const;  // that gets the keys
  // For controllers that exchange the views of their children.
  bool hasAppeared() const { return appearance_ == kAppearing || appearance_ == kAppeared; }
  void endAppearanceOf(ViewController& child);  // left to this one's own end while it is on its way in
  static void setMovingIn(ViewController& child, bool isMoving) { child.isMovingTo_ = isMoving; }

 private:
  friend class View;
  enum Appearance { kDisappeared, kAppearing, kAppeared, kDisappearing };

  // The view enters or leaves a window without anybody having announced it.
  void viewEntersWindow();
  bool isForwardedByHand() const {
    return parent_ && !parent_->shouldAutomaticallyForwardAppearanceMethods();
  }
  std::vector<std::shared_ptr<ViewController>> childrenInView() const;
  void arrive();
  void leave();
  void dismissPresented(bool animated, Completion completion);

  std::shared_ptr<View> view_;
  std::vector<std::shared_ptr<ViewController>> children_;
  ViewController* parent_ = nullptr;
  std::shared_ptr<ViewController> presented_;
  ViewController* presenting_ = nullptr;
  std::function<void()> arrive_;  // ends the presentation under way
  std::function<void()> leave_;   // the dismissal
  std::vector<Completion> dismissed_;
  std::shared_ptr<NavigationItem> navigationItem_;
  std::shared_ptr<TabBarItem> tabBarItem_;
  QString title_;
  bool isBeingPresented_ = false;
  bool isBeingDismissed_ = false;
  bool isMovingTo_ = false;
  Appearance appearance_ = kDisappeared;
  bool isAnimated_ = false;
};
