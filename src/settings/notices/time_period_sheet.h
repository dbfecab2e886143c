#pragma once

#include "platform/views/controls/wheel_picker.h"

class OverlayWindow;

// Two wheels that slide up from the lower edge, for a period in whole hours: its start from 0 to 23, its end
// from 1 to 24. It may run over midnight, and lasts at least an hour. The sheet keeps itself alive while it
// is open.
class TimePeriodSheet : public View {
 public:
  using Chosen = std::function<void(int startHour, int endHour)>;
  using View::View;

  // `chosen` doesn't run when the sheet is cancelled.
  static std::shared_ptr<TimePeriodSheet> show(int startHour, int endHour, Chosen chosen);
  void dismiss();

  const std::shared_ptr<WheelPicker>& picker() const { return picker_; }
  static QString hourText(int hour);  // "07:00"

  void touchesEnded(Touch& touch) override;

 private:
  void build();
  void addButton(double x, const QString& key, void (TimePeriodSheet::*action)());
  void confirm();

  Chosen chosen_;  // until the sheet begins to go
  WheelPickerDelegate hours_;
  std::shared_ptr<OverlayWindow> window_;
  std::shared_ptr<View> panel_;
  std::shared_ptr<WheelPicker> picker_;
};
