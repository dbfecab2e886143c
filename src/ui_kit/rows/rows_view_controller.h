#pragma once

#include "ui_kit/lists/ios7_style_table_view_controller.h"
#include "ui_kit/rows/row.h"

#include <map>

class Switch;

// A screen that is a short list of titles, values, switches and actions. It says what it shows and is asked
// anew whenever it comes into view or calls refresh():
//
//   RowSections GroupInfo::sections() {
//     RowSection about{{{.title = "群名称", .value = group_->name(), .action = [this] { rename(); }}}};
//     if (mayAdd()) about.rows.push_back({.title = "添加成员", .action = [this] { addMembers(); }});
//     RowSection hints{.note = "关闭群会话消息提示信息"};
//     hints.rows = {{.title = "群消息提醒", .isOn = hints_, .toggled = [this](bool on) { hint(on); }}};
//     return {about, hints};
//   }
//
// The closures end with the screen and may capture `this`. Buttons below the rows and pictures above them are
// the table's footer and header views. Main thread.
class RowsViewController : public IOS7StyleTableViewController {
 public:
  explicit RowsViewController(const RowLook& look = {}, TableStyle style = TableStyle::kGrouped);

  void refresh();

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;

 protected:
  virtual RowSections sections() = 0;

 private:
  const Row& rowAt(IndexPath path) const;
  std::shared_ptr<TableViewCell> cellForRow(IndexPath path);
  std::shared_ptr<View> accessoryOf(const Row& row);
  std::shared_ptr<Switch> switchOf(const Row& row);
  double footerHeight(int section) const;

  const RowLook look_;
  RowSections shown_;
  // By title. They outlast a refresh, so that one that is turning goes on, and one that is refused slides
  // back.
  std::map<QString, std::shared_ptr<Switch>> switches_;
};
