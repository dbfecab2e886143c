#pragma once

#include "files/codes/result/scan_result.h"
#include "platform/views/controllers/view_controller.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/text/link_label.h"

struct ContactDraft;

// Shows a scanned text in the form that suits its kind, and offers what can be done with it. Numbers, mails
// and links go to the desktop as addresses whose parts are all escaped.
class ResultOfScanningController : public ViewController {
 public:
  explicit ResultOfScanningController(const QString& result);

  void viewDidLoad() override;

 private:
  void showTel();
  void showHttp();
  void showMessage(const QString& buttonTitle, const std::function<void()>& send);
  void showWifi();
  void showVCard();
  void showText();
  std::shared_ptr<TableViewCell> cardCell(TableView& table, int row) const;
  std::shared_ptr<ScrollView> addScrollView();

  void telPressed();
  void sendEmailPressed() const;
  void functionItemHandle() const;

  const ScanResult result_;
  QStringList vCardDataSource_;
  TableDataSource rows_;
  TableDelegate rowEvents_;
  LinkLabelDelegate links_;
};
