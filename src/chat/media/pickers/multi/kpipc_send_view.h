#pragma once

#include "platform/views/controls/control.h"

class Label;

// "Send", behind a round badge with the number of chosen photos.
class KPIPCSendView : public Control {
 public:
  KPIPCSendView();

  // In the grid the word is grey without a choice; the preview then sends the photo that it shows.
  void updateUIWithSelectedNum(int count);
  void updateUIWithSelectedNumForPreview(int count);

 private:
  const std::shared_ptr<Label> numLabel_, titleLabel_;
};
