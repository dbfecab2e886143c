#include "ui_kit/refresh/load_more_table_view_controller.h"

#include "platform/views/motion/animation.h"

LoadMoreTableViewController::LoadMoreTableViewController(TableStyle style)
    : IOS7StyleTableViewController(style) {
  events_.didScroll = [this](ScrollView& table) {
    if (!canLoadMore_ || isLoadingMore_ || !footerView_) return;
    if (table.contentSize().height() - table.bounds().bottom() < footerView_->height()) loadMore();
  };
  events_.didEndDragging = [this](ScrollView& table, bool) {
    if (headerView_ && table.contentOffset().y() <= -headerView_->height()) refresh();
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

void LoadMoreTableViewController::setHeaderView(std::shared_ptr<View> view) {
  if (headerView_) headerView_->removeFromSuperview();
  headerView_ = std::move(view);
  if (!headerView_) return;
  headerView_->setFrame({0, -headerView_->height(), tableView()->width(), headerView_->height()});
  tableView()->addSubview(headerView_);
}

bool LoadMoreTableViewController::refresh() {
  if (isRefreshing_) return false;
  isRefreshing_ = true;
  pinHeaderView();
  return true;
}

void LoadMoreTableViewController::refreshCompleted() {
  isRefreshing_ = false;
  unpinHeaderView();
}

void LoadMoreTableViewController::pinHeaderView() {
  if (headerView_) tableView()->setContentInset({0, headerView_->height(), 0, 0});
}

void LoadMoreTableViewController::unpinHeaderView() {
  animate({0.3}, [this] { tableView()->setContentInset({}); });
}
