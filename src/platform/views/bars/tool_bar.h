#pragma once

#include "platform/views/bars/bar_look.h"
#include "platform/views/tree/view.h"

class BarButtonItem;
class ImageView;

// A row of items, usually at the lower edge.
class ToolBar : public View {
 public:
  using Items = std::vector<std::shared_ptr<BarButtonItem>>;

  explicit ToolBar(const QRectF& frame);
  ~ToolBar() override;

  void setLook(const BarLook& look);
  void setItems(const Items& items);

  void layoutSubviews() override;

 private:
  BarLook look_;
  Items items_;
  std::shared_ptr<ImageView> picture_;
  std::shared_ptr<View> line_;
};
