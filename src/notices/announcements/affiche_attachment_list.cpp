#include "notices/announcements/affiche_attachment_list.h"

#include "api/router.h"
#include "notices/announcements/affi_che_file_table_view_cell.h"
#include "notices/announcements/affiche_files.h"
#include "notices/common/notice_look.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/views/controls/button.h"
#include "store/conversations/chat_state.h"
#include "transfer/attachments/chat_attach_recv_list.h"
#include "transfer/file_translation.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "utilities/text.h"

#include <QFileInfo>

namespace {

constexpr double kStrip = 20;
const QString kCell = "tableViewCellReuseIdetify";

std::shared_ptr<View> strip() {
  auto strip = std::make_shared<View>(QRectF(0, 0, notice_look::page().width(), kStrip));
  strip->setBackgroundColor(notice_look::kHead);
  notice_look::addLine(*strip, 0, 0);
  notice_look::addLine(*strip, 0, kStrip);
  return strip;
}

}  // namespace

AfficheAttachmentList::AfficheAttachmentList(const QList<FileTranslation*>& files)
    : TableView({0, 0, notice_look::page().width(),
                 2 * kStrip + AffiCheFileTableViewCell::kHeight * double(files.size())}),
      files_(files) {
  setScrollEnabled(false);
  setAllowsSelection(false);
  setRowHeight(AffiCheFileTableViewCell::kHeight);
  setTableHeaderView(strip());
  setTableFooterView(strip());
  rows_.numberOfRows = [this](TableView&, int) { return int(files_.size()); };
  rows_.cellForRow = [this](TableView&, IndexPath path) {
    auto cell = dequeue<AffiCheFileTableViewCell>(kCell);
    if (!cell) cell = std::make_shared<AffiCheFileTableViewCell>(kCell);
    fill(*cell, *files_[path.row]);
    return cell;
  };
  download_.attachDownload = [this](FileTranslation*, int process) {
    if (process >= 100) showStates();
  };
  download_.attachDownloadServerNoFile = [this](FileTranslation*) {
    showStates();
    AlertViewUtil::showAlertNoTitle(localized("文件不存在！"));
  };
}

std::shared_ptr<AfficheAttachmentList> AfficheAttachmentList::withFiles(
    const QList<FileTranslation*>& files) {
  auto list = std::make_shared<AfficheAttachmentList>(files);
  list->setDataSource(delegateOf(list.get(), &AfficheAttachmentList::rows_));
  return list;
}

void AfficheAttachmentList::fill(AffiCheFileTableViewCell& cell, FileTranslation& file) {
  const QString type = text::beginning(QFileInfo(file.name()).suffix().toUpper(), 4);
  cell.fileNameLabel->setText(QFileInfo(file.name()).completeBaseName());
  cell.fileTypeAndSize->setText((type.isEmpty() ? localized("未知") : type) + ' ' +
                                text::getUnitOfSize(file.size()));
  cell.fileImageView->setImage(file.byExtenstionReturnFileImage());
  fillButton(cell, file);
}

void AfficheAttachmentList::fillButton(AffiCheFileTableViewCell& cell, FileTranslation& file) {
  Button& button = *cell.fileButton;
  const auto offer = [&](const QString& titleKey, bool isEnabled) {
    button.setTitle(localized(titleKey));
    button.setEnabled(isEnabled);
  };
  const bool isComplete = affiche_files::isComplete(file);
  const auto delegate = delegateOf(this, &AfficheAttachmentList::download_);
  const bool isOnItsWay = !isComplete && affiche_files::follow(file, delegate);
  if (isOnItsWay) watch();
  if (file.state() & kChatStateDelete) {
    offer("不存在", false);
  } else if (isOnItsWay) {
    offer("下载中", false);
  } else {
    offer(isComplete ? "打开" : file.state() & kChatStatePause ? "已暂停" : "下载", true);
  }
  button.removeActions(ControlEvent::kTouchDown);
  button.addAction(ControlEvent::kTouchDown, [this, &button, &file, delegate](Control&) {
    if (file.filePath().isEmpty()) return;  // the announcement has been taken back
    if (affiche_files::isComplete(file)) return router::previewFile(file.absolutePath());
    button.setTitle(localized("下载中"));
    button.setEnabled(false);
    ChatAttachRecvList::getInstance().push(file, ChatAttachObject::kAfficheAttach, delegate);
    watch();
  });
}

void AfficheAttachmentList::showStates() {
  for (int row = 0; row < files_.size(); ++row) {
    const auto cell = std::dynamic_pointer_cast<AffiCheFileTableViewCell>(cellForRow({0, row}));
    if (cell) fillButton(*cell, *files_[row]);
  }
}

void AfficheAttachmentList::watch() {
  watching_ = Timer::once(0.5, [this] { showStates(); });
}
