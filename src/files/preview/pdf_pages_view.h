#pragma once

#include "platform/views/scrolling/scroll_view.h"

#include <map>

class PdfDocument;

// The pages of a PDF below each other; a pinch or a double tap enlarges them. Those in view are drawn on a
// worker, and again after a zoom.
class PdfPagesView : public ScrollView {
 public:
  static std::shared_ptr<PdfPagesView> make(const QRectF& frame, std::shared_ptr<PdfDocument> document,
                                            const std::vector<QSizeF>& pageSizes);
  using ScrollView::ScrollView;

  std::function<void(int page)> didTurnToPage;  // counted from 1
  bool isDrawn() const;                         // all that is in view

  void layoutSubviews() override;
  void draw(QPainter& painter) override;

 protected:
  void offsetDidChange() override { setNeedsLayout(); }

 private:
  class Page;
  void toggleZoom(const QPointF& point);

  std::shared_ptr<PdfDocument> document_;
  std::vector<QRectF> frames_;  // in `sheets_`
  std::shared_ptr<View> sheets_;
  std::map<int, std::shared_ptr<Page>> pages_;
  ScrollDelegate events_;
  double sharpness_ = 1;  // the zoom for which pages are drawn
  double pixels_ = 0;     // a point of the window has, as they are drawn
};
