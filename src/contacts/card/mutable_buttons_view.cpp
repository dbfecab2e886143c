#include "contacts/card/mutable_buttons_view.h"

#include "platform/views/controls/button.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

namespace {

constexpr double kHeight = 44, kGap = 6;

}  // namespace

const MutableButtonsView::Colors MutableButtonsView::kGreen{rgb(74, 187, 69), rgb(25, 151, 24)};
const MutableButtonsView::Colors MutableButtonsView::kBlue{rgb(72, 173, 236), rgb(25, 131, 227)};
const MutableButtonsView::Colors MutableButtonsView::kRed{rgb(234, 71, 59), rgb(220, 37, 18)};

MutableButtonsView::MutableButtonsView() { reloadFrame(); }

std::shared_ptr<Button> MutableButtonsView::addButtonTitle(const QString& title, const Colors& colors,
                                                           std::function<void()> handle) {
  const double top = (buttons_.empty() ? 0 : frame::maxY(*buttons_.back())) + kGap;
  const auto button = std::make_shared<Button>(QRectF(10, top, width() - 20, kHeight));
  button->setTitle(title);
  button->setTitleColor(Qt::white);
  button->setBackgroundImage(images::imageWithColor(colors.normal, 2, frame::size(*button)));
  if (colors.highlighted.isValid()) {
    button->setBackgroundImage(images::imageWithColor(colors.highlighted, 2, frame::size(*button)),
                               Control::kHighlighted);
  }
  button->addAction(ControlEvent::kTouchUpInside, [handle = std::move(handle)](Control&) { handle(); });
  buttons_.push_back(button);
  addSubview(button);
  reloadFrame();
  return button;
}

void MutableButtonsView::removeButton(const std::shared_ptr<Button>& button) {
  const auto kept = button;  // it may be a member of the list
  if (std::erase(buttons_, kept) == 0) return;
  kept->removeFromSuperview();
  reloadFrame();
}

void MutableButtonsView::reloadFrame() {
  setFrame(
      {0, 0, Phone::shared().applicationFrame().width(), 20 + double(buttons_.size()) * (kHeight + kGap)});
}
