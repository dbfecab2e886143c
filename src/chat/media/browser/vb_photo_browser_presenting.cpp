// How the browser comes and goes, in its window or on a stack; how it follows the hand; its sheet.
#include "chat/media/browser/browser_window.h"
#include "chat/media/browser/photo_actions.h"
#include "chat/media/browser/vb_photo_browser.h"
#include "chat/media/browser/vb_zooming_scroll_view.h"
#include "platform/base/localized.h"
#include "platform/views/bars/navigation_bar.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/motion/animation.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/application_notices.h"

namespace {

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
  return ask(delegate_, &VBPhotoBrowserDelegate::rectInWindowWithIndex, QRectF(), *this, isShow,
             currentPageIndex());
}

void VBPhotoBrowser::animationShowControllerAndOverWindow() {
  FlyingPicture::Place from{thumbnailRect(true)}, to;
  if (from.rect.isEmpty()) from.rect = {overlayWindow_->center(), QSizeF(0, 0)};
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

  if (const auto sheet = std::exchange(actionsSheet_, nullptr)) {
    sheet->dismissWithClickedButtonIndex(sheet->cancelButtonIndex, false);
  }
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
  if (const auto sheet = std::exchange(actionsSheet_, nullptr)) {
    sheet->dismissWithClickedButtonIndex(sheet->cancelButtonIndex, false);
  }
  std::exchange(overlayWindow_, nullptr)->close();
  releasePhotos();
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
  if (isShowStylePresent() || !stack || !stack_.expired()) return;
  stack_ = weak(stack);
  previousStatusBarStyle_ = StatusBar::shared().style();
  StatusBar::shared().setStyle(StatusBar::Style::kLight);
  BarLook look = previousLook_ = stack->navigationBar()->look();
  look.background = white(0.1, 0.75);
  look.backgroundImage = {};
  look.tint = look.titleColor = Qt::white;
  look.showsLine = false;
  stack->navigationBar()->setLook(look);
  stack->setNavigationBarHidden(false, false);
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
  const auto stack = stack_.lock();
  if (!stack) return;
  rotateToInterfaveOrientation(Orientation::kPortrait);
  setControlsHidden(false, false, true);
  stack->navigationBar()->setLook(previousLook_);
  StatusBar::shared().setStyle(previousStatusBarStyle_);
  stack_.reset();
}

// Following the hand.

void VBPhotoBrowser::orientationChanged() {
  const Orientation held = orientation::ofDevice();
  const auto upright = uprightFor(held);
  if (actionsSheet_ || !upright) return;
  if (!isShowStylePresent()) return rotateToInterfaveOrientation(held);
  if (stage_ == Stage::kOpen) orientation::ofStatusBar = held;
  animate({0.3}, [&] { turnInItsFrame(*view(), *upright); });
  hideControlsAfterDelay();
}

void VBPhotoBrowser::rotateToInterfaveOrientation(Orientation held) {
  const auto stack = stack_.lock();
  if (!stack || std::exchange(orientation::ofStatusBar, held) == held) return;
  animate({0.2}, [&] { turnInItsFrame(*stack->view(), *uprightFor(held)); });
  hideControlsAfterDelay();
}

// The sheet.

bool VBPhotoBrowser::offersForwarding() const {
  const auto answers = delegate_.lock();
  return !isCircle || (isCircleSave && answers && answers->transmitAtIndex);
}

void VBPhotoBrowser::actionButtonPressed() {
  const auto photo = photoAtIndex(currentPageIndex());
  if (actionsSheet_ || !photo) return;
  if (photo->underlyingImage().isNull() && photo->photoPath().isEmpty() && !photo->filetranslation()) return;
  QStringList titles;
  if (offersForwarding()) titles << localized("convertSend");
  if (!isCircle) titles << localized("addToEmotion");
  titles << localized(isCircle && !isCircleSave ? "delete" : "saveToAlbum");
  sheetEvents_.didDismiss = [this](RightAngleActionSheet& sheet, int index) {
    if (&sheet == actionsSheet_.get()) didDismissSheet(index);
  };
  actionsSheet_ = RightAngleActionSheet::withTitle({}, delegateOf(this, &VBPhotoBrowser::sheetEvents_),
                                                   localized("cancel"), {}, titles);
  actionsSheet_->show();
}

void VBPhotoBrowser::didDismissSheet(int index) {
  enum { kForward, kAddToEmotion };
  const int current = currentPageIndex();
  const auto photo = photoAtIndex(current);
  const double alertLevel = isShowStylePresent() ? BrowserWindow::kLevel + 1 : 10;
  if (std::exchange(actionsSheet_, nullptr)->cancelButtonIndex == index || !photo) {
    hideControlsAfterDelay();
  } else if (isCircle && !isCircleSave) {
    return ask(delegate_, &VBPhotoBrowserDelegate::deletePhoto, current);
  } else if (offersForwarding() && index == kForward) {
    return ask(delegate_, &VBPhotoBrowserDelegate::transmitAtIndex, *this, current);
  } else if (!isCircle && index == kAddToEmotion) {
    photo_actions::saveToEmotion(*photo, alertLevel);
  } else {
    photo_actions::savePhoto(*photo, alertLevel, [self = weak(this)] {
      if (const auto kept = self.lock()) kept->hideControlsAfterDelay();
    });
  }
  orientationChanged();
}
