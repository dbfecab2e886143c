#include "contacts/groups/contact_groups/select_my_group_controller.h"

#include "api/requests/comm_manager.h"
#include "contacts/groups/naming/group_name_controller.h"
#include "directory/group_service.h"
#include "directory/my_group.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/objects/live_results.h"
#include "platform/objects/object_context.h"
#include "store/account/account_store.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "utilities/text.h"

namespace {

const int kLongestGroupingName = GroupNameController::longestName(GroupKind::kGrouping);

}  // namespace

SelectMyGroupController::SelectMyGroupController(Person* person, const QString& title)
    : GroupChoiceController(person, accountStore().live<MyGroup>({}, "orderId")) {
  setTitle(title.isEmpty() ? localized("移动分组") : title);
  alertView_.didChange = [this](const QString& text) { inputString_ = text; };
  alertView_.shouldChange = [this](const QString& proposed) {
    inputString_ = proposed;
    return proposed.size() <= kLongestGroupingName;
  };
  alertView_.didConfirm = [this] { create(); };
}

void SelectMyGroupController::setSelectedMyGroupName(const QString& name) {
  beIn_ = accountStore().main().first<MyGroup>({"name = %@", name}, "orderId");
}

QString SelectMyGroupController::goneText() const { return localized("分组不存在"); }

RowSections SelectMyGroupController::sections() {
  RowSections all{
      {{{.title = localized("添加到新分组"), .action = [this] { alertView_.show(localized("添加分组")); }}}}};
  QList<MyGroup*> groupings;
  const auto present = person_->getMyGroups();
  for (int i = 0; i < groupFRC_->count(); ++i) {
    groupings.append(static_cast<MyGroup*>(groupFRC_->objectAt(i)));
    // Where the choice is only reported, it stands beside what is stored.
    if (present.contains(groupings.last()) && !(answerWithSelectedMyGroup && beIn_)) beIn_ = groupings.last();
  }
  if (!groupings.isEmpty()) all.emplace_back();
  for (auto* grouping : groupings) {
    all.back().rows.push_back(choiceRow(grouping->name(), grouping == beIn_ || present.contains(grouping),
                                        [this, grouping] { choose(grouping); }));
  }
  return all;
}

void SelectMyGroupController::choose(MyGroup* grouping) {
  if (answerWithSelectedMyGroup) {
    beIn_ = grouping;
    answerWithSelectedMyGroup(grouping);
    refresh();
  } else if (grouping != beIn_) {
    groupRequest_.awaitNotice(
        kUpdateGroup, CommManager::grouping(quint32(grouping->sId()), {quint32(person_->personId())}, {}, {}),
        {});
  }
}

void SelectMyGroupController::create() {
  if (text::isNullString(inputString_) || inputString_.size() > kLongestGroupingName) {
    AlertViewUtil::showAlertNoTitle(localized("输入名称长度错误！"));
    return;
  }
  if (!GroupNameController::checkNameIsFree(GroupKind::kGrouping, text::trim(inputString_))) return;
  groupRequest_.awaitNotice(kCreateGroup, CommManager::groupingCreate(inputString_, {}, {}), {}, {},
                            {PendingRequest::Progress::kNone, AlertViewUtil::showNetWorkToast});
}

void SelectMyGroupController::didCreate(quint32 groupId) {
  // The id may be that of a contact group made elsewhere.
  if (auto* grouping = accountStore().main().first<MyGroup>({"sId = %u", groupId})) choose(grouping);
}
