#include "notices/announcements/affi_che_file_table_view_cell.h"

#include "notices/common/notice_look.h"
#include "platform/views/controls/button.h"

AffiCheFileTableViewCell::AffiCheFileTableViewCell(const QString& reuseIdentifier)
    : TableViewCell(CellStyle::kDefault, reuseIdentifier),
      fileImageView(std::make_shared<ImageView>(QRectF(10, 10, 30, 30))),
      fileNameLabel(std::make_shared<Label>(QRectF(50, 5, notice_look::page().width() - 125, 18))),
      fileTypeAndSize(std::make_shared<Label>(QRectF(50, 28, fileNameLabel->width(), 17))),
      fileButton(std::make_shared<Button>(QRectF(notice_look::page().width() - 70, 10, 60, 30))) {
  setSelectionStyle(CellSelectionStyle::kNone);
  fileNameLabel->setFont(Font::system(17));
  fileNameLabel->setLineBreak(LineBreak::kTruncateMiddle);
  fileNameLabel->setMinimumScale(0.75);
  fileNameLabel->setTextColor(Qt::black);
  fileTypeAndSize->setFont(Font::system(16));
  fileTypeAndSize->setTextColor(rgb(153, 153, 153));
  fileButton->setFont(Font::system(15));
  fileButton->setTitleColor(Qt::black);
  fileButton->setTitleColor(palette::secondaryText(), Control::kDisabled);
  fileButton->setCornerRadius(5);
  fileButton->setClipsToBounds(true);
  fileButton->setBorder(1, Qt::black);
  contentView()->addSubview(fileImageView);
  contentView()->addSubview(fileNameLabel);
  contentView()->addSubview(fileTypeAndSize);
  contentView()->addSubview(fileButton);
}
