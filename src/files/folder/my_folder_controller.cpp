#include "files/folder/my_folder_controller.h"

#include "files/folder/files_table_view_controller.h"
#include "files/folder/thumbnails_controller.h"
#include "platform/base/localized.h"
#include "platform/base/thread_manager.h"
#include "ui_kit/rows/page.h"
#include "utilities/data_util.h"
#include "utilities/images.h"
#include "utilities/text.h"

namespace {
constexpr std::array kTitles{"textFile", "pictureFile", "videoFile", "audioFile", "otherFile"};
}

MyFolderController::MyFolderController(std::weak_ptr<ChatViewController> chatVc)
    : RowsViewController({}, TableStyle::kPlain), chatVc_(std::move(chatVc)) {
  setTitle(localized("myFolder"));
}

void MyFolderController::viewWillAppear(bool animated) {
  RowsViewController::viewWillAppear(animated);
  counting_.renew();
  const auto done = counting_.onMain([this](const QStringList& sums) {
    sums_ = sums;
    refresh();
  });
  ThreadManager::executeInBackgroundWithBlock([done] {
    QStringList sums;
    for (int type = 0; type < int(kTitles.size()); ++type) {
      const auto files = local_files::ofType(type, local_files::folderOfType(type));
      sums.append(QString::number(files.size()) + localized("fileNumberAndSize") +
                  text::getUnitOfSize(local_files::sizeOf(files)));
    }
    done(sums);
  });
}

RowSections MyFolderController::sections() {
  RowSection kinds;
  for (int type = 0; type < int(kTitles.size()); ++type) {
    kinds.rows.push_back({.title = localized(kTitles[size_t(type)]),
                          .subtitle = sums_.value(type, " "),
                          .picture = images::pngImageNamed("blue122/Category_icon_6"),
                          .action = [this, type] { open(type); },
                          .height = 56});
  }
  return {kinds};
}

void MyFolderController::open(int type) {
  std::shared_ptr<FileListScreen> list;
  if (type == DataUtil::kPicture) {
    list = std::make_shared<ThumbnailsController>(ThumbnailsController::kPictures);
  } else {
    list = std::make_shared<FilesTableViewController>(type);
  }
  list->setChatVc(chatVc_);
  page::push(*this, list, kTitles[size_t(type)]);
}
