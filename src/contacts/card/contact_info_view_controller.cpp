#include "contacts/card/contact_info_view_controller.h"

#include "api/router.h"
#include "contacts/card/contact_info_more_view_controller.h"
#include "contacts/card/mutable_buttons_view.h"
#include "contacts/friends/friend_actions.h"
#include "directory/person.h"
#include "platform/objects/object_context.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "platform/views/tree/color.h"
#include "store/account/account_store.h"
#include "ui_kit/alerts/right_angle_action_sheet.h"
#include "utilities/images.h"

std::shared_ptr<ContactInfoViewController> ContactInfoViewController::withPerson(Person* person) {
  auto card = std::make_shared<ContactInfoViewController>();
  card->setOnePerson(accountStore().main().take(person));
  card->isSelfOrFriendForOrg_ =
      card->isUser() || (card->onePerson() && card->onePerson()->isFriendForOrgMode());
  return card;
}

void ContactInfoViewController::viewDidLoad() {
  PersonInfoController::viewDidLoad();
  if (!isSelfOrFriendForOrg_) return;
  navigationItem()->setRightItem(std::make_shared<BarButtonItem>(
      images::pngImageNamed("blue122/contacts_icon_top"), images::pngImageNamed("blue122/contacts_icon_topa"),
      [this](BarButtonItem&) { rightItemPressed(); }));
}

DetailSections ContactInfoViewController::sections() const {
  if (!isSelfOrFriendForOrg_) return PersonInfoController::sections();
  QList<DetailRow> rows{DetailRow{"deparment", infoArray.value(kDepartment)}};
  if (!infoArray.value(kMobile).isEmpty()) rows.append({"手机", infoArray[kMobile], DetailRow::kMobile});
  if (!infoArray.value(kTel).isEmpty()) rows.append({"电话", infoArray[kTel], DetailRow::kPhone});
  rows.append({"remark", infoArray.value(kRemark)});
  return {QList<DetailRow>(), rows};  // the first is only a gap
}

std::shared_ptr<View> ContactInfoViewController::makeFooter() {
  if (!isSelfOrFriendForOrg_) return PersonInfoController::makeFooter();
  const auto footer = std::make_shared<MutableButtonsView>();
  if (isUser()) {
    footer->addButtonTitle(localized("传送文件/照片到电脑"), MutableButtonsView::kGreen,
                           [] { router::openMyComputer(); });
  } else {
    footer->addButtonTitle(localized("消息"), MutableButtonsView::kRed, [this] { contactInfoChat(); });
  }
  return footer;
}

void ContactInfoViewController::rightItemPressed() {
  QStringList choices{localized("查看更多资料")};
  if (onePerson()->isManualFriend()) choices << localized("删除联系人");
  sheetAnswers_ = std::make_shared<ActionSheetDelegate>();
  sheetAnswers_->didDismiss = [this](RightAngleActionSheet& sheet, int index) {
    if (index == sheet.cancelButtonIndex) return;
    if (index == 0) router::push(ContactInfoMoreViewController::withPerson(onePerson()));
    if (index == 1) friendActions().confirmDeletion();
  };
  const auto sheet = RightAngleActionSheet::withTitle({}, sheetAnswers_, localized("cancel"), {}, choices);
  if (choices.size() > 1) {
    sheet->configButtonBlock = [](int index, Button& button) {
      if (index == 1) button.setTitleColor(rgb(233, 71, 58));
    };
  }
  sheet->show();
}
