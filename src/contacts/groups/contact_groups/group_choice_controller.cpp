#include "contacts/groups/contact_groups/group_choice_controller.h"

#include "directory/group_service.h"
#include "platform/base/localized.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "utilities/theme.h"

void GroupChoiceController::viewDidLoad() {
  RowsViewController::viewDidLoad();
  groupAnswers_.didChangeContent = [this] { refresh(); };
  groupFRC_->delegate = delegateOf(this, &GroupChoiceController::groupAnswers_);
}

void GroupChoiceController::viewWillAppear(bool animated) {
  RowsViewController::viewWillAppear(animated);
  visibleObservations_.clear();
  visibleObservations_.push_back(observe(kUpdateGroup, [this](const Notification& notice) {
    groupRequest_.cancel();
    const int state = notice.object.toInt();
    if (state == 3) AlertViewUtil::showToastWithMessage(goneText());
    if (state == 2) AlertViewUtil::showToastWithMessage(localized("执行失败"));
    refresh();
  }));
  visibleObservations_.push_back(observe(kCreateGroup, [this](const Notification& notice) {
    groupRequest_.cancel();
    const QVariantMap answer = notice.object.toMap();
    const int state = answer["state"].toInt();
    if (state == 0) didCreate(answer["sid"].toUInt());
    if (state == 1) AlertViewUtil::showToastWithMessage(localized("该组名称已经存在！"));
    if (state == 2) AlertViewUtil::showToastWithMessage(localized("执行失败"));
  }));
}

void GroupChoiceController::viewWillDisappear(bool animated) {
  RowsViewController::viewWillDisappear(animated);
  visibleObservations_.clear();
}

Row GroupChoiceController::choiceRow(const QString& name, bool isChosen, std::function<void()> choose) {
  return {.title = name,
          .action = std::move(choose),
          .hasArrow = false,
          .accessory = isChosen ? std::make_shared<ImageView>(themeImage("List_selected")) : nullptr};
}
