#include "files/folder/file_list_screen.h"

#include "chat/screen/chat_view_controller.h"
#include "platform/base/localized.h"
#include "platform/base/thread_manager.h"
#include "platform/views/bars/navigation_item.h"
#include "ui_kit/alerts/tq_alert_view.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/other_bussiness.h"
#include "ui_kit/rows/page.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

#include <QKeyEvent>

FileListScreen::FileListScreen(Look look)
    : look_(std::move(look)), watcher_([this] {
        constexpr double kCalmSeconds = 0.3;  // thousands may come or go at once
        if (!calm_.isRunning()) calm_ = Timer::once(kCalmSeconds, [this] { listAnew(); });
      }) {
  barActions_.add = [this] { add(); };
  barActions_.fileDelete = [this] { fileDelete(); };
  barActions_.fileAllChoose = [this] {
    chooseAll(chosenCount() < count());
    showState();
  };
}

void FileListScreen::viewDidLoad() {
  view()->setBackgroundColor(page::kBackground);
  watcher_.watch({folder()});
  list_ = makeList({0, 0, page::width(), page::height()});
  list_->setBackgroundColor(page::kBackground);
  list_->setIrrevocable(!chatVc_.expired());
  view()->addSubview(list_);
  noFileView_ = OtherBussiness::getNoRecordViewWithTitle(
      localized(look_.emptyText), images::pngImageNamed(look_.emptyPicture), page::width());
  noFileView_->setCenter({page::width() / 2, page::height() / 2 - 32});
  view()->addSubview(noFileView_);

  const auto actions = delegateOf(this, &FileListScreen::barActions_);
  if (look_.addMode)
    view()->addSubview(addBar_ = ChooseAndDeleteView::withController(actions, *look_.addMode));
  chooseAndDeleteView_ = ChooseAndDeleteView::withController(actions, ChooseAndDeleteView::Mode::kEdit);
  view()->addSubview(chooseAndDeleteView_);
  editBarButtonItem_ = std::make_shared<BugBarButtonItem>(
      localized("edit"), [this](BarButtonItem&) { setEditing(!isEditing_); });
  navigationItem()->setRightItem(editBarButtonItem_);
  showState();
}

bool FileListScreen::keyPressed(const QKeyEvent& event) {
  if (!isEditing_ || event.key() != Qt::Key_Escape) return ViewController::keyPressed(event);
  setEditing(false);
  return true;
}

void FileListScreen::showState() {
  noFileView_->setHidden(count() > 0);
  if (addBar_) addBar_->setHidden(isEditing_);
  chooseAndDeleteView_->setHidden(!isEditing_);
  chooseAndDeleteView_->delButton()->setEnabled(isEditing_ && chosenCount() > 0);
  frame::setHeight(*list_, page::height() - (isEditing_ || addBar_ ? ChooseAndDeleteView::kHeight : 0));
}

void FileListScreen::setEditing(bool isEditing) {
  isEditing_ = isEditing;
  editBarButtonItem_->setTitle(localized(isEditing ? "cancel" : "edit"));
  navigationItem()->setHidesBackButton(isEditing);
  chooseAll(false);
  editingDidChange();
  showState();
}

void FileListScreen::fileDelete() {
  const auto alert = TQAlertView::withTitle(localized(look_.deleteTitle), localized(look_.deleteMessage), {},
                                            localized("cancel"), {localized("delete")});
  alert->buttonActionHandler = [self = weak(this)](int index) {
    const auto screen = self.lock();
    if (!screen || index == 0) return;
    const auto areAllGone = std::make_shared<bool>();
    HPProgressHUD::show();
    ThreadManager::executeInBackgroundWithBlock(
        [areAllGone, deletion = screen->deletionOfChosen()] { *areAllGone = deletion(); },
        [self, areAllGone] {
          *areAllGone ? HPProgressHUD::dismiss() : tellOfFailedDeletion();
          const auto screen = self.lock();
          if (!screen) return;
          screen->didDelete();
          screen->setEditing(false);
        });
  };
  alert->show();
}

void FileListScreen::tellOfFailedDeletion() { HPProgressHUD::showErrorWithStatus(localized("删除失败"), 2); }

bool FileListScreen::sendToChat(const QString& path) {
  const auto chat = chatVc_.lock();
  if (!chat) return false;
  chat->sendFileWithPath(path);
  way_back::popTo(*chat);
  return true;
}
