#pragma once

#include "platform/views/tree/view.h"

class Label;
class Spinner;

// Says at the end of a list that more is being loaded.
class LodingView : public View {
 public:
  LodingView();

  const std::shared_ptr<Spinner>& indicatorView() const { return indicatorView_; }

 private:
  std::shared_ptr<Spinner> indicatorView_;
};
