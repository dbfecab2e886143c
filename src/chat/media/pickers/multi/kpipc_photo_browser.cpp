#include "chat/media/pickers/multi/kpipc_photo_browser.h"

#include "chat/media/paging/page_taps.h"
#include "chat/media/pickers/kpipc_normal_view.h"
#include "chat/media/pickers/multi/kpipc_send_view.h"
#include "chat/media/pickers/multi/kpipc_zooming_scroll_view.h"
#include "platform/base/localized.h"
#include "platform/base/log.h"
#include "platform/views/bars/status_bar.h"
#include "platform/views/controls/button.h"
#include "platform/views/motion/animation.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/navigation/sb_navigation_controller.h"
#include "utilities/geometry.h"
#include "utilities/theme.h"

#include <QKeyEvent>

namespace {
constexpr double kMargin = 15, kButtonWidth = 60;
}

KPIPCPhotoBrowser::Ptr KPIPCPhotoBrowser::withDelegate(std::weak_ptr<KPIPCPhotoBrowserDelegate> delegate) {
  const auto browser = std::make_shared<KPIPCPhotoBrowser>();
  browser->delegate_ = std::move(delegate);
  return browser;
}

KPIPCPhotoBrowser::Ptr KPIPCPhotoBrowser::withPhotos(std::vector<KPIPCPhoto::Ptr> photos) {
  const auto browser = std::make_shared<KPIPCPhotoBrowser>();
  browser->delegate_ = browser->ownDelegate_ = std::make_shared<KPIPCPhotoBrowserDelegate>(
      KPIPCPhotoBrowserDelegate{[count = int(photos.size())](KPIPCPhotoBrowser&) { return count; },
                                [photos](KPIPCPhotoBrowser&, int index) { return photos[index]; }});
  return browser;
}

// The screen.

void KPIPCPhotoBrowser::viewDidLoad() {
  view()->setFrame(Phone::shared().screenBounds());
  view()->setBackgroundColor(Qt::black);
  view()->setClipsToBounds(true);
  pages_.makePage = [this] { return std::make_shared<KPIPCZoomingScrollView>(zoomPhotosToFill); };
  pages_.configurePage = [this](ZoomingPage& page) {
    displayPage(page);
    const auto photo = photoAtIndex(page.index);
    if (photo && photo->image().isNull()) photo->loadUnderlyingImageAndNotify();
  };
  pages_.didStartViewingPage = [this](int index) { didStartViewingPageAtIndex(index); };
  pager_ = std::make_shared<PhotoPager>(delegateOf(this, &KPIPCPhotoBrowser::pages_), 10);
  pager_->setArea(view()->bounds());
  view()->addSubview(pager_);
  makeBars();
  addPageTaps(*view(), this, &KPIPCPhotoBrowser::singleTapHandle, &KPIPCPhotoBrowser::doubleTapHandle);

  loadings_ = observe(kKPIPCPhotoLoadingDidEndNotification, [this](const Notification& notification) {
    for (const auto& page : pager_->visiblePages()) displayPage(*page);
    const auto current = photoAtIndex(currentIndex());
    if (quintptr(current.get()) == notification.object.value<quintptr>()) loadAdjacentPhotosIfNecessary();
  });
  memory_ = observe(kApplicationDidReceiveMemoryWarningNotification, [this](const Notification&) {
    for (const auto& [index, photo] : photos_) {
      if (photo && !pager_->pageDisplayedAtIndex(index)) photo->unloadImage();
    }
    pager_->dropRecycledPages();
  });
  pager_->reloadData(numberOfPhotos(), initialIndex_);
  didStartViewingPageAtIndex(currentIndex());
}

void KPIPCPhotoBrowser::whenTapped(Control& control, void (KPIPCPhotoBrowser::*handle)()) {
  control.addAction(ControlEvent::kTouchUpInside, [self = weak(this), handle](Control&) {
    if (const auto kept = self.lock()) ((*kept).*handle)();
  });
}

std::shared_ptr<Button> KPIPCPhotoBrowser::addButton(View& bar, bool isRight,
                                                     void (KPIPCPhotoBrowser::*handle)()) {
  const double x = isRight ? bar.width() - kMargin - kButtonWidth : kMargin;
  const auto button = std::make_shared<Button>(QRectF(x, 0, kButtonWidth, bar.height()));
  button->setHorizontalAlignment(isRight ? HorizontalAlignment::kRight : HorizontalAlignment::kLeft);
  button->setTitleColor(Qt::white);
  whenTapped(*button, handle);
  bar.addSubview(button);
  return button;
}

void KPIPCPhotoBrowser::makeBars() {
  const double width = view()->width();
  topBar_ = std::make_shared<View>(QRectF(0, 0, width, broswerType == kInPicker ? 64 : 44));
  topBar_->setBackgroundColor(rgb(19, 23, 26, 0.8));
  toolbar_ = std::make_shared<View>(QRectF(0, view()->height() - 44, width, 44));
  toolbar_->setBackgroundColor(rgb(19, 23, 26, 0.9));
  toolbar_->setAutoresizing(kFlexibleTopMargin);
  view()->addSubview(topBar_);
  view()->addSubview(toolbar_);

  normalView_ = std::make_shared<KPIPCNormalView>();
  normalView_->setSelected(isSendNormalImage);
  frame::setOrigin(*normalView_, {kMargin, 2});
  whenTapped(*normalView_, &KPIPCPhotoBrowser::normalViewTapped);
  toolbar_->addSubview(normalView_);

  if (broswerType == kQuickSend) {
    addButton(*topBar_, true, &KPIPCPhotoBrowser::backButtonhandle)->setTitle(localized("取消"));
    const auto send = addButton(*toolbar_, true, &KPIPCPhotoBrowser::sendTapped);
    send->setTitle(localized("发送"));
    send->setTitleColor(ThemeManager::themeTextColor());
    return;
  }
  addButton(*topBar_, false, &KPIPCPhotoBrowser::backButtonhandle)
      ->setImage(themeImage("blue122/return_white"));
  selectedButton_ = addButton(*topBar_, true, &KPIPCPhotoBrowser::selectedButtonTapped);
  selectedButton_->setImage(themeImage("blue122/choose_3"));
  selectedButton_->setImage(themeImage("choose_2"), Control::kSelected);
  sendView_ = std::make_shared<KPIPCSendView>();
  sendView_->updateUIWithSelectedNumForPreview(selectedNum);
  frame::setOrigin(*sendView_, {width - kMargin - sendView_->width(), 2});
  whenTapped(*sendView_, &KPIPCPhotoBrowser::sendTapped);
  toolbar_->addSubview(sendView_);
}

void KPIPCPhotoBrowser::viewWillLayoutSubviews() { pager_->setArea(view()->bounds()); }

void KPIPCPhotoBrowser::willMoveToParentViewController(ViewController* parent) {
  if (!parent || !hasBelongedToViewController_) return;
  logError("KPIPCPhotoBrowser Instance Reuse: KPIPCPhotoBrowser instances cannot be reused.");
}

void KPIPCPhotoBrowser::didMoveToParentViewController(ViewController* parent) {
  if (!parent) hasBelongedToViewController_ = true;
}

void KPIPCPhotoBrowser::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  StatusBar::shared().setHidden(true);
  NavigationController* stack = navigationController();
  if (!stack) return;
  stack_ = weak(stack);
  stack->setNavigationBarHidden(true, true);
  if (auto* dragged = dynamic_cast<SBNavigationController*>(stack)) {
    couldDragBack_ = dragged->canDragBack();
    dragged->resetCanDragBack(false);
  }
}

void KPIPCPhotoBrowser::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  setControlsHidden(false);
  StatusBar::shared().setHidden(false);
  const auto stack = stack_.lock();
  if (!stack) return;
  stack->setNavigationBarHidden(false, true);
  if (auto* dragged = dynamic_cast<SBNavigationController*>(stack.get()))
    dragged->resetCanDragBack(couldDragBack_);
}

// Photos and pages.

int KPIPCPhotoBrowser::numberOfPhotos() {
  if (!photoCount_)
    photoCount_ = ask(delegate_, &KPIPCPhotoBrowserDelegate::numberOfPhotosInPhotoBrowser, 0, *this);
  return *photoCount_;
}

KPIPCPhoto::Ptr KPIPCPhotoBrowser::photoAtIndex(int index) {
  if (index < 0 || index >= numberOfPhotos()) return nullptr;
  KPIPCPhoto::Ptr& slot = photos_[index];
  if (!slot) slot = ask(delegate_, &KPIPCPhotoBrowserDelegate::photoAtIndex, nullptr, *this, index);
  return slot;
}

void KPIPCPhotoBrowser::setCurrentPhotoIndex(int index) {
  initialIndex_ = std::clamp(index, 0, std::max(0, numberOfPhotos() - 1));
  if (pager_) pager_->jumpToPageAtIndex(initialIndex_);
}

void KPIPCPhotoBrowser::reloadData() {
  photoCount_.reset();
  keepPhotosAround(-1, 0);
  if (!pager_) return;
  pager_->reloadData(numberOfPhotos(), currentIndex());
  didStartViewingPageAtIndex(currentIndex());
}

void KPIPCPhotoBrowser::keepPhotosAround(int index, int reach) {
  std::erase_if(photos_, [&](const auto& slot) {
    if (std::abs(slot.first - index) <= reach) return false;
    if (slot.second) slot.second->unloadImage();
    return true;
  });
}

void KPIPCPhotoBrowser::displayPage(ZoomingPage& page) {
  if (const auto photo = photoAtIndex(page.index)) {
    static_cast<KPIPCZoomingScrollView&>(page).displayImage(photo->image());
  }
}

void KPIPCPhotoBrowser::didStartViewingPageAtIndex(int index) {
  keepPhotosAround(index, 1);
  const auto photo = photoAtIndex(index);
  const KPIPCGridItem* item = photo ? photo->item.get() : nullptr;
  if (selectedButton_) selectedButton_->setSelected(item && item->selected);
  normalView_->updateWithSize(item ? item->asset.byteSize : 0);
  if (!photo) return setControlsHidden(false);
  loadAdjacentPhotosIfNecessary();
  if (std::exchange(previousPageIndex_, index) != index) {
    ask(delegate_, &KPIPCPhotoBrowserDelegate::didDisplayPhotoAtIndex, *this, index);
  }
}

void KPIPCPhotoBrowser::loadAdjacentPhotosIfNecessary() {
  const auto current = photoAtIndex(currentIndex());
  if (!current || current->image().isNull()) return;
  for (const int side : {1, -1}) {
    const auto neighbour = photoAtIndex(currentIndex() + side);
    if (neighbour && neighbour->image().isNull()) neighbour->loadUnderlyingImageAndNotify();
  }
}

// What the user does.

void KPIPCPhotoBrowser::backButtonhandle() {
  NavigationController* stack = navigationController();
  if (!stack || stack->viewControllers().size() < 2) return dismissViewControllerAnimated(true);
  if (stack->topViewController().get() == this) stack->popViewControllerAnimated(true);
}

void KPIPCPhotoBrowser::selectedButtonTapped() {
  const auto photo = photoAtIndex(currentIndex());
  if (!photo || !photo->item) return;
  KPIPCGridItem& item = *photo->item;
  if ((isSendNormalImage && item.isOverLimitAndNotice()) || item.delegate.expired()) return;
  if (!item.toggle()) return KPIPCGridItem::noticeLimit(selectedNum);
  selectedButton_->setSelected(item.selected);
  selectedNum += item.selected ? 1 : -1;
  sendView_->updateUIWithSelectedNumForPreview(selectedNum);
}

void KPIPCPhotoBrowser::normalViewTapped() {
  if (!canSendNormalImageBlock || !canSendNormalImageBlock(!isSendNormalImage)) return;
  isSendNormalImage = !isSendNormalImage;
  normalView_->setSelected(isSendNormalImage);
}

// The status bar comes back when the screen goes.
void KPIPCPhotoBrowser::sendTapped() {
  if (canSendHandleBlock && !isBeingDismissed()) canSendHandleBlock(*this);
}

bool KPIPCPhotoBrowser::isOnBar(const QPointF& point) const {
  return !areControlsHidden() && (topBar_->pointInside(topBar_->fromScreen(point)) ||
                                  toolbar_->pointInside(toolbar_->fromScreen(point)));
}

void KPIPCPhotoBrowser::singleTapHandle(const QPointF& point) {
  if (!isOnBar(point)) setControlsHidden(!areControlsHidden());
}

void KPIPCPhotoBrowser::doubleTapHandle(const QPointF& point) {
  if (!isOnBar(point) && pager_->currentPage()) pager_->currentPage()->toggleZoom(point);
}

bool KPIPCPhotoBrowser::areControlsHidden() const { return toolbar_ && toolbar_->alpha() == 0; }

void KPIPCPhotoBrowser::setControlsHidden(bool hidden) {
  animate({0.25}, [&] {
    topBar_->setAlpha(hidden ? 0 : 1);
    toolbar_->setAlpha(hidden ? 0 : 1);
  });
}

bool KPIPCPhotoBrowser::keyPressed(const QKeyEvent& event) {
  if (pager_->handleKey(event) || event.isAutoRepeat()) return true;
  if (event.key() == Qt::Key_Escape) {
    backButtonhandle();
  } else if (event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter) {
    sendTapped();
  } else if (event.key() == Qt::Key_Space && selectedButton_) {
    setControlsHidden(false);
    selectedButtonTapped();
  } else {
    return ViewController::keyPressed(event);
  }
  return true;
}
