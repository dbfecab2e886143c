#include "chat/media/pickers/assets/zt_root_view_controller.h"

#include "chat/media/pickers/assets/zt_title_view.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controllers/navigation_controller.h"

void ZT_RootViewController::viewDidLoad() {
  view()->setBackgroundColor(Qt::white);
  configTitleView();
  configLeftBarButtonItem();
  configRightBarButtonItem();
}

void ZT_RootViewController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  if (auto* stack = navigationController()) stack->setNavigationBarHidden(false, false);
}

void ZT_RootViewController::configTitleView() {
  titleView_ = std::make_shared<ZT_TitleView>();
  navigationItem()->setTitleView(titleView_);
}

void ZT_RootViewController::configLeftBarButtonItem() { setLeftBarButton({.normalImageName = "navi_back"}); }

void ZT_RootViewController::setLeftBarButton(const ZT_BarButtonConfiguration& configuration) {
  const auto button = std::make_shared<ZT_BarButton>(configuration, QSizeF(21, 21));
  button->addAction(ControlEvent::kTouchUpInside, [self = weak(this)](Control&) {
    if (const auto kept = self.lock()) kept->onLeftBarButtonClick();
  });
  navigationItem()->setLeftItem(std::make_shared<BarButtonItem>(button));
}

void ZT_RootViewController::onLeftBarButtonClick() {
  if (auto* stack = navigationController()) stack->popViewControllerAnimated(true);
}
