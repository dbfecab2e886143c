#include "ui_kit/lists/ios7_style_table_view.h"

#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"

IOS7StyleTableView::IOS7StyleTableView(const QRectF& frame, TableStyle style) : TableView(frame, style) {
  setAutoresizing(kFlexibleWidth | kFlexibleHeight);
  setSectionIndexBackgroundColor(Qt::transparent);
  setSectionIndexColor(Qt::black);
  if (style != TableStyle::kGrouped) return;
  const double width = Phone::shared().applicationFrame().width();
  setBackgroundColor(white(245 / 255.0));
  setSectionHeaderHeight(10);
  setSectionFooterHeight(10);
  setTableHeaderView(std::make_shared<View>(QRectF(0, 0, width, 15)));
  setTableFooterView(std::make_shared<View>(QRectF(0, 0, width, 5)));
}
