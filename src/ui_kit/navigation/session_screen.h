#pragma once

#include "api/singleton_object.h"
#include "platform/base/delegate.h"
#include "platform/views/controllers/view_controller.h"
#include "protocol/codec/context_names.h"
#include "protocol/session/session_context.h"

// A screen that is the current one while it is shown, and meanwhile hears from the message session whatever
// it has filled into `session_`.
template <class Base>
class SessionScreen : public Base {
 public:
  using Base::Base;

  void viewWillAppear(bool animated) override {
    Base::viewWillAppear(animated);
    SingletonObject::setCurrentController(ref<ViewController>(this));
    SessionContext::contextWithIdentifier(kWServerContext)
        .addDelegate(delegateOf(this, &SessionScreen::session_));
  }

  void viewWillDisappear(bool animated) override {
    Base::viewWillDisappear(animated);
    if (SingletonObject::getCurrentController().get() == this) SingletonObject::setCurrentController(nullptr);
    SessionContext::contextWithIdentifier(kWServerContext)
        .removeDelegate(delegateOf(this, &SessionScreen::session_));
  }

 protected:
  SessionContextDelegate session_;
};
