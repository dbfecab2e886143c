#include "files/files_screens.h"

#include "api/router.h"
#include "api/shell.h"
#include "chat/screen/chat_view_controller.h"
#include "files/codes/my_qr_code_card_controller.h"
#include "files/codes/result/result_of_scanning_controller.h"
#include "files/codes/yw_scan_view_controller.h"
#include "files/folder/my_folder_controller.h"
#include "files/folder/thumbnails_controller.h"
#include "files/fuction_manage_controller.h"
#include "files/preview/yw_file_previewer.h"
#include "files/storage/clean_up_view_controller.h"

void files_screens::prepare() {
  router::openScanner.with([](ScanHandler handler, ScanEntrance entrance) {
    return std::make_shared<YWScanViewController>(std::move(handler), entrance);
  });
  router::openScanResult.with(
      [](const QString& text) { return std::make_shared<ResultOfScanningController>(text); });
  router::openMyQRCodeCard.with([] { return std::make_shared<MyQRCodeCardController>(); });
  router::openFunctions.with([] { return std::make_shared<FuctionManageController>(); });

  router::openMyFolder.with([] { return std::make_shared<MyFolderController>(); });
  router::chooseFileForChat.with([](const std::shared_ptr<ViewController>& chat) {
    return std::make_shared<MyFolderController>(std::dynamic_pointer_cast<ChatViewController>(chat));
  });
  router::manageEmoticons.with(
      [] { return std::make_shared<ThumbnailsController>(ThumbnailsController::kEmoticons); });
  router::previewFile.openedBy([](const QString& path) {
    if (const auto stack = Shell::shared()->navigationController()) {
      YWFilePreviewer::previewer().previewFile(path, *stack->visibleViewController());
    }
  });
  router::openCleanUp.openedBy(CleanUpViewController::open);
}
