#pragma once

#include "platform/views/controls/control.h"

// A dot for each page, the present one strong. A tap beside the middle goes one page on or back.
class PageDots : public Control {
 public:
  PageDots();
  explicit PageDots(const QRectF& frame);

  int numberOfPages() const { return numberOfPages_; }
  void setNumberOfPages(int pages);
  int currentPage() const { return currentPage_; }
  void setCurrentPage(int page);

  QSizeF sizeThatFits(const QSizeF& size) const override;
  void draw(QPainter& painter) override;

 protected:
  void endTracking(Touch& touch) override;

 private:
  int numberOfPages_ = 0;
  int currentPage_ = 0;
};
