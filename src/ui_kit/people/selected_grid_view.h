#pragma once

#include "platform/objects/store_watch.h"
#include "platform/views/lists/grid_view.h"

class YWSelectedManager;

// The strip along the lower edge of a picker, which shows who is chosen. A tap on a picture gives that person
// up.
class SelectedGridView : public GridView {
 public:
  static constexpr double kHeight = 49;

  // At the bottom of a view of that size.
  SelectedGridView(const QSizeF& around, const std::shared_ptr<YWSelectedManager>& manager);

  std::function<void()> didDeselect;

 private:
  void didTap(int item);

  const std::weak_ptr<YWSelectedManager> manager_;
  const std::shared_ptr<GridDelegate> answers_ = std::make_shared<GridDelegate>();
  StoreWatch pictures_;
};
