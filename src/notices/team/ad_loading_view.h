#pragma once

#include "platform/views/controls/spinner.h"

// A dark pill with a spinner, while older messages are on their way.
class AdLoadingView : public View {
 public:
  explicit AdLoadingView(const QRectF& frame);

  void layoutSubviews() override;

  const std::shared_ptr<View> loadingViewBackgroundView;
  const std::shared_ptr<Spinner> activityView;
};
