#include "ui_kit/validation/check_message_table_cell.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "store/items/validation_chat_detail.h"
#include "ui_kit/cells/cell_look.h"
#include "ui_kit/validation/validation_button.h"
#include "utilities/geometry.h"
#include "utilities/text.h"

namespace {

constexpr double kPicture = 46;

bool isOwn(const ValidationChatDetail& item) {
  return item.sender() && item.sender()->personId() == Accountx::currentAccount()->personId();
}

}  // namespace

double CheckMessageTableCell::detailLabelWidth() {
  Label state;
  state.setFont(Font::system(18));
  state.setText(localized("已同意"));
  return Phone::shared().applicationFrame().width() - 40 - kPicture - state.sizeThatFits({999, 99}).width();
}

QString CheckMessageTableCell::detailTextOf(const ValidationChatDetail& item) {
  if (!isOwn(item)) {
    if (!text::isNullString(item.content())) return item.content();
    return localized(item.status() == friend_request::kAddedUnasked ? "已添加您为好友" : "请求添加您为好友");
  }
  return item.status() == friend_request::kRefused ? localized("拒绝了您的加好友请求")
                                                   : ValidationChatDetail::answerText(item.status());
}

CheckMessageTableCell::CheckMessageTableCell()
    : CustomCell(CellStyle::kSubtitle, kIdentifier),
      detailButton_(std::make_shared<ValidationButton>(QRectF(0, 0, 60, 28), localized("查看"), 14)),
      handledLabel_(std::make_shared<Label>()) {
  setSeparatorInset(0);
  cells::roundFace(*imageView(), kPicture);
  textLabel()->setFont(Font::system(18));
  textLabel()->setLineBreak(LineBreak::kTruncateMiddle);
  detailTextLabel()->setFont(Font::system(14));
  detailTextLabel()->setNumberOfLines(0);
  handledLabel_->setFont(Font::system(18));
  detailButton_->addAction(ControlEvent::kTouchUpInside, [this](Control&) {
    ask(delegate, &CheckMessageTableCellDelegate::lookUpCheckMessage, section_);
  });
}

void CheckMessageTableCell::setChat(const ValidationChatDetail& item, int section) {
  section_ = section;
  const Person* const other = isOwn(item) ? item.partners().value(0) : item.sender();
  textLabel()->setText(other ? other->name() : QString());
  imageView()->setImage(other ? other->avatar() : Image());
  detailTextLabel()->setText(detailTextOf(item));
  setAccessoryView(isOwn(item)                              ? nullptr
                   : item.status() == friend_request::kOpen ? detailButton_
                                                            : handledLabel(item.status()));
  setNeedsLayout();
}

std::shared_ptr<View> CheckMessageTableCell::handledLabel(int status) {
  if (status < friend_request::kRefused || status > friend_request::kAddedUnasked) return nullptr;
  handledLabel_->setText(localized(status == friend_request::kRefused     ? "已拒绝"
                                   : status == friend_request::kAddedBack ? "已添加"
                                                                          : "已同意"));
  handledLabel_->setTextColor(status == friend_request::kRefused ? rgb(251, 87, 43) : rgb(97, 187, 58));
  frame::setSize(*handledLabel_, handledLabel_->sizeThatFits({width(), kPicture}));
  return handledLabel_;
}

void CheckMessageTableCell::layoutSubviews() {
  CustomCell::layoutSubviews();
  imageView()->setFrame({10, 5, kPicture, kPicture});
  if (const auto& right = accessoryView()) {
    frame::setOrigin(*right, {width() - right->width() - 10, 5 + (kPicture - right->height()) / 2});
  }
  const double room = detailLabelWidth();
  textLabel()->setFrame({kPicture + 20, 5, room, std::ceil(textLabel()->font().lineHeight())});
  detailTextLabel()->setFrame({kPicture + 20, frame::maxY(*textLabel()) + 4, room,
                               detailTextLabel()->sizeThatFits({room, 9999}).height()});
}
