#pragma once

#include "platform/views/controllers/view_controller.h"

class TabBar;

struct TabBarDelegate {
  // Both also for the tab that is already shown.
  std::function<bool(ViewController&)> shouldSelectViewController;
  std::function<void(ViewController&)> didSelectViewController;
};

// Several screens of which one is shown, above a row of tabs. Ctrl+Tab shows the next, with Shift the one
// before.
class TabBarController : public ViewController {
 public:
  using Controllers = std::vector<std::shared_ptr<ViewController>>;

  TabBarController();
  ~TabBarController() override;

  std::weak_ptr<TabBarDelegate> delegate;

  const Controllers& viewControllers() const { return controllers_; }
  void setViewControllers(const Controllers& controllers);
  int selectedIndex() const { return selected_; }
  virtual void setSelectedIndex(int index);  // asks and tells nobody
  std::shared_ptr<ViewController> selectedViewController() const;

  const std::shared_ptr<TabBar>& tabBar() const { return bar_; }
  // How far the bar has slid out at the lower edge, at most by its height; the shown screen takes the room.
  double tabBarOffset() const { return barOffset_; }
  void setTabBarOffset(double offset);

  void loadView() override;
  void viewDidLayoutSubviews() override;
  bool keyPressed(const QKeyEvent& event) override;
  std::shared_ptr<Responder> keyTarget() override;

 private:
  void press(int index);
  void place();

  Controllers controllers_;
  std::shared_ptr<View> content_;
  std::shared_ptr<TabBar> bar_;
  int selected_ = 0;
  double barOffset_ = 0;
};
