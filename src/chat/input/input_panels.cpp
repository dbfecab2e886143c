#include "chat/input/input_panels.h"

#include "chat/input/more/more_input_button.h"
#include "chat/input/more/more_input_view.h"
#include "platform/base/delegate.h"
#include "platform/views/motion/animation.h"
#include "utilities/geometry.h"

// Another screen may have had it, or its grids, meanwhile.
View& InputPanels::takeEmoticonView() {
  totalEmoticonView_ = TotalEmoticonView::sharedView();
  TotalEmoticonView& panel = *totalEmoticonView_;
  panel.emoticonType = TotalEmoticonView::kSystem | TotalEmoticonView::kCustom;
  panel.checkAndRelayout();
  panel.systemView()->setDelegate(delegateOf(this, &InputPanels::emoticons));
  panel.customView()->delegate = delegateOf(this, &InputPanels::customEmoticons);
  if (panel.superview() != &host_) {
    host_.addSubview(totalEmoticonView_);
    frame::setY(panel, host_.height());
  }
  return panel;
}

View& InputPanels::moreInputView() {
  if (moreInputView_) return *moreInputView_;
  moreInputView_ = std::make_shared<MoreInputView>(QRectF(0, host_.height(), host_.width(), 0));
  const auto bind = [](Control& button, const std::function<void()>& action) {
    button.addAction(ControlEvent::kTouchUpInside, [action](Control&) { action(); });
  };
  bind(*moreInputView_->photoButton, photoPressed);
  bind(*moreInputView_->takePhotoButton, takePhotoPressed);
  bind(*moreInputView_->fileButton, filePressed);
  bind(*moreInputView_->tuyaButton, tuyaPressed);
  host_.addSubview(moreInputView_);
  return *moreInputView_;
}

double InputPanels::show(Panel panel) {
  hide();
  shown_ = panel;
  View* view = nullptr;
  withoutAnimation([&] { view = panel == kMore ? &moreInputView() : &takeEmoticonView(); });
  host_.bringSubviewToFront(view);
  frame::setMaxY(*view, host_.height());
  return frame::minY(*view);
}

void InputPanels::hide() {
  if (shown_ == kNone) return;
  View& view = shown_ == kMore ? moreInputView() : *totalEmoticonView_;
  shown_ = kNone;
  if (view.superview() == &host_) frame::setY(view, host_.height());
}
