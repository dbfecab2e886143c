#pragma once

#include "api/shell_screen.h"
#include "platform/base/notification_center.h"
#include "platform/views/controllers/view_controller.h"
#include "platform/views/text/text_range.h"
#include "ui_kit/people/yw_selected_manager.h"

class BroadCast;
class Label;
class UIPlaceHolderTextView;

// Where a broadcast is written: a new one to chosen people, or the answer to one. It stores it, hands it to
// the session and closes; how the sending went shows in the list.
class BroadCastSendController : public ViewController, public ShellScreen {
 public:
  explicit BroadCastSendController(BroadCast* answered = nullptr) : broadCast_(answered) {}

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  bool keyPressed(const QKeyEvent& event) override;

  bool holdsWork() const override;

  void setPartnerArray(const QList<Person*>& persons);
  UIPlaceHolderTextView& contentTextView() const { return *contentTextView_; }

 private:
  void initNewBroadcastView();
  void initReplyBroadcastView();
  void addPartners(View& parent, double left, double rightMargin);
  void fitTextAbove(double keyboardHeight);

  void broadCastRightViewClick();
  void partnersPressed();
  void confirmSend();
  QList<Person*> firbidArray() const;
  QString objection() const;

  BroadCast* const broadCast_;
  QString quote_;  // with which an answer begins
  QList<Person*> partnerArray_;
  std::shared_ptr<Label> partnerTextField_;
  std::shared_ptr<UIPlaceHolderTextView> contentTextView_;
  std::shared_ptr<View> sendTextBaseView_;  // of a new one only
  TextRange contentSelectedRange_{0, 0};
  YWSelectedDelegate picking_;
  Observation keyboardShown_, keyboardHidden_;
  bool isSent_ = false;  // the button can still be hit while the screen leaves
};
