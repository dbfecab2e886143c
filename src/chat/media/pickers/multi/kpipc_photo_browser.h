#pragma once

#include "chat/media/paging/photo_pager.h"
#include "chat/media/pickers/multi/kpipc_photo.h"
#include "platform/base/notification_center.h"
#include "platform/views/controllers/view_controller.h"

class Button;
class Control;
class KPIPCNormalView;
class KPIPCPhotoBrowser;
class KPIPCSendView;

struct KPIPCPhotoBrowserDelegate {
  std::function<int(KPIPCPhotoBrowser&)> numberOfPhotosInPhotoBrowser;
  std::function<KPIPCPhoto::Ptr(KPIPCPhotoBrowser&, int index)> photoAtIndex;
  std::function<void(KPIPCPhotoBrowser&, int index)> didDisplayPhotoAtIndex;
};

// Photos of the library on the whole screen, before they are sent. It sends nothing itself: its blocks do.
// Set it up before it is shown, and show each one once. Keys: arrows turn, the space bar chooses, Return
// sends. Main thread.
class KPIPCPhotoBrowser : public ViewController {
 public:
  using Ptr = std::shared_ptr<KPIPCPhotoBrowser>;
  static Ptr withDelegate(std::weak_ptr<KPIPCPhotoBrowserDelegate> delegate);
  static Ptr withPhotos(std::vector<KPIPCPhoto::Ptr> photos);

  enum Kind {
    kInPicker = 0,   // pushed; with a check mark and the number of chosen photos
    kQuickSend = 1,  // presented; "cancel" and "send"
  };
  Kind broswerType = kInPicker;
  int selectedNum = 0;
  bool isSendNormalImage = false;
  bool zoomPhotosToFill = true;
  std::function<bool(bool wanted)> canSendNormalImageBlock;    // no: the switch stays
  std::function<bool(KPIPCPhotoBrowser&)> canSendHandleBlock;  // yes: they have been sent

  int currentIndex() const { return pager_ ? pager_->currentIndex() : initialIndex_; }
  void setCurrentPhotoIndex(int index);
  void reloadData();
  int numberOfPhotos();
  KPIPCPhoto::Ptr photoAtIndex(int index);
  const std::shared_ptr<PhotoPager>& pagingScrollView() const { return pager_; }
  const std::shared_ptr<Button>& selectedButton() const { return selectedButton_; }
  bool areControlsHidden() const;

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void viewWillLayoutSubviews() override;
  void willMoveToParentViewController(ViewController* parent) override;
  void didMoveToParentViewController(ViewController* parent) override;
  bool keyPressed(const QKeyEvent& event) override;

 private:
  void makeBars();
  std::shared_ptr<Button> addButton(View& bar, bool isRight, void (KPIPCPhotoBrowser::*handle)());
  void whenTapped(Control& control, void (KPIPCPhotoBrowser::*handle)());

  void displayPage(ZoomingPage& page);
  void didStartViewingPageAtIndex(int index);
  void keepPhotosAround(int index, int reach);
  void loadAdjacentPhotosIfNecessary();

  void backButtonhandle();
  void selectedButtonTapped();
  void normalViewTapped();
  void sendTapped();
  bool isOnBar(const QPointF& point) const;
  void singleTapHandle(const QPointF& point);
  void doubleTapHandle(const QPointF& point);
  void setControlsHidden(bool hidden);

  std::weak_ptr<KPIPCPhotoBrowserDelegate> delegate_;
  std::shared_ptr<KPIPCPhotoBrowserDelegate> ownDelegate_;  // for a fixed list
  std::optional<int> photoCount_;
  std::map<int, KPIPCPhoto::Ptr> photos_;  // the current one and its neighbours
  int initialIndex_ = 0;
  int previousPageIndex_ = -1;

  PhotoPagerDelegate pages_;
  std::shared_ptr<PhotoPager> pager_;
  std::shared_ptr<View> topBar_, toolbar_;
  std::shared_ptr<Button> selectedButton_;
  std::shared_ptr<KPIPCNormalView> normalView_;
  std::shared_ptr<KPIPCSendView> sendView_;
  Observation loadings_, memory_;
  std::weak_ptr<NavigationController> stack_;
  bool couldDragBack_ = false;
  bool hasBelongedToViewController_ = false;
};
