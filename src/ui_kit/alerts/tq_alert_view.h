#pragma once

#include "platform/base/delegate.h"
#include "platform/views/editing/text_field.h"
#include "platform/views/tree/image_view.h"

#include <map>
#include <optional>
#include <QStringList>

class Label;
class OverlayWindow;
class ScrollView;
class TableView;
class TQAlertView;
struct GestureDelegate;
struct TableDataSource;
struct TableDelegate;

// What an alert tells. Indices are those of TQAlertView::allButtons().
struct TQAlertViewDelegate {
  std::function<void(TQAlertView&)> willPresent;
  std::function<void(TQAlertView&)> didPresent;
  std::function<void(TQAlertView&, int index)> clickedButton;
  std::function<void(TQAlertView&, int index)> willDismiss;
  std::function<void(TQAlertView&, int index)> didDismiss;
};

struct TQAlertFieldDelegate : TextFieldDelegate {
  std::function<void(TextField&)> editingChanged;
};

// The program's alert: a box in a window of its own that dims the screen. One is open at a time; showing
// another dismisses it. Most callers use AlertViewUtil. Everything about its content is set before show(),
// which lays it out; a dismissed alert is not shown again. Return presses the last button, Esc the cancel
// button.
class TQAlertView : public View {
 public:
  using Delegate = std::weak_ptr<TQAlertViewDelegate>;

  // A null cancel title means no cancel button. The first title then ends up last: "A", "B" have the indices
  // 1 and 0.
  static std::shared_ptr<TQAlertView> withTitle(const QString& title, const QString& message,
                                                Delegate delegate, const QString& cancelButtonTitle,
                                                const QStringList& otherButtonTitles = {});
  // With a field to type into; "cancel" and "confirm".
  static std::shared_ptr<TQAlertView> withInput(const QString& title, const QString& message,
                                                Delegate delegate,
                                                std::weak_ptr<TQAlertFieldDelegate> fieldDelegate);
  // With a small table, whose rows are 35 high; "cancel" and "confirm".
  static std::shared_ptr<TQAlertView> withTable(const QString& title, int dataSourceCount, Delegate delegate,
                                                std::weak_ptr<TableDataSource> rows,
                                                std::weak_ptr<TableDelegate> tableDelegate);
  // With an attention sign for the types 0 to 2; 1 and 2 have their message in red.
  static std::shared_ptr<TQAlertView> withInfo(const QString& title, const QString& message, int infoType,
                                               Delegate delegate, const QString& cancelButtonTitle);

  TQAlertView();
  ~TQAlertView() override;

  void show();                       // above the screens
  void showWithLevel(double level);  // counted from them
  void dismissWithClickedButtonIndex(int index);
  static void dismissAllAlertview();
  static std::vector<std::shared_ptr<TQAlertView>> allAlertView();
  static std::shared_ptr<TQAlertView> currentAletView();
  // From nothing to a little too large and back. Alerts themselves only fade in.
  static void popUpAnimation(const std::shared_ptr<View>& view);

  Delegate delegate;
  // Called in place of the delegate's clickedButton.
  std::function<void(int index)> buttonActionHandler;
  QVariantMap userInfo;

  const QString& title() const { return title_; }
  void setTitle(const QString& title);
  const QString& message() const { return message_; }
  void setMessage(const QString& message);
  bool isVisible() const { return isVisible_; }  // fully there, up to the end of its dismissal

  void addButtonWithTitle(const QString& title);
  int numberOfButtons() const { return int(buttons_.size()); }
  int cancelButtonIndex() const { return cancelTitle_.isNull() ? -1 : 0; }
  int firstOtherButtonIndex() const { return otherTitles_.isEmpty() ? -1 : cancelButtonIndex() + 1; }
  QString buttonTitleAtIndex(int index) const;
  const std::vector<std::shared_ptr<Button>>& allButtons() const { return buttons_; }
  void setButtonTitleColor(const QColor& color, unsigned state, int index);
  void setButtonBackgroundImage(const Image& image, unsigned state, int index);
  // The button gets this size in place of its share of the box.
  void setButtonBackgroundImage(const Image& image, unsigned state, const QSizeF& size, int index);
  void setButtonImage(const Image& image, unsigned state, const QSizeF& size, int index);

  void setBackgroundImage(const Image& image) { backgroundView_->setImage(image); }
  void setAlertContainerImage(const Image& image) { containerView_->setImage(image); }
  void setContainerViewY(double y);  // out of the keyboard's way

  const std::shared_ptr<OverlayWindow>& alertWindow() const { return alertWindow_; }
  const std::shared_ptr<ImageView>& backgroundView() const { return backgroundView_; }
  const std::shared_ptr<ImageView>& containerView() const { return containerView_; }
  const std::shared_ptr<Label>& messageLabel() const { return messageLabel_; }
  const std::shared_ptr<ScrollView>& messageScrollView() const { return messageScrollView_; }
  const std::shared_ptr<TextField>& inputTextField() const { return inputTextField_; }
  const std::shared_ptr<View>& inputTextFieldBG() const { return inputTextFieldBG_; }
  const std::shared_ptr<TableView>& tableView() const { return tableView_; }
  const std::shared_ptr<ImageView>& infoImageView() const { return infoImageView_; }

  QMarginsF contentInsets{10, 0, 10, 0};
  QMarginsF buttonInsets;
  double containerLeftInset = 14.2;
  double containerRightInset = 14.5;
  double containerMinVerticalInset = 60;
  double contentTitleMessageSpacer = 0;
  double buttonVerticalSpacerFirst = 10;  // above the lowest of stacked buttons
  double buttonVerticalSpacer = 4;        // above the others
  double buttonHorizontalSpacer = 0;
  bool needButtonSpacer = true;  // hairlines around the buttons

 private:
  void build();
  std::shared_ptr<Button> makeButton(const QString& title);
  void press(const Button* button);
  void present(double level);
  bool keyPressedInWindow(const QKeyEvent& event);
  void endInput();

  // The geometry, in tq_alert_view_layout.cpp.
  void layoutInWindow(const Window& window);
  double buttonAreaHeight() const;
  void layoutButtons(double top, double areaWidth, double areaHeight);
  void addLine(const QRectF& frame);

  QString title_, message_, cancelTitle_;
  QStringList otherTitles_;
  std::vector<std::shared_ptr<Button>> buttons_;
  std::map<int, QSizeF> buttonSizes_;
  int dataSourceCount_ = 0;
  std::optional<int> infoType_;
  std::optional<int> pressed_;  // while its caller hears of it
  bool isVisible_ = false;
  bool isDismissed_ = false;

  std::shared_ptr<OverlayWindow> alertWindow_;
  std::shared_ptr<ImageView> backgroundView_, containerView_, infoImageView_;
  std::shared_ptr<Label> titleLabel_, messageLabel_;
  std::shared_ptr<ScrollView> messageScrollView_;
  std::shared_ptr<TextField> inputTextField_;
  std::shared_ptr<View> inputTextFieldBG_;
  std::shared_ptr<TableView> tableView_;
};
