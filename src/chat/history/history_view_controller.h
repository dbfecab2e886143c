#pragma once

#include "chat/history/message_pages_controller.h"
#include "platform/views/controls/button.h"
#include "store/conversations/base_chat.h"
#include "store/receiving/announced_messages.h"

class ChatViewController;
class MessageActions;

// All messages of a conversation, which can be opened, copied, forwarded and cleared here. It opens at the
// newest. What the server has only announced is fetched meanwhile.
class HistoryViewController : public MessagePagesController {
 public:
  explicit HistoryViewController(BaseChat* conversation) : MessagePagesController(conversation) {}

  // All before the screen is shown.
  BaseChat* chatToJumpTo = nullptr;  // it opens at this message instead, which blinks
  bool needClearUnReadNum = false;
  std::weak_ptr<ChatViewController> chatViewController;  // is emptied together with the history

  Button& deleteBtn() const { return *deleteBtn_; }

  void viewDidLoad() override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

 protected:
  QString name() const override;
  void showPage() override;

 private:
  void answerCells();
  void filePress(ChatTableViewCell& cell);
  void cellDelete(BaseChat& message);
  void clear();
  void leave();

  std::shared_ptr<Button> deleteBtn_;
  std::shared_ptr<MessageActions> actions_;
  // What has come since the screen was opened, and stood on no page yet, outlives a clearing.
  qint64 newestSeen_ = 0;
  std::unique_ptr<AnnouncedMessages> missed_;
};
