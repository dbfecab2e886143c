#pragma once

#include "chat/history/message_pages_controller.h"
#include "store/conversations/base_chat.h"
#include "store/history/conversation_messages.h"
#include "store/receiving/announced_messages.h"

// The messages of a conversation that contain a text, up to the newest when the screen opened. The menu of
// each leads to its place in the history. What the server has only announced of them is fetched meanwhile.
class SearchResultsViewController : public MessagePagesController {
 public:
  SearchResultsViewController(BaseChat* conversation, QString searchText)
      : MessagePagesController(conversation), searchText_(std::move(searchText)) {}

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;

 private:
  void findHits();
  void showMissed();

  const QString searchText_;
  Predicate upToNow_;
  ConversationMessages hits_;
  int known_ = 0;  // of them
  std::unique_ptr<AnnouncedMessages> missed_;
  bool wasInHistory_ = false;
};
