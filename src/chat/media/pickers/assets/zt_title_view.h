#pragma once

#include "platform/views/text/label.h"

// A plain title for the navigation bar, as wide as its text and 220 points at most.
class ZT_TitleView : public Label {
 public:
  ZT_TitleView();
  void setTitleString(const QString& title);  // an empty one changes nothing
};
