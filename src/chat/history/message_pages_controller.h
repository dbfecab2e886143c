#pragma once

#include "api/shell_screen.h"
#include "chat/screen/chat_log_screen.h"
#include "chat/screen/rows/chat_table_view_cell.h"
#include "platform/base/notification_center.h"
#include "platform/views/controllers/view_controller.h"
#include "platform/views/tree/view.h"
#include "store/history/message_pages.h"

#include <array>
#include <functional>

class BaseChat;
class Button;
class ChatView;

// Messages of one conversation, a page at a time, above a bar with the buttons that turn the pages. Nothing
// is downloaded for them. The keys Left, Right, Home and End turn the pages too.
class MessagePagesController : public ViewController, public ChatLogScreen, public ShellScreen {
 public:
  enum Turn { kFirst, kPrevious, kNext, kLast };

  BaseChat* singleOrGroupChat() const { return singleOrGroupChat_; }
  const std::shared_ptr<ChatView>& chatView() const { return chatView_; }
  Button& button(Turn turn) const { return *buttons_[turn]; }

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  bool keyPressed(const QKeyEvent& event) override;

  void reloadAvatars() override;
  void reloadPerson(qint64) override { reloadAvatars(); }

 protected:
  explicit MessagePagesController(BaseChat* conversation) : singleOrGroupChat_(conversation) {}

  // What stands before the page's number in the title.
  virtual QString name() const;
  // Shows the page at which `pages_` stands.
  virtual void showPage();
  void scrollToEnd();
  // Shows a page filled anew around the message that is being read, which stays where it is on the screen.
  // `around` fills it and gives the message's row there, or -1: without one the last page comes.
  void renewPage(const std::function<int(BaseChat* read)>& around);
  // With the picture of that number, at a place of a screen 320 wide.
  std::shared_ptr<Button> addButton(int picture, double x, double width, std::function<void()> action);

  MessagePages pages_;
  ChatTableViewCellDelegate cellAnswers_;

 private:
  void turn(Turn turn);

  BaseChat* const singleOrGroupChat_;
  std::shared_ptr<ChatView> chatView_;
  std::shared_ptr<View> bar_;
  std::array<std::shared_ptr<Button>, 4> buttons_;
  Observation historyCleared_, midnight_;
};
