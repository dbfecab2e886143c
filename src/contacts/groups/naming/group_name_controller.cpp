#include "contacts/groups/naming/group_name_controller.h"

#include "directory/custom_group.h"
#include "directory/my_group.h"
#include "platform/base/localized.h"
#include "platform/objects/object_context.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "store/account/account_store.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/cells/right_angle_group_cell.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "utilities/text.h"

namespace {

const char* placeholderOf(GroupKind kind) {
  return kind == GroupKind::kPublicGroup   ? "请输入群名称"
         : kind == GroupKind::kCustomGroup ? "请输入联系组名称"
                                           : "请输入分组名称";
}

}  // namespace

bool GroupNameController::checkNameIsFree(GroupKind kind, const QString& name) {
  ObjectContext& stored = accountStore().main();
  const bool isTaken =
      (kind == GroupKind::kCustomGroup && stored.first<CustomGroup>({"sId != 0 && name = %@", name})) ||
      (kind == GroupKind::kGrouping && stored.first<MyGroup>({"name = %@", name}));
  if (isTaken) AlertViewUtil::showToastWithMessage(localized("该组名称已经存在！"));
  return !isTaken;
}

void GroupNameController::viewDidLoad() {
  IOS7StyleTableViewController::viewDidLoad();
  navRightItem_ = std::make_shared<BugBarButtonItem>(localized("confirm"),
                                                     [this](BarButtonItem&) { navRightItemPressed(); });
  navRightItem_->setEnabled(false);
  navigationItem()->setRightItem(navRightItem_);
  key_buttons::confirmWith(navRightItem_->button());

  inputTextField_ = std::make_shared<TextField>(QRectF(0, 0, tableView()->width(), 44));
  inputTextField_->setTextInsets({10, 0, 10, 0});
  inputTextField_->setFont(Font::system(16));
  inputTextField_->setClearButton(TextField::Show::kWhileEditing);
  inputTextField_->setPlaceholder(localized(placeholderOf(type_)));
  fieldAnswers_.shouldChangeCharacters = [this](TextField& field, TextRange range,
                                                const QString& replacement) {
    // A name that came longer than this from elsewhere may stay so, and can be shortened.
    return (cutsComposedText_ && field.isCommitting()) || replacement.size() <= range.length ||
           field.text().size() - range.length + replacement.size() <= longestName(type_);
  };
  fieldAnswers_.shouldReturn = [this](TextField&) {
    if (navRightItem_->isEnabled()) navRightItemPressed();
    return false;
  };
  inputTextField_->delegate = delegateOf(this, &GroupNameController::fieldAnswers_);
  inputTextField_->addAction(ControlEvent::kEditingChanged, [this](Control&) { textFieldChangeText(); });

  const auto cell = std::make_shared<RightAngleGroupCell>(CellStyle::kValue1);
  cell->isSectionTop = cell->isSectionBottom = true;
  cell->setSelectionStyle(CellSelectionStyle::kNone);
  cell->contentView()->addSubview(inputTextField_);
  source_.numberOfRows = [](TableView&, int) { return 1; };
  source_.cellForRow = [cell](TableView&, IndexPath) { return cell; };
  events_.didSelectRow = [](TableView& table, IndexPath path) { table.deselectRow(path, false); };
  tableView()->reloadData();
}

void GroupNameController::textFieldChangeText() {
  TextField& field = *inputTextField_;
  if (field.isComposing()) return;
  if (cutsComposedText_) field.shorten(longestName(type_));
  navRightItem_->setEnabled(!text::isNullString(field.text()));
}

void GroupNameController::viewWillAppear(bool animated) {
  IOS7StyleTableViewController::viewWillAppear(animated);
  answer_ = observe(answerName_, [this](const Notification& notice) {
    const auto kept = ref(this);  // the answer may take the screen away
    request_.cancel();
    didAnswer(notice.object);
  });
  inputTextField_->becomeFirstResponder();  // for those who write before the screen has slid in
}

void GroupNameController::viewWillDisappear(bool animated) {
  IOS7StyleTableViewController::viewWillDisappear(animated);
  answer_.end();
}

QString GroupNameController::sbNavBackTitleForController(SBNavigationController&, ViewController&) {
  return localized("cancel");
}

bool GroupNameController::checkInput(int longest) const {
  if (!PendingRequest::checkNetwork()) return false;
  const QString& name = inputTextField_->text();
  if (name.isEmpty() || name.size() > longest) {
    AlertViewUtil::showAlertNoTitle(localized("输入名称长度错误！"));
    return false;
  }
  return checkNameIsFree(type_, text::trim(name));
}

void GroupNameController::didSend(quint32 transid) { request_.awaitNotice(answerName_, transid, {}); }
