#include "feed/lists/circle_change_bg_view_controller.h"

#include "feed/compose/picture_source.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/base/main_queue.h"
#include "platform/base/thread_manager.h"
#include "platform/device/photos/photo_library.h"
#include "store/account/account_store.h"
#include "store/feed/cover_service.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/prepared_picture.h"

using SourceType = ImagePickerController::SourceType;

void CircleChangeBGViewController::viewDidLoad() {
  setTitle(localized("更换背景"));
  picking_.didFinishPickingMedia = [this](ImagePickerController& picker, const PickedMedia& media) {
    didFinishPicking(picker, media);
  };
  RowsViewController::viewDidLoad();
}

RowSections CircleChangeBGViewController::sections() {
  const auto row = [this](const QString& title, SourceType source) {
    return Row{.title = localized(title), .action = [this, source] {
                 picture_source::present(*this, source,
                                         delegateOf(this, &CircleChangeBGViewController::picking_));
               }};
  };
  return {{.rows = {row("从相册选择", SourceType::kPhotoLibrary), row("拍一张", SourceType::kCamera)}}};
}

void CircleChangeBGViewController::didFinishPicking(ImagePickerController& picker, const PickedMedia& media) {
  if (picker.sourceType == SourceType::kCamera) PhotoLibrary::shared().save(media.originalImage);
  ThreadManager::executeInBackgroundWithBlock(forThisAccount([picture = media.editedImage] {
    if (CoverService::dongtaiBackgroundSet(PreparedPicture::of(picture).data)) return;
    runOnMain(forThisAccount([] { HPProgressHUD::showErrorWithStatus(localized("更换背景失败"), 2); }));
  }));
  picker.dismissViewControllerAnimated(true);
  way_back::pop(*this);
}
