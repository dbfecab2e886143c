#pragma once

#include "platform/base/delegate.h"
#include "platform/views/tree/view.h"

#include <QString>

class WheelPicker;

struct WheelPickerDelegate {
  std::function<int(WheelPicker&)> numberOfWheels;  // else 1
  std::function<int(WheelPicker&, int wheel)> numberOfRows;
  std::function<QString(WheelPicker&, int wheel, int row)> titleForRow;
  std::function<double(WheelPicker&, int wheel)> widthOfWheel;         // else all take an equal part
  std::function<void(WheelPicker&, int wheel, int row)> didSelectRow;  // by the user, at rest
};

// Wheels side by side, each turned by a drag, the mouse wheel or a tap until the wanted row stands in the
// middle.
class WheelPicker : public View {
 public:
  static constexpr double kHeight = 216;
  static constexpr double kRowHeight = 34;

  explicit WheelPicker(const QRectF& frame);
  ~WheelPicker() override;

  void setDelegate(std::weak_ptr<WheelPickerDelegate> delegate);
  void reload();
  int numberOfWheels() const { return static_cast<int>(wheels_.size()); }
  int selectedRow(int wheel) const;
  void selectRow(int wheel, int row, bool animated = false);
  void setShowsSelectionIndicator(bool shows);

  QSizeF sizeThatFits(const QSizeF& size) const override { return {size.width(), kHeight}; }
  void layoutSubviews() override;
  void draw(QPainter& painter) override;

 private:
  class Wheel;
  std::weak_ptr<WheelPickerDelegate> delegate_;
  std::vector<std::shared_ptr<Wheel>> wheels_;
  bool showsIndicator_ = true;
};
