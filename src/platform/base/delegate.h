#pragma once

#include <functional>
#include <memory>
#include <type_traits>

// A delegate is a struct of std::function members, an empty one meaning "not answered", which often changes
// what the asking class does. The answering object owns the struct as a member and hands out a weak pointer
// to it; the pointer ends with the object, so nobody calls a screen that has gone.
//
//   struct SearchDelegate { std::function<void(const QString&)> didChange; };
//
//   class Screen : public std::enable_shared_from_this<Screen> {
//     SearchDelegate search_;
//    public:
//     static std::shared_ptr<Screen> make() {
//       auto screen = std::make_shared<Screen>();
//       screen->search_.didChange = [self = screen.get()](const QString& text) { self->filter(text); };
//       screen->bar_->delegate = delegateOf(screen.get(), &Screen::search_);
//       return screen;
//     }
//   };
//
//   if (auto delegate = this->delegate.lock(); delegate && delegate->didChange) delegate->didChange(text);
//
// A closure in the struct captures the bare `this`: both end together.
template <class Owner, class Holder, class Delegate>
std::weak_ptr<Delegate> delegateOf(Owner* owner, Delegate Holder::*member) {
  return std::shared_ptr<Delegate>(owner->shared_from_this(), &(owner->*member));
}

// Asks the delegate, when there is one and it answers this operation. Gives what the operation gives, or
// `otherwise`.
//   ask(delegate, &SearchDelegate::didChange, text);
//   if (ask(delegate, &PanDelegate::shouldBegin, true)) ...
template <class Delegate, class... Parameters, class... Arguments>
void ask(const std::weak_ptr<Delegate>& delegate, std::function<void(Parameters...)> Delegate::*operation,
         Arguments&&... arguments) {
  if (auto answering = delegate.lock(); answering && answering.get()->*operation) {
    (answering.get()->*operation)(std::forward<Arguments>(arguments)...);
  }
}

template <class Delegate, class Result, class... Parameters, class... Arguments>
Result ask(const std::weak_ptr<Delegate>& delegate, std::function<Result(Parameters...)> Delegate::*operation,
           std::type_identity_t<Result> otherwise, Arguments&&... arguments) {
  if (auto answering = delegate.lock(); answering && answering.get()->*operation) {
    return (answering.get()->*operation)(std::forward<Arguments>(arguments)...);
  }
  return otherwise;
}
