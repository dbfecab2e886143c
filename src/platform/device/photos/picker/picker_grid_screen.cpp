#include "platform/device/photos/picker/picker_grid_screen.h"

#include "platform/device/photos/photo_library.h"
#include "platform/device/photos/picker/asset_view.h"
#include "platform/device/photos/picker/picker_parts.h"
#include "platform/views/text/label.h"

namespace {

constexpr int kColumns = 4;
constexpr double kGap = 2;

struct AssetCell : GridCell {
  explicit AssetCell(double side)
      : GridCell("asset"), picture(std::make_shared<AssetView>(QRectF(0, 0, side, side))) {
    addSubview(picture);
  }
  void setHighlighted(bool highlighted) override {
    GridCell::setHighlighted(highlighted);
    picture->setAlpha(highlighted ? 0.6 : 1);
  }
  void show(const PhotoAsset& asset) {
    if (std::exchange(shown, asset) != asset) picture->setAsset(asset);
  }

  const std::shared_ptr<AssetView> picture;
  PhotoAsset shown;
};

}  // namespace

PickerGridScreen::PickerGridScreen(ImagePickerController& picker, QString albumIdentifier)
    : picker_(picker), albumIdentifier_(std::move(albumIdentifier)) {
  picker_parts::addCancelItem(*this, picker_);
}

void PickerGridScreen::viewDidLoad() {
  ViewController::viewDidLoad();
  const double side = (view()->width() - (kColumns - 1) * kGap) / kColumns;
  source_.numberOfItems = [this](GridView&) { return int(assets_.size()); };
  source_.cellForItem = [this, side](GridView& grid, int item) {
    auto cell = grid.dequeue<AssetCell>("asset");
    if (!cell) cell = std::make_shared<AssetCell>(side);
    cell->show(assets_[size_t(item)]);
    return cell;
  };
  events_.didSelectItem = [this](GridView& grid, int item) {
    grid.deselectItem(item);
    picker_.choose(assets_[item]);
  };

  grid_ = std::make_shared<GridView>(view()->bounds());
  grid_->setAutoresizing(kFlexibleWidth | kFlexibleHeight);
  grid_->setBackgroundColor(Qt::white);
  grid_->setAlwaysBounceVertical(true);
  grid_->setItemSize({side, side});
  grid_->setItemSpacing(kGap);
  grid_->setLineSpacing(kGap);
  grid_->setItemInset({0, kGap, 0, kGap});
  grid_->setDataSource(delegateOf(this, &PickerGridScreen::source_));
  grid_->setDelegate(delegateOf(this, &PickerGridScreen::events_));
  view()->addSubview(grid_);
  empty_ = picker_parts::addEmptyLabel(*view());
  changes_ = observe(kPhotoLibraryDidChangeNotification, [this](const Notification&) { reload(); });
  reload();
}

void PickerGridScreen::reload() {
  PhotoLibrary::shared().findAlbums({picker_.mediaType}, [weak = weak(this)](std::vector<PhotoAlbum> albums) {
    if (const auto self = weak.lock()) self->show(std::move(albums));
  });
}

void PickerGridScreen::show(std::vector<PhotoAlbum> albums) {
  const QStringList before = PhotoAsset::pathsOf(std::exchange(assets_, {}));
  for (PhotoAlbum& album : albums) {
    if (album.identifier != albumIdentifier_) continue;
    setTitle(album.name);
    assets_ = std::move(album.assets);
  }
  empty_->setText(assets_.empty() ? picker_parts::emptyText(picker_.mediaType) : QString());
  if (before.isEmpty()) return grid_->reloadData();
  grid_->changeItems(before, PhotoAsset::pathsOf(assets_));
  for (const int item : grid_->visibleItems())
    std::static_pointer_cast<AssetCell>(grid_->cellForItem(item))->show(assets_[size_t(item)]);
}
