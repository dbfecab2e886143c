#include "ui_kit/ios7_style_table_view_controller.h"

#include "platform/views/phone.h"
#include "ui_kit/ios7_style_table_view.h"

std::shared_ptr<TableView> IOS7StyleTableViewController::makeTableView(TableStyle style) {
  return std::make_shared<IOS7StyleTableView>(Phone::shared().applicationFrame(), style);
}
