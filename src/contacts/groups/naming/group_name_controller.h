#pragma once

#include "platform/views/editing/text_field.h"
#include "ui_kit/lists/ios7_style_table_view_controller.h"
#include "ui_kit/navigation/sb_navigation_controller.h"
#include "ui_kit/status/pending_request.h"

class BarButtonItem;

enum class GroupKind { kPublicGroup = 1, kCustomGroup = 2, kGrouping = 3 };

// A screen that is one field for the name of a group and a button that sends it. While it is shown, every
// notice of the name that it waits for counts as its answer: those notices name no request.
class GroupNameController : public IOS7StyleTableViewController, public pSBNavigationControllerDelegate {
 public:
  const std::shared_ptr<TextField>& inputTextField() const { return inputTextField_; }
  const std::shared_ptr<BarButtonItem>& navRightItem() const { return navRightItem_; }

  // Whether no stored group of the kind has that name; says so when one has. Public groups may share theirs.
  static bool checkNameIsFree(GroupKind kind, const QString& name);
  static int longestName(GroupKind kind) { return kind == GroupKind::kGrouping ? 24 : 20; }

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  QString sbNavBackTitleForController(SBNavigationController& stack, ViewController& screen) override;

 protected:
  GroupNameController(GroupKind type, const QString& answerName) : type_(type), answerName_(answerName) {}

  virtual void navRightItemPressed() = 0;
  virtual void didAnswer(const QVariant& object) = 0;

  // Network, length and name; tells the user what is wrong.
  bool checkInput(int longest) const;
  void didSend(quint32 transid);

  const GroupKind type_;
  bool cutsComposedText_ = false;  // else what an input method brings is refused when it is too long

 private:
  void textFieldChangeText();

  const QString answerName_;
  std::shared_ptr<TextField> inputTextField_;
  std::shared_ptr<BarButtonItem> navRightItem_;
  TextFieldDelegate fieldAnswers_;
  Observation answer_;
  PendingRequest request_;
};
