#include "contacts/groups/group_screens.h"

#include "api/accountx.h"
#include "api/router.h"
#include "contacts/groups/members/group_list_controller.h"
#include "contacts/groups/naming/create_group_controller.h"
#include "contacts/groups/public_groups/public_group_apply_view_controller.h"
#include "contacts/groups/public_groups/public_group_chat_info_controller.h"
#include "contacts/pickers/choose_depts_controller.h"
#include "contacts/pickers/select_contacts_view_controller.h"
#include "store/conversations/public_group_chat.h"

void group_screens::prepare() {
  router::pickContacts.with(
      [](const auto& picker) { return std::make_shared<SelectContactsViewController>(picker); });
  router::pickDepartments.with(
      [](const auto& picker) { return std::make_shared<ChooseDeptsController>(picker); });
  router::publicGroupChatInfo.with([] { return std::make_shared<PublicGroupChatInfoController>(); });
  router::openPersons.with(
      [](const QList<Person*>& persons) { return GroupListController::withPersons(persons); });
  router::openCustomGroup.with(
      [](CustomGroup* group) { return GroupListController::withCustomGroup(group); });
  router::openMembers.with([](BaseChat* chat) {
    if (auto* group = dynamic_cast<PublicGroupChat*>(chat)) return GroupListController::withGroupChat(group);
    return GroupListController::withPersons(chat->partners() + QList{Accountx::currentAccount()->person()});
  });
  router::openPublicGroup.with([](PublicGroupChat* group) {
    const auto screen = PublicGroupApplyViewController::withPublicGroup(group);
    screen->showApplyButton = false;
    return screen;
  });
  router::createCustomGroup.with([](std::function<void(quint32)> finished) {
    return std::make_shared<CreateGroupController>(GroupKind::kCustomGroup, std::move(finished));
  });
}
