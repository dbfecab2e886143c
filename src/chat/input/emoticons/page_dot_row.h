#pragma once

#include "platform/views/tree/view.h"

class ScrollView;

// The dots below a grid of emoticons, one for each page.
class PageDotRow : public View {
 public:
  explicit PageDotRow(double width);

  // Also after a change of the skin. Pages count from 1.
  void show(int pages, int current);
  // The page whose middle has come into view.
  static int pageOf(const ScrollView& pager, int pages);
};
