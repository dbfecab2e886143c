#pragma once

#include "api/shell_screen.h"
#include "platform/base/notification_center.h"
#include "platform/views/editing/text_view.h"
#include "ui_kit/navigation/session_screen.h"

class BarButtonItem;
class Button;
class Label;
class UIPlaceHolderTextView;

// The user writes to the makers, and sees what will be sent along.
class YARRWSystemSetingFeedback : public SessionScreen<ViewController>, public ShellScreen {
 public:
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  bool keyPressed(const QKeyEvent& event) override;
  bool holdsWork() const override;

 private:
  void addFacts();
  void showFacts();
  void addCheckBox();
  void addTextView();
  void makeRoomForKeyboard(double height);
  void sendEmail();
  void didSend(bool isSent);

  std::vector<std::shared_ptr<Label>> values_;  // of the facts
  std::shared_ptr<Button> isSendLogButton_;
  std::shared_ptr<UIPlaceHolderTextView> contentTextView_;
  std::shared_ptr<BarButtonItem> send_;
  TextViewDelegate typing_;
  std::vector<Observation> notices_;
};
