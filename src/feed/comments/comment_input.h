#pragma once

#include "chat/input/emoticons/emotion_list_view.h"
#include "feed/comments/circle_input_bar.h"

class StoredObject;
class TableView;
class TotalEmoticonView;

// Writing a comment, for a screen that shows posts in a table: brings the bar up from below the screen, lets
// it ride on the keyboard or the emoticons, and keeps what is commented on just above it. Meanwhile the table
// takes no touches, so that they reach the screen, which passes them on to screenWasTouched(). The wheel
// still scrolls it: one looks again at what one answers.
class CommentInput : public std::enable_shared_from_this<CommentInput> {
 public:
  static constexpr int kMostCharacters = 256;

  // The screen owns it.
  static std::shared_ptr<CommentInput> withScreen(ViewController& screen,
                                                  const std::shared_ptr<TableView>& table);
  CommentInput(ViewController& screen, const std::shared_ptr<TableView>& table)
      : screen_(screen), table_(table) {}

  // The text is within the limit. Afterwards the bar is emptied and goes, unless the answer is that the text
  // could not be stored.
  std::function<bool(const QString& content, const QString& atInfos)> send;
  std::function<void(bool isRaised)> didMove;
  // Where the post that is answered ends in the table, and with it what has been written last. 0 when it has
  // gone.
  std::function<double()> endOfPost;
  bool sendsBlankText = false;  // at Return; else that only closes the bar

  // `target` is the post, or the comment that is answered. `bottom` is where it ends in the table.
  void open(const StoredObject* target, const QString& placeholder, std::optional<double> bottom = {});
  // The table has got other rows above the target.
  void targetDidMove(double by) {
    if (scrollOffset_) *scrollOffset_ += by;
  }
  // What is half written waits for the next time that this post is answered, here or on another screen.
  void close();
  bool isRaised() const { return place_ != Place::kResting; }
  bool hasText() const;                                         // which stays while the bar is away
  bool isOnPanel() const { return place_ == Place::kOnPanel; }  // with the emoticons
  // The bar makes way for the choice of people, and is back for those who write before the screen is. So it
  // is when another screen comes in the middle of a comment.
  void screenWillAppear();
  void screenDidAppear() { needShowInputBar_ = false; }
  void screenWillDisappear();

  bool isReply() const { return replyCommentId_ != 0; }
  qint64 dongTaiSId() const { return dongTaiSId_; }
  // The target and its post while they are being answered, even if other screens come in between; else null
  // and 0.
  const StoredObject* answered() const { return isRaised() || needShowInputBar_ ? currentComment_ : nullptr; }
  qint64 answeredPost() const { return answered() ? dongTaiSId_ : 0; }
  // For `send`.
  bool sendAsComment(const QString& content, const QString& atInfos);

  void screenWasTouched(const Touch& touch);
  bool keyPressed(const QKeyEvent& event);

 private:
  enum class Place { kResting, kOnKeyboard, kOnPanel };

  void answerField();
  void putAside() const;
  void takeUp();
  void returnPressed();
  void sendComment();
  void switchKeyAndEmoticon();
  void pickMentions();
  void moveTo(Place place);
  void placePanel(bool isShown);
  void makeRoom();  // so that the table's end can be scrolled above the bar
  void showTarget();
  void showWritten();

  ViewController& screen_;
  std::shared_ptr<TableView> table_;
  std::shared_ptr<View> cover_;  // of the table, while the bar is up
  std::shared_ptr<CircleInputBar> bar_;
  std::shared_ptr<TotalEmoticonView> totalEmoticonView_;  // while it is shown
  TextViewDelegate textAnswers_;
  EmotionListViewDelegate emoticonAnswers_;
  Place place_ = Place::kResting;
  const StoredObject* currentComment_ = nullptr;
  qint64 dongTaiSId_ = 0, replyId_ = 0, replyCommentId_ = 0;  // of the target, which may go meanwhile
  std::optional<double> scrollOffset_;
  double madeWay_ = 0;  // the table, for the emoticons: it comes back when they go
  bool needShowInputBar_ = false;
  bool hasWritten_ = false;  // a comment, which the table shows by now
};
