#include "contacts/groups/naming/create_group_controller.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "directory/custom_group.h"
#include "directory/group_service.h"
#include "platform/base/localized.h"
#include "platform/objects/object_context.h"
#include "platform/views/bars/bar_button_item.h"
#include "store/account/account_store.h"
#include "store/account/mobile_privilege.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/navigation/way_back.h"

namespace {

constexpr char kNoRight[] = "您没有创建群权限。";

bool mayCreatePublicGroup() {
  const auto account = Accountx::currentAccount();
  return account->mobilePriv() ? account->mobilePriv()->createPublicGroup() : account->isPublicGroupPriv();
}

}  // namespace

CreateGroupController::CreateGroupController(GroupKind type, CreateFinished createFinished)
    : GroupNameController(type, kCreateGroup), createFinished_(std::move(createFinished)) {
  cutsComposedText_ = true;
  setTitle(localized(type == GroupKind::kPublicGroup   ? "创建群"
                     : type == GroupKind::kCustomGroup ? "创建联系组"
                                                       : "创建分组"));
}

void CreateGroupController::open(ViewController& opener, GroupKind type, CreateFinished createFinished) {
  auto* stack = opener.navigationController();
  if (!stack) return;
  const auto finished = [below = weak(&opener), createFinished](quint32 groupId) {
    const auto opener = below.lock();
    if (!opener || !opener->navigationController()) return;
    opener->navigationController()->popToViewController(opener, false);
    createFinished(groupId);
  };
  stack->pushViewController(std::make_shared<CreateGroupController>(type, finished), true);
}

void CreateGroupController::navRightItemPressed() {
  if (!checkInput(longestName(type_))) return;
  const QString name = inputTextField()->text();
  switch (type_) {
    case GroupKind::kPublicGroup:
      if (!mayCreatePublicGroup()) return AlertViewUtil::showToastWithMessage(localized(kNoRight));
      return didSend(CommManager::createPublicGroup(name));
    case GroupKind::kCustomGroup:
      return didSend(CommManager::createCustomGroup(name, {}));
    case GroupKind::kGrouping:
      return didSend(CommManager::groupingCreate(name, {}, {}));
  }
}

void CreateGroupController::didAnswer(const QVariant& object) {
  const QVariantMap answer = object.toMap();
  const int state = answer["state"].toInt();
  if (state == 0) return didCreate(answer["sid"].toUInt());
  if (state != 1 && state != 2) return;
  inputTextField()->setText({});
  navRightItem()->setEnabled(false);
  AlertViewUtil::showToastWithMessage(localized(state == 2                         ? "执行失败"
                                                : type_ == GroupKind::kPublicGroup ? kNoRight
                                                                                   : "该组名称已经存在！"));
}

void CreateGroupController::didCreate(quint32 groupId) {
  if (type_ == GroupKind::kGrouping) return way_back::pop(*this);
  ObjectContext& stored = accountStore().main();
  const int found = type_ == GroupKind::kPublicGroup ? stored.count<PublicGroupChat>({"chatId = %u", groupId})
                                                     : stored.count<CustomGroup>({"sId = %u", groupId});
  if (found > 0 && createFinished_) createFinished_(groupId);
}
