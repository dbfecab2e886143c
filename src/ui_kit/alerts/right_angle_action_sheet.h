#pragma once

#include "platform/base/delegate.h"
#include "platform/views/tree/view.h"

#include <QStringList>

class Button;
class Label;
class OverlayWindow;
class RightAngleActionSheet;

struct ActionSheetDelegate {
  // Also for the cancel index, when the sheet is closed by a touch beside it or by the program.
  std::function<void(RightAngleActionSheet&, int index)> clickedButton;
  std::function<void(RightAngleActionSheet&, int index)> willDismiss;
  std::function<void(RightAngleActionSheet&, int index)> didDismiss;
};

// Choices that slide up from the lower edge, above everything but the lock screen. The titles count from 0 in
// this order: the destructive one, the others, "cancel". It keeps itself alive while it is open.
//
//   RightAngleActionSheet::withTitle({}, delegate, localized("cancel"), "删除", {"复制"})->show();
class RightAngleActionSheet : public View {
 public:
  using Delegate = std::weak_ptr<ActionSheetDelegate>;

  // A null title means that there is no such button.
  static std::shared_ptr<RightAngleActionSheet> withTitle(const QString& title, Delegate delegate,
                                                          const QString& cancelButtonTitle,
                                                          const QString& destructiveButtonTitle = {},
                                                          const QStringList& otherButtonTitles = {});
  RightAngleActionSheet();
  ~RightAngleActionSheet() override;

  void show();
  void dismissWithClickedButtonIndex(int index, bool animated = true);
  void actionSheetCancel() { dismissWithClickedButtonIndex(cancelButtonIndex); }
  // All open ones, with their cancel index. Any thread.
  static void dismissActionSheets();

  Delegate delegate;
  // Restyles the buttons, which are made anew for every showing.
  std::function<void(int index, Button& button)> configButtonBlock;
  int cancelButtonIndex = -1;
  int destructiveButtonIndex = -1;

  const QString& title() const { return sheetTitle_; }
  void setSheetSubTitle(const QString& title) { sheetSubTitle_ = title; }
  bool isVisible() const { return isVisible_; }  // until the dismissal starts
  int numberOfButtons() const { return int(titles_.size()); }
  int firstOtherButtonIndex() const { return firstOtherButtonIndex_; }
  const std::vector<std::shared_ptr<Button>>& rightAngleButtons() const { return buttons_; }
  const std::shared_ptr<View>& containerView() const { return containerView_; }

 private:
  void build();
  void addGround(const QRectF& frame);
  double addHeader();
  void addButton(int index, double y);

  QString sheetTitle_, sheetSubTitle_;
  QStringList titles_;
  int firstOtherButtonIndex_ = -1;
  std::shared_ptr<OverlayWindow> actionWindow_;
  std::shared_ptr<View> containerView_;
  std::vector<std::shared_ptr<Button>> buttons_;
  bool isVisible_ = false;
};
