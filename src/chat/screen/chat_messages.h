#pragma once

#include "chat/screen/chat_feed.h"
#include "chat/screen/yw_at_info_alert_view.h"
#include "platform/base/timer.h"

#include <memory>
#include <vector>

class ChatUnreadMarks;
class ChatView;
class ChatViewController;
class Label;
struct pChatViewDelegate;

// The messages of a chat screen: brings new and older ones into the table, whoever has stored them, leads to
// those that are unread or mention the user, and notes what has been seen. Main thread.
class ChatMessages : public std::enable_shared_from_this<ChatMessages> {
 public:
  struct Parts {
    bool isFromYWDataLine = false;   // the line to the user's own computer
    BaseChat* target = nullptr;      // the message to begin with; null for the newest
    std::function<void()> didMove;   // the screen places the table
    std::function<bool()> isHidden;  // something covers the messages
  };
  // The screen has its table and its bar. Shows the newest messages, and takes what the table tells of its
  // rows.
  static std::shared_ptr<ChatMessages> inScreen(ChatViewController& screen, pChatViewDelegate& table,
                                                Parts parts);
  ~ChatMessages();

  void screenWillAppear();
  void screenDidAppear();
  void screenWillDisappear(bool isForGood);
  void setBarTop(double y);
  // Something may have been seen that wasn't before.
  void judgeSoon();
  // Begins anew: the history has been cleared.
  void reload();

 private:
  ChatMessages(ChatViewController& screen, Parts parts);
  void answerFeed();
  void answer(pChatViewDelegate& table);
  void loadDescription();
  void loadMentionStrip();
  void queryRecordAndReloadTableViewWhenInit();
  void chatViewDidScrolled();
  void showFetchResult(const QList<BaseChat*>& newestFirst);
  void addNewRecords();
  void recvServerTimeNotify(BaseChat& sent);
  // Brings a message into view, the first unread one without one, and loads what lies between.
  void scrollToChat(BaseChat* chat);
  void goOnToTarget(bool showsLoading = true);
  void jumpToTarget();  // or as near to it as is loaded
  // Whether the user sees what comes. What has come while he didn't is judged when he is back.
  bool isLookedAt() const;
  void judgeWhatHasCome();
  void markMissed();
  void tellOfLate(const QList<BaseChat*>& chats);
  void updateAtInfoAlertView();
  void hideYWAtAlertView(bool isPressCloseView);

  ChatViewController& screen_;
  const Parts parts_;
  BaseChat& chat_;
  const std::shared_ptr<ChatView> chatView_;
  std::shared_ptr<ChatFeed> feed_;
  std::unique_ptr<ChatUnreadMarks> unreadMarks_;
  int unreadInGaps_ = 0;                       // when the user last looked
  qint64 newestAtOpening_ = 0, seenUpTo_ = 0;  // as the server numbers them
  std::shared_ptr<Label> topDescLabel_;        // what the line to the own computer is for
  std::shared_ptr<YWAtInfoAlertView> atInfoAlertView_;
  BaseChat* target_ = nullptr;      // the message that is being brought into view
  bool isNewChatLocation_ = false;  // the first unread one is
  bool mayLoadOlder_ = false;
  QList<BaseChat*> arrived_;  // to be shown, oldest first
  bool isOnTop_ = false;
  Timer judging_;

  ChatFeedDelegate feedAnswers_;
  YWAtInfoAlertViewDelegate bannerAnswers_;
  std::vector<Observation> observations_;
};
