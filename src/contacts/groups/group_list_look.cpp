#include "contacts/groups/group_list_look.h"

#include "platform/base/localized.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/other_bussiness.h"
#include "utilities/images.h"

void group_list_look::dress(TableView& table, double rowHeight) {
  table.setBackgroundColor(white(245 / 255.0));
  table.setTableFooterView(std::make_shared<View>());
  table.setRowHeight(rowHeight);
}

void group_list_look::style(Label& label, double fontSize, const QColor& color) {
  label.setFont(Font::system(fontSize));
  label.setTextColor(color);
  label.setHighlightedTextColor(color);
}

std::shared_ptr<View> group_list_look::placeholder(const QString& textKey, const QString& imageName) {
  const Phone& phone = Phone::shared();
  const auto view = OtherBussiness::getNoRecordViewWithTitle(
      localized(textKey), images::pngImageNamed(imageName), phone.applicationFrame().width());
  view->setCenter(
      {phone.size.width() / 2, phone.size.height() / 2 - phone.navigationBarHeight - phone.statusBarHeight});
  view->setHidden(true);
  return view;
}
