#pragma once

#include "settings/common/server_settings_controller.h"

class TimePeriodSheet;

// How new messages are told: sound and vibration here, the quiet hours and the push text at the server.
class MessageNoticeController : public ServerSettingsController {
 public:
  MessageNoticeController() : ServerSettingsController({.valueSize = 13}) {}

  void viewDidLoad() override;
  void viewWillDisappear(bool animated) override;

 private:
  RowSections sections() override;
  RowSection night();
  void choosePeriod(int startHour, int endHour);

  std::weak_ptr<TimePeriodSheet> sheet_;
};
