#pragma once

#include "api/shell_screen.h"
#include "platform/views/controllers/view_controller.h"
#include "ui_kit/navigation/sb_navigation_controller.h"

class HtmlBodyTable;
class OAMsg;

// A notice of the office system: subject, sender, time and text. Showing it marks it as read.
class OAMessageDetailViewController : public ViewController,
                                      public ShellScreen,
                                      public pSBNavigationControllerDelegate {
 public:
  explicit OAMessageDetailViewController(OAMsg& oaChat) : oaChat_(oaChat) {}

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;

  bool holdsWork() const override;
  bool sbNavShouldPopViewControllerAnimated(SBNavigationController&, bool) override;

  HtmlBodyTable& tableView() const { return *tableView_; }

 private:
  std::shared_ptr<View> makeHeader() const;

  OAMsg& oaChat_;
  std::shared_ptr<HtmlBodyTable> tableView_;
};
