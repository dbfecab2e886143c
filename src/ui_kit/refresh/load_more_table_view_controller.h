#pragma once

#include "ui_kit/lists/ios7_style_table_view_controller.h"

// A list that asks for more as soon as its footer comes into view, and for what is new when its header, if it
// has one, is pulled into view. A subclass overrides loadMore() and refresh(), and ends each with
// loadMoreCompleted() and refreshCompleted().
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

  // Stands above the first row, out of view.
  void setHeaderView(std::shared_ptr<View> view);
  // False while one is running.
  virtual bool refresh();
  virtual void refreshCompleted();
  // Keep it in view meanwhile.
  virtual void pinHeaderView();
  virtual void unpinHeaderView();

 private:
  std::shared_ptr<View> headerView_;
  std::shared_ptr<View> footerView_;
  bool canLoadMore_ = true;
  bool isLoadingMore_ = false;
  bool isRefreshing_ = false;
};
