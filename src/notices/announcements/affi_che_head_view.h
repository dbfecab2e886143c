#pragma once

#include "platform/views/text/label.h"

// Title, sender and time of an announcement.
class AffiCheHeadView : public View {
 public:
  explicit AffiCheHeadView(const QRectF& frame);

  // The view grows by the lines that the title needs.
  void setTitle(const QString& title);

  const std::shared_ptr<Label> titleLabel, sender, name, sendTime, time;

 private:
  std::shared_ptr<Label> addLabel(const QRectF& frame);
};
