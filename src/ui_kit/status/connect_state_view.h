#pragma once

#include "platform/base/notification_center.h"
#include "platform/base/timer.h"
#include "platform/views/tree/view.h"

#include <optional>

class ImageView;
class Label;

// Tells in the navigation bar how things stand with the message server: a turning ring and a word, and
// nothing once it is connected. Size it with sizeToFit() once; the word may reach beyond it.
class ConnectStateView : public View {
 public:
  ConnectStateView();

  // A SessionContext::State. Being connected and being cut off show only two seconds after the last change,
  // so that a short interruption doesn't flicker.
  void setConnectState(int state);
  int connectState() const { return connectState_; }

  QSizeF sizeThatFits(const QSizeF& size) const override;

 private:
  void show(int state);
  void turn(bool turns);

  std::shared_ptr<ImageView> loadingView_;
  std::shared_ptr<Label> label_;
  Timer rotation_;
  std::optional<double> lastDate_;  // of the last change, by the uptime
  int connectState_ = 0;
  Observation background_, foreground_;
};
