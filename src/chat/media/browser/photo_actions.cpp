#include "chat/media/browser/photo_actions.h"

#include "chat/media/browser/vb_photo.h"
#include "platform/base/localized.h"
#include "platform/base/thread_manager.h"
#include "platform/device/photos/photo_library.h"
#include "store/account/custom_emoticons.h"
#include "ui_kit/alerts/tq_alert_view.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "ui_kit/status/pending_request.h"
#include "utilities/files.h"

namespace {

void refuse(const QString& title, const QString& message, double level) {
  HPProgressHUD::dismiss();
  TQAlertView::withTitle(localized(title), localized(message), {}, localized("confirm"))
      ->showWithLevel(level);
}

}  // namespace

void photo_actions::savePhoto(const VBPhoto& photo, double alertLevel, std::function<void()> done) {
  const auto read = photo.wholeImageReader();
  if (!read) return;
  const auto didFinishSaving = [alertLevel, done = std::move(done)](bool isSaved) {
    if (isSaved) {
      HPProgressHUD::showSuccessWithStatus(localized("保存成功！"), 0.5);
    } else if (PhotoLibrary::shared().authorization() == PhotoAuthorization::kAuthorized) {
      HPProgressHUD::showErrorWithStatus(localized("无法保存"));  // a full disk is no matter of rights
    } else {
      refuse("无法保存", "请在iPhone的“设置-隐私-照片”选项中，允许YarrowenW访问您的照片。", alertLevel);
    }
    done();
  };
  // The album may lie on a network drive that is out of reach.
  HPProgressHUD::showProgressWithStatus({}, PendingRequest::kTimeOut);
  const QString untouched = photo.rotationCount % 4 == 0 ? photo.photoPath() : QString();
  ThreadManager::executeInBackgroundWithBlock([=] {
    // A file that goes as it is loses no quality, and an animation goes on moving. Nor need it be decoded,
    // which takes more memory for a large scan than there may be.
    if (const auto data =
            untouched.isEmpty() ? std::nullopt : files::read(files::fullPathOfFile(untouched))) {
      return PhotoLibrary::shared().saveData(*data, didFinishSaving);
    }
    const QImage image = read();
    if (image.isNull()) return HPProgressHUD::dismiss();
    PhotoLibrary::shared().save(image, didFinishSaving);
  });
}

void photo_actions::saveToEmotion(const VBPhoto& photo, double alertLevel, std::function<void()> done) {
  if (photo.photoPath().isEmpty()) return;
  using custom_emoticons::Added;
  const auto added = std::make_shared<Added>();
  HPProgressHUD::show();
  ThreadManager::executeInBackgroundWithBlock(
      [added, path = files::fullPathOfFile(photo.photoPath()), rotation = photo.rotation()] {
        *added = custom_emoticons::add(path, rotation);
      },
      [added, alertLevel, done = std::move(done)] {
        if (*added == Added::kFull) {
          refuse("prompt", "emotionNumFull", alertLevel);
        } else if (*added == Added::kFailed) {
          HPProgressHUD::showErrorWithStatus(localized("添加失败"));
        } else {
          HPProgressHUD::showSuccessWithStatus(localized("addSucc"), 1);
        }
        if (done) done();
      });
}
