#pragma once

#include "store/conversations/base_chat.h"
#include "store/history/conversation_messages.h"
#include "store/history/place_in_time.h"

#include <optional>

// Messages in pages of 20, counted from the oldest. A page is found from the one before, never by skipping
// rows, so each message is seen once whatever comes or goes meanwhile. Main thread.
class MessagePages {
 public:
  static constexpr int kPage = 20;

  // Both stand at the last page. The first follows the store; of the second, what is stored later is no part.
  static MessagePages following(const ConversationMessages& messages);
  static MessagePages fixed(const ConversationMessages& messages);
  MessagePages() = default;

  const QList<BaseChat*>& messages() const { return page_; }  // oldest first
  int number() const { return number_; }                      // from 1; 0 when there are no pages
  int total() const { return total_; }

  void first();
  void previous();
  void next();
  void last();
  // To the page that holds the message. Its row there; for one that is none of these -1, and nothing changes.
  int jumpTo(BaseChat& message);
  // Messages have come anywhere. The page is filled anew around one of its own, which keeps as many behind it
  // as before. Its row there; when it has been deleted -1, and nothing changes. Not for fixed pages.
  int stayAt(BaseChat& message);
  // Messages of the page have been deleted. It keeps its number as long as any is left.
  void forgetDeleted();

 private:
  void show(const QList<BaseChat*>& oldestFirst);

  ConversationMessages all_;
  std::optional<int> fixedCount_;
  QList<BaseChat*> page_;
  PlaceInTime begin_, end_;  // of the page's first and last message
  int number_ = 0;
  int total_ = 0;
};
