#pragma once

#include "platform/base/notification_center.h"
#include "ui_kit/alerts/tq_alert_view.h"
#include "ui_kit/controls/ui_place_holder_text_view.h"
#include "ui_kit/lists/ios7_style_table_view_controller.h"

class Person;

// Asks for the text of a friend request to somebody who wants one, and sends it. Afterwards it leads back to
// the chat from whose settings it was opened.
class CheckForAddContactsController : public IOS7StyleTableViewController {
 public:
  static std::shared_ptr<CheckForAddContactsController> withPerson(Person* person);

  const std::shared_ptr<UIPlaceHolderTextView>& textView() const { return textView_; }
  // Looks at the person's setting once more, and goes by that.
  void sendCheckMessage();

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

 private:
  void addFriendButtonNotify(const Notification& notice);
  int screensToLeave() const;

  Person* onePerson_ = nullptr;
  std::shared_ptr<UIPlaceHolderTextView> textView_;
  TextViewDelegate textAnswers_;
  TQAlertViewDelegate alertAnswers_;
  Observation settings_, result_;
};
