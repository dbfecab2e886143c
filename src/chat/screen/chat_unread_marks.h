#pragma once

#include "chat/screen/rows/chat_view.h"

class ImageView;
class Label;

// The two marks that lead to unread messages: above, how many there were when the chat was opened, or had
// come when the user looked at it again, while the first of them is out of view; below, how many have come
// since under the part that the user reads.
class ChatUnreadMarks : public std::enable_shared_from_this<ChatUnreadMarks> {
 public:
  // `unread` is the count at opening. The marks lie in the view around the table.
  static std::shared_ptr<ChatUnreadMarks> withTable(const std::shared_ptr<ChatView>& table, int unread);
  ~ChatUnreadMarks();  // takes them off

  // The user wants to see the first unread message.
  std::function<void()> wantsFirstUnread;

  // From the end of the list, new messages included.
  int firstUnreadFromEnd() const { return placeFromEnd(unReadChatNum_ + addBottomChatNum_); }
  // Whenever the screen has appeared.
  void showTopMark();
  // So many have come since the user last looked. They join what a mark tells of already, unless he has read
  // on below it.
  void didMiss(int unread);
  void removeTopMark();
  void setTopMarkY(double y);
  void setBarTop(double y);  // the lower mark stands on it

  void didScroll(bool isLoading);
  void didAddChat(const BaseChat& chat, bool isScrollingToBottom);
  // So many have come late, above what didAddChat() has told of.
  void didFillGap(int count, const BaseChat& first, bool areUnread);
  // A picture has come and takes more room than was kept for it.
  void didResizeRow();

 private:
  ChatUnreadMarks(const std::shared_ptr<ChatView>& table, int unread);
  void showBottomMark();
  void removeBottomMark();
  std::optional<int> rowAt(double y) const;
  // Of the oldest of so many that the server has brought. What the user has written without a connection may
  // stand among them.
  int placeFromEnd(int received) const;
  int receivedSince(const BaseChat& first) const;
  bool isAboveView(int fromEnd) const;

  const std::weak_ptr<ChatView> table_;
  int unReadChatNum_;
  int addBottomChatNum_ = 0;
  int unReadBottomChatNum_ = 0;
  // Where the user finds the first unread message.
  enum class First {
    kUnknown,  // the screen hasn't appeared yet
    kAbove,    // out of view, and he hasn't come to it
    kInView,   // without a mark, until new messages push it out
    kSeen,
  };
  First first_ = First::kUnknown;
  bool hasToldOfAll_ = true;  // that have been added
  double topMarkY_ = 0;
  double barTop_ = 0;
  std::shared_ptr<ImageView> markTopLocaitonView_;
  std::shared_ptr<ImageView> markBottomLocationView_;
  std::shared_ptr<Label> topMarkLabel_, bottomMarkLabel_;
};
