#include "platform/views/tree/responder.h"

#include "platform/views/touches/touch.h"
#include "platform/views/tree/window_stack.h"

#include <cxxabi.h>
#include <QKeyEvent>
#include <typeinfo>

Responder::~Responder() = default;

QString Responder::className() const {
  int status = 0;
  char* const name = abi::__cxa_demangle(typeid(*this).name(), nullptr, nullptr, &status);
  const QString text = QString::fromLatin1(name ? name : typeid(*this).name());
  std::free(name);
  return text.mid(text.lastIndexOf(':') + 1);
}

void Responder::touchesBegan(Touch& touch) {
  if (Responder* next = nextResponder()) next->touchesBegan(touch);
}
void Responder::touchesMoved(Touch& touch) {
  if (Responder* next = nextResponder()) next->touchesMoved(touch);
}
void Responder::touchesEnded(Touch& touch) {
  if (Responder* next = nextResponder()) next->touchesEnded(touch);
}
void Responder::touchesCancelled(Touch& touch) {
  if (Responder* next = nextResponder()) next->touchesCancelled(touch);
}

bool Responder::becomeFirstResponder() {
  if (isFirstResponder()) return true;
  return canBecomeFirstResponder() && WindowStack::shared().setFirstResponder(this);
}

bool Responder::resignFirstResponder() {
  if (!isFirstResponder()) return true;
  return canResignFirstResponder() && WindowStack::shared().setFirstResponder(nullptr);
}

bool Responder::isFirstResponder() const { return WindowStack::shared().firstResponder().get() == this; }

bool Responder::keyPressed(const QKeyEvent& event) {
  Responder* next = nextResponder();
  return next && next->keyPressed(event);
}
