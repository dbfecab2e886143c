#include "ui_kit/refresh/load_more_table_view_controller.h"

LoadMoreTableViewController::LoadMoreTableViewController(TableStyle style)
    : IOS7StyleTableViewController(style) {
  events_.didScroll = [this](ScrollView& table) {
    if (!canLoadMore_ || isLoadingMore_ || !footerView_) return;
    if (table.contentSize().height() - table.bounds().bottom() < footerView_->height()) loadMore();
  };
}

void LoadMoreTableViewController::setFooterView(std::shared_ptr<View> view) {
  footerView_ = std::move(view);
  tableView()->setTableFooterView(footerView_);
}

bool LoadMoreTableViewController::loadMore() {
  if (isLoadingMore_) return false;
  willBeginLoadingMore();
  isLoadingMore_ = true;
  return true;
}
