#pragma once

#include "chat/screen/rows/cell_attributes.h"
#include "platform/base/timer.h"
#include "platform/views/lists/table_view.h"

#include <QSet>
#include <unordered_map>

class BaseChat;
class ChatTableViewCell;
class ChatView;

// What the table of messages tells its screen, and asks it.
struct pChatViewDelegate {
  std::function<void()> chatViewPressed;  // the user turns to other messages than the newest
  std::function<void(ChatView&)> chatViewDidScrolled;
  std::function<void(BaseChat&)> chatViewDidAddChat;  // it is new and has its row
  std::function<void(BaseChat&)> willShowChat;
  std::function<void()> chatViewDidResizeRow;  // its picture has come
  // A view beside the table, above which the messages end; without one they end with the table.
  std::function<View*()> inputBar;
};

// The messages of a conversation, oldest first. The screen fills the list and tells what it has changed; the
// table measures each message once, and moves only when the user is reading the newest one.
class ChatView : public TableView {
 public:
  explicit ChatView(const QRectF& frame, TableStyle style = TableStyle::kPlain);
  ~ChatView() override;

  std::weak_ptr<pChatViewDelegate> controller;
  QList<BaseChat*> chatArray;
  QSet<const BaseChat*> showButtonSet;      // automatic replies that offer silence
  QSet<const BaseChat*> canNotPressSet;     // those where it has been chosen
  std::optional<IndexPath> blinkIndexPath;  // flashes when it comes into view
  BaseChat* playingChat = nullptr;          // whose voice note is heard
  bool canDownload = false;  // rows fetch their thumbnails and voice notes while the user is online

  // A notice is a line of its own: text without bubble, never sent.
  static bool isNotice(const BaseChat& chat);
  // The nearest message above a row, notices left out.
  const BaseChat* preChatForIndex(int row) const;
  int indexOf(const BaseChat* chat) const { return int(chatArray.lastIndexOf(chat)); }
  ChatTableViewCell* cellOf(const BaseChat* chat);  // null when it is out of view
  double contentHigh();
  void reloadData() override;
  // An open panel has pushed the upper part of the table out of the screen, and new messages that are just
  // coming push others out. In the content's coordinates.
  double topInView();
  bool isInView(const BaseChat& chat);

  // Puts a new message at the end, but above what the user has written later. What is being read stays where
  // it is, unless it is the end.
  void addNewRecord(BaseChat& chat);
  void removeRecord(int row);
  // Puts messages between the others, each at its time, also those that stand elsewhere. What is being read
  // stays where it is.
  void insertRecords(const QList<BaseChat*>& chats);
  // Puts older messages above the others, the newest of them first in the list, as they are fetched. What is
  // being read stays where it is.
  void showOlderRecords(const QList<BaseChat*>& newestFirst);

  void reloadDataAndCache();  // everything looks different
  void reloadLastData();
  void updateWithChat(BaseChat& chat);          // its state, time or text has changed
  void clearAndReloadBaseChat(BaseChat& chat);  // its time, content or size has changed
  void updateSenders();                         // their pictures and names may have changed
  void handleNoNoticeButtonPress();

  // Whether the end of the newest message was in view when the table last came to rest.
  bool isLastRecordShow() const { return isLastRecordShow_; }
  void lastChatShow();
  bool isScrollingAtBottom();
  // Whether it is there or on its way.
  bool followsNewest();
  // In a moment, and once for all who ask meanwhile; not when the user turns to older messages until then,
  // unless he has asked himself.
  void scrollTobuttom(bool animated, bool isWanted = false);
  void scrollTotop(bool animated);
  // The row comes to the top, if it exists. What is new meanwhile takes nobody back to the end.
  void scrollToRecord(int row);
  void scrollByPage(bool up);
  bool walk(Qt::Key key) override;

  // A strip above the first row, while older messages are on their way.
  void showLoadingView();
  void scrollToLoadingView();
  bool isLoadingViewInSight() const;
  void hideLoadingView();
  bool loadingViewShowing() const { return loadingViewShowing_; }

  void stopPlayingCell();
  void pausePlayingCell();
  void continuePlayingCell();

  // The file of the message has gone on, or has stopped.
  void updateFileDownUploadProgress(const BaseChat& chat);
  // A picture or voice note has; at 100 its row is measured again.
  void attachOperationUpdateProgress(const FileTranslation& file, int percent);

 private:
  struct Row {
    CellAttributes attributes;
    bool hasTime = false;
    bool hasButton = false;
  };

  bool hasNoticeButton(const BaseChat& chat) const;
  bool hasStaleName(const BaseChat& chat) const;
  const Row& layoutOf(int row);
  double heightForChat(int row);
  std::shared_ptr<TableViewCell> cellForChat(int row);
  void fillCell(ChatTableViewCell& cell, int row, bool mayDownload);
  double barTop() const;
  double offsetAhead();  // the end's, if the table is on its way there
  double wayToBottom();  // none where the end is right above the bar
  bool isInHand() const { return isDragging() || isDecelerating(); }
  void scrollSoon();
  void scrollToLastRow(bool animated);
  void stayHere();  // instead of going to the end
  // The rows in view, or only the one of that message.
  void forMessageCells(const BaseChat* chat, const std::function<void(ChatTableViewCell&)>& block);

  std::unordered_map<const BaseChat*, Row> layouts_;  // as measured
  std::shared_ptr<TableDataSource> rowSource_;
  std::shared_ptr<TableDelegate> rowDelegate_;
  std::shared_ptr<View> loadingView_;
  Timer pendingScroll_;
  double furthest_ = 0;     // how far down it has stood since it was asked to go to the end
  double addedHeight_ = 0;  // of new rows that the table hasn't loaded yet
  bool loadingViewShowing_ = false;
  bool isLastRecordShow_ = true;
  bool isScrollingToBottom_ = false;
  bool isGlidingToBottom_ = false;  // to where the end was when it set out
  bool isDisplayBottomMark_ = false;
  bool isAnimated_ = false;
  bool isWanted_ = false;
};
