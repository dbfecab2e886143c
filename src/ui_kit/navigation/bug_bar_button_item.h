#pragma once

#include "platform/views/bars/bar_button_item.h"

// The item of the program's navigation bars; screens derive their own from it.
class BugBarButtonItem : public BarButtonItem {
 public:
  using BarButtonItem::BarButtonItem;
};
