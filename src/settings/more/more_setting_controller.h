#pragma once

#include "api/router.h"
#include "api/shell_screen.h"
#include "platform/base/notification_center.h"
#include "ui_kit/navigation/session_screen.h"
#include "ui_kit/rows/rows_view_controller.h"

// The More tab: the way to the user's own profile, to all settings, and out.
class MoreSettingController final : public SessionScreen<RowsViewController>, public ShellScreen {
 public:
  MoreSettingController();

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void reloadAvatars() override { refresh(); }
  void reloadPerson(qint64 personId) override;

 private:
  RowSections sections() override;
  Row rowTo(const router::Route<>& route, const QString& titleKey);

  Observation avatars_;
};
