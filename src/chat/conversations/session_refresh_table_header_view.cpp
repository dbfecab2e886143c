#include "chat/conversations/session_refresh_table_header_view.h"

#include "platform/views/tree/image_view.h"
#include "utilities/images.h"

SessionRefreshTableHeaderView::SessionRefreshTableHeaderView(const QRectF& frame) : View(frame) {
  setAutoresizing(kFlexibleWidth);
  constexpr double kAboveLowerEdge = 45;
  const auto logo = std::make_shared<ImageView>(images::pngImageNamed("blue122/news_logo_3"));
  const QSizeF size = logo->bounds().size();
  logo->setFrame({{(width() - size.width()) / 2, height() - kAboveLowerEdge}, size});
  logo->setAutoresizing(kFlexibleLeftMargin | kFlexibleRightMargin);
  addSubview(logo);
}
