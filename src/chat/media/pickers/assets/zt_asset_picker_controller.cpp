#include "chat/media/pickers/assets/zt_asset_picker_controller.h"

#include "chat/media/pickers/assets/nav_title_view.h"
#include "chat/media/pickers/assets/zt_album_cell.h"
#include "chat/media/pickers/assets/zt_asset_cell.h"
#include "chat/media/pickers/assets/zt_media_browse_view.h"
#include "chat/media/pickers/kpipc_normal_view.h"
#include "platform/device/photos/picker/asset_view.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/bars/status_bar.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/motion/animation.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/geometry.h"
#include "utilities/theme.h"

#include <QKeyEvent>

namespace {

constexpr double kBarHeight = 49, kBarMargin = 30, kSpacing = 4;

auto isAsset(const PhotoAsset& asset) {
  return [&asset](const ZT_AssetModel& model) { return model.asset.path == asset.path; };
}

const std::vector<PhotoAsset>& assetsOf(const std::vector<ZT_AlbumModel>& albums, size_t index) {
  static const std::vector<PhotoAsset> none;
  return index < albums.size() ? albums[index].assets : none;
}

}  // namespace

std::shared_ptr<ZT_AssetPickerController> ZT_AssetPickerController::withOptions(
    ZT_AssetPickerOptions options, std::weak_ptr<ZT_AssetPickerControllerDelegate> delegate) {
  const auto picker = std::make_shared<ZT_AssetPickerController>();
  picker->options_ = std::move(options);
  picker->delegate_ = std::move(delegate);
  return picker;
}

// The screen.

void ZT_AssetPickerController::viewDidLoad() {
  ZT_RootViewController::viewDidLoad();
  const Phone& phone = Phone::shared();
  view()->setFrame(phone.applicationFrame().adjusted(0, phone.navigationBarHeight, 0, 0));
  view()->setBackgroundColor(white(2.0 / 3));
  view()->setClipsToBounds(true);  // the albums wait above it
  albumArr_ = ZT_AssetPickerManager::getAllAlbums(options_.videoPickable);
  configCollectionView();
  configBottomBar();
  configAlbumTableView();
  showAlbum(0);
  refreshPicks();
  changes_ = observe(kPhotoLibraryDidChangeNotification, [this](const auto&) { photoLibraryDidChange(); });
  statusBar_ = observe(kShowStatusBarNotification, [this](const auto&) { showStatusBar(); });
}

void ZT_AssetPickerController::viewWillDisappear(bool animated) {
  ZT_RootViewController::viewWillDisappear(animated);
  if (const auto open = browser()) open->dismissAnimated(false);
}

void ZT_AssetPickerController::whenTapped(Control& control, std::function<void()> action) {
  control.addAction(ControlEvent::kTouchUpInside, [self = weak(this), action = std::move(action)](Control&) {
    if (const auto kept = self.lock()) action();
  });
}

void ZT_AssetPickerController::configTitleView() {
  ntView_ = std::make_shared<NavTitleView>(QRectF(0, 0, Phone::shared().size.width() - 120, 44));
  whenTapped(*ntView_, [this] { setAlbumsOpen(!ntView_->isSelected()); });
  navigationItem()->setTitleView(ntView_);
}

void ZT_AssetPickerController::configLeftBarButtonItem() {
  setLeftBarButton({.type = ZT_BarButtonConfiguration::kStateImages, .normalImageName = "picker_cancel"});
}

void ZT_AssetPickerController::configRightBarButtonItem() {
  rightBarButton_ =
      std::make_shared<ZT_BarButton>(ZT_BarButtonConfiguration{.type = ZT_BarButtonConfiguration::kTitle,
                                                               .titleString = "重选",
                                                               .titleFont = Font::boldSystem(15),
                                                               .normalColor = Qt::white,
                                                               .disabledColor = white(1.0 / 3)},
                                     QSizeF(40, 44));
  whenTapped(*rightBarButton_, [this] {
    options_.pickedAssetModels.clear();
    refreshPicks();
  });
  navigationItem()->setRightItem(std::make_shared<BarButtonItem>(rightBarButton_));
}

void ZT_AssetPickerController::configCollectionView() {
  const double side = (view()->width() - 3 * kSpacing) / 4;
  items_.numberOfItems = [this](GridView&) { return int(assetArr().size()); };
  items_.cellForItem = [this, side](GridView& grid, int item) {
    auto cell = grid.dequeue<ZT_AssetCell>(ZT_AssetCell::kIdentifier);
    if (!cell) cell = std::make_shared<ZT_AssetCell>(side);
    cell->setModel(modelOf(assetArr()[item]));
    cell->didSelectPhotoBlock = [self = weak(this)](const ZT_AssetModel& model) {
      if (const auto kept = self.lock()) kept->togglePick(model);
    };
    return cell;
  };
  itemEvents_.didSelectItem = [this](GridView& grid, int item) {
    grid.deselectItem(item);
    preview(item);
  };
  itemEvents_.didScroll = [this](ScrollView&) {
    if (!hasMoreAbove_ || !isAtTop()) return;
    hasMoreAbove_ = false;
    runOnMain([self = weak(this)] {
      if (const auto kept = self.lock()) kept->photoLibraryDidChange();
    });
  };
  collectionView_ = std::make_shared<GridView>(view()->bounds().adjusted(0, 0, 0, -kBarHeight));
  collectionView_->setAutoresizing(kFlexibleHeight);
  collectionView_->setBackgroundColor(Qt::white);
  collectionView_->setAlwaysBounceVertical(true);
  collectionView_->setItemSize({side, side});
  collectionView_->setItemSpacing(kSpacing);
  collectionView_->setLineSpacing(kSpacing);
  collectionView_->setDataSource(delegateOf(this, &ZT_AssetPickerController::items_));
  collectionView_->setDelegate(delegateOf(this, &ZT_AssetPickerController::itemEvents_));
  view()->addSubview(collectionView_);
}

void ZT_AssetPickerController::configBottomBar() {
  const double top = view()->height() - kBarHeight;
  const auto bar = std::make_shared<View>(QRectF(0, top, view()->width(), kBarHeight));
  bar->setBackgroundColor(ThemeManager::themeToolbarBlackColor());
  bar->setAutoresizing(kFlexibleTopMargin);
  view()->addSubview(bar);

  srcPicBtn_ = std::make_shared<KPIPCNormalView>(kBarHeight);
  frame::setOrigin(*srcPicBtn_, {kBarMargin, top});
  srcPicBtn_->setAutoresizing(kFlexibleTopMargin);
  whenTapped(*srcPicBtn_, [this] { srcPicBtn_->setSelected(!srcPicBtn_->isSelected()); });
  view()->addSubview(srcPicBtn_);

  constexpr double kWidth = 100;
  bottomConfirmBtn_ =
      std::make_shared<Button>(QRectF(view()->width() - kBarMargin - kWidth, top, kWidth, kBarHeight));
  bottomConfirmBtn_->setAutoresizing(kFlexibleTopMargin);
  bottomConfirmBtn_->setHorizontalAlignment(HorizontalAlignment::kRight);
  bottomConfirmBtn_->setFont(Font::system(16));
  bottomConfirmBtn_->setTitleColor(Qt::white);
  bottomConfirmBtn_->setTitleColor(white(0.5), Control::kDisabled);
  whenTapped(*bottomConfirmBtn_, [this] { finish(true); });
  view()->addSubview(bottomConfirmBtn_);
}

void ZT_AssetPickerController::configAlbumTableView() {
  mask_ = std::make_shared<Control>(view()->bounds());
  mask_->setAutoresizing(kFlexibleHeight);
  mask_->setBackgroundColor(white(0.5, 0));
  mask_->setUserInteractionEnabled(false);
  whenTapped(*mask_, [this] { setAlbumsOpen(false); });
  view()->addSubview(mask_);

  albums_.numberOfRows = [this](TableView&, int) { return int(albumArr_.size()); };
  albums_.cellForRow = [this](TableView& table, IndexPath path) {
    auto cell = table.dequeue<ZT_AlbumCell>(ZT_AlbumCell::kIdentifier);
    if (!cell) cell = std::make_shared<ZT_AlbumCell>();
    cell->setModel(albumArr_[path.row], path.row == currentAlbum_);
    return cell;
  };
  albumEvents_.didSelectRow = [this](TableView&, IndexPath path) {
    if (path.row != currentAlbum_) collectionView_->setContentOffset({});
    showAlbum(path.row);
    setAlbumsOpen(false);
  };
  albumTableView_ = std::make_shared<TableView>();
  albumTableView_->setRowHeight(ZT_AlbumCell::kHeight);
  albumTableView_->setSeparatorStyle(SeparatorStyle::kNone);
  albumTableView_->setDataSource(delegateOf(this, &ZT_AssetPickerController::albums_));
  albumTableView_->setDelegate(delegateOf(this, &ZT_AssetPickerController::albumEvents_));
  containerView_ = std::make_shared<View>();
  containerView_->setBackgroundColor(Qt::white);
  containerView_->addSubview(albumTableView_);
  view()->addSubview(containerView_);
}

// Picks.

const std::vector<PhotoAsset>& ZT_AssetPickerController::assetArr() const {
  return assetsOf(albumArr_, currentAlbum_);
}

bool ZT_AssetPickerController::isNormalImage() const { return srcPicBtn_ && srcPicBtn_->isSelected(); }

// The picks alone say what is picked, so that all albums agree.
ZT_AssetModel ZT_AssetPickerController::modelOf(const PhotoAsset& asset) const {
  ZT_AssetModel model = ZT_AssetModel::modelWithAsset(asset, options_.videoPickable);
  const auto& picks = options_.pickedAssetModels;
  if (const auto pick = std::ranges::find_if(picks, isAsset(asset)); pick != picks.end()) {
    model.number = int(pick - picks.begin()) + 1;
  }
  return model;
}

void ZT_AssetPickerController::togglePick(const ZT_AssetModel& model) {
  auto& picks = options_.pickedAssetModels;
  if (std::erase_if(picks, isAsset(model.asset)) == 0) {
    if (int(picks.size()) >= options_.maxAssetsCount) {
      return HPProgressHUD::showWithStatus(QString("最多选择%1张照片").arg(options_.maxAssetsCount), 1.0);
    }
    picks.push_back(model);
  }
  refreshPicks();
}

void ZT_AssetPickerController::refreshPicks() {
  qint64 bytes = 0;
  int count = 0;
  for (ZT_AssetModel& pick : options_.pickedAssetModels) {
    pick.number = ++count;
    bytes += pick.asset.byteSize;
  }
  for (const int item : collectionView_->visibleItems()) {
    const auto cell = std::static_pointer_cast<ZT_AssetCell>(collectionView_->cellForItem(item));
    cell->setModel(modelOf(assetArr()[size_t(item)]));
  }
  rightBarButton_->setEnabled(count > 0);
  bottomConfirmBtn_->setEnabled(count > 0);
  bottomConfirmBtn_->setTitle(QString("确定(%1/%2)").arg(count).arg(options_.maxAssetsCount));
  srcPicBtn_->updateWithSize(bytes);
}

// Albums.

void ZT_AssetPickerController::showAlbum(int index) {
  showAlbumTitle(index);
  collectionView_->reloadData();
}

void ZT_AssetPickerController::showAlbumTitle(int index) {
  currentAlbum_ = index;
  ntView_->setHidden(albumArr_.empty());
  if (!albumArr_.empty()) ntView_->setTitle(albumArr_[index].name);
  albumTableView_->reloadData();
  placeAlbums();
}

void ZT_AssetPickerController::placeAlbums() {
  const double height = std::min(double(albumArr_.size()) * ZT_AlbumCell::kHeight + 20,
                                 (Phone::shared().size.height() - kBarHeight) / 2);
  containerView_->setFrame({0, ntView_->isSelected() ? 0 : -height, view()->width(), height});
  albumTableView_->setFrame(containerView_->bounds().adjusted(0, 10, 0, -10));
}

void ZT_AssetPickerController::setAlbumsOpen(bool isOpen) {
  ntView_->setSelected(isOpen);
  mask_->setUserInteractionEnabled(isOpen);
  if (isOpen) albumTableView_->scrollToRow({0, currentAlbum_}, ScrollPosition::kNone, false);
  animate({0.35}, [&] {
    ntView_->arrowView()->setTransform(QTransform().rotate(isOpen ? 180 : 0));
    mask_->setBackgroundColor(white(0.5, isOpen ? 0.2 : 0));
    placeAlbums();
  });
}

// A phone may be filling the folder while the user picks. What he looks at further down stays where it is:
// new photos wait until he is back at the top.
void ZT_AssetPickerController::photoLibraryDidChange() {
  auto now = ZT_AssetPickerManager::getAllAlbums(options_.videoPickable);
  QHash<QString, PhotoAsset> gone;
  for (const PhotoAsset& asset : assetsOf(albumArr_, 0)) gone.insert(asset.path, asset);
  std::vector<PhotoAsset> added;
  for (const PhotoAsset& asset : assetsOf(now, 0)) {
    if (!gone.remove(asset.path)) added.push_back(asset);
  }
  hasMoreAbove_ = gone.isEmpty() && !isAtTop();
  if (hasMoreAbove_) return;
  const QString shown = albumArr_.empty() ? QString() : albumArr_[size_t(currentAlbum_)].identifier;
  const QStringList before = PhotoAsset::pathsOf(assetArr());
  albumArr_ = std::move(now);
  const std::vector<PhotoAsset>& all = assetsOf(albumArr_, 0);

  // A file that was only renamed or moved is the picture that it was: picked if it was, and else not.
  auto& picks = options_.pickedAssetModels;
  for (const PhotoAsset& was : gone) {
    const auto moved = std::ranges::find_if(added, [&](const PhotoAsset& asset) {
      return asset.byteSize == was.byteSize && asset.creationDate == was.creationDate;
    });
    if (moved == added.end()) continue;
    if (const auto pick = std::ranges::find_if(picks, isAsset(was)); pick != picks.end())
      pick->asset = *moved;
    added.erase(moved);
  }

  // Picks whose file has gone go too; the others are handed over as they are now.
  for (auto pick = picks.begin(); pick != picks.end();) {
    const auto now = std::ranges::find(all, pick->asset.path, &PhotoAsset::path);
    if (now != all.end()) pick->asset = *now;
    pick = now == all.end() ? picks.erase(pick) : pick + 1;
  }

  const auto album = std::ranges::find(albumArr_, shown, &ZT_AlbumModel::identifier);
  showAlbumTitle(album == albumArr_.end() ? 0 : int(album - albumArr_.begin()));
  collectionView_->changeItems(before, PhotoAsset::pathsOf(assetArr()));
  refreshPicks();
}

// Preview and the end.

void ZT_AssetPickerController::preview(int item) {
  if (browser() || hasFinished_ || !navigationController()) return;
  const auto opened = ZT_MediaBrowseView::withItems(assetArr());
  browser_ = opened;
  hidingStatusBar_ = Timer::once(0.2, [] { StatusBar::shared().setHidden(true, true); });
  const auto thumbnail = [self = weak(this)](const PhotoAsset& asset) {
    const auto kept = self.lock();
    return kept ? kept->revealThumbnail(asset) : nullptr;
  };
  opened->presentCellImageAtIndex(item, thumbnail, *navigationController()->view(), true);
}

std::shared_ptr<ImageView> ZT_AssetPickerController::revealThumbnail(const PhotoAsset& asset) {
  const auto found = std::ranges::find(assetArr(), asset.path, &PhotoAsset::path);
  if (found == assetArr().end()) return nullptr;
  const int item = int(found - assetArr().begin());
  if (!collectionView_->cellForItem(item))
    collectionView_->scrollToItem(item, ScrollPosition::kBottom, false);
  collectionView_->layoutIfNeeded();
  const auto cell = std::static_pointer_cast<ZT_AssetCell>(collectionView_->cellForItem(item));
  return cell ? cell->imageView() : nullptr;
}

void ZT_AssetPickerController::showStatusBar() {
  hidingStatusBar_.stop();
  StatusBar::shared().setHidden(false, true);
}

void ZT_AssetPickerController::finish(bool confirms) {
  if (std::exchange(hasFinished_, true)) return;
  changes_.end();
  dismissViewControllerAnimated(true, [self = ref(this), confirms, picks = options_.pickedAssetModels] {
    using Delegate = ZT_AssetPickerControllerDelegate;
    if (!confirms) return ask(self->delegate_, &Delegate::assetPickerControllerDidCancel, *self);
    ask(self->delegate_, &Delegate::didFinishPickingAssets, *self, picks);
  });
}

bool ZT_AssetPickerController::keyPressed(const QKeyEvent& event) {
  const bool isReturn = event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter;
  if (const auto open = browser()) {
    open->handleKey(event);
  } else if (!isReturn && event.key() != Qt::Key_Escape) {
    return ZT_RootViewController::keyPressed(event);
  } else if (event.isAutoRepeat()) {
    return true;
  } else if (ntView_->isSelected()) {
    setAlbumsOpen(false);
  } else if (!isReturn || !options_.pickedAssetModels.empty()) {
    finish(isReturn);
  }
  return true;
}
