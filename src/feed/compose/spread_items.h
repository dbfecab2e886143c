#pragma once

#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/tool_bar.h"
#include "platform/views/controls/button.h"

// The look of the feed's bars: buttons on light grey, with equal room between and beside them.
inline void spreadItems(ToolBar& bar, std::initializer_list<std::shared_ptr<Button>> buttons) {
  ToolBar::Items items{BarButtonItem::flexibleSpace()};
  for (const auto& button : buttons) {
    items.push_back(std::make_shared<BarButtonItem>(button));
    items.push_back(BarButtonItem::flexibleSpace());
  }
  bar.setLook({.background = rgb(243, 243, 243)});
  bar.setItems(items);
}
