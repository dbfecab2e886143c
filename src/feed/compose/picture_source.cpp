#include "feed/compose/picture_source.h"

#include "platform/base/localized.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "utilities/device.h"

void picture_source::present(ViewController& screen, ImagePickerController::SourceType source,
                             const std::weak_ptr<ImagePickerDelegate>& delegate) {
  if (!ImagePickerController::isSourceTypeAvailable(source)) {
    AlertViewUtil::showAlertNoTitle(localized("deviceUnavailable"));
  } else if (source == ImagePickerController::SourceType::kCamera && !device::isCaptureAuthorization()) {
    AlertViewUtil::showAlertNoTitle(localized("您没有权限访问相机，请在[设置->隐私->相机]打开权限。"));
  } else {
    const auto picker = std::make_shared<ImagePickerController>();
    picker->sourceType = source;
    picker->allowsEditing = true;
    picker->pickerDelegate = delegate;
    screen.presentViewController(picker, true);
  }
}
