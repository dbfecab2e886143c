#pragma once

#include "chat/media/pickers/assets/zt_bar_button.h"
#include "platform/views/controllers/view_controller.h"

class ZT_TitleView;

// The frame of the asset picker's screens: a title and a way back, unless a subclass brings its own.
class ZT_RootViewController : public ViewController {
 public:
  const std::shared_ptr<ZT_TitleView>& titleView() const { return titleView_; }

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;

 protected:
  virtual void configTitleView();
  virtual void configLeftBarButtonItem();
  virtual void configRightBarButtonItem() {}
  virtual void onLeftBarButtonClick();
  void setLeftBarButton(const ZT_BarButtonConfiguration& configuration);

 private:
  std::shared_ptr<ZT_TitleView> titleView_;
};
