#pragma once

#include "chat/media/pickers/assets/zt_asset_picker_manager.h"
#include "chat/media/pickers/assets/zt_root_view_controller.h"
#include "platform/base/notification_center.h"
#include "platform/views/lists/grid_view.h"
#include "platform/views/lists/table_view.h"

class KPIPCNormalView;
class NavTitleView;
class ZT_AssetPickerController;
class ZT_MediaBrowseView;

struct ZT_AssetPickerOptions {
  int maxAssetsCount = 0;
  bool videoPickable = false;
  std::vector<ZT_AssetModel> pickedAssetModels;  // picked from the start
};

// One of them comes, after the picker has gone.
struct ZT_AssetPickerControllerDelegate {
  std::function<void(ZT_AssetPickerController&)> assetPickerControllerDidCancel;
  // In the order of picking; isNormalImage() tells whether they are to go as they are.
  std::function<void(ZT_AssetPickerController&, const std::vector<ZT_AssetModel>&)> didFinishPickingAssets;
};

// Lets the user pick pictures from all albums, numbered in the order of picking. It dismisses itself. Once
// ZT_AssetPickerManager::handleAuthorizationWithCompletion() has answered "authorized":
//
//   const auto picker = ZT_AssetPickerController::withOptions({.maxAssetsCount = 9}, delegate);
//   presentViewController(NavigationController::withRoot(picker), true);
class ZT_AssetPickerController : public ZT_RootViewController {
 public:
  static std::shared_ptr<ZT_AssetPickerController> withOptions(
      ZT_AssetPickerOptions options, std::weak_ptr<ZT_AssetPickerControllerDelegate> delegate);

  bool isNormalImage() const;
  const std::shared_ptr<GridView>& collectionView() const { return collectionView_; }
  std::shared_ptr<ZT_MediaBrowseView> browser() const { return browser_.lock(); }  // while it is open

  void viewDidLoad() override;
  void viewWillDisappear(bool animated) override;
  bool keyPressed(const QKeyEvent& event) override;

 protected:
  void configTitleView() override;
  void configLeftBarButtonItem() override;
  void configRightBarButtonItem() override;
  void onLeftBarButtonClick() override { finish(false); }

 private:
  void whenTapped(Control& control, std::function<void()> action);
  void configCollectionView();
  void configBottomBar();
  void configAlbumTableView();

  const std::vector<PhotoAsset>& assetArr() const;
  ZT_AssetModel modelOf(const PhotoAsset& asset) const;
  void togglePick(const ZT_AssetModel& model);
  void refreshPicks();

  void showAlbum(int index);
  void showAlbumTitle(int index);
  void setAlbumsOpen(bool isOpen);
  void placeAlbums();
  bool isAtTop() const { return collectionView_->contentOffset().y() <= 0; }
  void photoLibraryDidChange();

  void preview(int item);
  std::shared_ptr<ImageView> revealThumbnail(const PhotoAsset& asset);
  void showStatusBar();
  void finish(bool confirms);

  ZT_AssetPickerOptions options_;
  std::weak_ptr<ZT_AssetPickerControllerDelegate> delegate_;
  std::vector<ZT_AlbumModel> albumArr_;  // may be none at all
  int currentAlbum_ = 0;
  bool hasMoreAbove_ = false;  // photos that have come since

  GridDataSource items_;
  GridDelegate itemEvents_;
  TableDataSource albums_;
  TableDelegate albumEvents_;
  std::shared_ptr<NavTitleView> ntView_;
  std::shared_ptr<GridView> collectionView_;
  std::shared_ptr<Button> rightBarButton_, bottomConfirmBtn_;
  std::shared_ptr<KPIPCNormalView> srcPicBtn_;
  std::shared_ptr<Control> mask_;
  std::shared_ptr<View> containerView_;
  std::shared_ptr<TableView> albumTableView_;
  std::weak_ptr<ZT_MediaBrowseView> browser_;
  Observation changes_, statusBar_;
  Timer hidingStatusBar_;
  bool hasFinished_ = false;
};
