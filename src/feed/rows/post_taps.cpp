#include "feed/rows/post_taps.h"

#include "api/accountx.h"
#include "api/router.h"
#include "chat/media/browser/vb_photo_browser.h"
#include "chat/screen/rows/message_files.h"
#include "directory/person.h"
#include "feed/detail/circle_detail_view_controller.h"
#include "feed/rows/post_cell.h"
#include "feed/text/circle_label_link_delegate_object.h"
#include "platform/base/localized.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_comment.h"
#include "store/feed/dong_tai_service.h"
#include "store/feed/dong_tai_source.h"
#include "transfer/file_translation.h"
#include "ui_kit/alerts/choice_sheet.h"
#include "ui_kit/status/hp_progress_hud.h"

namespace {

// One that has not been fetched whole goes as its thumbnail.
void transmitAtIndex(VBPhotoBrowser& browser, int index) {
  const VBPhoto::Ptr photo = browser.photoAtIndex(index);
  browser.dismissControllerAndOverWindow(false);
  const FileTranslation* file = photo ? photo->filetranslation() : nullptr;
  if (file && message_files::isComplete(*file)) {
    router::forwardPicture(file->absolutePath(), photo->rotation());
  } else if (file && message_files::hasThumbnail(*file)) {
    router::forwardPicture(file->absoluteThumbPath(), photo->rotation());
  } else {
    HPProgressHUD::showErrorWithStatus(localized("文件不存在"));
  }
}

void showPictures(ViewController& screen, PostCell& cell, int index, bool mayForward) {
  const auto thumbnailRect = [body = std::weak_ptr(cell.articleView()), post = cell.dongTai()](int shown) {
    const auto kept = body.lock();
    if (!kept || !kept->window() || kept->circleModel()->dongTai != post ||
        shown >= kept->pictures().count()) {
      return QRectF();
    }
    const View& thumbnail = *kept->pictures().imageViews()[size_t(shown)];
    return thumbnail.convert(thumbnail.bounds(), nullptr);
  };
  VBPhotoBrowser::showImageWithFileTranslations(screen, cell.articleView()->circleModel()->fileTranslations,
                                                index, thumbnailRect, mayForward ? transmitAtIndex : nullptr);
}

}  // namespace

void post_taps::answer(CircleCellDelegate& answers, ViewController& screen, bool mayForward) {
  answers.didPressImageView = [&screen, mayForward](PostCell& cell, int index) {
    showPictures(screen, cell, index, mayForward);
  };
  answers.didPressSourceCircleView = [](PostCell&, const DongTaiSource& source) {
    openDetail(source.sourceId());
  };
}

void post_taps::openDetail(qint64 dongTaiSid) {
  router::push(std::make_shared<CircleDetailViewController>(dongTaiSid));
}

void post_taps::setLiked(qint64 dongTaiSid, bool isLiked) {
  const qint64 user = Accountx::currentAccount()->personId();
  if (isLiked) {
    DongTaiService::sendDongtaiZan(dongTaiSid, user);
  } else {
    DongTaiService::cancelZan(dongTaiSid, user);
  }
}

QString post_taps::pressComment(const DongTaiComment& comment) {
  if (comment.isGone() || (comment.state() != feed::kConfirmed && !DongTaiService::hasFailed(comment)))
    return {};
  if (comment.authorId() == Accountx::currentAccount()->personId()) {
    choice_sheet::showDestructive(
        {}, {"删除评论", [&comment] { DongTaiService::deleteDongtaiComment(comment); }});
    return {};
  }
  const Person* author = CircleLabelLinkDelegateObject::colleagueOrClean(comment.authorId());
  return author ? QString("回复%1:").arg(author->name()) : QString();
}
