#pragma once

#include "platform/views/text/label.h"

class AdMessage;

// The time above a message of the service team.
class AdTimePill : public Label {
 public:
  explicit AdTimePill(double fontSize = 13, double height = 20);

  // Hidden for a message that shows no time. Gives the height at which the message begins.
  double showTimeOf(const AdMessage& message);
};
