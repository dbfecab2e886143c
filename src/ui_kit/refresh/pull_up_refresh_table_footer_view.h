#pragma once

#include "platform/views/controls/spinner.h"
#include "platform/views/text/label.h"

// "Load more" at the foot of a list that comes in pages. The list's screen shows the text and turns the
// spinner while a page is on its way; both are on at first.
class PullUpRefreshTableFooterView : public View {
 public:
  explicit PullUpRefreshTableFooterView(const QRectF& frame);

  const std::shared_ptr<Label>& infoLabel() const { return infoLabel_; }
  const std::shared_ptr<Spinner>& activityIndicator() const { return activityIndicator_; }

 private:
  std::shared_ptr<Label> infoLabel_ = std::make_shared<Label>();
  std::shared_ptr<Spinner> activityIndicator_ = std::make_shared<Spinner>(Spinner::Kind::kGray);
};
