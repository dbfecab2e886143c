#pragma once

#include "settings/common/server_settings_controller.h"

class OnlineListVo;

// Security and privacy: other devices, the pattern lock, the clean-up, and whether recent messages are
// fetched.
class SafeAndSecretController : public ServerSettingsController {
 public:
  SafeAndSecretController();

  void viewDidLoad() override;
  void viewWillDisappear(bool animated) override;

 private:
  RowSections sections() override;
  void setingIsAlline(bool allowsSeveral);
  void signOutComputers(const OnlineListVo& sessions);
  void signalPassSetting();

  // The list of sessions is also asked for at every return to the program; only the answer to the user's own
  // switch signs anybody out.
  bool awaitsSessions_ = false;
  Observation lockRemoval_;
};
