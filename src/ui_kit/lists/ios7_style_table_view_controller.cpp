#include "ui_kit/lists/ios7_style_table_view_controller.h"

#include "platform/views/tree/phone.h"
#include "ui_kit/lists/ios7_style_table_view.h"

std::shared_ptr<TableView> IOS7StyleTableViewController::makeTableView(TableStyle style) {
  return std::make_shared<IOS7StyleTableView>(Phone::shared().applicationFrame(), style);
}
