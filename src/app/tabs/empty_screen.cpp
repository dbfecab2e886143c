#include "app/tabs/empty_screen.h"

#include "api/singleton_object.h"
#include "platform/base/localized.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controllers/tab_bar_controller.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "protocol/session/session_context.h"
#include "ui_kit/other_bussiness.h"
#include "ui_kit/status/connect_state_view.h"
#include "utilities/images.h"

EmptyScreen::EmptyScreen(const QString& title) { setTitle(title); }

void EmptyScreen::loadView() {
  const double width = Phone::shared().size.width();
  const auto view = std::make_shared<View>(Phone::shared().applicationFrame());
  view->setBackgroundColor(white(0.96));
  const auto nothing = OtherBussiness::getNoRecordViewWithTitle(
      localized("暂无内容"), images::pngImageNamed("blue122/no_img_1"), width);
  nothing->setFrame(nothing->frame().translated(0, 120));
  view->addSubview(nothing);
  setView(view);
}

void EmptyScreen::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  SingletonObject::setCurrentController(ref<ViewController>(this));
  TabBarController* tabs = tabBarController();
  if (!tabs) return;
  tabs->setTitle(title());
  tabs->navigationItem()->setRightItems({});
  if (!rotateView_) {
    rotateView_ = std::make_shared<ConnectStateView>();
    rotateView_->sizeToFit();
    rotateView_->setConnectState(SessionContext::contextWithIdentifier(kWServerContext).connectState());
  }
  tabs->navigationItem()->setLeftItem(std::make_shared<BarButtonItem>(rotateView_));
}

void EmptyScreen::showConnectState(int state) {
  if (rotateView_) rotateView_->setConnectState(state);
}
