#include "chat/media/pickers/multi/kpipc_grid_cell.h"

#include "chat/media/pickers/multi/kp_image_picker_controller.h"
#include "platform/base/delegate.h"
#include "platform/views/touches/tap_gesture_recognizer.h"

KPIPCGridCell::KPIPCGridCell(const KPImagePickerController& picker, const QString& reuseIdentifier)
    : TableViewCell(CellStyle::kDefault, reuseIdentifier),
      previews_(picker.pickMode != KPImagePickerController::kPickAndDone),
      limit_(picker.maximumNumberOfPhotosToBeSelected) {
  const QRectF first = picker.itemRect();
  for (int i = 0; i < picker.numberOfItemsPerRow(); ++i) {
    addSubview(thumbImageViewArray_.emplace_back(
        std::make_shared<KPIPCGridItemView>(first.translated(i * first.right(), 0), previews_)));
  }
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([this](GestureRecognizer& tap) {
    if (tap.view()) tapHandle(tap.location());
  });
  addGestureRecognizer(tap);
}

void KPIPCGridCell::configWithItems(const std::vector<KPIPCGridItem::Ptr>& items) {
  for (size_t i = 0; i < thumbImageViewArray_.size(); ++i) {
    thumbImageViewArray_[i]->setItem(i < items.size() ? items[i] : nullptr);
  }
}

std::vector<View*> KPIPCGridCell::photos() const {
  std::vector<View*> shown;
  for (const auto& place : thumbImageViewArray_) {
    if (place->item()) shown.push_back(place.get());
  }
  return shown;
}

void KPIPCGridCell::tapHandle(const QPointF& point) {
  for (const auto& place : thumbImageViewArray_) {
    const auto item = place->item();
    if (!item || !place->frame().contains(point)) continue;
    if (previews_ && !place->checkmarkFrame().contains(convert(point, place.get()))) {
      return ask(item->delegate, &KPIPCGridItemDelegate::preview, *item);
    }
    if (!item->toggle() && previews_) KPIPCGridItem::noticeLimit(limit_);
    return place->showSelection();
  }
}
