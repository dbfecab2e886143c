#include "chat/media/browser/vb_photo_browser.h"

#include "chat/media/browser/browser_window.h"
#include "chat/media/browser/photo_actions.h"
#include "chat/media/browser/vb_caption_view.h"
#include "chat/media/browser/vb_zooming_scroll_view.h"
#include "chat/media/paging/page_taps.h"
#include "platform/base/localized.h"
#include "platform/base/main_queue.h"
#include "platform/views/bars/navigation_bar.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/motion/animation.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/long_press_gesture_recognizer.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/navigation/bug_bar_button_item.h"

#include <algorithm>
#include <QKeyEvent>

namespace {

constexpr double kPadding = 10;
constexpr double kFadeSeconds = 0.35, kControlsSeconds = 3;

VBZoomingScrollView& asPage(ZoomingPage& page) { return static_cast<VBZoomingScrollView&>(page); }

// The pictures show, and are tapped, also where the bar has faded.
struct BrowserView : View {
  using View::View;
  bool pointInside(const QPointF& point) const override {
    return View::pointInside({point.x(), std::max(point.y(), bounds().top())});
  }
};

std::vector<VBPhotoBrowser*> openBrowsers;

// None for the ways of holding the phone that leave the screen as it is.
std::optional<QTransform> uprightFor(Orientation held) {
  if (held == Orientation::kPortrait) return QTransform();
  if (held == Orientation::kLandscapeLeft) return QTransform().rotate(90);
  if (held == Orientation::kLandscapeRight) return QTransform().rotate(-90);
  return std::nullopt;
}

void turnInItsFrame(View& view, const QTransform& transform) {
  const QRectF frame = view.frame();
  view.setTransform(transform);
  view.setFrame(frame);
  view.layoutIfNeeded();
}

}  // namespace

VBPhotoBrowser::Ptr VBPhotoBrowser::withDelegate(Delegate delegate) {
  const auto browser = std::make_shared<VBPhotoBrowser>();
  browser->delegate_ = std::move(delegate);
  browser->setTitle(localized("previewImage"));
  browser->loadings_ = observe(kVBPhotoLoadingDidEndNotification, [self = browser.get()](const auto& note) {
    self->handleVBPhotoLoadingDidEndNotification(note);
  });
  browser->thumbnails_ =
      observe(kVBPhotoThumbnailDidComeNotification, [self = browser.get()](const auto& note) {
        if (auto* page = self->pageOfPhoto(note)) page->displayImage();
      });
  return browser;
}

VBPhotoBrowser::Ptr VBPhotoBrowser::withPhotos(std::vector<VBPhoto::Ptr> photos) {
  const auto list = std::make_shared<VBPhotoBrowserDelegate>();
  list->numberOfPhotosInPhotoBrowser = [count = int(photos.size())](VBPhotoBrowser&) { return count; };
  list->photoAtIndex = [photos = std::move(photos)](VBPhotoBrowser&, int index) { return photos[index]; };
  const auto browser = withDelegate(list);
  browser->ownDelegate_ = list;
  return browser;
}

void VBPhotoBrowser::loadView() {
  const auto view = std::make_shared<BrowserView>(Phone::shared().applicationFrame());
  view->setAutoresizing(kFlexibleWidth | kFlexibleHeight);
  setView(view);
}

void VBPhotoBrowser::viewDidLoad() {
  view()->setBackgroundColor(Qt::transparent);
  if (!isShowStylePresent()) {
    backdrop_ = std::make_shared<View>();
    backdrop_->setBackgroundColor(Qt::black);
    view()->addSubview(backdrop_);
  }

  pages_.makePage = [this] { return std::make_shared<VBZoomingScrollView>(weak(this)); };
  pages_.configurePage = [this](ZoomingPage& page) { configurePage(asPage(page)); };
  pages_.didStartViewingPage = [this](int index) { didStartViewingPageAtIndex(index); };
  pages_.willBeginDragging = [this] { setControlsHidden(!isShowStylePresent(), true, false); };
  pager_ = std::make_shared<PhotoPager>(delegateOf(this, &VBPhotoBrowser::pages_), kPadding);
  view()->addSubview(pager_);

  numTotalNumLabel_ = std::make_shared<Label>();
  numTotalNumLabel_->setFont(Font::system(14));
  numTotalNumLabel_->setTextColor(Qt::white);
  numTotalNumLabel_->setShadow(white(0, 0.5), {0, 0.5});  // pictures may be white
  numTotalNumLabel_->setAlignment(TextAlignment::kCenter);
  if (isShowStylePresent()) view()->addSubview(numTotalNumLabel_);

  if (isSaveButton && !isShowStylePresent()) {
    navigationItem()->setRightItem(
        std::make_shared<BugBarButtonItem>(localized("save"), [self = weak(this)](BarButtonItem&) {
          if (const auto kept = self.lock()) kept->actionButtonPressed();
        }));
  }
  memory_ = observe(kApplicationDidReceiveMemoryWarningNotification,
                    [this](const Notification&) { didReceiveMemoryWarning(); });
  addGestures();
  viewWillLayoutSubviews();
  pager_->reloadData(numberOfPhotos(), initialIndex_);
  followCurrentPhoto();
}

void VBPhotoBrowser::viewWillLayoutSubviews() {
  // Pushed, the pictures reach up below the translucent bars.
  const QRectF area = view()->bounds().adjusted(0, isShowStylePresent() ? 0 : -view()->frame().y(), 0, 0);
  if (backdrop_) backdrop_->setFrame(area);
  pager_->setArea(area);
  for (const auto& page : pager_->visiblePages()) placeCaption(asPage(*page));
  const View* caption = currentPage() ? currentPage()->captionView.get() : nullptr;
  const double height = area.width() > area.height() ? 32 : 44;
  numTotalNumLabel_->setFrame(
      {0, area.bottom() - height - (caption ? caption->height() : 0), area.width(), height});
}

// Photos.

int VBPhotoBrowser::numberOfPhotos() {
  if (!photoCount_) {
    photoCount_ =
        std::max(0, ask(delegate_, &VBPhotoBrowserDelegate::numberOfPhotosInPhotoBrowser, 0, *this));
  }
  return *photoCount_;
}

VBPhoto::Ptr VBPhotoBrowser::photoAtIndex(int index) {
  if (index < 0 || index >= numberOfPhotos()) return nullptr;
  if (const auto known = photos_.find(index); known != photos_.end()) return known->second;
  const auto photo = ask(delegate_, &VBPhotoBrowserDelegate::photoAtIndex, nullptr, *this, index);
  if (photo) photos_[index] = photo;
  return photo;
}

void VBPhotoBrowser::releasePhotos(int keptIndex) {
  std::erase_if(photos_, [&](const auto& slot) {
    if (slot.first == keptIndex) return false;
    // A neighbour that is in view goes on loading; it is let go when the next page is reached.
    if (keptIndex >= 0 && pageDisplayedAtIndex(slot.first) && slot.second->underlyingImage().isNull()) {
      return false;
    }
    slot.second->unloadUnderlyingImage();
    if (keptIndex >= 0) slot.second->withdrawDownload();
    return true;
  });
}

void VBPhotoBrowser::reloadData() {
  photoCount_.reset();
  releasePhotos();
  if (!pager_) return;
  pager_->reloadData(numberOfPhotos(), currentPageIndex());
  followCurrentPhoto();
}

void VBPhotoBrowser::didReceiveMemoryWarning() {
  releasePhotos(currentPageIndex());
  pager_->dropRecycledPages();
}

ShownPicture VBPhotoBrowser::imageForPhoto(VBPhoto& photo) {
  if (!photo.underlyingImage().isNull()) return photo.underlyingImage();
  photo.loadUnderlyingImageAndNotify();
  if (stage_ == Stage::kOpen) photo.downloadIfNeed();
  return photo.underlyingImage();
}

void VBPhotoBrowser::handleVBPhotoLoadingDidEndNotification(const Notification& notification) {
  if (!pager_) return;
  if (auto* page = pageOfPhoto(notification)) {
    page->photo()->underlyingImage().isNull() ? page->displayImageFailure() : page->displayImage();
  }
  followCurrentPhoto();
}

// Pages.

VBZoomingScrollView* VBPhotoBrowser::pageOfPhoto(const Notification& notification) const {
  if (!pager_) return nullptr;
  for (const auto& each : pager_->visiblePages()) {
    VBZoomingScrollView& page = asPage(*each);
    if (page.photo() && quintptr(page.photo().get()) == notification.object.value<quintptr>()) return &page;
  }
  return nullptr;
}

VBZoomingScrollView* VBPhotoBrowser::pageDisplayedAtIndex(int index) const {
  return pager_ ? pager_->pageDisplayedAtIndex<VBZoomingScrollView>(index) : nullptr;
}

void VBPhotoBrowser::setInitialPageIndex(int index) {
  initialIndex_ = std::clamp(index, 0, std::max(0, numberOfPhotos() - 1));
  jumpToPageAtIndex(initialIndex_);
}

void VBPhotoBrowser::jumpToPageAtIndex(int index) {
  if (!pager_) return;
  pager_->jumpToPageAtIndex(index);
  hideControlsAfterDelay();
}

void VBPhotoBrowser::configurePage(VBZoomingScrollView& page) {
  const auto photo = photoAtIndex(page.index);
  page.setTransform(PhotoTurning::turned(photo ? photo->rotationCount : 0));
  page.setFrame(pager_->frameForPageAtIndex(page.index));
  page.setPhoto(photo);

  if (const auto delegate = delegate_.lock(); delegate && delegate->captionViewForPhotoAtIndex) {
    page.captionView = delegate->captionViewForPhotoAtIndex(*this, page.index);
  } else if (photo && !photo->caption.isNull()) {
    page.captionView = std::make_shared<VBCaptionView>(*photo);
  }
  if (!page.captionView) return;
  page.captionView->setAlpha(areControlsHidden_ ? 0 : 1);
  placeCaption(page);
  pager_->addSubview(page.captionView);
}

void VBPhotoBrowser::placeCaption(VBZoomingScrollView& page) {
  if (!page.captionView) return;
  const QRectF place = pager_->frameForPageAtIndex(page.index);
  const double height = page.captionView->sizeThatFits({place.width(), 0}).height();
  page.captionView->setFrame({place.x(), place.height() - height, place.width(), height});
}

void VBPhotoBrowser::didStartViewingPageAtIndex(int index) {
  // The page may have stayed in view while its photo was let go, as when a drag turns back.
  if (const auto* page = currentPage(); page && page->photo()) {
    photos_[index] = page->photo();
    if (page->photo()->underlyingImage().isNull()) page->photo()->loadUnderlyingImageAndNotify();
  }
  releasePhotos(index);
  followCurrentPhoto();
}

void VBPhotoBrowser::followCurrentPhoto() {
  view()->setNeedsLayout();  // the count stands above a caption
  const int count = pager_->count();
  numTotalNumLabel_->setText(count ? QString("%1/%2").arg(currentPageIndex() + 1).arg(count) : QString());
  const VBPhoto* photo = currentPage() ? currentPage()->photo().get() : nullptr;
  isLongPressedHandle = photo && photo->isLongPressedSupported;
  turning_->setEnabled(photo && !photo->isGif);
  for (const auto& item : navigationItem()->rightItems()) {
    item->setEnabled(photo && !photo->underlyingImage().isNull());
  }
}

// Controls.

void VBPhotoBrowser::setControlsHidden(bool hidden, bool animated, bool permanent) {
  cancelControlHiding();
  if (!isViewLoaded() || !view()->window()) return;
  areControlsHidden_ = hidden;
  const auto stack = bars_.stack();
  if (stack) StatusBar::shared().setHidden(hidden, animated);
  animate({animated ? kFadeSeconds : 0}, [&] {
    const double alpha = hidden ? 0 : 1;
    if (stack) stack->navigationBar()->setAlpha(alpha);
    numTotalNumLabel_->setAlpha(alpha);
    for (const auto& page : pager_->visiblePages()) {
      if (const auto& caption = asPage(*page).captionView) caption->setAlpha(alpha);
    }
  });
  if (!permanent) hideControlsAfterDelay();
}

void VBPhotoBrowser::hideControlsAfterDelay() {
  const bool isShown = stage_ == Stage::kOpening || stage_ == Stage::kOpen || bars_.stack();
  if (areControlsHidden_ || !isShown) return;
  controlVisibilityTimer_ = Timer::once(kControlsSeconds, [this] { setControlsHidden(true, true, false); });
}

// Gestures and keys.

void VBPhotoBrowser::addGestures() {
  const auto press = std::make_shared<LongPressGestureRecognizer>();
  press->addAction([self = weak(this)](GestureRecognizer& press) {
    const auto kept = self.lock();
    if (!kept || press.state() != GestureRecognizer::kBegan) return;
    if (kept->stage_ == Stage::kOpen && kept->isLongPressedHandle) kept->actionButtonPressed();
  });
  view()->addGestureRecognizer(press);

  turning_.emplace(*view(), *pager_);
  addPageTaps(*view(), this, &VBPhotoBrowser::singleTapHandle, &VBPhotoBrowser::doubleTapHandle);
}

void VBPhotoBrowser::singleTapHandle(const QPointF&) {
  if (isShowStylePresent()) return dismissControllerAndOverWindow(true);
  setControlsHidden(!areControlsHidden_, true, false);
}

void VBPhotoBrowser::doubleTapHandle(const QPointF& point) {
  if (currentPage()) currentPage()->toggleZoom(point);
  hideControlsAfterDelay();
}

bool VBPhotoBrowser::keyPressed(const QKeyEvent& event) {
  if (isShowStylePresent()) {
    if (event.key() == Qt::Key_Escape && !event.isAutoRepeat()) dismissControllerAndOverWindow(true);
    if (stage_ != Stage::kOpen) return true;
    if (event.key() == Qt::Key_Menu && isLongPressedHandle) actionButtonPressed();
  }
  if (event.key() == Qt::Key_R && turning_->isEnabled()) {
    turning_->turnBy(event.modifiers() & Qt::ShiftModifier ? 3 : 1);
    return true;
  }
  if (pager_->handleKey(event) || isShowStylePresent()) return true;
  if (areControlsHidden_) setControlsHidden(false, false, false);  // the key may be meant for their buttons
  return ViewController::keyPressed(event);
}

// In a window.

VBPhotoBrowser::Ptr VBPhotoBrowser::showWithDelegate(Delegate delegate, int fromIndex) {
  const auto browser = withDelegate(std::move(delegate));
  browser->presentWithIndex(fromIndex);
  return browser;
}

VBPhotoBrowser::Ptr VBPhotoBrowser::showImageWithFileTranslations(
    ViewController& screen, const QList<FileTranslation*>& files, int index,
    std::function<QRectF(int)> thumbnailRect, std::function<void(VBPhotoBrowser&, int)> transmit) {
  std::vector<VBPhoto::Ptr> photos;
  for (FileTranslation* file : files) photos.push_back(VBPhoto::photowithFiletranslation(file));
  const auto browser = withPhotos(std::move(photos));
  if (thumbnailRect) {
    browser->ownDelegate_->rectInWindowWithIndex = [thumbnailRect](VBPhotoBrowser&, bool, int index) {
      return thumbnailRect(index);
    };
  }
  browser->ownDelegate_->transmitAtIndex = std::move(transmit);
  browser->isCircle = browser->isCircleSave = true;
  screen.addChildViewController(browser);
  browser->presentWithIndex(index);
  return browser;
}

void VBPhotoBrowser::presentWithIndex(int index) {
  stage_ = Stage::kOpening;
  openBrowsers.push_back(this);
  setInitialPageIndex(index);
  if (const auto photo = photoAtIndex(initialIndex_)) photo->forceSetUnderlyingImage();

  overlayWindow_ = std::make_shared<BrowserWindow>();
  overlayWindow_->takeKey = [self = weak(this)](const QKeyEvent& event) {
    if (const auto kept = self.lock()) kept->keyPressed(event);
  };
  overlayWindow_->show();
  view()->setFrame(overlayWindow_->bounds());
  turnInItsFrame(*view(), uprightFor(orientation::ofDevice()).value_or(QTransform()));
  overlayWindow_->addSubview(view());
  background_ = observe(kApplicationWillResignActiveNotification,
                        [this](const Notification&) { dismissControllerAndOverWindow(false); });
  animationShowControllerAndOverWindow();
  hideControlsAfterDelay();
}

QRectF VBPhotoBrowser::thumbnailRect(bool isShow) {
  if (numberOfPhotos() == 0) return {};
  const QRectF onScreen = ask(delegate_, &VBPhotoBrowserDelegate::rectInWindowWithIndex, QRectF(), *this,
                              isShow, currentPageIndex());
  return overlayWindow_ ? onScreen.translated(-overlayWindow_->frame().topLeft()) : onScreen;
}

void VBPhotoBrowser::animationShowControllerAndOverWindow() {
  FlyingPicture::Place from{thumbnailRect(true)}, to;
  if (from.rect.isEmpty()) from.rect = {overlayWindow_->bounds().center(), QSizeF(0, 0)};
  Image image;
  if (const VBZoomingScrollView* page = currentPage()) {
    image = page->picture().image();
    to = FlyingPicture::placeOf(*page->photoImageView(), *overlayWindow_);
  }
  pager_->setHidden(true);
  overlayWindow_->flyIn(image, from, to, [this] {
    stage_ = Stage::kOpen;
    pager_->setHidden(false);
    VBZoomingScrollView* page = currentPage();
    if (!page || !page->photo()) return;
    if (page->photo()->downloadIfNeed()) {
      page->displayProgress();
    } else if (!page->photo()->isReadingFile()) {
      page->displayImageFailure();
    }
  });
}

void VBPhotoBrowser::dismissControllerAndOverWindow(bool animated) {
  if (!overlayWindow_ || (animated && stage_ == Stage::kClosing)) return;
  const auto kept = ref(this);
  stage_ = Stage::kClosing;
  loadings_.end();
  orientations_.end();
  cancelControlHiding();
  if (!animated) {
    leaveWindow();
    return removeFromParentViewController();
  }

  sheet_.close();
  overlayWindow_->leave();
  const auto didClose = [this] {
    const auto kept = ref(this);
    leaveWindow();
    ask(delegate_, &VBPhotoBrowserDelegate::photoBrowserDidDismiss, *this);
    removeFromParentViewController();
  };
  numTotalNumLabel_->setAlpha(0);
  const QRectF thumbnail = thumbnailRect(false);
  if (!overlayWindow_) return;  // the delegate has closed it meanwhile
  const VBZoomingScrollView* page = currentPage();
  if (thumbnail.isEmpty() || !page) return overlayWindow_->fadeOut(view().get(), didClose);
  pager_->setHidden(true);
  overlayWindow_->flyOut(page->picture().image(),
                         FlyingPicture::placeOf(*page->photoImageView(), *overlayWindow_), {thumbnail},
                         didClose);
}

void VBPhotoBrowser::leaveWindow() {
  stage_ = Stage::kClosed;
  std::erase(openBrowsers, this);
  background_.end();
  orientation::ofStatusBar = Orientation::kPortrait;
  StatusBar::shared().setHidden(false);
  sheet_.close();
  std::exchange(overlayWindow_, nullptr)->close();
  releasePhotos();
}

void VBPhotoBrowser::fetchAgain() {
  for (const VBPhotoBrowser* browser : openBrowsers) {
    if (browser->stage_ != Stage::kOpen) continue;
    // The next one may just be gliding in.
    for (const auto& each : browser->pager_->visiblePages()) {
      VBZoomingScrollView& page = asPage(*each);
      if (page.photo() && page.photo()->downloadIfNeed()) page.displayProgress();
    }
  }
}

void VBPhotoBrowser::dismissAll() {
  while (!openBrowsers.empty()) openBrowsers.back()->dismissControllerAndOverWindow(false);
}

VBPhotoBrowser::~VBPhotoBrowser() {
  if (overlayWindow_) leaveWindow();  // the screen that held it has gone
  releasePhotos();
}

// On a stack.

void VBPhotoBrowser::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  NavigationController* stack = navigationController();
  if (isShowStylePresent() || !stack || bars_.stack()) return;
  bars_.borrow(*stack);
  hideControlsAfterDelay();
}

void VBPhotoBrowser::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  orientations_ =
      observe(kDeviceOrientationDidChangeNotification, [this](const Notification&) { orientationChanged(); });
}

void VBPhotoBrowser::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  orientations_.end();
  if (!bars_.stack()) return;
  rotateToInterfaveOrientation(Orientation::kPortrait);
  setControlsHidden(false, false, true);
  bars_.giveBack();
}

// Following the hand.

void VBPhotoBrowser::orientationChanged() {
  const Orientation held = orientation::ofDevice();
  const auto upright = uprightFor(held);
  if (sheet_.isOpen() || !upright) return;
  if (!isShowStylePresent()) return rotateToInterfaveOrientation(held);
  if (stage_ == Stage::kOpen) orientation::ofStatusBar = held;
  animate({0.3}, [&] { turnInItsFrame(*view(), *upright); });
  hideControlsAfterDelay();
}

void VBPhotoBrowser::rotateToInterfaveOrientation(Orientation held) {
  const auto stack = bars_.stack();
  if (!stack || std::exchange(orientation::ofStatusBar, held) == held) return;
  animate({0.2}, [&] { turnInItsFrame(*stack->view(), *uprightFor(held)); });
  hideControlsAfterDelay();
}

// The sheet.

void VBPhotoBrowser::actionButtonPressed() {
  const auto photo = photoAtIndex(currentPageIndex());
  if (!photo) return;
  if (photo->underlyingImage().isNull() && photo->photoPath().isEmpty() && !photo->filetranslation()) return;
  const auto answers = delegate_.lock();
  std::vector<PhotoSheet::Action> offered;
  if (!isCircle || (isCircleSave && answers && answers->transmitAtIndex))
    offered.push_back(PhotoSheet::kForward);
  if (!isCircle) offered.push_back(PhotoSheet::kAddToEmotion);
  offered.push_back(isCircle && !isCircleSave ? PhotoSheet::kDelete : PhotoSheet::kSave);
  sheet_.show(offered, [self = weak(this)](PhotoSheet::Action action) {
    if (const auto kept = self.lock()) kept->didChoose(action);
  });
}

void VBPhotoBrowser::didChoose(PhotoSheet::Action action) {
  const int current = currentPageIndex();
  const auto photo = photoAtIndex(current);
  const double alertLevel = isShowStylePresent() ? BrowserWindow::kLevel + 1 : 10;
  // The notice of it has the keys. Whoever saves several pages on at once, and would save the same one again.
  const auto pageOn = [self = weak(this)] {
    runOnMain([self] {
      const auto kept = self.lock();
      if (!kept) return;
      kept->hideControlsAfterDelay();
      if (kept->stage_ == Stage::kOpen) kept->overlayWindow_->makeKey();
    });
  };
  switch (photo ? action : PhotoSheet::kNothing) {
    case PhotoSheet::kNothing:
      hideControlsAfterDelay();
      break;
    case PhotoSheet::kDelete:
      return ask(delegate_, &VBPhotoBrowserDelegate::deletePhoto, current);
    case PhotoSheet::kForward:
      return ask(delegate_, &VBPhotoBrowserDelegate::transmitAtIndex, *this, current);
    case PhotoSheet::kAddToEmotion:
      photo_actions::saveToEmotion(*photo, alertLevel, pageOn);
      break;
    case PhotoSheet::kSave:
      photo_actions::savePhoto(*photo, alertLevel, pageOn);
  }
  orientationChanged();
}
