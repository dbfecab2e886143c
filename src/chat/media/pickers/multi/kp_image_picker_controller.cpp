#include "chat/media/pickers/multi/kp_image_picker_controller.h"

#include "chat/media/pickers/multi/kpipc_albums_controller.h"
#include "platform/views/bars/navigation_bar.h"
#include "platform/views/tree/phone.h"

#include <QKeyEvent>

std::shared_ptr<KPImagePickerController> KPImagePickerController::withBlocks(Failure failure, Success success,
                                                                             int limit) {
  const auto picker = std::make_shared<KPImagePickerController>();
  picker->didFailBlock_ = std::move(failure);
  picker->didFinishBlock_ = std::move(success);
  picker->maximumNumberOfPhotosToBeSelected = limit;
  picker->setShouldChangeStatusBarStyle(true);
  picker->navigationBar()->setLook(
      {.background = rgb(40, 43, 46), .tint = Qt::white, .titleColor = Qt::white, .showsLine = false});
  picker->setViewControllers({std::make_shared<KPIPCAlbumsController>(picker)}, false);
  return picker;
}

void KPImagePickerController::setShouldChangeStatusBarStyle(bool changes) {
  if (changes == savedStyle_.has_value()) return;
  StatusBar& bar = StatusBar::shared();
  const auto saved = std::exchange(savedStyle_, changes ? std::optional(bar.style()) : std::nullopt);
  bar.setStyle(saved.value_or(StatusBar::Style::kLight));
}

void KPImagePickerController::viewDidDisappear(bool animated) {
  NavigationController::viewDidDisappear(animated);
  if (!presentedViewController()) setShouldChangeStatusBarStyle(false);
}

bool KPImagePickerController::end() {
  if (std::exchange(hasEnded_, true)) return false;
  popToRootViewControllerAnimated(false);
  return true;
}

void KPImagePickerController::didFinishPickingAssets(const std::vector<PhotoAsset>& assets) {
  const auto kept = ref(this);
  if (!end()) return;
  if (didFinishBlock_) didFinishBlock_(assets, isSendNormalImage);
  ask(pickerDelegate, &KPImagePickerControllerDelegate::didFinishPickingMediaWithInfo, *this, assets);
}

void KPImagePickerController::didFail(std::optional<PhotoLibraryError> error) {
  const auto kept = ref(this);
  if (!end()) return;
  // After an error the caller may leave it standing, and then the user has to be able to cancel.
  hasEnded_ = !error;
  if (didFailBlock_) didFailBlock_(error);
  ask(pickerDelegate, &KPImagePickerControllerDelegate::didFail, *this, error);
}

int KPImagePickerController::numberOfItemsPerRow() const {
  return std::max(1, ask(pickerDelegate, &KPImagePickerControllerDelegate::numberOfItemsPerRow, 4, *this));
}

QRectF KPImagePickerController::itemRect() const {
  constexpr double kSide = 75;
  const int count = numberOfItemsPerRow();
  const double gap = (Phone::shared().size.width() - kSide * count) / (count + 1);
  return {gap, gap, kSide, kSide};
}

bool KPImagePickerController::keyPressed(const QKeyEvent& event) {
  if (event.key() != Qt::Key_Escape || viewControllers().size() > 1)
    return NavigationController::keyPressed(event);
  if (!event.isAutoRepeat()) didCancelPickingAssets();
  return true;
}
