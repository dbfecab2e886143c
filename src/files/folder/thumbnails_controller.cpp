#include "files/folder/thumbnails_controller.h"

#include "api/accountx.h"
#include "api/router.h"
#include "chat/media/browser/picture_choice.h"
#include "chat/media/paging/shown_picture.h"
#include "chat/screen/sending/message_sender.h"
#include "files/folder/cw_collection_view_cell.h"
#include "files/folder/local_files.h"
#include "files/preview/yw_file_previewer.h"
#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "platform/base/picture_reader.h"
#include "platform/base/thread_manager.h"
#include "store/account/custom_emoticons.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/data_util.h"
#include "utilities/files.h"
#include "utilities/prepared_picture.h"

#include <QFileInfo>

namespace {

using Added = custom_emoticons::Added;
constexpr int kColumns = 4;
constexpr double kGap = 4;

Added addToFolder(const QImage& picture, const QString& path) {
  const auto account = Accountx::currentAccount();
  if (account->account().isEmpty()) return Added::kFailed;
  PreparedPicture prepared = PreparedPicture::of(picture);
  QString ending = "png";
  // What moves goes on moving. What is of that size a chat refuses as a picture, and asks to send from here.
  if (ShownPicture::isGif(path) || files::fileSize(path) > MessageSender::kLargestPicture) {
    prepared.data = files::read(path).value_or(QByteArray());
    ending = QFileInfo(path).suffix();
  }
  auto second = qint64(Clock::shared().since1970());
  const auto pathIn = [&](const char* folder) {
    return account->absoluteFilePathWithKFolder(folder) +
           QString("/%1_%2.%3").arg(account->personId()).arg(second).arg(ending);
  };
  // The pictures of messages have such names too, and their thumbnails lie in the same folder.
  while (files::fileExist(pathIn("fileImage")) || files::fileExist(pathIn("thumb"))) ++second;
  return prepared.write(pathIn("fileImage"), pathIn("thumb")) ? Added::kYes : Added::kFailed;
}

}  // namespace

FileListScreen::Look ThumbnailsController::lookOf(Type type) {
  using Mode = ChooseAndDeleteView::Mode;
  if (type == kPictures)
    return {"noImage", "blue122/no_img_4", "deleteImage", "confirmDeleteImage", Mode::kAddPicture};
  return {"noEmotion", "blue122/no_img_4", "deleteImage", "confirmDeleteEmotion", Mode::kAddEmoticon};
}

ThumbnailsController::ThumbnailsController(Type type) : FileListScreen(lookOf(type)), type_(type) {
  if (type == kEmoticons) setTitle(localized("emotionManage"));
  items_.numberOfItems = [this](GridView&) { return count(); };
  items_.cellForItem = [this](GridView& grid, int index) {
    auto cell = grid.dequeue<CWCollectionViewCell>(CWCollectionViewCell::kIdentifier);
    if (!cell) cell = std::make_shared<CWCollectionViewCell>();
    fill(*cell, index);
    return cell;
  };
  itemEvents_.didSelectItem = [this](GridView& grid, int index) {
    grid.deselectItem(index);
    didTapItem(index);
  };
  answerBrowser();
}

void ThumbnailsController::answerBrowser() {
  photos_.numberOfPhotosInPhotoBrowser = [this](VBPhotoBrowser&) { return int(browsed_.size()); };
  photos_.photoAtIndex = [this](VBPhotoBrowser&, int index) {
    const auto photo = VBPhoto::photoWithFilePath(browsed_.value(index));
    photo->isLongPressedSupported = true;
    if (const auto cell = cellOfBrowsed(index)) photo->thumbnail = cell->thumbnail();
    return photo;
  };
  photos_.rectInWindowWithIndex = [this](VBPhotoBrowser&, bool, int index) {
    const auto cell = cellOfBrowsed(index);
    return cell ? cell->convert(cell->bounds(), nullptr) : QRectF();
  };
  photos_.transmitAtIndex = [this](VBPhotoBrowser& browser, int index) {
    const auto photo = browser.photoAtIndex(index);
    browser.dismissControllerAndOverWindow(false);
    router::forwardPicture(browsed_.value(index), photo ? photo->rotation() : 0);
  };
  // A picture may have become an emoticon meanwhile.
  photos_.photoBrowserDidDismiss = [this](VBPhotoBrowser&) {
    if (type_ == kEmoticons) initAllThumbs();
  };
}

std::shared_ptr<CWCollectionViewCell> ThumbnailsController::cellOfBrowsed(int index) const {
  const auto item = std::ranges::find(itemArray_, browsed_.value(index), &ThumbObject::filePath);
  if (item == itemArray_.end()) return nullptr;
  return std::static_pointer_cast<CWCollectionViewCell>(grid_->cellForItem(int(item - itemArray_.begin())));
}

std::shared_ptr<View> ThumbnailsController::makeList(const QRectF& frame) {
  const double side = std::floor((frame.width() - (kColumns + 1) * kGap) / kColumns);
  grid_ = std::make_shared<GridView>(frame);
  grid_->setItemSize({side, side});
  grid_->setItemSpacing(kGap);
  grid_->setLineSpacing(kGap);
  grid_->setItemInset({kGap, kGap, kGap, kGap});
  grid_->setAlwaysBounceVertical(true);
  grid_->setDataSource(delegateOf(this, &ThumbnailsController::items_));
  grid_->setDelegate(delegateOf(this, &ThumbnailsController::itemEvents_));
  return grid_;
}

void ThumbnailsController::viewWillAppear(bool animated) {
  FileListScreen::viewWillAppear(animated);
  initAllThumbs();
}

QString ThumbnailsController::folder() const {
  return type_ == kPictures ? local_files::folderOfType(DataUtil::kPicture) : QString();
}

std::vector<ThumbnailsController::ThumbObject> ThumbnailsController::getAllthumb() const {
  std::vector<ThumbObject> items;
  if (type_ == kEmoticons) {
    for (const auto& emoticon : custom_emoticons::all()) items.push_back({emoticon.path, emoticon.thumbPath});
    return items;
  }
  for (const auto& file : local_files::ofType(DataUtil::kPicture, folder()))
    items.push_back({folder() + '/' + file.name});
  return items;
}

void ThumbnailsController::initAllThumbs() {
  QStringList before, now;
  QSet<QString> chosen;
  for (const ThumbObject& item : itemArray_) {
    before.append(item.filePath);
    if (item.selected) chosen.insert(item.filePath);
  }
  itemArray_ = getAllthumb();
  for (ThumbObject& item : itemArray_) {
    now.append(item.filePath);
    item.selected = chosen.contains(item.filePath);
  }
  grid_->changeItems(before, now);
  showItems();  // some may have grown
  showState();
}

int ThumbnailsController::chosenCount() const {
  return int(std::ranges::count(itemArray_, true, &ThumbObject::selected));
}

void ThumbnailsController::chooseAll(bool isChosen) {
  for (ThumbObject& item : itemArray_) item.selected = isChosen;
  showItems();
}

void ThumbnailsController::showItems() {
  for (const int index : grid_->visibleItems()) {
    if (const auto cell = std::static_pointer_cast<CWCollectionViewCell>(grid_->cellForItem(index)))
      fill(*cell, index);
  }
}

void ThumbnailsController::fill(CWCollectionViewCell& cell, int index) const {
  cell.showFile(itemArray_[size_t(index)].filePath);
  cell.setChosen(itemArray_[size_t(index)].selected);
}

void ThumbnailsController::didTapItem(int index) {
  ThumbObject& tapped = itemArray_[size_t(index)];
  if (isEditing()) {
    tapped.selected = !tapped.selected;
    showItems();
    return showState();
  }
  if (sendToChat(tapped.filePath)) return;
  // Other programs may know it, or it has more pages than the browser shows.
  if (PictureReader(tapped.filePath).pageCount() != 1) {
    YWFilePreviewer::previewer().previewFile(tapped.filePath, *this);
    return;
  }
  browsed_.clear();
  for (const ThumbObject& item : itemArray_) browsed_.append(item.filePath);
  addChildViewController(
      VBPhotoBrowser::showWithDelegate(delegateOf(this, &ThumbnailsController::photos_), index));
}

std::function<bool()> ThumbnailsController::deletionOfChosen() const {
  return [items = itemArray_] {
    bool areAllGone = true;
    for (const ThumbObject& item : items) {
      if (!item.selected) continue;
      const bool isGone = files::deleteFile(item.filePath);
      if (isGone && !item.thumbPath.isEmpty()) files::deleteFile(item.thumbPath);
      areAllGone &= isGone;
    }
    return areAllGone;
  };
}

void ThumbnailsController::didDelete() {
  initAllThumbs();
  if (type_ == kEmoticons) postNotification(custom_emoticons::kDidChange);
}

void ThumbnailsController::add() {
  picture_choice::present(*this, false, [self = weak(this)](const QImage& picture, const QString& path) {
    if (const auto screen = self.lock()) screen->finishPickAnImage(picture, path);
  });
}

void ThumbnailsController::finishPickAnImage(const QImage& picture, const QString& path) {
  const auto done = lifetime_.onMain([this](Added added) {
    if (added == Added::kFull) {
      AlertViewUtil::showAlertWithMessage(localized("emotionNumFull"), localized("prompt"));
    } else if (added == Added::kFailed) {
      HPProgressHUD::showErrorWithStatus(localized("添加失败"), 2);
    } else if (type_ == kEmoticons) {
      HPProgressHUD::showSuccessWithStatus(localized("addSucc"), 1);
    }
    initAllThumbs();
  });
  ThreadManager::executeInBackgroundWithBlock([type = type_, picture, path, done] {
    // By its file, since an animated one goes on moving.
    done(type == kEmoticons ? custom_emoticons::add(path) : addToFolder(picture, path));
  });
}
