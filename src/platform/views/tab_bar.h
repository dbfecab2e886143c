#pragma once

#include "platform/views/navigation_bar.h"

class TabBarItem;

// The row of tabs at the lower edge, 49 points high.
class TabBar : public View {
 public:
  using Items = std::vector<std::shared_ptr<TabBarItem>>;

  explicit TabBar(const QRectF& frame = {0, 0, 320, 49});
  ~TabBar() override;

  const BarLook& look() const { return look_; }
  void setLook(const BarLook& look);  // the tint is that of the selected tab
  void setItems(const Items& items);
  void setSelectedIndex(int index);
  std::function<void(int)> pressed;

  void layoutSubviews() override;

 private:
  class Tab;
  void showItem(size_t index);

  BarLook look_;
  Items items_;
  std::vector<std::shared_ptr<Tab>> tabs_;
  std::shared_ptr<View> line_;
  int selected_ = -1;
};
