#include "files/folder/files_table_view_controller.h"

#include "files/preview/yw_file_previewer.h"
#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "platform/base/thread_manager.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/navigation/direction_mp_movie_player_view_controller.h"
#include "ui_kit/rows/page.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "ui_kit/swipe/rj_table_view.h"
#include "ui_kit/swipe/swipe_table_cell.h"
#include "utilities/data_util.h"
#include "utilities/dates.h"
#include "utilities/files.h"
#include "utilities/images.h"
#include "utilities/text.h"

#include <QFileInfo>
#include <QHash>

namespace {

// Null for what the music folder doesn't take.
QString importedPath(const PickedMedia& media, const QString& folder) {
  if (media.mediaType == MediaType::kVideo) {
    return folder + "/手机视频_" + dates::stringWithFormat(Clock::shared().since1970(), "yyyyMMddHHmmss") +
           ".mp4";
  }
  const QString extension = QFileInfo(media.path).suffix();
  if (!QStringList{"mp3", "m4a", "wav", "aif"}.contains(extension, Qt::CaseInsensitive)) return {};
  return local_files::freePath(folder, media.title, extension, "music");
}

QHash<QString, IndexPath> rowsByName(const local_files::Entries& files) {
  QHash<QString, IndexPath> rows;
  for (int row = 0; row < int(files.size()); ++row)
    rows.insert(files[size_t(row)].name, {.section = 0, .row = row});
  return rows;
}

}  // namespace

FileListScreen::Look FilesTableViewController::lookOf(int type) {
  Look look{"noFile", "blue122/no_img_3", "deleteFolder", "confirmDeleteFolder"};
  if (type == DataUtil::kVideo) {
    look.emptyPicture = "blue122/no_img_5";
    look.addMode = ChooseAndDeleteView::Mode::kAddVideo;
  } else if (type == DataUtil::kMusic) {
    look.emptyPicture = "blue122/no_img_6";
    look.addMode = ChooseAndDeleteView::Mode::kAddMusic;
  }
  return look;
}

FilesTableViewController::FilesTableViewController(int type)
    : FileListScreen(lookOf(type)), type_(type), folder_(local_files::folderOfType(type)) {
  rows_.numberOfRows = [this](TableView&, int) { return count(); };
  rows_.cellForRow = [this](TableView&, IndexPath path) { return cellAt(path.row); };
  rowEvents_.didSelectRow = [this](TableView&, IndexPath path) { didSelectRow(path); };
  rowEvents_.didDeselectRow = [this](TableView&, IndexPath) { showState(); };
  swipes_.canSwipeToState = [this](RJTableViewCell&, RJCellState) { return !isEditing(); };
  swipes_.didTriggerRightUtilityButton = [this](RJTableViewCell& cell, int) { deleteRow(cell); };
  pickerEvents_.didFinishPickingMedia = [this](ImagePickerController& picker, const PickedMedia& media) {
    picker.dismissViewControllerAnimated(true);
    import(media);
  };
}

std::shared_ptr<View> FilesTableViewController::makeList(const QRectF& frame) {
  allFiles_ = local_files::ofType(type_, folder_);
  tableView_ = std::make_shared<RJTableView>(frame);
  tableView_->setAutoresizing(0);
  tableView_->setRowHeight(56);
  tableView_->setTableFooterView(std::make_shared<View>());
  tableView_->setAllowsMultipleSelectionDuringEditing(true);
  tableView_->setDataSource(delegateOf(this, &FilesTableViewController::rows_));
  tableView_->setDelegate(delegateOf(this, &FilesTableViewController::rowEvents_));
  return tableView_;
}

std::shared_ptr<TableViewCell> FilesTableViewController::cellAt(int row) {
  auto cell = tableView_->dequeue<SwipeTableCell>("Cell");
  if (!cell) {
    cell = std::make_shared<SwipeTableCell>(CellStyle::kSubtitle, "Cell", *tableView_);
    cell->delegate = delegateOf(this, &FilesTableViewController::swipes_);
    cell->textLabel()->setFont(Font::system(16));
    cell->textLabel()->setTextColor(white(37 / 255.0));
    // A click may send the file at once. Invoices and reports differ by a number anywhere in long names.
    cell->textLabel()->setLineBreak(LineBreak::kTruncateMiddle);
    cell->textLabel()->setNumberOfLines(2);
    cell->textLabel()->setMinimumScale(0.75);
    cell->detailTextLabel()->setFont(Font::system(13));
    cell->detailTextLabel()->setMinimumScale(0.75);
    cell->setAccessoryView(std::make_shared<ImageView>(images::pngImageNamed("blue122/list_triangle")));
  }
  fill(*cell, row);
  return cell;
}

void FilesTableViewController::fill(TableViewCell& cell, int row) const {
  const local_files::Entry& file = allFiles_[size_t(row)];
  const qsizetype point = file.name.lastIndexOf('.');
  QString extension = point < 0 ? QString() : text::beginning(file.name.mid(point + 1).toUpper(), 4);
  if (extension.isEmpty()) extension = localized("unKnowed");
  cell.textLabel()->setText(point < 0 ? file.name : file.name.left(point));
  cell.detailTextLabel()->setText(dates::stringWithFormat(file.created, dates::kFullFormat) + "   " +
                                  extension + "  " + text::getUnitOfSize(file.size));
  cell.imageView()->setImage(DataUtil::getUIImageWithExtenstion(extension, type_));
}

void FilesTableViewController::didSelectRow(IndexPath path) {
  if (isEditing()) return showState();
  tableView_->deselectRow(path, true);
  const QString file = pathAt(path.row);
  if (sendToChat(file)) return;
  if (type_ == DataUtil::kVideo) {
    presentViewController(std::make_shared<DirectionMPMoviePlayerViewController>(file), true);
  } else {
    YWFilePreviewer::previewer().previewFile(file, *this);
  }
}

void FilesTableViewController::chooseAll(bool isChosen) {
  for (int row = 0; isChosen && row < count(); ++row)
    tableView_->selectRow({.section = 0, .row = row}, false);
  if (isChosen) return;
  for (const IndexPath path : tableView_->indexPathsForSelectedRows()) tableView_->deselectRow(path, false);
}

std::function<bool()> FilesTableViewController::deletionOfChosen() const {
  QStringList chosen;
  for (const IndexPath path : tableView_->indexPathsForSelectedRows()) chosen.append(pathAt(path.row));
  return [chosen] {
    bool areAllGone = true;
    for (const QString& path : chosen) areAllGone &= files::deleteFile(path);
    return areAllGone;
  };
}

// The others are seen to make room. A click on one that moves doesn't count: it was meant for another, and
// what it meets would be sent at once.
void FilesTableViewController::listAnew() {
  auto files = local_files::ofType(type_, folder_);
  if (files == allFiles_) return;
  tableView_->beginUpdates();
  const auto before = rowsByName(allFiles_), now = rowsByName(files);
  for (const auto& [name, row] : before.asKeyValueRange()) {
    const auto place = now.constFind(name);
    if (place == now.cend()) {
      tableView_->deleteRows({row}, RowAnimation::kFade);
    } else if (files[size_t(place->row)].created != allFiles_[size_t(row.row)].created) {
      tableView_->moveRow(row, *place);  // saved anew, it is still the one that the keys have reached
    }
  }
  for (const auto& [name, row] : now.asKeyValueRange()) {
    if (!before.contains(name)) tableView_->insertRows({row}, RowAnimation::kFade);
  }
  allFiles_ = std::move(files);
  tableView_->endUpdates();
  for (const IndexPath path : tableView_->indexPathsForVisibleRows()) {
    if (const auto cell = tableView_->cellForRow(path)) fill(*cell, path.row);  // some may have grown
  }
  showState();
}

void FilesTableViewController::deleteRow(RJTableViewCell& cell) {
  const auto path = tableView_->indexPathForCell(&cell);
  cell.hideUtilityButtons(false);
  if (!path) return;
  if (!files::deleteFile(pathAt(path->row))) return tellOfFailedDeletion();
  allFiles_.erase(allFiles_.begin() + path->row);
  tableView_->deleteRows({*path}, RowAnimation::kNone);
  showState();
}

void FilesTableViewController::add() {
  if (!ImagePickerController::isSourceTypeAvailable(ImagePickerController::SourceType::kPhotoLibrary)) {
    AlertViewUtil::showAlertNoTitle(localized("deviceUnavailable"));
    return;
  }
  const auto picker = std::make_shared<ImagePickerController>();
  picker->mediaType = type_ == DataUtil::kVideo ? MediaType::kVideo : MediaType::kAudio;
  picker->pickerDelegate = delegateOf(this, &FilesTableViewController::pickerEvents_);
  presentViewController(picker, true);
}

void FilesTableViewController::import(const PickedMedia& media) {
  // A long film takes a while, and would be added again.
  HPProgressHUD::showWithStatus(localized("准备中..."), HPProgressHUD::Mask::kNone);
  const auto done = lifetime_.onMain([this] { listAnew(); });
  ThreadManager::executeInBackgroundWithBlock(
      [media, folder = folder_] {
        const QString target = importedPath(media, folder);
        if (target.isNull() || (files::createFolder(folder) && QFile::copy(media.path, target)))
          return HPProgressHUD::dismiss();
        HPProgressHUD::showErrorWithStatus(localized("添加失败"), 2);
      },
      done);
}
