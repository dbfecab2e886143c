#include "feed/lists/cover_view.h"

#include "api/accountx.h"
#include "feed/lists/circle_header_view.h"
#include "platform/base/thread_manager.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "store/feed/cover_service.h"
#include "utilities/images.h"
#include "utilities/theme.h"

std::shared_ptr<CoverView> CoverView::withPersonId(qint64 personId, double width) {
  const auto view = std::make_shared<CoverView>();
  view->personId_ = personId;
  view->setFrame({0, CircleHeaderView::kHeight - width, width, width});
  view->setContentMode(ContentMode::kAspectFill);
  view->setClipsToBounds(true);
  view->setBackgroundColor(white(0.75));
  view->covers_ =
      observe(kDongtaiCoverDidChangeNotification, [self = view.get()](const Notification& notice) {
        if (notice.object.toLongLong() != self->personId_) return;
        self->path_.reset();
        self->refreshBackgroundImg();
      });
  view->refreshBackgroundImg();
  return view;
}

void CoverView::refreshBackgroundImg() {
  const QString path = CoverService::pathOf(personId_);
  if (std::exchange(path_, path) == path) return;
  if (path.isEmpty()) return show({});
  const auto picture = std::make_shared<QImage>();
  ThreadManager::executeInBackgroundWithBlock(
      [picture, path, side = int(width() * Phone::shared().scale)] { *picture = images::read(path, side); },
      [view = weak(this), picture, path] {
        if (const auto kept = view.lock(); kept && kept->path_ == path) kept->show(*picture);
      });
}

// The name and the way to the notices are white, and so may the picture be.
void CoverView::draw(QPainter& painter) {
  ImageView::draw(painter);
  const QRectF foot(0, height() - 70, width(), 70);
  QLinearGradient shade(foot.topLeft(), foot.bottomLeft());
  shade.setStops({{0, Qt::transparent}, {1, white(0, 0.35)}});
  painter.fillRect(foot, shade);
}

void CoverView::show(const QImage& picture) {
  const double side = width();
  double height = side;
  if (picture.isNull()) {
    const bool isOwn = personId_ == Accountx::currentAccount()->personId();
    setImage(themeImage(isOwn ? "blue122/colleague_bg_2" : "blue122/colleague_bg_1"));
  } else {
    setImage(picture);
    const double shrinking = std::min(1.0, side / std::max(picture.width(), picture.height()));
    height = std::clamp(picture.height() * shrinking, CircleHeaderView::kHeight, side);
  }
  setFrame({0, CircleHeaderView::kHeight - height, side, height});
}
