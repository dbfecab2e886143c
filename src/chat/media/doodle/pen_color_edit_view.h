#pragma once

#include "chat/media/doodle/doodle_popup.h"

#include <array>

class PenColorEditView;

struct pPenColorEditViewDelegate {
  std::function<void(PenColorEditView&, int index)> pickIndex;
};

// The nine colours of the pen, with a mark on the chosen one.
class PenColorEditView : public DoodlePopup {
 public:
  PenColorEditView() : DoodlePopup({136, 136}) {}

  std::weak_ptr<pPenColorEditViewDelegate> delegate;
  static const std::array<QColor, 9> colorsArray;

  void showFromView(const View& button, int colorIndex);
  int selectedIndex() const { return selectedIndex_; }
  void touchesEnded(Touch& touch) override;
  void draw(QPainter& painter) override;

 private:
  int selectedIndex_ = 0;
};
