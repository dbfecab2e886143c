#pragma once

#include "platform/views/bars/bar_look.h"
#include "platform/views/tree/view.h"

class TabBarItem;

// The row of tabs at the lower edge, 49 points high.
class TabBar : public View {
 public:
  using Items = std::vector<std::shared_ptr<TabBarItem>>;

  explicit TabBar(const QRectF& frame = {0, 0, 320, 49});
  ~TabBar() override;

  // The tint is that of the selected tab, the title's colour that of the others.
  static DefaultBarLook& defaultLook();
  void setItems(const Items& items);
  void setSelectedIndex(int index);
  std::function<void(int)> pressed;

  void layoutSubviews() override;
  void didMoveToWindow() override;

 private:
  class Tab;
  void showItem(size_t index);
  void applyLook(const BarLook& look);

  BarLook look_;
  int defaultVersion_ = 0;
  Observation defaultChanges_;
  Items items_;
  std::vector<std::shared_ptr<Tab>> tabs_;
  std::shared_ptr<View> line_;
  int selected_ = -1;
};
