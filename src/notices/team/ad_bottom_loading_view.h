#pragma once

#include "notices/team/ad_loading_view.h"

class Label;

// The same pill with a word about new messages.
class AdBottomLoadingView : public AdLoadingView {
 public:
  explicit AdBottomLoadingView(const QRectF& frame);

  void layoutSubviews() override;

  const std::shared_ptr<Label> noticeMessageLabel;
};
