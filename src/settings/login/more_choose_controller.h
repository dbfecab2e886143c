#pragma once

#include "api/accountx.h"
#include "ui_kit/alerts/tq_alert_view.h"
#include "ui_kit/lists/ios7_style_table_view_controller.h"

// Settings of the login, before anybody is signed in: three switches, and where the servers are asked for.
// All of them are stored at once and go for every account.
class MoreChooseController : public IOS7StyleTableViewController {
 public:
  // The account tells which host is used when the user has set none.
  static std::shared_ptr<MoreChooseController> withAccount(Accountx::Ptr account);

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;

 private:
  explicit MoreChooseController(Accountx::Ptr account);

  std::shared_ptr<TableViewCell> cellForRow(TableView& table, IndexPath path);
  void showValue(TableViewCell& cell, const QString& value);
  void selectRow(TableView& table, IndexPath path);
  void reset();

  const Accountx::Ptr account_;
  TQAlertViewDelegate resetAnswer_;
};
