#pragma once

#include "platform/views/editing/text_field.h"
#include "platform/views/editing/text_view.h"
#include "ui_kit/navigation/sb_navigation_controller.h"

class BarButtonItem;
class Label;

// Edits one text of the user's profile. The screen goes when the server has taken it, and stays with what was
// typed when it hasn't. Who opens it gives the title.
class ModifyMyInformationController : public ViewController, public pSBNavigationControllerDelegate {
 public:
  enum Type { kPost, kRemark, kMobile, kTel, kEmail, kName };
  explicit ModifyMyInformationController(Type type) : type_(type) {}

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  QString sbNavBackTitleForController(SBNavigationController&, ViewController&) override;

 private:
  // Both answer where the editor ends.
  double addTextField(const QString& text);
  double addTextView(const QString& text);
  template <class Editor>
  void limit(Editor& editor);
  void showCount();
  QString typed() const;
  void done();
  void changeNameWithText(const QString& name);

  const Type type_;
  std::shared_ptr<TextField> textField_;
  std::shared_ptr<TextView> textView_;  // in its place, for the signature
  std::shared_ptr<Label> charCountLabel_;
  std::shared_ptr<BarButtonItem> done_;
  TextFieldDelegate fieldEvents_;
  TextViewDelegate viewEvents_;
};
