#include "contacts/groups/naming/rename_group_controller.h"

#include "api/requests/comm_manager.h"
#include "api/singleton_object.h"
#include "contacts/groups/group_refusal.h"
#include "directory/custom_group.h"
#include "directory/group_service.h"
#include "directory/my_group.h"
#include "directory/records/contact_groups/grouping_update.h"
#include "platform/base/localized.h"
#include "platform/views/bars/bar_button_item.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/navigation/way_back.h"
#include "utilities/text.h"

RenameGroupController::RenameGroupController(GroupKind type, StoredObject* group)
    : GroupNameController(type, kUpdateGroup), group_(group) {
  setTitle(localized("重命名"));
}

QString RenameGroupController::storedName() const {
  if (const auto* group = dynamic_cast<PublicGroupChat*>(group_)) return group->name();
  if (const auto* group = dynamic_cast<CustomGroup*>(group_)) return group->name();
  return static_cast<MyGroup*>(group_)->name();
}

quint32 RenameGroupController::send(const QString& name) const {
  if (const auto* group = dynamic_cast<PublicGroupChat*>(group_)) {
    return CommManager::updatePublicGroup(name, quint32(group->chatId()), quint16(group->validateType()),
                                          group->synopsis());
  }
  if (const auto* group = dynamic_cast<CustomGroup*>(group_)) {
    return CommManager::updateCustomGroupName(name, quint32(group->sId()));
  }
  const auto* grouping = static_cast<MyGroup*>(group_);
  return CommManager::groupingUpdate(
      {{.sid = quint32(grouping->sId()), .groupingName = name, .orderid = quint32(grouping->orderId())}}, {},
      {});
}

void RenameGroupController::viewDidLoad() {
  GroupNameController::viewDidLoad();
  shownName_ = storedName();
  inputTextField()->setText(shownName_);
  navRightItem()->setEnabled(type_ == GroupKind::kPublicGroup);
}

void RenameGroupController::viewWillAppear(bool animated) {
  GroupNameController::viewWillAppear(animated);
  SingletonObject::setCurrentController(ref(this));
}

void RenameGroupController::viewWillDisappear(bool animated) {
  GroupNameController::viewWillDisappear(animated);
  SingletonObject::setCurrentController(nullptr);
}

void RenameGroupController::navRightItemPressed() {
  const QString name = inputTextField()->text();
  if (name == shownName_ || text::trim(name) == text::trim(storedName())) return way_back::pop(*this);
  if (checkInput(type_ == GroupKind::kPublicGroup ? 20 : 24)) didSend(send(name));
}

void RenameGroupController::didAnswer(const QVariant& object) {
  if (object.toInt() == 0) return way_back::pop(*this);
  showGroupRefusal(object.toInt());
}
