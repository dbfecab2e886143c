#pragma once

#include "platform/base/notification_center.h"
#include "platform/views/text/font.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image.h"

// How a bar looks. A value: screens keep it, change the bar, and put it back.
struct BarLook {
  QColor background = white(0.976);
  Image backgroundImage;  // above the colour, stretched
  QColor tint = palette::tint();
  QColor titleColor = palette::text();
  Font titleFont = Font::boldSystem(17);
  bool showsLine = true;
};

// The look of all bars of one kind that have been given none of their own. When it changes, the bars on the
// screen follow before the next frame and others when they come back.
class DefaultBarLook {
 public:
  explicit DefaultBarLook(const QString& notification, const BarLook& look = {})
      : notification_(notification), look_(look) {}

  const BarLook& look() const { return look_; }
  void set(const BarLook& look) {
    look_ = look;
    ++version_;
    postNotification(notification_);
  }

  // For the bars.
  int version() const { return version_; }
  [[nodiscard]] Observation whenChanged(std::function<void()> block) const {
    return observe(notification_, [block = std::move(block)](const Notification&) { block(); });
  }

 private:
  const QString notification_;
  BarLook look_;
  int version_ = 0;
};
