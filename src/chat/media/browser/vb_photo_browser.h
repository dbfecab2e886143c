#pragma once

#include "chat/media/browser/borrowed_bars.h"
#include "chat/media/browser/photo_sheet.h"
#include "chat/media/browser/photo_turning.h"
#include "chat/media/browser/vb_photo.h"
#include "chat/media/paging/photo_pager.h"
#include "platform/base/notification_center.h"
#include "platform/views/controllers/view_controller.h"
#include "platform/views/tree/orientation.h"

class BrowserWindow;
class VBPhotoBrowser;
class VBZoomingScrollView;

struct VBPhotoBrowserDelegate {
  std::function<int(VBPhotoBrowser&)> numberOfPhotosInPhotoBrowser;
  std::function<VBPhoto::Ptr(VBPhotoBrowser&, int index)> photoAtIndex;
  // The thumbnail on the screen, from which the picture grows (`isShow`) or into which it shrinks; empty when
  // none can be seen.
  std::function<QRectF(VBPhotoBrowser&, bool isShow, int index)> rectInWindowWithIndex;
  std::function<std::shared_ptr<View>(VBPhotoBrowser&, int index)> captionViewForPhotoAtIndex;
  std::function<void(VBPhotoBrowser&, int index)> transmitAtIndex;  // "forward" was chosen
  std::function<void(int index)> deletePhoto;
  std::function<void(VBPhotoBrowser&)> photoBrowserDidDismiss;  // after an animated close only
};

// Pictures on the whole screen, a page each. Either above everything, growing out of a thumbnail:
//
//   addChildViewController(VBPhotoBrowser::showWithDelegate(delegateOf(this, &Screen::photos_), index));
//
// or pushed like any screen, with a right bar item of the caller's, which is enabled once there is a picture.
//
// Keys: arrows turn the pages, plus and minus zoom, R and Shift+R turn the picture, Esc closes. Main thread.
class VBPhotoBrowser : public ViewController {
 public:
  using Ptr = std::shared_ptr<VBPhotoBrowser>;
  using Delegate = std::weak_ptr<VBPhotoBrowserDelegate>;

  static Ptr withDelegate(Delegate delegate);
  static Ptr withPhotos(std::vector<VBPhoto::Ptr> photos);
  // It stays as long as somebody holds it: as a child of the caller's screen, which it leaves when it closes.
  [[nodiscard]] static Ptr showWithDelegate(Delegate delegate, int fromIndex);
  // The same for the pictures of a post, as a child of `screen`; a long press offers to save one, and with
  // `transmit` to forward it.
  static Ptr showImageWithFileTranslations(ViewController& screen, const QList<FileTranslation*>& files,
                                           int index, std::function<QRectF(int index)> thumbnailRect = {},
                                           std::function<void(VBPhotoBrowser&, int index)> transmit = {});
  // For those above the screens, once the user is online again: the loss has ended all downloads.
  static void fetchAgain();
  // Closes those above the screens, without animation.
  static void dismissAll();
  ~VBPhotoBrowser() override;

  // The sheet offers to forward, to add to the emoticons and to save; with `isCircle` only to delete, with
  // `isCircleSave` too to save, and to forward where the delegate does that.
  bool isCircle = false;
  bool isCircleSave = false;
  bool isSaveButton = false;         // pushed: a right bar item "save" opens the sheet
  bool isLongPressedHandle = false;  // follows the photo that is shown

  void reloadData();
  int numberOfPhotos();
  VBPhoto::Ptr photoAtIndex(int index);
  int currentPageIndex() const { return pager_ ? pager_->currentIndex() : initialIndex_; }
  void setInitialPageIndex(int index);
  void jumpToPageAtIndex(int index);
  VBZoomingScrollView* pageDisplayedAtIndex(int index) const;

  void dismissControllerAndOverWindow(bool animated);
  void actionButtonPressed();

  bool areControlsHidden() const { return areControlsHidden_; }
  void setControlsHidden(bool hidden, bool animated, bool permanent);
  // For the pages. Without a picture yet, the photo is asked to load.
  ShownPicture imageForPhoto(VBPhoto& photo);
  void cancelControlHiding() { controlVisibilityTimer_.stop(); }
  void hideControlsAfterDelay();

  void loadView() override;
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void viewWillLayoutSubviews() override;
  bool keyPressed(const QKeyEvent& event) override;

 private:
  enum class Stage { kPushed, kOpening, kOpen, kClosing, kClosed };
  bool isShowStylePresent() const { return stage_ != Stage::kPushed; }
  VBZoomingScrollView* currentPage() const { return pageDisplayedAtIndex(currentPageIndex()); }
  VBZoomingScrollView* pageOfPhoto(const Notification& notification) const;  // null: not in view

  void configurePage(VBZoomingScrollView& page);
  void placeCaption(VBZoomingScrollView& page);
  void didStartViewingPageAtIndex(int index);
  void followCurrentPhoto();
  void handleVBPhotoLoadingDidEndNotification(const Notification& notification);
  void didReceiveMemoryWarning();
  void releasePhotos(int keptIndex = -1);

  void addGestures();
  void singleTapHandle(const QPointF& point);
  void doubleTapHandle(const QPointF& point);

  void presentWithIndex(int index);
  void animationShowControllerAndOverWindow();
  QRectF thumbnailRect(bool isShow);
  void leaveWindow();
  void orientationChanged();
  void rotateToInterfaveOrientation(Orientation orientation);

  void didChoose(PhotoSheet::Action action);

  Delegate delegate_;
  std::shared_ptr<VBPhotoBrowserDelegate> ownDelegate_;  // for a fixed list
  std::optional<int> photoCount_;
  std::map<int, VBPhoto::Ptr> photos_;  // those that have been asked for
  int initialIndex_ = 0;

  PhotoPagerDelegate pages_;
  std::shared_ptr<PhotoPager> pager_;
  std::shared_ptr<View> backdrop_;
  std::shared_ptr<Label> numTotalNumLabel_;
  std::optional<PhotoTurning> turning_;
  PhotoSheet sheet_;
  std::shared_ptr<BrowserWindow> overlayWindow_;
  Timer controlVisibilityTimer_;
  Observation loadings_, thumbnails_, orientations_, background_, memory_;
  Stage stage_ = Stage::kPushed;
  BorrowedBars bars_;  // when it was pushed
  bool areControlsHidden_ = false;
};
