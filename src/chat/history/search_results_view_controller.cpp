#include "chat/history/search_results_view_controller.h"

#include "api/router.h"
#include "chat/history/history_view_controller.h"
#include "store/account/account_store.h"
#include "store/history/conversation_messages.h"
#include "store/history/message_pages.h"
#include "store/receiving/un_recv_message_list.h"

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
  // What is written from now on is no part of them.
  if (const auto newest = ConversationMessages::of(singleOrGroupChat()).newest(accountStore().main(), 1);
      !newest.isEmpty())
    upToNow_ = {"logTime <= %@", newest.first()->logTime()};
  findHits();
  pages_ = MessagePages::fixed(hits_);
  showPage();
  scrollToEnd();
  missed_ = std::make_unique<AnnouncedMessages>(
      [this] {
        // The history above fetches them itself.
        return wasInHistory_ ? QList<Predicate>()
                             : QList{UnRecvMessageList::ofConversation(*singleOrGroupChat())};
      },
      [this] { showMissed(); });
  missed_->fetch();
}

void SearchResultsViewController::findHits() {
  hits_ = ConversationMessages::containing(singleOrGroupChat(), searchText_).where(upToNow_);
  known_ = hits_.count(accountStore().main());
}

void SearchResultsViewController::showMissed() {
  const int before = known_;
  findHits();
  if (known_ == before) return;
  renewPage([this](BaseChat* read) {
    pages_ = MessagePages::fixed(hits_);
    return read ? pages_.jumpTo(*read) : -1;
  });
}

// A hit may have been deleted in the history.
void SearchResultsViewController::viewWillAppear(bool animated) {
  MessagePagesController::viewWillAppear(animated);
  if (!std::exchange(wasInHistory_, false)) return;
  pages_.forgetDeleted();
  showPage();
  showMissed();
  missed_->fetch();
}
