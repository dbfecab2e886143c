#pragma once

#include "ui_kit/navigation/bug_bar_button_item.h"

// A bar item that its owner tells by a number.
class KTWBarButtonItem : public BugBarButtonItem {
 public:
  using BugBarButtonItem::BugBarButtonItem;

  qint64 KTWTag = 0;
};
