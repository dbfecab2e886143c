#include "settings/lock/create_signal_pass_controller.h"

#include "platform/base/localized.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "settings/lock/draw_pattern_lock_view_controller.h"
#include "ui_kit/rows/page.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

void CreateSignalPassController::viewDidLoad() {
  setTitle(localized("signalPass"));
  view()->setBackgroundColor(page::kBackground);
  const auto words = page::addText(*view(), {15, 19, page::width() - 30, 100},
                                   localized("createNoticeMessage"), 17, Qt::black);
  const auto picture =
      page::addPicture(*view(), frame::maxY(*words) + 19, images::pngImageNamed("blue122/sign_circle_img_2"));
  const auto create = page::addButton(
      *view(), {10, frame::maxY(*picture) + 16, page::width() - 20, 40}, localized("createButtonTitle"),
      page::kGreen,
      [this] { page::push(*this, std::make_shared<DrawPatternLockViewController>(), "signalPass"); });
  key_buttons::confirmWith(create);
}
