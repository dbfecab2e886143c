#pragma once

#include "files/folder/choose_and_delete_view.h"
#include "platform/base/timer.h"
#include "platform/device/photos/folder_watcher.h"
#include "platform/views/controllers/view_controller.h"

#include <functional>
#include <optional>

class BarButtonItem;
class ChatViewController;

// What the lists of files and the grid of pictures have in common: the edit mode with its bar and its
// question, the bar that adds something, what an empty one shows, and the chat that a chosen file goes to.
// They follow their folder: files arrive there, and the user puts there what is to be sent.
class FileListScreen : public ViewController {
 public:
  void setChatVc(std::weak_ptr<ChatViewController> chat) { chatVc_ = std::move(chat); }

  void viewDidLoad() override;
  bool keyPressed(const QKeyEvent& event) override;

 protected:
  struct Look {  // keys of texts and names of pictures
    QString emptyText, emptyPicture, deleteTitle, deleteMessage;
    std::optional<ChooseAndDeleteView::Mode> addMode;
  };
  explicit FileListScreen(Look look);

  virtual std::shared_ptr<View> makeList(const QRectF& frame) = 0;
  virtual QString folder() const = 0;  // null when nobody else changes the items
  // The items may have changed. What is chosen stays so.
  virtual void listAnew() = 0;
  virtual int count() const = 0;
  virtual int chosenCount() const = 0;
  virtual void chooseAll(bool isChosen) = 0;
  virtual void editingDidChange() = 0;
  // Deletes what is chosen now, on a worker, since thousands take their time. False when one of them is still
  // there.
  virtual std::function<bool()> deletionOfChosen() const = 0;
  virtual void didDelete() { listAnew(); }
  virtual void add() = 0;

  bool isEditing() const { return isEditing_; }
  // After each change of the items or of what is chosen.
  void showState();
  // Sends it and goes back to the chat; false when there is none.
  bool sendToChat(const QString& path);
  static void tellOfFailedDeletion();

 private:
  void setEditing(bool isEditing);
  void fileDelete();

  const Look look_;
  std::weak_ptr<ChatViewController> chatVc_;
  ChooseAndDeleteDelegate barActions_;
  std::shared_ptr<View> list_, noFileView_;
  std::shared_ptr<ChooseAndDeleteView> addBar_, chooseAndDeleteView_;
  std::shared_ptr<BarButtonItem> editBarButtonItem_;
  bool isEditing_ = false;
  FolderWatcher watcher_;
  Timer calm_;
};
