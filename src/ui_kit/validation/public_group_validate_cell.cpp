#include "ui_kit/validation/public_group_validate_cell.h"

#include "directory/person.h"
#include "platform/views/text/link_label.h"
#include "platform/views/text/text_layout.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "store/items/validation_chat_detail.h"
#include "ui_kit/validation/validation_accessory_buttons.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

namespace {

constexpr double kSubSize = 13, kSynopsisSize = 12;

Image picture() { return images::pngImageNamed("blue122/Category_icon_5"); }
double textLeft() { return 15 + picture().size().width() + 10; }

// Who decides has to know which group it is about, what is asked, and why: each text is shown whole.
double heightOf(const QString& text, const Font& font, double room) {
  return std::ceil(std::max(font.lineHeight(), TextLayout::measure(text, font, {room, 9999}).height()));
}

// A name that doesn't fit into one line is written smaller.
Font titleFont(const QString& name, double room) {
  const Font font = Font::system(18);
  return TextLayout::measure(name, font).width() <= room ? font : Font::system(15);
}

// Beside the buttons, also when an answer has taken their place: a row that shrank then would move the ones
// below it from under the mouse.
double roomFor(const ValidationChatDetail& item) {
  const bool isAsked =
      item.validationType() != ValidationChatDetail::kAnswer && item.status() != group_request::kJoined;
  const double right = isAsked ? ValidationAccessoryButtons::kWidth : 0;
  return Phone::shared().applicationFrame().width() - textLeft() - right - 20;
}

// Across the row.
double synopsisHeight(const QString& text) {
  const double room = Phone::shared().applicationFrame().width() - textLeft() - 10;
  return text.isEmpty() ? 0 : heightOf(text, Font::system(kSynopsisSize), room);
}

}  // namespace

double PublicGroupValidateCell::heightFor(const ValidationChatDetail& item) {
  const double room = roomFor(item);
  const QString name = item.publicGroupName();
  return heightOf(name, titleFont(name, room), room) +
         heightOf(item.detailTextLabelString(), Font::system(kSubSize), room) +
         synopsisHeight(item.content()) + 20;
}

PublicGroupValidateCell::PublicGroupValidateCell()
    : TableViewCell(CellStyle::kSubtitle, kIdentifier),
      subLabel_(std::make_shared<LinkLabel>()),
      synopsisLabel_(std::make_shared<Label>()) {
  setSeparatorInset(0);
  setBackgroundColor(Qt::white);
  setSelectionStyle(CellSelectionStyle::kNone);
  textLabel()->setNumberOfLines(0);
  subLabel_->setFont(Font::system(kSubSize));
  subLabel_->setTextColor(white(0.5));
  subLabel_->setNumberOfLines(0);
  LinkStyle link;
  link.color = rgb(29, 147, 221);
  subLabel_->setLinkStyle(link);
  subLabel_->setPressedLinkStyle(link);
  synopsisLabel_->setFont(Font::system(kSynopsisSize));
  synopsisLabel_->setNumberOfLines(0);
  synopsisLabel_->setTextColor(white(0.5));
  contentView()->addSubview(subLabel_);
  contentView()->addSubview(synopsisLabel_);
}

void PublicGroupValidateCell::setupWithPublicGroupValidation(const ValidationChatDetail* item) {
  if (!item) return;
  needNewAccessoryButtons_ = false;
  imageView()->setImage(picture());
  if (item->validationType() == ValidationChatDetail::kInvitation ||
      item->validationType() == ValidationChatDetail::kJoinRequest) {
    setupAccessoryView(item->status());
  } else {
    setAccessoryView(nullptr);
  }
  room_ = roomFor(*item);
  textLabel()->setText(item->publicGroupName());
  textLabel()->setFont(titleFont(textLabel()->text(), room_));
  subLabel_->setText(item->detailTextLabelString());
  if (const Person* sender = item->sender(); sender && !subLabel_->text().isEmpty()) {
    subLabel_->addLink({{0, int(sender->name().size())}, sender->objectID().uri()});
  }
  synopsisLabel_->setText(item->content());
  synopsisLabel_->setHidden(item->content().isEmpty());
  setNeedsLayout();
}

void PublicGroupValidateCell::setupAccessoryView(int status) {
  if (status == group_request::kOpen) {
    needNewAccessoryButtons_ = !std::dynamic_pointer_cast<ValidationAccessoryButtons>(accessoryView());
    if (needNewAccessoryButtons_) setAccessoryView(nullptr);
    return;
  }
  const char* const text = status == group_request::kAgreed      ? "已同意"
                           : status == group_request::kRefused   ? "已拒绝"
                           : status == group_request::kHandled   ? "已处理"
                           : status == group_request::kDissolved ? "已解散"
                                                                 : nullptr;
  if (!text) return setAccessoryView(nullptr);
  const auto label = std::make_shared<Label>();
  label->setFont(Font::system(16));
  label->setText(localized(text));
  label->setTextColor(status == group_request::kAgreed    ? rgb(74, 187, 69)
                      : status == group_request::kRefused ? rgb(250, 102, 56)
                                                          : white(0.5));
  label->sizeToFit();
  setAccessoryView(label);
}

void PublicGroupValidateCell::layoutSubviews() {
  TableViewCell::layoutSubviews();
  const auto& right = accessoryView();
  const double title = heightOf(textLabel()->text(), textLabel()->font(), room_);
  const double sub = heightOf(subLabel_->text(), subLabel_->font(), room_);
  const double middle = 10 + (title + sub) / 2;  // of what stands above the reason
  if (right) {
    frame::setMaxX(*right, width() - 10);
    frame::setY(*right, std::round(middle - right->height() / 2));
  }
  frame::setX(*imageView(), 15);
  frame::setY(*imageView(), std::round(middle - imageView()->height() / 2));
  const double left = textLeft();
  textLabel()->setFrame({left, 10, room_, title});
  subLabel_->setFrame({left, frame::maxY(*textLabel()), room_, sub});
  synopsisLabel_->setFrame(
      {left, frame::maxY(*subLabel_), width() - left - 10, synopsisHeight(synopsisLabel_->text())});
}
