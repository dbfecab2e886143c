#pragma once

#include "platform/base/notification_center.h"
#include "ui_kit/navigation/session_screen.h"
#include "ui_kit/rows/rows_view_controller.h"
#include "ui_kit/status/pending_request.h"
#include "utilities/data_util.h"

// Rows with settings that the server keeps. They show what is stored, and only the server's answer changes
// that: a switch whose change is refused, lost or never answered slides back.
class ServerSettingsController : public SessionScreen<RowsViewController> {
 public:
  explicit ServerSettingsController(const RowLook& look);

  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

 protected:
  void change(const QList<ContactConf>& items);
  // The same; without a network it only says so.
  void changeWithNetwork(const QList<ContactConf>& items);

 private:
  Observation answers_;
  PendingRequest request_;
};
