#pragma once

#include "platform/views/editing/text_field.h"

// A field of a screen that asks for little: round, with a picture before the text, and outlined in the colour
// of the skin while somebody types.
class RoundTextField : public TextField {
 public:
  static constexpr double kHeight = 48;

  RoundTextField(const QString& picture, const QString& placeholder);

  void showTheme();
};
