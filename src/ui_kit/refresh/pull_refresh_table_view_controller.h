#pragma once

#include "platform/base/timer.h"
#include "platform/views/controllers/table_view_controller.h"

class ImageView;
class Label;
class Spinner;

// A list that loads more when it is pulled up beyond its last row and let go. A subclass sets
// `refreshHeaderHeight` before it loads, keeps `hasContent` and `hasMore` true to its rows, and overrides
// refresh(), which ends with stopLoading().
class PullRefreshTableViewController : public TableViewController {
 public:
  explicit PullRefreshTableViewController(TableStyle style = TableStyle::kPlain);

  QString textPull, textRelease, textLoading, textNoMore;
  bool hasMore = true;
  bool hasContent = false;
  double refreshHeaderHeight = 0;  // of the strip below the rows; as far it has to be pulled
  bool isLoading() const { return isLoading_; }

  const std::shared_ptr<View>& refreshFooterView() const { return refreshFooterView_; }

  void viewDidLoad() override;
  void startLoading();
  virtual void refresh();
  void stopLoading();

 private:
  void addPullToRefreshFooter();
  // How far the last row's lower edge lies below that of the view; negative when it is pulled up.
  double overhang(const ScrollView& table) const;
  void scrolled(ScrollView& table);
  void turnArrow(bool isUpsideDown);

  std::shared_ptr<View> refreshFooterView_;
  std::shared_ptr<Label> refreshLabel_;
  std::shared_ptr<ImageView> refreshArrow_;
  std::shared_ptr<Spinner> refreshSpinner_;
  Timer end_;
  bool isDragging_ = false;
  bool isLoading_ = false;
};
