#include "contacts/groups/public_groups/public_group_chat_info_controller.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "contacts/groups/group_refusal.h"
#include "contacts/groups/naming/rename_group_controller.h"
#include "directory/records/public_groups/group_add_member_result.h"
#include "directory/records/public_groups/group_trans_ack.h"
#include "platform/base/localized.h"
#include "platform/views/text/label.h"
#include "store/account/account_store.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/navigation/way_back.h"

PublicGroupChat* PublicGroupChatInfoController::group() const {
  return static_cast<PublicGroupChat*>(singleOrGroupChat);
}

void PublicGroupChatInfoController::viewDidLoad() {
  ChatInfoManageBaseController::viewDidLoad();
  request_.tellsOfEveryFailure = true;
  groupAnswers_.didChangeContent = [this] {
    showRole();
    refreshSettings();
  };
  groupFrc_ = accountStore().live<PublicGroupChat>({"self = %@", group()});
  groupFrc_->delegate = delegateOf(this, &PublicGroupChatInfoController::groupAnswers_);
  showRole();
}

void PublicGroupChatInfoController::showRole() {
  const GroupRole role = ownRoleIn(*group());
  if (std::exchange(accoutLevel_, role) == role) return;
  const bool isCreator = role == GroupRole::kCreator;
  showExitButton(role == GroupRole::kNone ? QString() : localized(isCreator ? "解散该群" : "退出该群"),
                 [this, isCreator] { askToLeave(isCreator); });
}

RowSections PublicGroupChatInfoController::sections() {
  const auto showEnd = [](TableViewCell& cell) {  // where groups of one kind differ
    cell.detailTextLabel()->setLineBreak(LineBreak::kTruncateMiddle);
  };
  RowSection about{{{.title = localized("群名称"), .value = group()->name(), .adjust = showEnd},
                    {.title = localized("群成员列表"),
                     .value = QString::number(group()->partnersExceptDeletedCount()) + localized("人"),
                     .action = [this] { router::openMembers(group()); }}}};
  if (managesGroup(ownRoleIn(*group()))) {
    about.rows.front().action = [this] {
      router::push(std::make_shared<RenameGroupController>(GroupKind::kPublicGroup, group()));
    };
    about.rows.push_back({.title = localized("添加成员"), .action = [this] { addMembers(); }});
  }
  return {about,
          hintSection(localized("群消息提醒"), localized("关闭群会话消息提示信息"), 1, group()->chatId()),
          {{historyRow(), backgroundRow()}}};
}

void PublicGroupChatInfoController::addMembers() {
  picker_.openForPublicGroup(*group(), group()->partners(), [this](const QList<Person*>& persons) {
    request_.await<GroupAddMemberResult>(
        CommManager::addMemberToPublicGroup(quint32(group()->chatId()), persons),
        [](const auto& result) { showGroupRefusal(result.state); });
  });
}

void PublicGroupChatInfoController::askToLeave(bool isDismissal) {
  const auto question =
      AlertViewUtil::showAlertWithMessage(localized(isDismissal ? "确认解散该群？" : "确认退出该群？"), {},
                                          localized("cancel"), AlertViewUtil::Delegate());
  question->buttonActionHandler = [screen = weak(this), isDismissal](int index) {
    if (const auto alive = screen.lock(); alive && index == 1) alive->leave(isDismissal);
  };
}

void PublicGroupChatInfoController::leave(bool isDismissal) {
  if (!PendingRequest::checkNetwork()) return;
  const auto groupId = quint32(group()->chatId());
  const quint32 transid = isDismissal ? CommManager::deletePublicGroup(groupId)
                                      : CommManager::deleteMemberFromPublicGroup(
                                            groupId, {Accountx::currentAccount()->person()}, {}, {});
  request_.await<GroupTransAck>(transid, [this](const GroupTransAck& result) {
    if (result.state != 0) return showGroupRefusal(result.state);
    way_back::pop(*this, 2);  // the chat goes too
  });
}
