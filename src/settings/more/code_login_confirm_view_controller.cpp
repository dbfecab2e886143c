#include "settings/more/code_login_confirm_view_controller.h"

#include "platform/base/localized.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "ui_kit/controls/round_button.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/images.h"
#include "utilities/theme.h"

std::shared_ptr<CodeLoginConfirmViewController> CodeLoginConfirmViewController::withOperation(
    std::shared_ptr<LoginCodeOperation> operation) {
  const std::shared_ptr<CodeLoginConfirmViewController> screen(
      new CodeLoginConfirmViewController(std::move(operation)));
  screen->operation_->setDelegate(delegateOf(screen.get(), &CodeLoginConfirmViewController::answers_));
  return screen;
}

CodeLoginConfirmViewController::CodeLoginConfirmViewController(std::shared_ptr<LoginCodeOperation> operation)
    : operation_(std::move(operation)) {
  answers_.loginCodeConfirmStatus = [this](LoginCodeOperation&, int status) {
    confirm_->setEnabled(true);
    if (status != 0) return HPProgressHUD::showErrorWithStatus(localized("登录失败！"), 2);
    HPProgressHUD::dismiss();
    end();
  };
}

CodeLoginConfirmViewController::~CodeLoginConfirmViewController() { operation_->cancel(); }

void CodeLoginConfirmViewController::viewDidLoad() {
  setTitle(localized("登录确认"));
  view()->setBackgroundColor(Qt::white);
  const double width = view()->width();
  const auto picture = std::make_shared<ImageView>(images::pngImageNamed("blue122/pc_img_2"));
  picture->setCenter({width / 2, 130});
  view()->addSubview(picture);
  const auto question = std::make_shared<Label>(QRectF(20, 200, width - 40, 24));
  question->setText(localized("确认在电脑上登录YW？"));
  question->setFont(Font::system(17));
  question->setTextColor(palette::text());
  question->setAlignment(TextAlignment::kCenter);
  view()->addSubview(question);

  confirm_ = std::make_shared<RoundButton>(localized("确认登录"));
  confirm_->setFrame({24, 270, width - 48, RoundButton::kHeight});
  confirm_->addAction(ControlEvent::kTouchUpInside, [this](Control&) { confirm(); });
  view()->addSubview(confirm_);
  key_buttons::confirmWith(confirm_);
  const auto cancel = std::make_shared<Button>(QRectF((width - 120) / 2, 330, 120, 40));
  cancel->setTitle(localized("cancel"));
  cancel->setFont(Font::system(15));
  cancel->setTitleColor(palette::secondaryText());
  cancel->addAction(ControlEvent::kTouchUpInside, [this](Control&) { end(); });
  view()->addSubview(cancel);

  const auto back = std::make_shared<BarButtonItem>(localized("back"), [this](BarButtonItem&) { end(); });
  appendBackItemStyleWhite(*back, true);
  navigationItem()->setLeftItem(back);
}

void CodeLoginConfirmViewController::confirm() {
  confirm_->setEnabled(false);
  HPProgressHUD::show();
  operation_->confirmLogin();
}

void CodeLoginConfirmViewController::end() {
  operation_->cancel();
  if (auto* navigation = navigationController()) navigation->popToRootViewControllerAnimated(true);
}
