#pragma once

#include "platform/base/delegate.h"
#include "platform/base/timer.h"
#include "platform/views/scrolling/scroll_view.h"

#include <optional>

class ImageView;
class Label;
class UVARefreshTableHeaderView;

struct UVARefreshTableHeaderDelegate {
  // Pulled far enough and let go: start the refresh. It ends with ...DidFinishedLoading().
  std::function<void(UVARefreshTableHeaderView&)> didTriggerRefresh;
  std::function<void()> doneLoadingTableViewData;                       // right after the trigger
  std::function<bool(UVARefreshTableHeaderView&)> dataSourceIsLoading;  // else no
  // Seconds since 1970; without an answer no time is shown.
  std::function<std::optional<double>(UVARefreshTableHeaderView&)> dataSourceLastUpdated;
};

// "Pull down to refresh", above the first row of a table: give it the frame (0, -height, width, height), add
// it to the table, and forward the table's scrolling to it. The logo fills with white as the table is pulled.
class UVARefreshTableHeaderView : public View {
 public:
  enum State { kPulling = 0, kNormal = 1, kLoading = 2, kSucceeded = 3, kFailed = 4 };

  explicit UVARefreshTableHeaderView(const QRectF& frame);

  std::weak_ptr<UVARefreshTableHeaderDelegate> delegate;

  void uvaRefreshScrollViewDidScroll(ScrollView& scroll);
  void uvaRefreshScrollViewDidEndDragging(ScrollView& scroll);
  void uvaRefreshScrollViewDataSourceDidFinishedLoading(ScrollView& scroll);
  // Shows for a second how it went.
  void uvaRefreshScrollViewDataSourceDidFinishedLoading(ScrollView& scroll, bool succeeded);

  State state() const { return state_; }
  void setState(State state);
  void refreshLastUpdatedDate();
  void setLastUpdatedDate(double since1970);
  const std::shared_ptr<Label>& lastUpdatedLabel() const { return lastUpdatedLabel_; }
  double whiteHeight() const { return logoMask_->height(); }

 private:
  std::shared_ptr<Label> addLabel(View& parent, const QRectF& frame, bool isBold);
  bool isRefreshing() {
    return ask(delegate, &UVARefreshTableHeaderDelegate::dataSourceIsLoading, false, *this);
  }
  void setWhiteHeight(double height);
  void startAnimationLogo();
  void showOutcome(const QString& text, const QString& mark);

  std::shared_ptr<ImageView> logo_;
  std::shared_ptr<View> logoMask_;  // white, in the shape of the logo
  std::shared_ptr<Label> statusLabel_, lastUpdatedLabel_;
  std::shared_ptr<View> endView_;
  std::shared_ptr<ImageView> endStateImage_;
  std::shared_ptr<Label> endStateLabel_;
  Timer logoAnimationTimer_;
  double logoAnimationVector_ = 0;
  State state_ = kNormal;
};
