#pragma once

#include "api/shell_screen.h"
#include "ui_kit/lists/ios7_style_table_view_controller.h"

// The More tab: the way to the user's own profile, to all settings, and out.
class MoreSettingController final : public IOS7StyleTableViewController, public ShellScreen {
 public:
  static std::shared_ptr<MoreSettingController> make();

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void reloadRows() override;
  void reloadAvatars() override { reloadRows(); }
  void reloadPerson(qint64 personId) override;

 private:
  struct Row;
  std::vector<std::vector<Row>> rows() const;
  std::shared_ptr<TableViewCell> cellForRow(TableView& table, IndexPath path) const;
  std::shared_ptr<View> logoutView();

  bool isShowMail_ = false;
};
