#pragma once

#include "api/singleton_object.h"
#include "platform/base/localized.h"
#include "ui_kit/lists/ios7_style_table_view_controller.h"
#include "ui_kit/navigation/sb_navigation_controller.h"

// A list screen that names itself as the current one while it is shown, and whose back button says "back".
template <class Base = IOS7StyleTableViewController>
class CurrentScreen : public Base, public pSBNavigationControllerDelegate {
 public:
  using Base::Base;

  void viewWillAppear(bool animated) override {
    Base::viewWillAppear(animated);
    SingletonObject::setCurrentController(ref(this));
  }
  void viewWillDisappear(bool animated) override {
    Base::viewWillDisappear(animated);
    SingletonObject::setCurrentController(nullptr);
  }
  QString sbNavBackTitleForController(SBNavigationController&, ViewController&) override {
    return localized("back");
  }
};
