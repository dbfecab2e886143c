#include "chat/input/emoticons/page_dot_row.h"

#include "platform/views/scrolling/scroll_view.h"
#include "platform/views/tree/image_view.h"
#include "utilities/theme.h"

#include <cmath>

namespace {
constexpr double kTop = 144, kGap = 7;
}  // namespace

PageDotRow::PageDotRow(double width) : View(QRectF(0, kTop, width, kGap)) {
  setUserInteractionEnabled(false);
}

void PageDotRow::show(int pages, int current) {
  while (!subviews().empty()) subviews().back()->removeFromSuperview();
  for (int page = 0; page < pages; ++page) {
    const auto dot =
        std::make_shared<ImageView>(themeImage(page + 1 == current ? "phiz_page1" : "phiz_page2"));
    const double step = dot->width() + kGap;
    dot->setFrame({QPointF((width() - step * pages + kGap) / 2 + step * page, 0), dot->bounds().size()});
    addSubview(dot);
  }
}

int PageDotRow::pageOf(const ScrollView& pager, int pages) {
  return std::clamp(int(std::floor(pager.contentOffset().x() / pager.width() + 0.5)) + 1, 1, pages);
}
