#include "platform/views/controls/button.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/window.h"
#include "ui_kit/alerts/tq_alert_view.h"

// Where the parts of an alert stand, from top to bottom: title band, message (with field, table or sign),
// buttons.

namespace {

constexpr double kTitleHeight = 40;    // at least
constexpr double kMessageHeight = 80;  // at least
constexpr double kButtonHeight = 44;
constexpr double kRowPitch = 35;
constexpr double kTableHeight = 36.5;  // with one row
constexpr double kVisibleRows = 4.5;   // at most
constexpr double kFieldHeight = 36.5;
constexpr QSizeF kSign{33, 30};
constexpr double kLine = 0.5;

}  // namespace

double TQAlertView::buttonAreaHeight() const {
  const int count = numberOfButtons();
  double highest = 0, sum = 0;
  for (int i = 0; i < count; ++i) {
    const auto own = buttonSizes_.find(i);
    const double height = own == buttonSizes_.end() ? kButtonHeight : own->second.height();
    highest = std::max(highest, height);
    sum += height;
  }
  if (count >= 3) return buttonVerticalSpacerFirst + sum + buttonVerticalSpacer * (count - 2);
  return count ? highest : kButtonHeight;
}

void TQAlertView::layoutInWindow(const Window& window) {
  setFrame(window.bounds());
  backgroundView_->setFrame(bounds());

  const QMarginsF& content = contentInsets;
  const double boxWidth = width() - containerLeftInset - containerRightInset;
  const double contentWidth = boxWidth - content.left() - content.right();
  const double rows = dataSourceCount_ < 5 ? std::max(dataSourceCount_, 1) : kVisibleRows;
  const double tableRoom = (rows - 1) * kRowPitch;

  const double titleHeight =
      title_.isEmpty() ? 0 : std::max(kTitleHeight, titleLabel_->sizeThatFits({boxWidth, 1e6}).height());
  titleLabel_->setFrame({0, content.top(), boxWidth, titleHeight});
  const double messageTop = content.top() + titleHeight + contentTitleMessageSpacer;

  if (infoType_ == 1 || infoType_ == 2) messageLabel_->setTextColor(Qt::red);
  const double messageWidth = contentWidth - (infoType_ ? 121 : 0);
  const QSizeF text = messageLabel_->sizeThatFits({messageWidth, 1e6});
  const double messageHeight = std::max(text.height(), kMessageHeight);
  messageLabel_->setFrame({infoType_ ? content.left() + 75 : 0, 0, messageWidth, messageHeight});
  if (infoType_) {
    // Beside the first line.
    const double aside = (text.height() - messageLabel_->font().lineHeight()) / 2;
    infoImageView_->setFrame({{content.left() + 42, messageTop + 10 + aside}, kSign});
    messageLabel_->setAlignment(TextAlignment::kLeft);
  }

  const double buttonsHeight = buttonAreaHeight();
  const double belowMessage = content.bottom() + buttonInsets.top() + buttonsHeight + buttonInsets.bottom();
  const double room = height() - 2 * containerMinVerticalInset - messageTop - belowMessage;
  const double messageRoom = std::min(messageHeight, room);
  messageScrollView_->setFrame({content.left(), messageTop, contentWidth, messageRoom});
  messageScrollView_->setContentSize({text.width(), messageHeight});

  inputTextFieldBG_->setFrame({content.left(),
                               content.top() + titleHeight + messageHeight / 2 - kFieldHeight / 2,
                               contentWidth, kFieldHeight});
  inputTextField_->setFrame(inputTextFieldBG_->bounds());
  tableView_->setFrame({content.left(), messageTop, contentWidth, tableRoom + kTableHeight});

  layoutButtons(messageTop + messageRoom + content.bottom() + buttonInsets.top() + tableRoom,
                boxWidth - buttonInsets.left() - buttonInsets.right(), buttonsHeight);

  const double boxHeight = messageTop + messageRoom + belowMessage + tableRoom;
  containerView_->setFrame({containerLeftInset,
                            std::max(containerMinVerticalInset, (height() - boxHeight) / 2), boxWidth,
                            boxHeight});
}

void TQAlertView::layoutButtons(double top, double areaWidth, double areaHeight) {
  const int count = numberOfButtons();
  const auto sizeOf = [this](int index, const QSizeF& otherwise) {
    const auto own = buttonSizes_.find(index);
    return own == buttonSizes_.end() ? otherwise : own->second;
  };
  const double left = buttonInsets.left();

  if (count == 2) {
    double taken = buttonHorizontalSpacer;
    for (const auto& [index, size] : buttonSizes_) taken += size.width();
    const double share = buttonSizes_.empty() ? (areaWidth - taken) / 2 : areaWidth - taken;
    double x = left;
    for (int i = 0; i < 2; ++i) {
      const QSizeF size = sizeOf(i, {share, areaHeight});
      if (i == 1) x += buttonHorizontalSpacer;
      buttons_[size_t(i)]->setFrame({{x, top + areaHeight - size.height()}, size});
      x += size.width();
    }
    const QRectF first = buttons_[0]->frame();
    if (needButtonSpacer) addLine({0, first.top(), width(), kLine});
    addLine({first.width(), first.top(), kLine, first.height()});
    return;
  }

  // From the bottom up, the cancel button lowest.
  double y = top + areaHeight;
  for (int i = 0; i < count; ++i) {
    const QSizeF size = sizeOf(i, {areaWidth, count == 1 ? areaHeight : kButtonHeight});
    y -= size.height() + (i == 0 ? 0 : i == 1 ? buttonVerticalSpacerFirst : buttonVerticalSpacer);
    buttons_[size_t(i)]->setFrame({{left + (areaWidth - size.width()) / 2, y}, size});
    if (needButtonSpacer) addLine({0, y, count == 1 ? size.width() : width(), kLine});
  }
}

void TQAlertView::addLine(const QRectF& frame) {
  const auto line = std::make_shared<View>(frame);
  line->setBackgroundColor(rgb(155, 155, 155));
  containerView_->addSubview(line);
}
