#include "contacts/groups/members/group_list_controller.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "contacts/groups/group_list_look.h"
#include "contacts/groups/group_refusal.h"
#include "contacts/groups/members/partner_list_cell.h"
#include "contacts/groups/public_groups/own_role.h"
#include "directory/custom_group.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "directory/records/contact_groups/custom_group_update_result.h"
#include "directory/records/public_groups/group_trans_ack.h"
#include "platform/base/localized.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controllers/navigation_controller.h"
#include "store/account/account_store.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/alerts/tq_alert_view.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/theme.h"

std::shared_ptr<GroupListController> GroupListController::withPersons(const QList<Person*>& persons,
                                                                      bool canEdit) {
  const auto screen = std::make_shared<GroupListController>();
  screen->canEdit_ = canEdit;
  QSet<Person*> seen{nullptr};
  for (auto* person : persons) {
    if (!seen.contains(person)) screen->personList_.append(person);
    seen.insert(person);
  }
  screen->setTitle(localized("groupList"));
  return screen;
}

std::shared_ptr<GroupListController> GroupListController::withGroupChat(PublicGroupChat* group,
                                                                        bool canEdit) {
  const auto screen = withPersons({});
  screen->groupChat_ = group;
  screen->canEdit_ = canEdit;
  screen->groupFrc_ = accountStore().live<PublicGroupChat>({"self = %@", group});
  return screen;
}

std::shared_ptr<GroupListController> GroupListController::withCustomGroup(CustomGroup* group, bool canEdit) {
  const auto screen = withPersons({});
  screen->customGroup_ = group;
  screen->canEdit_ = canEdit;
  screen->groupFrc_ = accountStore().live<CustomGroup>({"self = %@", group});
  return screen;
}

void GroupListController::viewDidLoad() {
  IOS7StyleTableViewController::viewDidLoad();
  group_list_look::dress(*tableView(), PartnerListCell::kHeight);
  source_.numberOfRows = [this](TableView&, int) { return int(personList_.size()); };
  source_.cellForRow = [this](TableView& table, IndexPath path) {
    return cellFor(table, personList_.value(path.row));
  };
  events_.didSelectRow = [this](TableView&, IndexPath path) { didSelect(path); };
  editButton_ =
      std::make_shared<BugBarButtonItem>(localized("edit"), [this](BarButtonItem&) { editGroupMembers(); });
  groupAnswers_.didChangeContent = [this] { reloadRows(); };
  if (groupFrc_) groupFrc_->delegate = delegateOf(this, &GroupListController::groupAnswers_);
  watch_ = StoreWatch({StoreWatch::of<Person>({"name", "remark", "headPic", "lAvatarTime"})}, [this] {
    for (const auto& shown : tableView()->visibleCells()) {
      auto& cell = static_cast<PartnerListCell&>(*shown);
      cell.setPerson(cell.person());
    }
  });
}

void GroupListController::viewWillAppear(bool animated) {
  IOS7StyleTableViewController::viewWillAppear(animated);
  if (auto* stack = navigationController()) stack->setNavigationBarHidden(false, animated);
  request_.tellsOfEveryFailure = true;
  reloadData();
}

void GroupListController::viewWillDisappear(bool animated) {
  IOS7StyleTableViewController::viewWillDisappear(animated);
  request_.tellsOfEveryFailure = false;
}

// Rows

void GroupListController::reloadRows() {
  if (isVisible()) reloadData();
}

void GroupListController::reloadData() {
  const QList<Person*> former = personList_;
  if (groupChat_) {
    personList_ = groupChat_->sortedPersons();
  } else if (customGroup_) {
    personList_ = customGroup_->sortedPersons();
  } else {
    personList_ = Person::sortPersonArray(filtered(personList_, {"(personState & %d) = 0", kStateDeleted}));
  }
  if (!removing_.isEmpty())
    personList_.removeIf([this](Person* person) { return removing_.contains(person); });
  if (!selectPersons_.isEmpty()) selectPersons_ &= QSet(personList_.cbegin(), personList_.cend());
  if (groupChat_) {
    setTitle(
        QString("%1(%2%3)").arg(localized("群成员列表")).arg(personList_.size()).arg(localized("person")));
  }
  tableView()->reloadAfterMoves([&](IndexPath path) -> std::optional<IndexPath> {
    const int row = int(personList_.indexOf(former.value(path.row)));
    return row < 0 ? std::nullopt : std::optional(IndexPath{path.section, row});
  });
  showButton();
}

std::shared_ptr<TableViewCell> GroupListController::cellFor(TableView& table, Person* person) const {
  const QString identifier = "GroupList";
  auto cell = table.dequeue<PartnerListCell>(identifier);
  if (!cell) cell = std::make_shared<PartnerListCell>(identifier, table);
  cell->setPerson(person);
  cell->setLevel(groupChat_ && person ? person->publicGroupStateInGroupChat(groupChat_) : 0);
  const char* mark = selectPersons_.contains(person) ? "check_selected"
                     : isLocked(person)              ? "blue122/check_no_no"
                                                     : "check_no";
  cell->setAccessoryView(groupIsEditing_ ? std::make_shared<ImageView>(themeImage(mark)) : nullptr);
  return cell;
}

void GroupListController::didSelect(IndexPath path) {
  Person* person = personList_.value(path.row);
  tableView()->deselectRow(path, !groupIsEditing_);
  if (!person) return;
  if (!groupIsEditing_) return router::openPersonCard(person);
  if (isLocked(person)) return;
  if (!selectPersons_.remove(person)) selectPersons_.insert(person);
  tableView()->reloadData();
  showButton();
}

// Removing members

bool GroupListController::mayEdit() const {
  return canEdit_ && (!groupChat_ || managesGroup(ownRoleIn(*groupChat_)));
}

bool GroupListController::isLocked(const Person* person) const {
  return person == Accountx::currentAccount()->person() || (groupChat_ && person == groupChat_->creater());
}

void GroupListController::showButton() {
  editButton_->setTitle(localized(groupIsEditing_ ? "delete" : "edit"));
  editButton_->setEnabled(!groupIsEditing_ || !selectPersons_.isEmpty());
  navigationItem()->setRightItem(groupIsEditing_ || mayEdit() ? editButton_ : nullptr);
}

void GroupListController::editGroupMembers() {
  if (!groupIsEditing_) {
    groupIsEditing_ = true;
    return reloadData();
  }
  if (!mayEdit()) {
    HPProgressHUD::showErrorWithStatus(localized("权限不足！"), 2);
    return endEditing();
  }
  const auto question =
      TQAlertView::withTitle({}, localized(groupChat_ ? "确认删除群成员？" : "确认删除成员？"), {},
                             localized("cancel"), {localized("confirm")});
  question->buttonActionHandler = [screen = weak(this)](int index) {
    if (const auto alive = screen.lock()) alive->didAnswerAlert(index == 1);
  };
  question->show();
}

void GroupListController::didAnswerAlert(bool isConfirmed) {
  if (isConfirmed && !PendingRequest::checkNetwork()) return;
  QList<Person*> marked = personList_;
  marked.removeIf([this](Person* person) { return !selectPersons_.contains(person); });
  if (isConfirmed && !groupChat_ && !customGroup_) {
    personList_.removeIf([&marked](Person* person) { return marked.contains(person); });
  } else if (isConfirmed && !marked.isEmpty()) {
    remove(marked);
  }
  endEditing();
}

void GroupListController::endEditing() {
  groupIsEditing_ = false;
  selectPersons_.clear();
  reloadData();
}

void GroupListController::remove(const QList<Person*>& persons) {
  for (auto* person : persons) removing_.insert(person);
  const auto showStored = [this, persons] {
    for (auto* person : persons) removing_.remove(person);
    reloadData();
  };
  if (customGroup_) {
    return request_.await<CustomGroupUpdateResult>(
        CommManager::removeFromCustomGroup(quint32(customGroup_->sId()), persons),
        [showStored](const auto&) { showStored(); }, {PendingRequest::Progress::kNone, showStored});
  }
  request_.await<GroupTransAck>(
      CommManager::deleteMemberFromPublicGroup(quint32(groupChat_->chatId()), persons, {}, {}),
      [showStored](const GroupTransAck& result) {
        showGroupRefusal(result.state);
        showStored();
      },
      {PendingRequest::Progress::kNone, showStored});
}
