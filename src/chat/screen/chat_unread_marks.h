#pragma once

#include "chat/screen/rows/chat_view.h"

class ImageView;
class Label;

// The two marks that lead to unread messages: above, how many there were when the chat was opened, or had
// come when the user looked at it again, while the first of them is out of view; below, how many have come
// since under the part that the user reads.
class ChatUnreadMarks {
 public:
  // The table has its newest messages. The marks lie in the view around it.
  ChatUnreadMarks(ChatView& table, const std::function<void()>& wantsFirstUnread);
  ~ChatUnreadMarks();  // takes them off

  // Below zero while so many are still to be loaded above the others.
  int firstUnreadRow() const { return rowOfNewest(unReadChatNum_ + receivedAfter(toldUpTo_)); }
  // Also when the gap below its bubble is all that is left in view.
  bool isAboveView(int row) const;
  // Whenever the screen has appeared.
  void showTopMark();
  void hideTopMark();  // until it appears again
  // So many have come since the user last looked. They join what a mark tells of already, unless he has read
  // on below it.
  void didMiss(int unread);
  void setTopMarkY(double y);
  void setBarTop(double y);  // the lower mark stands on it

  void didScroll();
  void didAddChat();
  // These have come late, between the others, and the first one is the oldest.
  void didFillGap(const QList<BaseChat*>& chats, const BaseChat& first, bool areUnread);
  // A picture has come and takes more room than was kept for it.
  void didResizeRow();

 private:
  // What the user has written himself may stand among the others. Only these count here.
  int receivedAfter(double time) const;
  int rowOfNewest(int received) const;  // where so many of them begin
  double newestAbove(int row) const;    // its time
  double newest() const { return newestAbove(int(table_.chatArray.size())); }
  std::optional<int> rowAt(double y) const;
  void showBottomMark();

  ChatView& table_;
  // The upper mark tells of so many, the newest of which has come then.
  int unReadChatNum_ = 0;
  double toldUpTo_ = 0;
  // Where the user finds the first of them.
  enum class First {
    kSeen,
    kInView,  // without a mark, until new messages push it out
    kAbove,   // out of view, and he hasn't come to it
  };
  First first_ = First::kSeen;
  double seenUpTo_;  // the lower mark tells of what has come since
  std::shared_ptr<ImageView> markTopLocaitonView_, markBottomLocationView_;
  std::shared_ptr<Label> topMarkLabel_, bottomMarkLabel_;
};
