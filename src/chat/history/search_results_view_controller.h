#pragma once

#include "chat/history/message_pages_controller.h"
#include "store/conversations/base_chat.h"

// The messages of a conversation that contain a text, as they were when the screen opened. The menu of each
// leads to its place in the history.
class SearchResultsViewController : public MessagePagesController {
 public:
  SearchResultsViewController(BaseChat* conversation, QString searchText)
      : MessagePagesController(conversation), searchText_(std::move(searchText)) {}

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;

 private:
  const QString searchText_;
  bool wasInHistory_ = false;
};
