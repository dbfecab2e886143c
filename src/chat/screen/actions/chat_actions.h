#pragma once

#include "chat/screen/rows/chat_table_view_cell.h"
#include "platform/views/touches/gesture_recognizer.h"

class ChatPhotos;
class ChatView;
class ChatWriting;
class MessageActions;
class MessageSender;
class PictureSources;
class ViewController;

// What is done with the messages of a chat in which one can also write: all that MessageActions offers in
// every table of messages, and sending again, deleting, drawing on a picture and mentioning the sender. While
// keyboard or panel are open, a tap only puts them away. The screen owns this. Main thread.
class ChatActions : public std::enable_shared_from_this<ChatActions> {
 public:
  struct Parts {
    std::shared_ptr<ChatView> table;
    std::shared_ptr<ChatWriting> writing;
    std::shared_ptr<MessageSender> sender;
    std::shared_ptr<PictureSources> pictures;
    bool isFromYWDataLine = false;  // the line to the user's own computer
    std::function<void()> didMove;  // the screen places the table
  };
  static std::shared_ptr<ChatActions> inScreen(ViewController& screen, BaseChat& chat, Parts parts);

  void screenWillAppear();
  void screenWillDisappear(bool isForGood);
  ChatPhotos& photos() const;
  void stopPlay();

 private:
  ChatActions(ViewController& screen, BaseChat& chat, Parts parts);
  void answerTable();
  void answerCells();
  bool isOnLink(const Touch& touch) const;
  void chatTableViewCellResend(ChatTableViewCell& cell);
  void chatTableViewCellMediaPress();
  void deleteChat(BaseChat& message);

  BaseChat& chat_;
  const Parts parts_;
  const std::shared_ptr<MessageActions> actions_;
  ChatTableViewCellDelegate cellAnswers_;
  GestureDelegate tapAnswers_;
};
