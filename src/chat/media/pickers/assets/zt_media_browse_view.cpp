#include "chat/media/pickers/assets/zt_media_browse_view.h"

#include "chat/media/paging/flying_picture.h"
#include "chat/media/paging/page_taps.h"
#include "chat/media/pickers/assets/bottom_bar.h"
#include "chat/media/pickers/assets/zt_media_cell.h"
#include "platform/base/notification_center.h"
#include "platform/views/motion/animation.h"
#include "platform/views/touches/touch.h"

#include <QKeyEvent>

std::shared_ptr<ZT_MediaBrowseView> ZT_MediaBrowseView::withItems(std::vector<PhotoAsset> items) {
  if (items.empty()) return nullptr;
  const auto browser = std::make_shared<ZT_MediaBrowseView>();
  browser->items_ = std::move(items);
  browser->setupSubViews();
  return browser;
}

void ZT_MediaBrowseView::setupSubViews() {
  setClipsToBounds(true);
  pages_.makePage = [this] {
    const auto cell = std::make_shared<ZT_MediaCell>(weak(this));
    cell->didLoad = [self = weak(this)] {
      const auto kept = self.lock();
      if (kept && kept->flying_) kept->flying_->setImage(kept->currentCell()->picture().image());
    };
    return cell;
  };
  pages_.configurePage = [this](ZoomingPage& page) {
    static_cast<ZT_MediaCell&>(page).setItem(items_[page.index]);
    // The grid keeps in step, and its thumbnail stands in until the picture has been read.
    if (const auto thumbnail = thumbnail_(items_[page.index])) {
      page.setPicture(ShownPicture::of(thumbnail->image().pixels()));
    }
  };
  pages_.willLeavePage = [this] { currentCell()->pauseAndResetPlayer(); };
  pages_.didStartViewingPage = [this](int index) {
    for (const auto& page : pager_->visiblePages()) {
      if (page->index != index) static_cast<ZT_MediaCell&>(*page).pauseAndResetPlayer();
    }
  };
  pager_ = std::make_shared<PhotoPager>(delegateOf(this, &ZT_MediaBrowseView::pages_), 0);
  addSubview(pager_);

  taps_.shouldReceiveTouch = [](GestureRecognizer&, Touch& touch) {
    return !dynamic_cast<BottomBar*>(touch.view()) && !touch.view()->enclosing<BottomBar>();
  };
  addPageTaps(*this, this, &ZT_MediaBrowseView::singleTap, &ZT_MediaBrowseView::doubleTap,
              delegateOf(this, &ZT_MediaBrowseView::taps_));
}

ZT_MediaCell* ZT_MediaBrowseView::currentCell() const { return pager_->currentPage<ZT_MediaCell>(); }

void ZT_MediaBrowseView::presentCellImageAtIndex(int index, Thumbnail thumbnail, View& container,
                                                 bool animated, std::function<void()> completion) {
  thumbnail_ = std::move(thumbnail);
  setFrame(container.bounds());
  setBackgroundColor(Qt::black);
  container.addSubview(ref(this));
  pager_->setArea(bounds());
  pager_->reloadData(int(items_.size()), index);
  pager_->setHidden(true);

  const auto to = FlyingPicture::placeOf(*currentCell()->photoImageView(), *this);
  const auto from = thumbnail_(items_[currentPage()]);
  flying_ = std::make_shared<FlyingPicture>(bounds(), currentCell()->picture().image(),
                                            from ? FlyingPicture::placeOf(*from, *this) : to);
  addSubview(flying_);
  animate(
      {animated ? 0.3 : 0}, [&] { flying_->setPlace(to); },
      [self = ref(this), completion = std::move(completion)](bool) {
        if (!self->isClosing_) {
          std::exchange(self->flying_, nullptr)->removeFromSuperview();
          self->pager_->setHidden(false);
          self->isPresented_ = true;
        }
        if (completion) completion();
      });
}

void ZT_MediaBrowseView::dismissAnimated(bool animated, std::function<void()> completion) {
  if (!currentCell() || std::exchange(isClosing_, true)) return;
  isPresented_ = false;
  postNotification(kShowStatusBarNotification);
  setBackgroundColor(Qt::transparent);
  pager_->setUserInteractionEnabled(false);
  ZT_MediaCell& cell = *currentCell();
  cell.pauseAndResetPlayer();
  const auto leave = [self = ref(this), completion = std::move(completion)](bool) {
    self->removeFromSuperview();
    if (completion) completion();
  };

  const auto target = thumbnail_(items_[currentPage()]);
  if (!target) {
    const auto fade = [this] {
      setAlpha(0);
      pager_->setTransform(QTransform::fromScale(0.95, 0.95));
    };
    return animate({animated ? 0.25 : 0, 0, Curve::kEaseOut}, fade, leave);
  }
  if (!flying_) {
    flying_ = std::make_shared<FlyingPicture>(bounds(), cell.picture().image(),
                                              FlyingPicture::placeOf(*cell.photoImageView(), *this));
    addSubview(flying_);
  }
  pager_->setHidden(true);
  pager_->jumpToPageAtIndex(currentPage());  // it may still be gliding
  animate(
      {animated ? 0.3 : 0, 0, Curve::kEaseOut},
      [&] { flying_->setPlace(FlyingPicture::placeOf(*target, *this)); }, leave);
}

void ZT_MediaBrowseView::singleTap(const QPointF&) {
  if (currentCell()->isPlaying()) return currentCell()->pauseAndResetPlayer();
  dismissAnimated(true);
}

void ZT_MediaBrowseView::doubleTap(const QPointF& point) {
  if (!isPresented_) return;
  if (currentCell()->isVideo()) return currentCell()->pausePlayer();
  currentCell()->toggleZoom(point);
}

void ZT_MediaBrowseView::handleKey(const QKeyEvent& event) {
  if (event.key() == Qt::Key_Escape) return dismissAnimated(true);
  if (!isPresented_ || pager_->handleKey(event)) return;
  if (event.key() != Qt::Key_Space || !currentCell()->isVideo() || event.isAutoRepeat()) return;
  if (currentCell()->isPlaying()) return currentCell()->pausePlayer();
  currentCell()->playAction();
}
