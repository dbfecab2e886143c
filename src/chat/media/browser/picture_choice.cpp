#include "chat/media/browser/picture_choice.h"

#include "chat/media/browser/vb_photo_browser.h"
#include "platform/base/localized.h"
#include "platform/device/photos/image_picker_controller.h"
#include "platform/device/photos/photo_library.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "utilities/device.h"
#include "utilities/images.h"
#include "utilities/prepared_picture.h"

namespace {

class ConfirmingPicker : public ImagePickerController {
 public:
  picture_choice::Chosen chosen;
  ImagePickerDelegate events{
      .didFinishPickingMedia = [this](ImagePickerController&, const PickedMedia& media) {
        didPick(media.originalImage, media.path);
      }};

 private:
  void didPick(const QImage& original, const QString& path) {
    if (original.isNull()) return;
    const QImage picked =
        images::thumbnailWithImageWithoutScale(original, PreparedPicture::room(original.size()));
    if (sourceType == SourceType::kCamera) {
      PhotoLibrary::shared().save(original);
      return finishPickAnImage(picked, path);
    }
    const auto browser = VBPhotoBrowser::withPhotos({VBPhoto::photoWithImage(picked)});
    browser->setTitle({});
    browser->navigationItem()->setRightItem(std::make_shared<BugBarButtonItem>(
        localized("confirm"), [self = weak(this), picked, path](BarButtonItem&) {
          if (const auto kept = self.lock()) kept->finishPickAnImage(picked, path);
        }));
    key_buttons::confirmWith(browser->navigationItem()->rightItems().front()->button());
    pushViewController(browser, true);
  }

  void finishPickAnImage(const QImage& picked, const QString& path) {
    if (isBeingDismissed()) return;
    dismissViewControllerAnimated(true);
    chosen(picked, path);
  }
};

}  // namespace

void picture_choice::present(ViewController& over, bool isFromCamera, Chosen chosen) {
  using Source = ImagePickerController::SourceType;
  const Source source = isFromCamera ? Source::kCamera : Source::kPhotoLibrary;
  if (!ImagePickerController::isSourceTypeAvailable(source)) {
    AlertViewUtil::showAlertNoTitle(localized("设备不可用"));
    return;
  }
  if (isFromCamera && !device::isCaptureAuthorization()) {
    AlertViewUtil::showAlertNoTitle(localized("您没有权限访问相机，请在[设置->隐私->相机]打开权限。"));
    return;
  }
  const auto picker = std::make_shared<ConfirmingPicker>();
  picker->sourceType = source;
  picker->chosen = std::move(chosen);
  picker->pickerDelegate = delegateOf(picker.get(), &ConfirmingPicker::events);
  over.presentViewController(picker, true);
}
