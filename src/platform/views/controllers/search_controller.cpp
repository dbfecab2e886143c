#include "platform/views/controllers/search_controller.h"

#include "platform/base/main_queue.h"
#include "platform/views/bars/navigation_bar.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controls/button.h"
#include "platform/views/motion/animation.h"
#include "platform/views/scrolling/scroll_view.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/window_stack.h"

#include <QKeyEvent>
#include <QScopedValueRollback>

namespace {

// Only what lies in it takes touches.
class Overlay : public View {
 public:
  View* hitTest(const QPointF& point) override {
    View* const found = View::hitTest(point);
    return found == this ? nullptr : found;
  }
  // A table below must not take them for touches of its rows.
  void touchesBegan(Touch&) override {}
  void touchesMoved(Touch&) override {}
  void touchesEnded(Touch&) override {}
  void touchesCancelled(Touch&) override {}
};

}  // namespace

std::shared_ptr<SearchController> SearchController::withHost(ViewController& host,
                                                             std::shared_ptr<ViewController> results) {
  auto search = std::make_shared<SearchController>();
  search->bar_->searchController_ = search;
  search->results_ = std::move(results);
  search->addChildViewController(search->results_);
  host.addChildViewController(search);
  return search;
}

void SearchController::endAllIn(ViewController& host) {
  for (const auto& child : std::vector(host.childViewControllers())) {
    if (const auto search = std::dynamic_pointer_cast<SearchController>(child); search && search->isActive_) {
      const auto list = search->list_.lock();
      const CutOff cutOff{search->bar_->text(), list ? list->contentOffset() : QPointF()};
      search->setActive(false);
      search->cutOff_ = cutOff;
    }
    endAllIn(*child);
  }
}

void SearchController::loadView() {
  const auto overlay = std::make_shared<Overlay>();
  overlay->setAutoresizing(kFlexibleWidth | kFlexibleHeight);
  dimming_ = std::make_shared<Control>();
  dimming_->setAutoresizing(kFlexibleWidth | kFlexibleHeight);
  dimming_->setBackgroundColor(white(0, 0.25));
  dimming_->addAction(ControlEvent::kTouchUpInside,
                      [this](Control&) { bar_->cancelButton()->sendActions(ControlEvent::kTouchUpInside); });
  statusStrip_ = std::make_shared<View>();
  barHolder_ = std::make_shared<View>();
  overlay->addSubview(dimming_);
  overlay->addSubview(statusStrip_);
  overlay->addSubview(barHolder_);
  setView(overlay);
}

void SearchController::setActive(bool active) {
  ViewController* const host = parentViewController();
  if (active == isActive_ || (active && !host)) return;
  const auto kept = ref(this);
  isActive_ = active;
  if (active) {
    begin(*host);
  } else {
    end();
  }
  ask(delegate, active ? &SearchControllerDelegate::didPresent : &SearchControllerDelegate::didDismiss,
      *this);
  ask(delegate, &SearchControllerDelegate::updateSearchResults, *this);
  followText();
}

void SearchController::resume() {
  const CutOff cutOff = std::exchange(cutOff_, {});
  if (cutOff.text.isEmpty() || isActive_) return;
  bar_->setText(cutOff.text);
  setActive(true);
  if (const auto list = list_.lock()) list->setContentOffset(list->restingOffset(cutOff.offset));
}

void SearchController::begin(ViewController& host) {
  cutOff_ = {};
  View& below = *host.view();
  home_ = weak(bar_->superview());
  homeFrame_ = bar_->frame();
  ScrollView* list = nullptr;
  for (View* view = bar_.get(); view && view != below.superview(); view = view->superview()) {
    if (auto* scrolling = dynamic_cast<ScrollView*>(view)) list = scrolling;
  }
  list_ = weak(list);

  NavigationController* const navigation = host.navigationController();
  const bool hidesBar = hidesNavigationBar && navigation && !navigation->isNavigationBarHidden();
  if (hidesBar) {
    barHiddenIn_ = weak(navigation);
    navigation->setNavigationBarHidden(true, false);
    navigation->view()->layoutIfNeeded();
  }
  const double origin = below.convert(below.bounds().topLeft(), nullptr).y();
  const double top = hidesBar ? std::max(0.0, Phone::shared().statusBarHeight - origin) : 0;
  if (list) {
    addedInset_ = top;
    list->setContentInset(list->contentInset() + QMarginsF(0, top, 0, 0));
    list->setContentOffset({0, -list->contentInset().top()});
    hasStilledList_ = (dimsBackground || results_) && list->isScrollEnabled();
    if (hasStilledList_) list->setScrollEnabled(false);
  }
  view()->setFrame(below.bounds());
  if (list == &below) {
    list->offsetObserver = [overlay = std::weak_ptr(view())](ScrollView& scrolled) {
      if (const auto shown = overlay.lock()) withoutAnimation([&] { shown->setFrame(scrolled.bounds()); });
    };
  }
  place(top);
  below.addSubview(view());
  barHolder_->addSubview(bar_);
  bar_->setFrame(barHolder_->bounds());
  bar_->layoutIfNeeded();
  bar_->setShowsCancelButton(true, true);
  dimming_->setHidden(!dimsBackground);
  dimming_->setAlpha(0);
  animate({0.2}, [this] { dimming_->setAlpha(1); });
}

void SearchController::place(double top) {
  const double width = view()->width(), bottom = top + SearchBar::kHeight;
  statusStrip_->setFrame({0, 0, width, top});
  statusStrip_->setBackgroundColor(NavigationBar::defaultLook().look().background);
  barHolder_->setFrame({0, top, width, SearchBar::kHeight});
  dimming_->setFrame({0, bottom, width, view()->height() - bottom});
}

void SearchController::end() {
  searched_.clear();
  bar_->setText({});
  if (!beginsWhenTyped) {
    bar_->resignFirstResponder();
    WindowStack::shared().forgetPaused(*bar_);
  }
  if (results_ && results_->isViewLoaded()) results_->view()->removeFromSuperview();
  if (const auto home = home_.lock()) home->addSubview(bar_);
  bar_->setFrame(homeFrame_);
  bar_->setShowsCancelButton(false);
  if (const auto list = list_.lock()) {
    if (list.get() == view()->superview()) list->offsetObserver = nullptr;
    if (std::exchange(hasStilledList_, false)) list->setScrollEnabled(true);
    if (addedInset_ > 0) {
      list->setContentInset(list->contentInset() - QMarginsF(0, addedInset_, 0, 0));
      list->setContentOffset({0, -list->contentInset().top()});
    }
  }
  view()->removeFromSuperview();
  if (const auto navigation = std::exchange(barHiddenIn_, {}).lock()) {
    navigation->setNavigationBarHidden(false, false);
  }
}

void SearchController::followText() {
  if (!isActive_ && beginsWhenTyped && !bar_->searchedText().isEmpty()) return setActive(true);
  if (!isActive_ || bar_->searchedText() == searched_) return;
  searched_ = bar_->searchedText();
  if (results_) {
    const auto shown = results_->view();
    if (searched_.isEmpty()) {
      shown->removeFromSuperview();
    } else if (!shown->superview()) {
      shown->setAutoresizing(kFlexibleWidth | kFlexibleHeight);
      shown->setFrame(dimming_->frame());
      view()->addSubview(shown);
    }
    dimming_->setHidden(!dimsBackground || !searched_.isEmpty());
  } else if (const auto list = list_.lock()) {
    list->setContentOffset({0, -list->contentInset().top()});
  }
  ask(delegate, &SearchControllerDelegate::updateSearchResults, *this);
}

void SearchController::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  // Not in the middle of it: the views around may be on their way out of the window.
  runOnMain([weak = weak(this)] {
    if (const auto self = weak.lock(); self && !self->hasAppeared()) self->setActive(false);
  });
}

void SearchController::dismissViewControllerAnimated(bool, Completion completion) {
  setActive(false);
  if (completion) runOnMain(std::move(completion));
}

bool SearchController::passReturn() {
  return isActive_ && keyPressed(QKeyEvent(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier));
}

bool SearchController::keyPressed(const QKeyEvent& event) {
  if (isAskingResults_) return false;
  const auto kept = ref(this);
  switch (event.key()) {
    case Qt::Key_Escape:
      bar_->cancelButton()->sendActions(ControlEvent::kTouchUpInside);
      return true;
    case Qt::Key_Up:
    case Qt::Key_Down:
    case Qt::Key_Return:
    case Qt::Key_Enter: {
      const QScopedValueRollback asking(isAskingResults_, true);
      if (results_ && !searched_.isEmpty() && results_->keyPressed(event)) return true;
      // No arrow leads to what lies behind the search.
      return dimsBackground && (event.key() == Qt::Key_Up || event.key() == Qt::Key_Down);
    }
    default:
      return ViewController::keyPressed(event);
  }
}
