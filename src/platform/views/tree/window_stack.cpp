#include "platform/views/tree/window_stack.h"

#include "platform/base/turn.h"
#include "platform/views/controllers/view_controller.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/controls/key_focus.h"
#include "platform/views/editing/clipboard.h"
#include "platform/views/editing/edit_menu.h"
#include "platform/views/editing/keyboard.h"
#include "platform/views/editing/text_input.h"
#include "platform/views/editing/writing_screen.h"
#include "platform/views/touches/input_time.h"
#include "platform/views/touches/touch_dispatcher.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/view_painter.h"
#include "platform/views/tree/window.h"

#include <algorithm>
#include <QGuiApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <ranges>

namespace {

// A web page has the keys also while none of its fields has the caret: Esc must not drop what is written
// there.
bool wantsKeysBack(Responder& responder) {
  return responder.textInput() || dynamic_cast<TextInput*>(&responder);
}

}  // namespace

WindowStack& WindowStack::shared() {
  static WindowStack* stack = new WindowStack;  // views may end after the statics
  return *stack;
}

WindowStack::WindowStack()
    : touches_(std::make_unique<TouchDispatcher>()), focus_(std::make_unique<KeyFocus>()) {}
WindowStack::~WindowStack() = default;

std::vector<std::shared_ptr<Window>> WindowStack::windows() const {
  std::vector<std::shared_ptr<Window>> windows;
  for (const auto& window : windows_) {
    if (auto kept = window.lock()) windows.push_back(std::move(kept));
  }
  return windows;
}

void WindowStack::show(Window& window) {
  std::erase_if(windows_, [&](const auto& other) {
    const auto kept = other.lock();
    return !kept || kept.get() == &window;
  });
  const auto above = std::find_if(windows_.begin(), windows_.end(),
                                  [&](const auto& other) { return other.lock()->level() > window.level(); });
  windows_.insert(above, weak(&window));
  window.setNeedsLayout();
  if (screen_) screen_->update();
  if (const auto first = firstResponder(); barrierAbove(first.get())) pause(*first);
  resumeEditing();
}

void WindowStack::pauseEditing(const View& view) {
  const auto first = std::dynamic_pointer_cast<View>(firstResponder());
  if (first && first->isDescendantOf(&view)) pause(*first);
}

void WindowStack::pause(Responder& first) {
  keepForLater(first);
  EditMenu::shared().hide();  // its commands were meant for this one
  dismissFirstResponder(first);
}

void WindowStack::keepForLater(Responder& editor) {
  std::erase_if(paused_, [&](const auto& other) { return other.expired() || other.lock().get() == &editor; });
  if (wantsKeysBack(editor)) paused_.push_back(weak(&editor));
}

void WindowStack::resumeEditing() {
  if (firstResponder()) return;
  const auto last = std::find_if(paused_.rbegin(), paused_.rend(),
                                 [this](const auto& editor) { return mayWrite(editor.lock().get()); });
  if (last != paused_.rend()) last->lock()->becomeFirstResponder();
}

void WindowStack::forgetPaused(const View& view) {
  std::erase_if(paused_, [&](const auto& editor) {
    const auto kept = std::dynamic_pointer_cast<View>(editor.lock());
    return !kept || kept->isDescendantOf(&view);
  });
}

bool WindowStack::isInReach(Responder* editor) const {
  const auto* view = dynamic_cast<View*>(editor);
  const auto windows = this->windows();
  const bool isShown = view && std::ranges::any_of(windows, [&](const auto& window) {
                         return window.get() == view->window();
                       });
  return isShown && !barrierAbove(editor);
}

bool WindowStack::mayWrite(Responder* editor) const {
  if (!isInReach(editor)) return false;
  // A screen on its way out takes no touches any more, and no keys either.
  const auto* view = dynamic_cast<View*>(editor);
  while (view && view->isUserInteractionEnabled()) view = view->superview();
  return !view;
}

std::shared_ptr<Window> WindowStack::barrierAbove(Responder* responder) const {
  if (!responder) return nullptr;
  while (responder->nextResponder()) responder = responder->nextResponder();
  std::shared_ptr<Window> barrier;
  for (const auto& window : windows()) {
    if (window->isBarrier) barrier = window;
    if (window.get() == responder) barrier = nullptr;
  }
  return barrier;
}

std::shared_ptr<Window> WindowStack::windowForKeys() const {
  const auto key = keyWindow();
  const auto barrier = barrierAbove(key.get());
  return barrier ? barrier : key;
}

void WindowStack::hide(Window& window) {
  // A window that is being destroyed can no longer be locked.
  std::erase_if(windows_, [&](const auto& other) {
    const auto kept = other.lock();
    return !kept || kept.get() == &window;
  });
  if (screen_) screen_->update();
  resumeEditing();
}

void WindowStack::makeKey(Window& window) { key_ = weak(&window); }

void WindowStack::endIgnoringTouches() { ignoring_ = std::max(0, ignoring_ - 1); }

void WindowStack::touch(int id, Touch::Phase phase, const QPointF& point, double time, bool isSecondary) {
  const Turn turn(typeid(Touch));
  if (phase == Touch::Phase::kBegan) {
    if (ignoring_ > 0) return;
    // The right button asks for another menu, where the left one only closes this one.
    if (isSecondary && !EditMenu::shared().frame().contains(point)) EditMenu::shared().hide(false);
    if (id != Touch::kByKey) focus_->hide();
    if (const auto first = firstResponder(); first && first->textInput())
      first->textInput()->finishComposition();
    layoutIfNeeded();  // rows that a scroll has just brought may not stand yet
  }
  touches_->touch(id, phase, point, time, isSecondary, [this](const QPointF& at) { return hitTest(at); });
}

View* WindowStack::hitTest(const QPointF& point) const {
  const auto windows = this->windows();
  for (auto window = windows.rbegin(); window != windows.rend(); ++window) {
    if (View* found = (*window)->hitTest((*window)->fromScreen(point))) return found;
    // An alert also keeps what lies beside the phone.
    if ((*window)->isBarrier && !Phone::shared().screenBounds().contains(point)) return nullptr;
  }
  return nullptr;
}

bool WindowStack::isFilled() const {
  const auto windows = this->windows();
  const auto front = std::find_if(windows.rbegin(), windows.rend(), [](const auto& window) {
    return window->fillsScreen() || window->rootViewController();
  });
  return front != windows.rend() && (*front)->fillsScreen();
}

bool WindowStack::wheel(const Wheel& wheel) {
  const Turn turn(typeid(Wheel));
  // What two fingers drag is theirs until they are lifted, whatever has come under the pointer meanwhile.
  const bool isDrag = wheel.phase == Wheel::Phase::kMoved && wheel.magnification == 1;
  const auto dragged = std::exchange(dragged_, {}).lock();
  if (dragged && (isDrag || wheel.phase == Wheel::Phase::kEnded) && dragged->wheelTurned(wheel)) {
    if (isDrag) dragged_ = dragged;
    return true;
  }
  if (ignoring_ > 0) return false;
  for (auto view = ref(hitTest(wheel.location)); view; view = ref(view->superview())) {
    if (!view->wheelTurned(wheel)) continue;
    if (isDrag) dragged_ = view;
    return true;
  }
  return false;
}

// The overlay or screen in front, if any.
std::shared_ptr<Responder> WindowStack::keyTarget() const {
  const auto window = windowForKeys();
  if (!window || window->isHidden()) return nullptr;
  return window->rootViewController() ? window->rootViewController()->keyTarget() : window;
}

// Return and Esc that come as fast as the second half of a double click, or are still held, were meant for
// what had the keys at first. A text that they have opened, or that lay below, has the caret by then, and
// would send what is written there.
bool WindowStack::isStray(const QKeyEvent& event) {
  const int key = event.key();
  const double now = inputTime(event);
  const bool isSame = event.isAutoRepeat() || (key == lastKey_.key && now >= lastKey_.time &&
                                               now - lastKey_.time < Touch::kTapInterval);
  lastKey_.key = key;
  lastKey_.time = now;
  const auto target = keyTarget(), caret = firstResponder();
  if (!isSame) {
    lastKey_.target = target;
    lastKey_.caret = caret;
  }
  const bool isCommand = key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Escape;
  return isCommand && (target != lastKey_.target.lock() || (caret && caret != lastKey_.caret.lock()));
}

bool WindowStack::key(const QKeyEvent& event) {
  const Turn turn(typeid(QKeyEvent));
  if (isStray(event)) return false;
  // What slides can't be reached yet, and whoever knows the way doesn't wait for it: without this arrow, or
  // this Esc, the next Return would press what has just been left.
  const bool leads = KeyFocus::isWay(event) || event.key() == Qt::Key_Escape;
  const auto front = leads ? windowForKeys() : nullptr;
  if (const auto root = front ? front->rootViewController() : nullptr) root->endTransitions();
  // The menu lies above everything: what doesn't lead through it closes it, and Esc does no more than that.
  if (EditMenu::shared().isVisible()) {
    if (focus_->use(event) || focus_->move(event)) return true;
    EditMenu::shared().hide();
    if (event.key() == Qt::Key_Escape) return true;
  }
  // A letter or what is pasted begins the search with the ring, Space presses it like everything else.
  const bool isLetter =
      !event.text().isEmpty() && event.text().front().isPrint() && event.key() != Qt::Key_Space;
  const bool isWriting = isLetter || clipboard::isPasteKey(event);
  if (const auto field = focus_->field(); field && isWriting) field->becomeFirstResponder();
  // Who writes has only meant to indent a line by Tab, and his next blank would press what has the ring.
  if (isWriting) focus_->write();
  if (focus_->use(event)) return true;
  const auto first = firstResponder();
  const auto view = std::dynamic_pointer_cast<View>(first);
  // An alert above an editor is offered the key first; what it doesn't use goes on to the caret.
  const auto target = keyTarget();
  if (target && (!view || view->window() != windowForKeys().get()) && target->keyPressed(event)) return true;
  if (first && first->keyPressed(event)) return true;
  return key_buttons::press(event) || focus_->move(event);
}

std::shared_ptr<View> WindowStack::editor() const {
  const auto first = std::dynamic_pointer_cast<View>(firstResponder());
  if (first && first->textInput()) return first;
  const auto screen = std::dynamic_pointer_cast<WritingScreen>(keyTarget());
  auto field = focus_->field();
  if (!field && screen) field = screen->fieldToWriteIn();
  // One on its way in has the keys already.
  return isInReach(field.get()) ? field : nullptr;
}

bool WindowStack::compose(QInputMethodEvent& event) {
  const auto editor = this->editor();
  if (!editor) return false;
  if (!editor->isFirstResponder()) {
    if (event.preeditString().isEmpty() && event.commitString().isEmpty()) return false;
    EditMenu::shared().hide();
    if (!editor->becomeFirstResponder()) return false;
  }
  editor->textInput()->inputMethodEvent(event);
  return true;
}

bool WindowStack::setFirstResponder(Responder* responder) {
  const auto old = firstResponder();
  if (old.get() == responder) return true;
  if (barrierAbove(responder)) {
    keepForLater(*responder);
    return false;
  }
  if (responder && old) {
    isHandingOver_ = true;  // the keyboard stays for the next editor
    const bool hasGone = old->resignFirstResponder();
    isHandingOver_ = false;
    if (!hasGone) return false;
  }
  if (old && old->isFirstResponder() && old->textInput()) old->textInput()->finishComposition();
  focus_->repaint();  // the ring gives way to a caret
  first_ = weak(responder);
  focus_->repaint();
  if (responder && wantsKeysBack(*responder)) {  // whoever could have it back now has lost it to this one
    std::erase_if(paused_, [&](const auto& editor) {
      const auto kept = editor.lock();
      return kept.get() == responder || mayWrite(kept.get());
    });
  }
  if (screen_) screen_->firstResponderChanged();
  if (!isHandingOver_) keyboard::setShown(responder && responder->textInput());
  return true;
}

void WindowStack::viewLeft(View& view) {
  touches_->viewLeft(view);
  if (view.isFirstResponder()) dismissFirstResponder(view);
}

void WindowStack::dismissFirstResponder(Responder& first) {
  first.resignFirstResponder();
  if (first.isFirstResponder()) setFirstResponder(nullptr);  // it refused, but it is out of reach
}

void WindowStack::layoutIfNeeded() {
  const Turn turn(typeid(View));
  // Layout may ask for layout; a circle of two that never agree must not stop the frame.
  constexpr int kRounds = 8;
  for (int round = 0; round < kRounds; ++round) {
    bool isDone = true;
    for (const auto& window : windows()) {
      if (!window->needsLayout_ && !window->needsLayoutBelow_) continue;
      window->layoutTree();
      isDone = false;
    }
    if (isDone) return;
  }
}

void WindowStack::paint(QPainter& painter, const QRectF& exposed, const QTransform& zoom,
                        double pixels) const {
  const Turn turn(typeid(ViewPainter));
  ViewPainter views(painter, exposed, pixels);
  views.ring = focus_->ring();
  const auto windows = this->windows();
  const auto fills = [&](const auto& window) { return views.isFilledBy(*window, zoom); };
  if (std::ranges::none_of(windows | std::views::reverse, fills)) painter.fillRect(exposed, Qt::black);
  for (const auto& window : windows) views.paint(*window, zoom);
}

QImage WindowStack::picture(double scale) {
  layoutIfNeeded();
  const Phone& phone = Phone::shared();
  if (scale <= 0) scale = phone.scale;
  QImage image((phone.size * scale).toSize(), QImage::Format_ARGB32_Premultiplied);
  QPainter painter(&image);
  paint(painter, image.rect(), QTransform::fromScale(scale, scale), 1);
  return image;
}

void WindowStack::needsFrame() {
  if (screen_) screen_->needsFrame();
}

void WindowStack::needsPaint(const QRectF& area) {
  const double margin = focus_->isShown() ? KeyFocus::Ring::kMargin : 0;
  if (screen_) screen_->needsPaint(area.adjusted(-margin, -margin, margin, margin));
}

void TextInput::finishComposition() { QGuiApplication::inputMethod()->commit(); }

void TextInput::changed(Qt::InputMethodQueries what) { QGuiApplication::inputMethod()->update(what); }
