#pragma once

#include "platform/views/tree/view.h"

#include <functional>
#include <memory>
#include <typeindex>

// Small things that many screens do with views. Main thread.
namespace views {

void removeAllGestureRecognizer(View& view);

// Moves with the keyboard's curve in half a second; either block may be missing.
void mimicKeyboardAnimations(const std::function<void()>& changes, std::function<void()> completion = {});

// The view swells, shrinks and comes to rest: type 0 gently, any other from half its size.
void showScaleAnimation(const std::shared_ptr<View>& view, int type);

// Views that are dear to make wait here for their next use, apart by class. Nothing stands in the pool for
// long: it is emptied at logout and when memory is short.
//   auto label = views::reuseView<Label>();
//   if (!label) label = std::make_shared<Label>();
void prepareForReuse(const std::shared_ptr<View>& view);
void emptyReusePool();
std::shared_ptr<View> reuseView(std::type_index type);
template <class T>
std::shared_ptr<T> reuseView() {
  return std::static_pointer_cast<T>(reuseView(typeid(T)));
}

}  // namespace views
