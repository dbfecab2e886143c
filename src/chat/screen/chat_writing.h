#pragma once

#include "chat/input/input_panels.h"
#include "platform/base/notification_center.h"
#include "platform/base/timer.h"
#include "platform/views/editing/text_view.h"

class ChatViewController;
class InputBar;
class MessageSender;
class Person;
class PictureSources;
class VoiceRecording;

// The lower part of a chat screen: typing and mentions, the panels below the bar, hold to talk, and the
// draft. It moves the bar and tells of that; the screen, which owns it, places the messages. Main thread.
class ChatWriting : public std::enable_shared_from_this<ChatWriting> {
 public:
  struct Parts {
    std::shared_ptr<MessageSender> sender;
    std::shared_ptr<PictureSources> pictures;
    std::function<void()> barDidMove;
    std::function<void()> willRecord;
  };
  // The screen has its view and its bar.
  static std::shared_ptr<ChatWriting> inScreen(ChatViewController& screen, Parts parts);

  VoiceRecording& recording() const { return *recording_; }

  void screenWillAppear();
  void screenWillDisappear();

  void takeCaret();
  void mention(const Person* person);  // and goes on writing; nothing behind the record button
  // Whether a tap on a message counts: not in a recording, nor when it has put keyboard or panel away.
  bool mayTap();
  void chatViewPressed();  // puts keyboard and panel away
  bool isInputBoardShow() const { return isKeyboardShow_ || panels_->shown() != InputPanels::kNone; }
  // Text goes into the field; Esc throws a recording away, and puts the panel away before it leaves.
  bool keyPressed(const QKeyEvent& event);

 private:
  ChatWriting(ChatViewController& screen, Parts parts);
  View* view() const;
  void answerBar();
  void loadPanels();
  void resizeAndScroll();  // the field has as many lines as its text, up to a point
  void moveInputBar(double bottom);
  bool shouldChangeText(TextView& view, TextRange range, const QString& replacement);
  void deleteLast();
  void textDidChange();
  void cutText();  // to what a message may hold
  void sendIfWritten();
  void beginWriting();
  void chooseMention(TextRange range);  // in place of an "@" typed there
  void keybordWillShow(double top);     // in the screen's view
  void keybordWillHide(double top);
  void menuDidHide();
  void togglePanel(InputPanels::Panel panel);  // it, or the keyboard again
  void textAndAudioExchange();
  void findMentions();
  void showDraft();
  void saveDraftSoon();
  void saveDraft();

  ChatViewController& screen_;
  const Parts parts_;
  const std::shared_ptr<InputBar> inputBar_;
  std::shared_ptr<InputPanels> panels_;
  std::shared_ptr<VoiceRecording> recording_;
  bool isKeyboardShow_ = false;
  Timer savingDraft_;
  TextViewDelegate textAnswers_;
  std::vector<Observation> observations_;  // while the screen is shown
};
