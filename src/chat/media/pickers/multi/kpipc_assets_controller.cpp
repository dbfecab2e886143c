#include "chat/media/pickers/multi/kpipc_assets_controller.h"

#include "chat/media/pickers/multi/kp_image_picker_controller.h"
#include "chat/media/pickers/multi/kpipc_grid_cell.h"
#include "chat/media/pickers/multi/kpipc_send_view.h"
#include "platform/base/localized.h"
#include "platform/device/photos/photo_library.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "utilities/geometry.h"
#include "utilities/text.h"

#include <algorithm>
#include <QKeyEvent>

namespace {

constexpr double kBarHeight = 44;

double titleWidth(const QString& text) {
  Label label;
  label.setFont(Font::system(19));
  label.setText(text);
  return label.sizeThatFits({1e5, 1e5}).width();
}

QString cutTo(const QString& name, double room) {
  const double width = titleWidth(name);
  return width > room ? text::beginning(name, int(room * double(name.size()) / width)) + "..." : name;
}

// Keys lead from photo to photo, not from row to row.
class PhotoTable : public TableView {
 public:
  using TableView::TableView;

  View* walkedItem() override {
    const auto photos = walkedPhotos();
    return photos.empty() ? nullptr : photos[std::min(column_, photos.size() - 1)];
  }
  bool walk(Qt::Key key) override {
    if (key != Qt::Key_Left && key != Qt::Key_Right) return TableView::walk(key);
    const size_t count = walkedPhotos().size(), now = std::min(column_ + 1, count);  // from 1
    const bool isRight = key == Qt::Key_Right;
    if (isRight ? now < count : now > 1) {
      column_ = isRight ? now : now - 2;
    } else if (TableView::walk(isRight ? Qt::Key_Down : Qt::Key_Up)) {
      column_ = isRight ? 0 : walkedPhotos().size() - 1;
    } else {
      return false;
    }
    return true;
  }

 private:
  std::vector<View*> walkedPhotos() {
    const auto* const row = dynamic_cast<const KPIPCGridCell*>(TableView::walkedItem());
    return row ? row->photos() : std::vector<View*>();
  }

  size_t column_ = 0;
};

}  // namespace

KPIPCAssetsController::KPIPCAssetsController(std::weak_ptr<KPImagePickerController> picker,
                                             std::shared_ptr<const PhotoAlbum> album)
    : picker_(std::move(picker)), assetsGroup_(std::move(album)) {
  itemEvents_.canSelect = [this](const KPIPCGridItem&) {
    const auto picker = picker_.lock();
    const size_t limit = picker ? picker->maximumNumberOfPhotosToBeSelected : 0;
    return limit == 0 || selectedItems_.size() < limit;
  };
  itemEvents_.didChangeSelectionState = [this](const KPIPCGridItem::Ptr& item) {
    std::erase(selectedItems_, item);
    if (item->selected) selectedItems_.push_back(item);
    changeSelectionInformation();
  };
  itemEvents_.preview = [this](const KPIPCGridItem& item) {
    const auto found =
        std::ranges::find_if(items_, [&](const auto& each) { return each.second.get() == &item; });
    showPreviewBroswerAtIndex(found->first);
  };
  preview_.numberOfPhotosInPhotoBrowser = [this](KPIPCPhotoBrowser&) {
    return previewed_.empty() ? count() : int(previewed_.size());
  };
  preview_.photoAtIndex = [this](KPIPCPhotoBrowser&, int index) {
    return std::make_shared<KPIPCPhoto>(previewed_.empty() ? itemAt(index) : previewed_[index]);
  };
}

KPIPCGridItem::Ptr KPIPCAssetsController::itemAt(int position) {
  KPIPCGridItem::Ptr& item = items_[position];
  if (!item) {
    item = std::make_shared<KPIPCGridItem>(assetAt(position),
                                           delegateOf(this, &KPIPCAssetsController::itemEvents_));
  }
  return item;
}

// The screen.

void KPIPCAssetsController::viewDidLoad() {
  const auto picker = picker_.lock();
  if (!picker) return;
  const Phone& phone = Phone::shared();
  view()->setFrame(phone.applicationFrame().adjusted(0, phone.navigationBarHeight, 0, 0));
  view()->setBackgroundColor(Qt::white);
  const bool hasBar = picker->pickMode != KPImagePickerController::kPickAndDone;
  makeTable(*picker, view()->bounds().adjusted(0, 0, 0, hasBar ? -kBarHeight : 0));
  if (hasBar) {
    makeBottomBar();
    navigationItem()->setRightItem(BarButtonItem::cancel([picker = picker_](BarButtonItem&) {
      if (const auto kept = picker.lock()) kept->didCancelPickingAssets();
    }));
  } else {
    navigationItem()->setRightItem(BarButtonItem::done([self = weak(this)](BarButtonItem&) {
      if (const auto kept = self.lock()) kept->doneAction();
    }));
  }
  changeSelectionInformation();

  changes_ = observe(kPhotoLibraryDidChangeNotification, [this](const Notification&) { didChangeLibrary(); });
  background_ = observe(kApplicationWillResignActiveNotification, [this](const Notification&) {
    const auto kept = ref(this);
    background_.end();
    if (const auto picker = picker_.lock()) picker->popViewControllerAnimated(true);
  });
}

void KPIPCAssetsController::makeTable(const KPImagePickerController& picker, const QRectF& frame) {
  const int inRow = picker.numberOfItemsPerRow(), rows = (count() + inRow - 1) / inRow;
  rows_.numberOfRows = [this, rows](TableView&, int) { return picker_.expired() ? 0 : rows; };
  rows_.cellForRow = [this, inRow](TableView& table, IndexPath path) -> std::shared_ptr<TableViewCell> {
    const auto picker = picker_.lock();
    if (!picker) return std::make_shared<TableViewCell>();
    auto cell = table.dequeue<KPIPCGridCell>("Cell");
    if (!cell) cell = std::make_shared<KPIPCGridCell>(*picker, "Cell");
    std::vector<KPIPCGridItem::Ptr> items;
    for (int i = path.row * inRow; i < std::min((path.row + 1) * inRow, count()); ++i)
      items.push_back(itemAt(i));
    cell->configWithItems(items);
    return cell;
  };
  tableView_ = std::make_shared<PhotoTable>(frame);
  tableView_->setAutoresizing(kFlexibleHeight);
  tableView_->setRowHeight(picker.itemRect().bottom());
  tableView_->setAllowsSelection(false);
  tableView_->setSeparatorStyle(SeparatorStyle::kNone);
  tableView_->setTableFooterView(std::make_shared<View>(QRectF(0, 0, frame.width(), 4)));
  tableView_->setDataSource(delegateOf(this, &KPIPCAssetsController::rows_));
  tableView_->reloadData();
  tableView_->setContentOffset(tableView_->restingOffset({0, tableView_->contentSize().height()}));
  view()->addSubview(tableView_);
}

void KPIPCAssetsController::makeBottomBar() {
  const double width = view()->width();
  const auto bar = std::make_shared<View>(QRectF(0, view()->height() - kBarHeight, width, kBarHeight));
  bar->setAutoresizing(kFlexibleTopMargin);
  bar->setBackgroundColor(rgb(245, 245, 245));
  const auto line = std::make_shared<View>(QRectF(0, 0, width, 0.5));
  line->setBackgroundColor(rgb(223, 223, 223));

  previewButton_ = std::make_shared<Button>(QRectF(10, 2, 60, 40));
  previewButton_->setHorizontalAlignment(HorizontalAlignment::kLeft);
  previewButton_->setFont(Font::system(16));
  previewButton_->setTitle(localized("预览"));
  previewButton_->addAction(ControlEvent::kTouchUpInside, [self = weak(this)](Control&) {
    const auto kept = self.lock();
    if (kept && !kept->selectedItems_.empty()) kept->showPreviewBroswerAtIndex(0, kept->selectedItems_);
  });

  sendView_ = std::make_shared<KPIPCSendView>();
  frame::setOrigin(*sendView_, {width - 10 - sendView_->width(), (kBarHeight - sendView_->height()) / 2});
  sendView_->addAction(ControlEvent::kTouchUpInside, [self = weak(this)](Control&) {
    if (const auto kept = self.lock()) kept->doneAction();
  });

  bar->addSubview(line);
  bar->addSubview(previewButton_);
  bar->addSubview(sendView_);
  view()->addSubview(bar);
}

void KPIPCAssetsController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  if (tableView_) tableView_->reloadData();  // the preview may have changed the choice
}

void KPIPCAssetsController::changeSelectionInformation() {
  const int chosen = int(selectedItems_.size());
  const QString& name = assetsGroup_->name;
  if (sendView_) {
    sendView_->updateUIWithSelectedNum(chosen);
    previewButton_->setTitleColor(white(chosen ? 0 : 0.5));
    return setTitle(name);
  }
  navigationItem()->rightItems().front()->setEnabled(chosen > 0);
  if (chosen == 0) return setTitle(cutTo(name, 140));
  const auto picker = picker_.lock();
  const int limit = picker ? picker->maximumNumberOfPhotosToBeSelected : 0;
  const QString suffix = QString("(%1/%2)").arg(chosen).arg(limit ? limit : count());
  setTitle(cutTo(name, 170 - titleWidth(suffix)) + suffix);
}

// Preview and sending.

void KPIPCAssetsController::showPreviewBroswerAtIndex(int position, std::vector<KPIPCGridItem::Ptr> items) {
  const auto picker = picker_.lock();
  if (!picker || picker->topViewController().get() != this) return;
  previewed_ = std::move(items);
  const auto browser = KPIPCPhotoBrowser::withDelegate(delegateOf(this, &KPIPCAssetsController::preview_));
  browser->selectedNum = int(selectedItems_.size());
  browser->isSendNormalImage = picker->isSendNormalImage;
  browser->setCurrentPhotoIndex(position);
  browser->canSendHandleBlock = [self = weak(this)](KPIPCPhotoBrowser& browser) {
    const auto kept = self.lock();
    return kept && kept->sendFromPreview(browser);
  };
  browser->canSendNormalImageBlock = [self = weak(this)](bool wanted) {
    const auto kept = self.lock();
    return kept && kept->setSendsNormalImage(wanted);
  };
  picker->pushViewController(browser, true);
}

bool KPIPCAssetsController::sendFromPreview(KPIPCPhotoBrowser& browser) {
  const auto photo = browser.photoAtIndex(browser.currentIndex());
  if (selectedItems_.empty() && photo) {
    if (browser.isSendNormalImage && photo->item->isOverLimitAndNotice()) return false;
    selectedItems_.push_back(photo->item);
  }
  doneAction();
  return true;
}

bool KPIPCAssetsController::setSendsNormalImage(bool wanted) {
  const auto picker = picker_.lock();
  if (!picker || (wanted && std::ranges::any_of(selectedItems_, &KPIPCGridItem::isOverLimitAndNotice))) {
    return false;
  }
  picker->isSendNormalImage = wanted;
  return true;
}

void KPIPCAssetsController::doneAction() {
  std::vector<PhotoAsset> assets;
  for (const auto& item : selectedItems_) assets.push_back(item->asset);
  if (assets.empty()) return;
  runOnMain([picker = picker_, assets] {
    if (const auto kept = picker.lock()) kept->didFinishPickingAssets(assets);
  });
}

bool KPIPCAssetsController::keyPressed(const QKeyEvent& event) {
  if (event.key() != Qt::Key_Return && event.key() != Qt::Key_Enter) return ViewController::keyPressed(event);
  doneAction();
  return true;
}

// New photos do no harm to what is shown and chosen, nor does one that was still being copied and is whole
// now. When one of these has gone, the user begins again at the albums.
void KPIPCAssetsController::didChangeLibrary() {
  QHash<QString, PhotoAsset> present;
  for (const PhotoAlbum& album : PhotoLibrary::shared().albums()) {
    if (album.identifier != assetsGroup_->identifier) continue;
    for (const PhotoAsset& asset : album.assets) present.insert(asset.path, asset);
  }
  const auto now = std::make_shared<PhotoAlbum>(*assetsGroup_);
  for (PhotoAsset& asset : now->assets) {
    if (!present.contains(asset.path)) {
      return runOnMain([picker = picker_] {
        if (const auto kept = picker.lock()) kept->popToRootViewControllerAnimated(true);
      });
    }
    asset = present[asset.path];
  }
  if (*now == *assetsGroup_) return;
  assetsGroup_ = now;
  for (const auto& [position, item] : items_) item->asset = assetAt(position);
  tableView_->reloadData();
}
