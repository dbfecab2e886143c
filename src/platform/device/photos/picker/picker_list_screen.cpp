#include "platform/device/photos/picker/picker_list_screen.h"

#include "platform/device/photos/photo_library.h"
#include "platform/device/photos/picker/asset_view.h"
#include "platform/device/photos/picker/picker_grid_screen.h"
#include "platform/device/photos/picker/picker_parts.h"
#include "platform/views/text/label.h"

#include <QFileInfo>

namespace {
constexpr int kPosterTag = 1;
constexpr double kAlbumHeight = 76;
}  // namespace

PickerListScreen::PickerListScreen(ImagePickerController& picker) : picker_(picker) {
  setTitle(listsMusic() ? "音乐" : "相簿");
  picker_parts::addCancelItem(*this, picker_);
  source_.numberOfRows = [this](TableView&, int) {
    return int(listsMusic() && !albums_.empty() ? albums_.front().assets.size() : albums_.size());
  };
  source_.cellForRow = [this](TableView&, IndexPath path) {
    return listsMusic() ? musicCell(albums_.front().assets[path.row]) : albumCell(albums_[path.row]);
  };
  events_.didSelectRow = [this](TableView&, IndexPath path) {
    if (listsMusic()) return picker_.choose(albums_.front().assets[path.row]);
    picker_.pushViewController(std::make_shared<PickerGridScreen>(picker_, albums_[path.row].identifier),
                               true);
  };
}

void PickerListScreen::viewDidLoad() {
  TableViewController::viewDidLoad();
  tableView()->setRowHeight(listsMusic() ? 48 : kAlbumHeight);
  tableView()->setTableFooterView(std::make_shared<View>());
  empty_ = picker_parts::addEmptyLabel(*view());
  changes_ = observe(kPhotoLibraryDidChangeNotification, [this](const Notification&) { reload(); });
  reload();
}

void PickerListScreen::reload() {
  PhotoLibrary::shared().findAlbums({picker_.mediaType}, [weak = weak(this)](std::vector<PhotoAlbum> albums) {
    if (const auto self = weak.lock()) self->show(std::move(albums));
  });
}

void PickerListScreen::show(std::vector<PhotoAlbum> albums) {
  albums_ = std::move(albums);
  if (!albums_.empty() && albums_.front().assets.empty()) albums_.clear();
  empty_->setText(albums_.empty() ? picker_parts::emptyText(picker_.mediaType) : QString());
  tableView()->reloadData();
}

std::shared_ptr<TableViewCell> PickerListScreen::albumCell(const PhotoAlbum& album) {
  auto cell = tableView()->dequeueReusableCell("album");
  if (!cell) {
    cell = std::make_shared<TableViewCell>(CellStyle::kSubtitle, "album");
    cell->setAccessoryType(CellAccessory::kDisclosureIndicator);
    cell->setIndentationWidth(kAlbumHeight - 4);
    cell->setIndentationLevel(1);
    const auto poster = std::make_shared<AssetView>(QRectF(15, 8, kAlbumHeight - 16, kAlbumHeight - 16));
    poster->setTag(kPosterTag);
    poster->setCornerRadius(3);
    cell->contentView()->addSubview(poster);
    cell->textLabel()->setLineBreak(LineBreak::kTruncateMiddle);
  }
  static_cast<AssetView*>(cell->viewWithTag(kPosterTag))->setAsset(album.assets.front());
  cell->textLabel()->setText(album.name);
  cell->detailTextLabel()->setText(QString::number(album.assets.size()));
  return cell;
}

std::shared_ptr<TableViewCell> PickerListScreen::musicCell(const PhotoAsset& piece) {
  auto cell = tableView()->dequeueReusableCell("music");
  if (!cell) cell = std::make_shared<TableViewCell>(CellStyle::kValue1, "music");
  cell->textLabel()->setText(piece.title());
  cell->detailTextLabel()->setText(QFileInfo(piece.path).suffix().toUpper());
  return cell;
}
