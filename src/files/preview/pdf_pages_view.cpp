#include "files/preview/pdf_pages_view.h"

#include "platform/base/operation_queue.h"
#include "platform/device/lifetime.h"
#include "platform/device/pdf/pdf_document.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/screen.h"

namespace {
constexpr double kGap = 6;
constexpr double kHighestPage = 16000;  // one that would be higher becomes narrower
constexpr double kTapZoom = 2.5;

// A letter is enlarged to twice its size on paper, and so is a plan, whose figures are no larger.
double mostZoom(const std::vector<QSizeF>& papers, double width) {
  double widest = 0;
  for (const QSizeF& paper : papers) widest = std::max(widest, paper.width());
  return std::clamp(2 * widest / width, 4.0, 30.0);
}
}  // namespace

class PdfPagesView::Page : public ImageView {
 public:
  using ImageView::ImageView;
  ~Page() override { giveUp(); }

  void show(const std::shared_ptr<PdfDocument>& document, int index, int pixels) {
    if (std::exchange(pixels_, pixels) == pixels) return;
    static auto* const queue = new OperationQueue("pdf pages", 1);
    giveUp();
    const auto done = lifetime_.onMain([this](const QImage& picture) { setImage(picture); });
    drawing_ = queue->add({}, [=](const Operation&) { done(document->render(index, pixels)); });
  }

 private:
  void giveUp() {
    if (const auto drawing = drawing_.lock()) drawing->cancel();
  }

  int pixels_ = 0;
  std::weak_ptr<Operation> drawing_;
  Lifetime lifetime_;
};

std::shared_ptr<PdfPagesView> PdfPagesView::make(const QRectF& frame, std::shared_ptr<PdfDocument> document,
                                                 const std::vector<QSizeF>& pageSizes) {
  const auto view = std::make_shared<PdfPagesView>(frame);
  PdfPagesView* const self = view.get();
  self->document_ = std::move(document);
  const double width = frame.width() - 2 * kGap;
  double y = kGap;
  for (const QSizeF& paper : pageSizes) {
    const double whole = paper.isEmpty() ? width : std::ceil(width * paper.height() / paper.width());
    const double height = std::min(whole, kHighestPage), shown = std::ceil(width * height / whole);
    self->frames_.emplace_back(kGap + (width - shown) / 2, y, shown, height);
    y += height + kGap;
  }
  self->sheets_ = std::make_shared<View>(QRectF(0, 0, frame.width(), y));
  self->addSubview(self->sheets_);
  self->setBackgroundColor(white(0.87));
  self->setContentSize({frame.width(), y});
  self->setAlwaysBounceVertical(true);
  self->setMaximumZoomScale(mostZoom(pageSizes, width));
  self->events_.viewForZooming = [self](ScrollView&) { return self->sheets_.get(); };
  self->events_.didZoom = [self](ScrollView&) { self->setNeedsLayout(); };
  self->events_.didEndZooming = [self](ScrollView&, View*, double scale) {
    self->sharpness_ = scale;
    self->setNeedsLayout();
  };
  self->setDelegate(delegateOf(self, &PdfPagesView::events_));
  const auto taps = std::make_shared<TapGestureRecognizer>();
  taps->addAction([self](GestureRecognizer& tap) { self->toggleZoom(tap.location(self->sheets_.get())); });
  taps->numberOfTapsRequired = 2;
  self->addGestureRecognizer(taps);
  return view;
}

void PdfPagesView::toggleZoom(const QPointF& point) {
  if (zoomScale() > 1) return setZoomScale(1, true);
  QRectF part(QPointF(), bounds().size() / kTapZoom);
  part.moveCenter(point);
  zoomToRect(part, true);
}

bool PdfPagesView::isDrawn() const {
  return !pages_.empty() &&
         std::ranges::none_of(pages_, [](const auto& entry) { return entry.second->image().isNull(); });
}

// Who can't read the small print makes the window larger.
void PdfPagesView::draw(QPainter&) {
  if (pixels_ < Screen::pixelsPerPoint()) setNeedsLayout();
}

void PdfPagesView::layoutSubviews() {
  ScrollView::layoutSubviews();
  pixels_ = Screen::pixelsPerPoint();
  if (frames_.empty()) return;
  const QRectF seen = convert(bounds(), sheets_.get());
  const auto pageAt = [this](double y) {
    const auto found = std::ranges::lower_bound(frames_, y, {}, &QRectF::bottom);
    return std::min(int(found - frames_.begin()), int(frames_.size()) - 1);
  };
  const int first = pageAt(seen.top() - seen.height() / 2), last = pageAt(seen.bottom() + seen.height() / 2);
  std::erase_if(pages_, [&](const auto& entry) {
    const bool isOut = entry.first < first || entry.first > last;
    if (isOut) entry.second->removeFromSuperview();
    return isOut;
  });
  for (int index = first; index <= last; ++index) {
    auto& page = pages_[index];
    if (!page) {
      page = std::make_shared<Page>(frames_[size_t(index)]);
      page->setBackgroundColor(Qt::white);
      sheets_->addSubview(page);
    }
    const double finest = std::sqrt(PdfDocument::kMostPixels * page->width() / page->height());
    page->show(document_, index, int(std::min(page->width() * pixels_ * sharpness_, finest)));
  }
  // Several may be in view: at the top the first one counts, at the end the last.
  const double way = sheets_->bounds().height() - seen.height();
  const double share = way > 0 ? std::clamp(seen.top() / way, 0.0, 1.0) : 0;
  if (didTurnToPage) didTurnToPage(pageAt(seen.top() + share * seen.height()) + 1);
}
