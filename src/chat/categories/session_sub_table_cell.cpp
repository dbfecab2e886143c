#include "chat/categories/session_sub_table_cell.h"

#include "chat/conversations/row_texts.h"
#include "chat/conversations/titled_row.h"
#include "platform/views/lists/table_view_cell.h"
#include "platform/views/text/font.h"
#include "platform/views/text/text_layout.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image.h"
#include "platform/views/tree/image_view.h"
#include "store/conversations/base_chat.h"
#include "utilities/images.h"

SessionSubTableCell::SessionSubTableCell() : CustomCell(CellStyle::kSubtitle, kIdentifier) {
  setSeparatorInset(0);
  textLabel()->setFont(Font::system(18));
  textLabel()->setTextColor(white(25 / 255.0));
  textLabel()->setLineBreak(LineBreak::kTruncateMiddle);
  detailTextLabel()->setFont(Font::system(14));
  detailTextLabel()->setTextColor(white(25 / 255.0));
  timeLabel_->setFont(Font::system(12));
  timeLabel_->setTextColor(white(0.5));
  contentView()->addSubview(timeLabel_);
  setAccessoryView(std::make_shared<ImageView>(images::pngImageNamed("blue122/list_triangle")));
}

void SessionSubTableCell::setChat(const BaseChat& chat) {
  textLabel()->setText(row_texts::headingOfNotice(chat));
  detailTextLabel()->setText(row_texts::beginningOfNotice(chat));
  row_texts::showTime(chat, *timeLabel_);
  imageView()->setImage(chat.unReadNum() >= 1 ? images::pngImageNamed("blue122/new_icon") : Image());
  setNeedsLayout();
}

void SessionSubTableCell::layoutSubviews() {
  CustomCell::layoutSubviews();
  constexpr double kMark = 11;
  imageView()->setFrame({8, (height() - kMark) / 2, kMark, kMark});
  layOutTitledRow(*contentView(), 30, *textLabel(), *timeLabel_, *detailTextLabel());
}
