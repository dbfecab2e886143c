#include "settings/account/remind_binding_view_controller.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "settings/account/binding_memory.h"
#include "settings/account/my_account_view_controller.h"
#include "settings/account/remind_navigation_controller.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/rows/page.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

void RemindBindingViewController::validateAndBinding(ViewController& over) {
  const Person* person = Accountx::currentAccount()->person();
  if (!person || !person->bindMail().isEmpty() || !person->bindPhone().isEmpty()) return;
  if (!binding_memory::awaitedEmail().isNull() || binding_memory::wasReminded()) return;
  const auto stack = std::make_shared<RemindNavigationController>();
  stack->setViewControllers({std::make_shared<RemindBindingViewController>()}, false);
  over.presentViewController(stack, true);
  binding_memory::setReminded();
}

void RemindBindingViewController::viewDidLoad() {
  setTitle(localized("绑定提醒"));
  view()->setBackgroundColor(page::kBackground);
  const auto picture = page::addPicture(*view(), 60, images::pngImageNamed("blue122/cellphone_img"));
  const auto first =
      page::addLine(*view(), frame::maxY(*picture) + 20, localized("您还没有绑定手机/邮箱"), 18, Qt::black);
  const auto second = page::addLine(*view(), frame::maxY(*first),
                                    localized("绑定后您可以用手机号/邮箱帐号来登录"), 15, white(0.5));
  const auto bind = page::addButton(
      *view(), {10, frame::maxY(*second) + 20, page::width() - 20, 44}, localized("绑定"), page::kBlue,
      [this] { page::push(*this, std::make_shared<MyAccountViewController>()); });
  navigationItem()->setRightItem(std::make_shared<BugBarButtonItem>(
      localized("跳过"), [this](BarButtonItem&) { dismissViewControllerAnimated(true); }));
  key_buttons::confirmWith(bind);
  key_buttons::leaveWith(navigationItem()->rightItems().front()->button());
}
