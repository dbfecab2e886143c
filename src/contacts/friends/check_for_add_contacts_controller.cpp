#include "contacts/friends/check_for_add_contacts_controller.h"

#include "api/requests/comm_manager.h"
#include "api/services/setting_service.h"
#include "contacts/friends/friend_results.h"
#include "directory/organization_service.h"
#include "directory/person.h"
#include "directory/records/friends/friend_result_handle.h"
#include "directory/records/people/contact_conf_select_multiple_result.h"
#include "platform/base/localized.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "ui_kit/cells/right_angle_group_cell.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "ui_kit/status/pending_request.h"

std::shared_ptr<CheckForAddContactsController> CheckForAddContactsController::withPerson(Person* person) {
  auto screen = std::make_shared<CheckForAddContactsController>();
  screen->onePerson_ = person;
  screen->setTitle(localized("添加好友"));
  return screen;
}

void CheckForAddContactsController::viewDidLoad() {
  IOS7StyleTableViewController::viewDidLoad();
  constexpr double kRowHeight = 84;
  textView_ = std::make_shared<UIPlaceHolderTextView>(QRectF(10, 2, 300, kRowHeight - 4));
  textView_->setFont(Font::system(16));
  textView_->setPlaceHolder(localized("请输入验证信息"));
  textAnswers_.didChange = [](TextView& field) {
    constexpr int kLongest = 64;
    field.shorten(kLongest);
  };
  textView_->textDelegate = delegateOf(this, &CheckForAddContactsController::textAnswers_);
  const auto row = std::make_shared<RightAngleGroupCell>(CellStyle::kValue1);
  row->setSelectionStyle(CellSelectionStyle::kNone);
  row->contentView()->addSubview(textView_);
  tableView()->setRowHeight(kRowHeight);
  source_.numberOfRows = [](TableView&, int) { return 1; };
  source_.cellForRow = [row](TableView&, IndexPath) { return row; };

  navigationItem()->setRightItem(
      std::make_shared<BugBarButtonItem>(localized("send"), [this](BarButtonItem&) { sendCheckMessage(); }));
  key_buttons::confirmWith(navigationItem()->rightItems().front()->button());
  alertAnswers_.clickedButton = [this](TQAlertView&, int) { way_back::pop(*this, screensToLeave()); };
}

void CheckForAddContactsController::viewWillAppear(bool animated) {
  IOS7StyleTableViewController::viewWillAppear(animated);
  result_ =
      friend_results::observeFor(kAddFriendResult, *onePerson_, [this](const FriendResultHandle& result) {
        if (friend_results::tellOfRequest(result.mState,
                                          delegateOf(this, &CheckForAddContactsController::alertAnswers_))) {
          way_back::popLater(*this, friend_results::kNoticeSeconds, screensToLeave());
        }
      });
  view()->layoutIfNeeded();
  textView_->becomeFirstResponder();
}

void CheckForAddContactsController::viewWillDisappear(bool animated) {
  IOS7StyleTableViewController::viewWillDisappear(animated);
  result_.end();
  settings_.end();
}

int CheckForAddContactsController::screensToLeave() const {
  if (!navigationController()) return 1;
  const auto& stack = navigationController()->viewControllers();
  return stack.size() >= 4 && stack[stack.size() - 2]->className() == "SingleChatInfoController" ? 2 : 1;
}

void CheckForAddContactsController::sendCheckMessage() {
  if (!PendingRequest::checkNetwork()) return;
  settings_ = observe(kContactConfSelectMultiNotification,
                      std::bind_front(&CheckForAddContactsController::addFriendButtonNotify, this));
  CommManager::contactConfSelectMultiple({quint32(onePerson_->personId())}, {}, {});
}

void CheckForAddContactsController::addFriendButtonNotify(const Notification& notice) {
  enum { kWantsText = 2, kRefuses = 3 };
  const auto confs = notice.object.value<std::shared_ptr<ContactConfSelectMultipleResult>>()->personConfs;
  if (confs.size() == 1 && confs.first().personId != onePerson_->personId()) return;
  settings_.end();
  if (confs.size() != 1) return;
  if (confs.first().value == kRefuses) {
    return TQAlertView::withInfo(localized("添加好友"), localized("对方拒绝添加好友"), 1,
                                 delegateOf(this, &CheckForAddContactsController::alertAnswers_),
                                 localized("关闭"))
        ->show();
  }
  HPProgressHUD::showProgressWithStatus(localized("请稍候..."), PendingRequest::kTimeOut);
  CommManager::addFriend(
      onePerson_->personId(), 0, confs.first().value == kWantsText ? textView_->text() : "", {},
      [](auto&&...) { HPProgressHUD::showErrorWithStatus(localized("连接服务器失败！"), 2); });
}
