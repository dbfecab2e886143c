#pragma once

#include "ui_kit/lists/ios7_style_table_view_controller.h"

// A list that asks for more as soon as its footer comes into view. A subclass overrides loadMore(), and ends
// each load with loadMoreCompleted().
class LoadMoreTableViewController : public IOS7StyleTableViewController {
 public:
  explicit LoadMoreTableViewController(TableStyle style);

  const std::shared_ptr<View>& footerView() const { return footerView_; }
  void setFooterView(std::shared_ptr<View> view);
  bool canLoadMore() const { return canLoadMore_; }
  virtual void setCanLoadMore(bool can) { canLoadMore_ = can; }

  // False while a load is running.
  virtual bool loadMore();
  virtual void willBeginLoadingMore() {}
  virtual void loadMoreCompleted() { isLoadingMore_ = false; }

 private:
  std::shared_ptr<View> footerView_;
  bool canLoadMore_ = true;
  bool isLoadingMore_ = false;
};
