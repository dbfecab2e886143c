#pragma once

#include "api/shell_screen.h"
#include "platform/base/timer.h"
#include "platform/objects/store_watch.h"
#include "platform/views/controllers/view_controller.h"
#include "protocol/session/session_context_delegate.h"
#include "ui_kit/navigation/sb_navigation_controller.h"

class Affiche;
class AffichePage;
class BarButtonItem;
class HtmlBodyTable;
class TQAlertView;

// An announcement with its pictures and attachments. Showing it marks it as read; the button in the bar gives
// the receipt.
class AffiCheDetailViewController : public ViewController,
                                    public ShellScreen,
                                    public pSBNavigationControllerDelegate {
 public:
  explicit AffiCheDetailViewController(Affiche& affiCheChat);

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

  bool holdsWork() const override;
  bool sbNavShouldPopViewControllerAnimated(SBNavigationController&, bool animated) override;

  HtmlBodyTable& tableView() const { return *tableView_; }

 private:
  std::shared_ptr<View> makeHead() const;
  void showReceiptState();
  void functionItemHandle();
  void sendReceipt();
  void endReceipt();

  Affiche& affiCheChat_;
  std::shared_ptr<HtmlBodyTable> tableView_;
  std::shared_ptr<AffichePage> page_;
  std::shared_ptr<BarButtonItem> replyItem_;
  StoreWatch receipts_;  // also those given on another device

  // The receipt on its way.
  SessionContextDelegate session_;
  quint32 transid_ = 0;
  Timer patience_;
  std::weak_ptr<TQAlertView> failure_;  // asks to send it again
  bool isReceiptTaken_ = false;         // on a full disk the store knows of it later
};
