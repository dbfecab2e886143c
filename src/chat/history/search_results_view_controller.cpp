#include "chat/history/search_results_view_controller.h"

#include "api/router.h"
#include "chat/history/history_view_controller.h"
#include "store/history/conversation_messages.h"
#include "store/history/message_pages.h"

#include <utility>

void SearchResultsViewController::viewDidLoad() {
  MessagePagesController::viewDidLoad();
  cellAnswers_.chatTableViewCellLongPressResponseType = [](ChatTableViewCell&) {
    return ChatTableViewCell::kMenuSearchResult;
  };
  cellAnswers_.cellSearchResult = [this](ChatTableViewCell& cell) {
    const auto history = std::make_shared<HistoryViewController>(singleOrGroupChat());
    history->chatToJumpTo = cell.chatRecord();
    wasInHistory_ = true;
    router::push(history);
  };
  pages_ = MessagePages::fixed(ConversationMessages::containing(singleOrGroupChat(), searchText_));
  showPage();
  scrollToEnd();
}

// A hit may have been deleted in the history.
void SearchResultsViewController::viewWillAppear(bool animated) {
  MessagePagesController::viewWillAppear(animated);
  if (!std::exchange(wasInHistory_, false)) return;
  pages_.forgetDeleted();
  showPage();
}
