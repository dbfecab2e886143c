#include "chat/media/pickers/multi/kpipc_albums_controller.h"

#include "chat/media/pickers/multi/kp_image_picker_controller.h"
#include "chat/media/pickers/multi/kpipc_assets_controller.h"
#include "platform/base/localized.h"
#include "platform/base/thread_manager.h"
#include "platform/device/photos/photo_library.h"
#include "platform/device/photos/picker/asset_view.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/text/label.h"

#include <cmath>

namespace {

constexpr double kRowHeight = 57;

// An album that holds only films has its row as well.
std::vector<PhotoAlbum> albumsWithTheirPictures() {
  auto albums = PhotoLibrary::shared().albums({MediaType::kPicture, MediaType::kVideo});
  for (PhotoAlbum& album : albums) {
    std::erase_if(album.assets, [](const auto& asset) { return asset.mediaType != MediaType::kPicture; });
  }
  return albums;
}

class AlbumCell : public TableViewCell {
 public:
  static inline const QString kIdentifier = "Cell";

  AlbumCell() : TableViewCell(CellStyle::kValue1, kIdentifier) {
    setAccessoryType(CellAccessory::kDisclosureIndicator);
    imageView()->setImage(Image::solid(Qt::transparent, poster_->bounds().size()));  // keeps its room
    imageView()->addSubview(poster_);
    textLabel()->setLineBreak(LineBreak::kTruncateMiddle);
  }

  void setAlbum(const PhotoAlbum& album) {
    textLabel()->setText(album.name);
    detailTextLabel()->setText(QString::number(album.assets.size()));
    poster_->setAsset(album.assets.empty() ? PhotoAsset() : album.assets.front());
  }
  // A long name leaves room for the count.
  void layoutSubviews() override {
    TableViewCell::layoutSubviews();
    const QRectF name = textLabel()->frame(), count = detailTextLabel()->frame();
    const double length = std::ceil(detailTextLabel()->sizeThatFits({count.right(), height()}).width());
    const double start = count.right() - length;
    detailTextLabel()->setFrame({start, 0, length, height()});
    textLabel()->setFrame({name.x(), 0, std::min(name.width(), start - 6 - name.x()), height()});
  }

 private:
  const std::shared_ptr<AssetView> poster_ = std::make_shared<AssetView>(QRectF(0, 0, 49, 49));
};

}  // namespace

void KPIPCAlbumsController::viewDidLoad() {
  TableViewController::viewDidLoad();
  tableView()->setRowHeight(kRowHeight);
  source_.numberOfRows = [this](TableView&, int) { return int(assetsGroups_.size()); };
  source_.cellForRow = [this](TableView& table, IndexPath path) {
    auto cell = table.dequeue<AlbumCell>(AlbumCell::kIdentifier);
    if (!cell) cell = std::make_shared<AlbumCell>();
    cell->setAlbum(*assetsGroups_[path.row]);
    return cell;
  };
  events_.didSelectRow = [this](TableView& table, IndexPath path) {
    table.deselectRow(path, true);
    const auto picker = picker_.lock();
    if (!picker || picker->topViewController().get() != this) return;
    picker->pushViewController(std::make_shared<KPIPCAssetsController>(picker, assetsGroups_[path.row]),
                               true);
  };
  navigationItem()->setRightItem(BarButtonItem::cancel([picker = picker_](BarButtonItem&) {
    if (const auto kept = picker.lock()) kept->didCancelPickingAssets();
  }));
  changes_ = observe(kPhotoLibraryDidChangeNotification, [this](const Notification&) { loadAssetsGroups(); });
  loadAssetsGroups();
}

void KPIPCAlbumsController::loadAssetsGroups() {
  const auto albums = std::make_shared<std::vector<PhotoAlbum>>();
  ThreadManager::executeInBackgroundWithBlock([albums] { *albums = albumsWithTheirPictures(); },
                                              ThreadManager::getInstance().serialOperQueue(),
                                              [albums, self = weak(this)] {
                                                if (const auto kept = self.lock())
                                                  kept->didLoad(std::move(*albums));
                                              });
}

void KPIPCAlbumsController::didLoad(std::vector<PhotoAlbum> albums) {
  const auto picker = picker_.lock();
  if (!picker) return;
  if (albums.empty()) {
    const bool isForAll = PhotoLibrary::shared().authorization() == PhotoAuthorization::kRestricted;
    return picker->didFail(isForAll ? PhotoLibraryError::kDeniedForAll : PhotoLibraryError::kDeniedByUser);
  }
  if (!picker->shouldShowSavedPhotosOnTop) std::rotate(albums.begin(), albums.begin() + 1, albums.end());
  assetsGroups_.clear();
  for (PhotoAlbum& album : albums) assetsGroups_.push_back(std::make_shared<PhotoAlbum>(std::move(album)));
  tableView()->reloadData();
  setTitle(localized("KPIPC.Albums"));
}
