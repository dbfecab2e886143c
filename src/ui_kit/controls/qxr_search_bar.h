#pragma once

#include "platform/views/bars/search_bar.h"

// A search bar in flat grey that can be switched off. It is always as wide as the screen.
class QXRSearchBar : public SearchBar {
 public:
  explicit QXRSearchBar(const QRectF& frame);

  void setEnable(bool enable);
  const std::shared_ptr<View>& dimingView() const { return dimingView_; }

  void setFrame(const QRectF& frame) override;

 private:
  std::shared_ptr<View> dimingView_;  // covers the bar while it is off
};
