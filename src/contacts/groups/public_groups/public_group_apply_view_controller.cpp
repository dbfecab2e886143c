#include "contacts/groups/public_groups/public_group_apply_view_controller.h"

#include "api/router.h"
#include "contacts/groups/public_groups/join_request.h"
#include "contacts/groups/public_groups/public_group_info_cell.h"
#include "contacts/groups/public_groups/public_group_inof_header_view.h"
#include "contacts/groups/public_groups/validate_message_view_controller.h"
#include "directory/person.h"
#include "directory/records/public_groups/group_query_result.h"
#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/tree/color.h"
#include "store/account/account_store.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/controls/bg_color_button.h"
#include "ui_kit/status/hp_progress_hud.h"

std::shared_ptr<PublicGroupApplyViewController> PublicGroupApplyViewController::withPublicGroup(
    const PublicGroupChat* group) {
  return std::make_shared<PublicGroupApplyViewController>(
      PGAObject{quint16(group->validateType()), group->creater(), group->name(), group->synopsis(),
                quint64(group->chatId())});
}

std::shared_ptr<PublicGroupApplyViewController> PublicGroupApplyViewController::withQueryResultOne(
    const GroupQueryResultOne& group) {
  auto* creater = accountStore().main().first<Person>({"personId = %u", group.masterId});
  return std::make_shared<PublicGroupApplyViewController>(
      PGAObject{group.validateType, creater, group.name, group.synopsis, group.sid, group.masterName});
}

PublicGroupApplyViewController::PublicGroupApplyViewController(const PGAObject& infoObject)
    : infoObject_(infoObject) {
  setTitle(localized("群资料"));
}

void PublicGroupApplyViewController::viewDidLoad() {
  RowsViewController::viewDidLoad();
  TableView& table = *tableView();
  table.setTableHeaderView(std::make_shared<PublicGroupInofHeaderView>(infoObject_.name, infoObject_.chatId));
  gestureDelegate_.emplace(table);
  gestureDelegate_->exlutionViews = {table.tableHeaderView()};
  if (!showApplyButton) return;

  const auto button = std::make_shared<BGColorButton>(rgb(74, 184, 69), rgb(25, 151, 24));
  button->setFrame({10, 20, table.width() - 20, 44});
  button->setTitle(localized("申请加群"));
  key_buttons::confirmWith(button);
  button->addAction(ControlEvent::kTouchUpInside, [screen = weak(this)](Control&) {
    if (const auto alive = screen.lock()) alive->applyHandle();
  });
  const auto footer = std::make_shared<View>(QRectF(0, 0, table.width(), 84));
  footer->addSubview(button);
  table.setTableFooterView(footer);
  gestureDelegate_->exlutionViews.push_back(footer);
}

RowSections PublicGroupApplyViewController::sections() {
  const auto row = [](const char* caption, const QString& text) {
    return Row{.hasArrow = false, .height = PublicGroupInfoCell::heightForText(text), .makeCell = [=] {
                 return std::make_shared<PublicGroupInfoCell>(localized(caption), text);
               }};
  };
  Person* creater = infoObject_.creater;
  Row owner = row("群主", creater ? creater->name() : infoObject_.createrName);
  if (creater) owner.action = [creater] { router::openPersonCard(creater); };
  return {{{owner, row("简介", infoObject_.synopsis)}}};
}

void PublicGroupApplyViewController::applyHandle() {
  // The items that tell of the request will name the group.
  accountStore().save([this](SaveContext& save) {
    auto* group = save.first<PublicGroupChat>({"chatId = %llu", infoObject_.chatId});
    if (!group) {
      group = save.create<PublicGroupChat>();
      group->setChatId(qint64(infoObject_.chatId));
      group->setValidateType(qint16(infoObject_.validateType));
      group->setCreater(save.take(infoObject_.creater));
    }
    group->setName(infoObject_.name);
    group->setSynopsis(infoObject_.synopsis);
  });
  const auto groupId = quint32(infoObject_.chatId);
  switch (infoObject_.validateType) {
    case 0:
      return requestToJoin(groupId, {}, request_, PendingRequest::Progress::kSpinner);
    case 1:
      return router::push(std::make_shared<ValidateMessageViewController>(groupId));
    case 2:
      return HPProgressHUD::showErrorWithStatus(localized("加入失败！"), 2);
  }
}
