#pragma once

#include "platform/views/responder.h"

#include <functional>
#include <vector>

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

  const QString& title() const { return title_; }
  virtual void setTitle(const QString& title) { title_ = title; }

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

  // Where keys go while no editor wants them: the innermost controller that is in front.
  virtual std::shared_ptr<Responder> keyTarget() { return ref(static_cast<Responder*>(this)); }
  Responder* nextResponder() const override;

 private:
  friend class View;
  enum Appearance { kDisappeared, kAppearing, kAppeared, kDisappearing };

  // The view enters or leaves a window without anybody having announced it.
  void viewEntersWindow();
  bool isForwardedByHand() const {
    return parent_ && !parent_->shouldAutomaticallyForwardAppearanceMethods();
  }
  std::vector<std::shared_ptr<ViewController>> childrenInView() const;

  std::shared_ptr<View> view_;
  std::vector<std::shared_ptr<ViewController>> children_;
  ViewController* parent_ = nullptr;
  QString title_;
  Appearance appearance_ = kDisappeared;
  bool isAnimated_ = false;
};
