#include "feed/compose/draft_pictures.h"

#include "api/accountx.h"
#include "chat/media/pickers/multi/kp_image_picker_controller.h"
#include "feed/compose/picture_source.h"
#include "platform/base/localized.h"
#include "platform/base/thread_manager.h"
#include "platform/device/photos/picture_file.h"
#include "transfer/file_translation.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "ui_kit/status/pending_request.h"
#include "utilities/files.h"
#include "utilities/images.h"
#include "utilities/prepared_picture.h"

namespace {

// By as much as a photo has too many bytes, its sides are shortened, but never so far that little is left to
// see, or that a long screenshot can't be read any more.
QImage withinBudget(const PhotoAsset& asset) {
  constexpr double kBudget = 524288, kLeastLonger = 652, kLeastShorter = 489;
  const QSize size = asset.pixelSize();
  const double factor = std::min(1.0, kBudget / double(std::max<qint64>(asset.byteSize, 1)));
  const double longer = std::max(size.width(), size.height()),
               shorter = std::max(std::min(size.width(), size.height()), 1);
  const double least = std::max(kLeastLonger, std::ceil(kLeastShorter * longer / shorter));
  const double side = std::max(std::min(longer, least), std::floor(longer * factor));
  return asset.picture({side, side});
}

}  // namespace

DraftPictures::DraftPictures(ViewController& screen, double width)
    : imagesDisplayView(std::make_shared<ImagesDisplayView>(width)), screen_(screen) {
  imagesDisplayView->clickImage = [this](int index) {
    return index < int(pictures_.size()) ? browse(index) : addPicFromAlbum();
  };
}

bool DraftPictures::checkRoom() const {
  if (imagesDisplayView->getSurplusNum() > 0) return true;
  HPProgressHUD::showErrorWithStatus(localized("可上传图片已达9张上限！"));
  return false;
}

void DraftPictures::addPicFromCamera() {
  if (!checkRoom()) return;
  taking_.didFinishPickingMedia = [this](ImagePickerController& picker, const PickedMedia& media) {
    add({{[picture = media.editedImage] { return picture; }, 0.5}});
    picker.dismissViewControllerAnimated(true);
  };
  picture_source::present(screen_, ImagePickerController::SourceType::kCamera,
                          delegateOf(this, &DraftPictures::taking_));
}

void DraftPictures::addPicFromAlbum() {
  if (!checkRoom()) return;
  denied_.clickedButton = [this](TQAlertView&, int) { screen_.dismissViewControllerAnimated(true); };
  const auto failed = [draft = weak_from_this()](std::optional<PhotoLibraryError> error) {
    const auto kept = draft.lock();
    if (!kept) return;
    if (!error) return kept->screen_.dismissViewControllerAnimated(true);
    AlertViewUtil::showAlertWithMessage(localized("YW没有权限访问相册，请在[设置->隐私->照片]打开YW权限。"),
                                        {}, delegateOf(kept.get(), &DraftPictures::denied_));
  };
  const auto finished = [draft = weak_from_this()](const std::vector<PhotoAsset>& assets, bool) {
    const auto kept = draft.lock();
    if (!kept) return;
    std::vector<Source> sources;
    for (const PhotoAsset& asset : assets) sources.push_back({[asset] { return withinBudget(asset); }, 1.0});
    kept->add(sources);
    kept->screen_.dismissViewControllerAnimated(true);
  };
  screen_.presentViewController(
      KPImagePickerController::withBlocks(failed, finished, imagesDisplayView->getSurplusNum()), true);
}

void DraftPictures::write(const Source& source, Picture& picture) {
  const QImage image = picture_file::onPaper(source.read());
  if (image.isNull()) return;
  constexpr QSizeF kTile{PreparedPicture::kThumbnailSide, PreparedPicture::kThumbnailSide};
  const QImage thumbnail =
      image.scaled(picture_file::shrunk(image.size(), kTile, Qt::KeepAspectRatioByExpanding),
                   Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  const PreparedPicture prepared{images::jpegAtQuality(image, source.quality),
                                 images::jpegAtQuality(thumbnail, 1), image.size()};
  if (!prepared.write(picture.path, picture.thumbPath)) return;
  picture.size = image.size();
  picture.thumbnail = thumbnail;
}

// The progress display takes all touches meanwhile. A photo on a network drive that is out of reach is never
// read, so it ends by itself; what comes later is added then.
void DraftPictures::add(const std::vector<Source>& sources) {
  const auto account = Accountx::currentAccount();
  const auto written = std::make_shared<std::vector<Picture>>();
  for (const quint32 id : FileTranslation::createFileIds(quint32(sources.size()))) {
    const QString name = QString("/%1.png").arg(id);
    written->push_back({.path = account->absoluteFilePathWithKFolder("circle/attach") + name,
                        .thumbPath = account->absoluteFilePathWithKFolder("circle/attachThumb") + name});
  }
  HPProgressHUD::showProgressWithStatus(localized("请稍候..."), PendingRequest::kTimeOut);
  ThreadManager::executeInBackgroundWithBlock(
      [sources, written] {
        for (size_t i = 0; i < sources.size(); ++i) write(sources[i], (*written)[i]);
      },
      [draft = weak_from_this(), written] {
        if (const auto kept = draft.lock()) return kept->didWrite(*written);
        HPProgressHUD::dismiss();
        for (const Picture& picture : *written) files::deleteFiles({picture.path, picture.thumbPath});
      });
}

void DraftPictures::didWrite(const std::vector<Picture>& written) {
  bool hasFailed = false;
  for (const Picture& picture : written) {
    // Others may have taken the place of one that comes late.
    if (picture.thumbnail.isNull() || imagesDisplayView->getSurplusNum() == 0) {
      hasFailed = true;
      files::deleteFiles({picture.path, picture.thumbPath});
      continue;
    }
    pictures_.push_back(picture);
    imagesDisplayView->addImage(picture.thumbnail);
  }
  if (hasFailed) {
    HPProgressHUD::dismissWithError(localized("图片添加失败"), 2);
  } else {
    HPProgressHUD::dismiss();
  }
  didChange();
}

void DraftPictures::browse(int index) {
  browsing_.numberOfPhotosInPhotoBrowser = [this](VBPhotoBrowser&) { return int(pictures_.size()); };
  browsing_.photoAtIndex = [this](VBPhotoBrowser&, int shown) -> VBPhoto::Ptr {
    if (shown < 0 || shown >= int(pictures_.size())) return nullptr;
    const auto photo = VBPhoto::photoWithFilePath(pictures_[size_t(shown)].path);
    photo->isLongPressedSupported = true;
    return photo;
  };
  browsing_.rectInWindowWithIndex = [this](VBPhotoBrowser&, bool, int shown) {
    return shown < int(pictures_.size())
               ? imagesDisplayView->convert(imagesDisplayView->tileFrame(shown), nullptr)
               : QRectF();
  };
  browsing_.deletePhoto = [this](int shown) { deletePhoto(shown); };
  const auto browser = VBPhotoBrowser::showWithDelegate(delegateOf(this, &DraftPictures::browsing_), index);
  browser->isLongPressedHandle = true;
  browser->isCircle = true;
  screen_.addChildViewController(browser);
  photoBrowser_ = browser;
}

void DraftPictures::deletePhoto(int index) {
  if (index < 0 || index >= int(pictures_.size())) return;
  const Picture picture = pictures_[size_t(index)];
  pictures_.erase(pictures_.begin() + index);
  imagesDisplayView->deleteImage(index);
  files::deleteFiles({picture.path, picture.thumbPath});
  if (pictures_.empty()) {
    runAfter(0.3, [browser = photoBrowser_] {
      if (const auto kept = browser.lock()) kept->dismissControllerAndOverWindow(true);
    });
  } else if (const auto browser = photoBrowser_.lock()) {
    browser->reloadData();
  }
  didChange();
}

// Sizes travel doubled, as other clients expect them.
QStringList DraftPictures::entries() const {
  QStringList entries;
  for (const Picture& picture : pictures_) {
    entries << picture.path + QString("|%1|%2").arg(2 * picture.size.width()).arg(2 * picture.size.height());
  }
  return entries;
}

void DraftPictures::discard() {
  for (const Picture& picture : std::exchange(pictures_, {}))
    files::deleteFiles({picture.path, picture.thumbPath});
}
