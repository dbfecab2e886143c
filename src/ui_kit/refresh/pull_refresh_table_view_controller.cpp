#include "ui_kit/refresh/pull_refresh_table_view_controller.h"

#include "platform/base/localized.h"
#include "platform/views/controls/spinner.h"
#include "platform/views/motion/animation.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"

#include <cmath>

PullRefreshTableViewController::PullRefreshTableViewController(TableStyle style)
    : TableViewController(style),
      textPull(localized("上拉刷新")),
      textRelease(localized("释放开始刷新")),
      textLoading(localized("加载更多")),
      textNoMore(localized("没有更多内容了")) {
  events_.willBeginDragging = [this](ScrollView&) { isDragging_ = isDragging_ || !isLoading_; };
  events_.didScroll = [this](ScrollView& table) { scrolled(table); };
  events_.didEndDragging = [this](ScrollView& table, bool) {
    if (isLoading_ || !hasMore) return;
    isDragging_ = false;
    if (overhang(table) <= -refreshHeaderHeight && table.contentOffset().y() > 0) startLoading();
  };
}

void PullRefreshTableViewController::viewDidLoad() {
  TableViewController::viewDidLoad();
  addPullToRefreshFooter();
}

void PullRefreshTableViewController::addPullToRefreshFooter() {
  const double width = Phone::shared().applicationFrame().width();
  const double high = refreshHeaderHeight;
  refreshFooterView_ = std::make_shared<View>(QRectF(0, tableView()->contentSize().height(), width, high));
  refreshLabel_ = std::make_shared<Label>(QRectF(0, 0, width, high));
  refreshLabel_->setFont(Font::boldSystem(12));
  refreshLabel_->setAlignment(TextAlignment::kCenter);
  refreshArrow_ =
      std::make_shared<ImageView>(QRectF(std::floor((high - 27) * 0.5), std::floor(high - 44) * 0.5, 27, 44));
  refreshSpinner_ = std::make_shared<Spinner>(Spinner::Kind::kGray);
  refreshSpinner_->setFrame({std::floor(std::floor(high - 20) * 0.5), std::floor((high - 20) * 0.5), 20, 20});
  refreshFooterView_->addSubview(refreshLabel_);
  refreshFooterView_->addSubview(refreshArrow_);
  refreshFooterView_->addSubview(refreshSpinner_);
  tableView()->addSubview(refreshFooterView_);
}

double PullRefreshTableViewController::overhang(const ScrollView& table) const {
  const double bottom = table.contentOffset().y() + table.height() - table.contentInset().bottom();
  return table.contentSize().height() - bottom;
}

void PullRefreshTableViewController::turnArrow(bool isUpsideDown) {
  refreshArrow_->setTransform(isUpsideDown ? QTransform().rotate(180) : QTransform());
}

void PullRefreshTableViewController::scrolled(ScrollView& table) {
  if (!hasContent || !refreshFooterView_) return;
  if (isLoading_) {
    // The strip stays in view below the last row.
    if (table.contentOffset().y() > 0) table.setContentInset({0, 0, 0, refreshHeaderHeight});
    return;
  }
  if (!hasMore) {
    refreshLabel_->setText(textNoMore);
    refreshArrow_->setHidden(true);
    return;
  }
  const double over = overhang(table);
  if (!isDragging_ || over > 0) return;
  animate({}, [&] {
    const bool isFar = over <= -refreshHeaderHeight;
    refreshArrow_->setHidden(false);
    refreshLabel_->setText(isFar ? textRelease : textPull);
    turnArrow(isFar);
  });
}

void PullRefreshTableViewController::startLoading() {
  isLoading_ = true;
  animate({0.3}, [this] {
    tableView()->setContentInset({0, refreshHeaderHeight, 0, 0});
    refreshLabel_->setText(textLoading);
    refreshArrow_->setHidden(true);
    refreshSpinner_->startAnimating();
  });
  refresh();
}

void PullRefreshTableViewController::refresh() {
  end_ = Timer::once(2, [this] { stopLoading(); });
}

void PullRefreshTableViewController::stopLoading() {
  isLoading_ = false;
  tableView()->setContentInset({});
  turnArrow(false);
  if (hasContent) {
    refreshLabel_->setText(hasMore ? textPull : textNoMore);
    refreshArrow_->setHidden(!hasMore);
  }
  tableView()->layoutIfNeeded();  // its rows may have been loaded anew just now
  refreshFooterView_->setFrame(
      {0, tableView()->contentSize().height(), refreshFooterView_->width(), refreshHeaderHeight});
  refreshSpinner_->stopAnimating();
}
