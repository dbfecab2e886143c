#include "app/login/account_table_cell.h"

#include "platform/views/controls/button.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "utilities/images.h"

AccountTableCell::AccountTableCell(CellStyle style, const QString& reuseIdentifier)
    : CustomCell(style, reuseIdentifier),
      deleteButton_(std::make_shared<Button>(QRectF(0, 0, height(), height()))) {
  setBackgroundColor(Qt::transparent);
  setBackgroundView(std::make_shared<View>());
  textLabel()->setBackgroundColor(Qt::transparent);
  textLabel()->setFont(Font::system(15));
  textLabel()->setHighlightedTextColor(rgb(72, 173, 236));
  // Somebody's accounts at two companies differ only behind the "@".
  textLabel()->setMinimumScale(0.7);
  textLabel()->setLineBreak(LineBreak::kTruncateMiddle);
  deleteButton_->setImage(images::pngImageNamed("blue122/close_icon"));
  setAccessoryView(deleteButton_);
}

void AccountTableCell::layoutSubviews() {
  deleteButton_->setFrame({0, 0, height(), height()});
  CustomCell::layoutSubviews();
  deleteButton_->setFrame({width() - height(), 0, height(), height()});
  QRectF text = textLabel()->frame();
  text.setRight(deleteButton_->frame().left());
  textLabel()->setFrame(text);
}
