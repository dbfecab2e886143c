#include "chat/screen/actions/chat_photos.h"

#include "api/router.h"
#include "chat/screen/rows/cell_image_view.h"
#include "chat/screen/rows/chat_table_view_cell.h"
#include "chat/screen/rows/chat_view.h"
#include "chat/screen/rows/message_files.h"
#include "chat/screen/rows/sharp_angle_view.h"
#include "platform/base/localized.h"
#include "platform/views/tree/phone.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "transfer/file_translation.h"
#include "ui_kit/status/hp_progress_hud.h"

ChatPhotos::ChatPhotos(ViewController& screen, const std::shared_ptr<ChatView>& table)
    : screen_(screen), table_(table) {
  answers_.numberOfPhotosInPhotoBrowser = [this](VBPhotoBrowser&) { return int(photoArray_.size()); };
  answers_.photoAtIndex = [this](VBPhotoBrowser&, int index) {
    return size_t(index) < photoArray_.size() ? photoArray_[size_t(index)] : nullptr;
  };
  answers_.rectInWindowWithIndex = [this](VBPhotoBrowser&, bool, int index) {
    return rectInWindowWithIndex(index);
  };
  answers_.transmitAtIndex = [this](VBPhotoBrowser& browser, int index) { transmitAtIndex(browser, index); };
  answers_.photoBrowserDidDismiss = [this](VBPhotoBrowser& browser) {
    if (&browser != browser_.lock().get()) return;  // another one was opened while it faded
    photoArray_.clear();
    if (didClose) didClose();
  };
}

void ChatPhotos::viewImageWithFiletranslation(const FileTranslation& tapped) {
  photoArray_.clear();
  int start = 0;
  for (const BaseChat* message : table_->chatArray) {
    FileTranslation* file = message->fileTranslations().value(0);
    if (!file || (file->type() != "png" && !file->fileDir().endsWith("/fileImage"))) continue;
    if (file == &tapped) start = int(photoArray_.size());
    photoArray_.push_back(VBPhoto::photowithFiletranslation(file));
    photoArray_.back()->isLongPressedSupported = file->state() & kChatStateFileTransmited;
  }
  const auto browser = VBPhotoBrowser::showWithDelegate(delegateOf(this, &ChatPhotos::answers_), start);
  browser_ = browser;
  screen_.addChildViewController(browser);
}

QRectF ChatPhotos::rectInWindowWithIndex(int index) const {
  const FileTranslation* file =
      size_t(index) < photoArray_.size() ? photoArray_[size_t(index)]->filetranslation() : nullptr;
  const ChatTableViewCell* cell = file ? table_->cellOf(file->chat()) : nullptr;
  if (!cell) return {};
  constexpr double kBar = 44;
  const Phone& phone = Phone::shared();
  for (const auto& view : cell->baseView()->inUsingViewArray()) {
    const QRectF rect = view->convert(view->bounds(), nullptr);
    const bool isFree =
        rect.top() >= phone.statusBarHeight + kBar && rect.bottom() <= phone.size.height() - kBar;
    if (isFree && dynamic_cast<CellImageView*>(view.get())) return rect;
  }
  return {};
}

void ChatPhotos::transmitAtIndex(VBPhotoBrowser& browser, int index) {
  const VBPhoto::Ptr photo = browser.photoAtIndex(index);
  browser.dismissControllerAndOverWindow(false);
  const FileTranslation* file = photo ? photo->filetranslation() : nullptr;
  const QString path = file ? message_files::bestPicture(*file) : QString();
  if (path.isNull()) return HPProgressHUD::showErrorWithStatus(localized("文件不存在"), 0.5);
  router::forwardPicture(path, photo->rotation());
}
