#include "files/preview/yw_file_previewer.h"

#include "api/shell.h"
#include "files/folder/local_files.h"
#include "files/preview/ql_preview_controller.h"
#include "platform/base/localized.h"
#include "platform/device/desktop.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/tree/application_notices.h"
#include "transfer/file_places.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/alerts/choice_sheet.h"
#include "utilities/data_util.h"

#include <QFileInfo>

namespace {

// Attachments of announcements go when the records are cleaned, and what a web page led to at the next start.
// Nobody may fill in a form there: an editor that can't write asks for a place to save it.
void protectUnlessInMyFolder(const QString& path) {
  const QString folder = QFileInfo(path).path();
  for (int type = DataUtil::kDocument; type <= DataUtil::kOther; ++type) {
    if (folder == local_files::folderOfType(type)) return;
  }
  QFile::setPermissions(path, QFile::ReadOwner);
}

std::shared_ptr<ViewController> visibleScreen() {
  const auto stack = Shell::shared()->navigationController();
  return stack ? stack->visibleViewController() : nullptr;
}

}  // namespace

YWFilePreviewer& YWFilePreviewer::previewer() {
  static auto* const shared = new YWFilePreviewer;
  return *shared;
}

YWFilePreviewer::YWFilePreviewer()
    : background_(observe(kApplicationWillResignActiveNotification, [this](const Notification&) {
        const auto shown = showVc_.lock();
        if (shown && shown->presentingViewController()) shown->dismissViewControllerAnimated(true);
      })) {}

std::shared_ptr<ViewController> YWFilePreviewer::previewFile(const QString& path,
                                                             ViewController& fromController) {
  const qxrPreviewItem item(path);
  if (!QLPreviewController::canPreviewItem(item)) {
    offerOtherPrograms(path);
    return nullptr;
  }
  // An impatient second tap.
  if (const auto shown = showVc_.lock(); shown && shown->isBeingPresented()) return shown;
  const auto preview = QLPreviewController::withItem(item, [this, path] { offerOtherPrograms(path); });
  showVc_ = preview;
  fromController.presentViewController(preview, true);
  return preview;
}

// The desktop may take seconds to answer. By then the user may have tapped once more, or gone on.
void YWFilePreviewer::offerOtherPrograms(const QString& path) {
  question_.renew();
  const auto answer = question_.onMain([path, asking = std::weak_ptr(visibleScreen())](bool isServed) {
    const auto screen = asking.lock();
    if (!screen || screen != visibleScreen()) return;
    const auto tellOfFailure = [](bool isTaken) {
      if (!isTaken) AlertViewUtil::showAlertNoTitle(localized("未知文件，打开失败！"));
    };
    if (!isServed) return tellOfFailure(false);
    choice_sheet::show(file_places::shownName(path), {{"用其他应用打开", [=] {
                                                         protectUnlessInMyFolder(path);
                                                         desktop::openFile(path, tellOfFailure);
                                                       }}});
  });
  desktop::canOpenFile(path, answer);
}
