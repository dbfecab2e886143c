#pragma once

#include "api/shell_screen.h"
#include "chat/screen/rows/chat_view.h"
#include "chat/screen/sending/message_sender.h"
#include "platform/base/notification_center.h"
#include "platform/objects/store_watch.h"
#include "platform/views/controllers/view_controller.h"
#include "platform/views/editing/writing_screen.h"
#include "protocol/session/session_context_delegate.h"
#include "ui_kit/navigation/sb_navigation_controller.h"

class ChatActions;
class ChatMembers;
class ChatMessages;
class ChatWriting;
class CustomGroup;
class InputBar;
class Person;
class PictureSources;

// The screen of one conversation: opening it, its title and background, coming and going. ChatMessages shows
// the messages, whoever has stored them; ChatActions is what one does with them; ChatWriting is the bar and
// its panels; MessageSender stores and hands over.
class ChatViewController : public ViewController,
                           public WritingScreen,
                           public ShellScreen,
                           public pSBNavigationControllerDelegate {
 public:
  enum Type : qint16 { kSingleChat = 1, kGroupChat = 2, kPublicGroupChat = 5 };

  // A conversation, or a message of it that is to be brought into view. All three: null when the store has
  // nothing to show.
  static std::shared_ptr<ChatViewController> withBaseChat(BaseChat* chat);
  // The conversation with that person; a new one when there is none.
  static std::shared_ptr<ChatViewController> withPerson(Person* person);
  static std::shared_ptr<ChatViewController> newGroupWithPersonGroup(const QList<Person*>& persons);
  ~ChatViewController() override;
  // Takes away what the way back from the upper chat passes over: earlier chats, and the pages opened from
  // them. Else they would stay all day for whoever goes on to the next chat without going back.
  static void leavePassedOver(NavigationController& stack);

  Type type() const { return type_; }
  BaseChat* singleOrGroupChat() const { return singleOrGroupChat_; }
  // The contact group from which a chat of several persons was opened, as long as both have the same members.
  // Whoever opens the chat sets it before the view is loaded.
  void setCustomGroup(CustomGroup* group) { customGroup_ = group; }
  CustomGroup* customGroup() const { return customGroup_; }
  ChatMembers& members() const { return *members_; }
  const std::shared_ptr<ChatView>& chatView() const { return chatView_; }
  const std::shared_ptr<InputBar>& inputBar() const { return inputBar_; }

  void updateBackgroundImage();
  // The history has been cleared.
  void cleanRecord();
  // Leaves for good.
  void back(bool animated);

  // Sending, also before the view is loaded; see MessageSender.
  bool sendText(const QString& text, const QString& atInfos);
  void sendPicWithPath(const QString& path, quint32 picId) { sender_->sendPicWithPath(path, picId); }
  void sendAudio(const QString& path, int duration, quint32 audioId) {
    sender_->sendAudio(path, duration, audioId);
  }
  void sendFileWithPath(const QString& path) { sender_->sendFileWithPath(path); }  // films, too
  void sendLocationData(const OutgoingMessage::Place& place) { sender_->sendLocationData(place); }
  void sendCopyOf(const BaseChat& message) { sender_->sendCopyOf(message); }
  // Any picture file, turned clockwise by so many radians and made small enough.
  void compressAndSend(const QString& path, double rotation);
  // Lets the user choose a colleague, whose name then goes to the partner of a single chat.
  void sendBusinessCardEvent();

  // ViewController.
  void loadView() override;
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

  // Those on the record button.
  void touchesBegan(Touch& touch) override;
  void touchesMoved(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void touchesCancelled(Touch& touch) override;

  // Keys that nobody else wants are for the writing; Page Up and Down turn the messages.
  bool keyPressed(const QKeyEvent& event) override;
  std::shared_ptr<View> fieldToWriteIn() const override;

  // ShellScreen.
  BaseChat* openConversation() const override { return singleOrGroupChat_; }
  void reloadRows() override;
  void reloadAvatars() override;
  void reloadPerson(qint64) override { reloadAvatars(); }

  // pSBNavigationControllerDelegate.
  bool sbNavShouldPopViewControllerAnimated(SBNavigationController& stack, bool animated) override;
  bool sbNavShouldPanWithTouch(SBNavigationController& stack, const Touch& touch) override;
  QString sbNavBackTitleForController(SBNavigationController& stack, ViewController& screen) override;

 protected:
  explicit ChatViewController(bool isFromYWDataLine) : isFromYWDataLine_(isFromYWDataLine) {}
  static BaseChat* chatWithPerson(Person* person);  // found or made
  bool setUp(BaseChat* chat);                       // false when the store doesn't have it
  virtual void loadRightBarButtonItem();

 private:
  void setSingleOrGroupChat(BaseChat* chat);
  void updateNavigationTitleView();
  void answer();  // fills the delegates
  void loadTableView();
  void loadInputBar();
  void loadActions();
  static int backTargetIn(const NavigationController& stack);
  void resetBackBarButtonItem();
  void setChatViewY();  // the bar has moved: the newest messages stand right above it
  void setChatViewHeight();

  Type type_ = kSingleChat;
  BaseChat* singleOrGroupChat_ = nullptr;  // of the main context
  CustomGroup* customGroup_ = nullptr;
  std::shared_ptr<ChatMembers> members_;
  std::shared_ptr<MessageSender> sender_;
  std::shared_ptr<PictureSources> pictures_;
  std::weak_ptr<ViewController> previousVc_;  // where the way back leads
  const bool isFromYWDataLine_;               // the line to the user's own computer
  bool needResetDelegate_ = false;            // the screen is being left for good
  bool needScrollToBottom_ = true;

  std::shared_ptr<ChatView> chatView_;
  std::shared_ptr<ChatMessages> messages_;
  BaseChat* openedAt_ = nullptr;  // the message that is to be brought into view first

  std::shared_ptr<InputBar> inputBar_;
  std::shared_ptr<ChatWriting> writing_;
  std::shared_ptr<ChatActions> actions_;

  pChatViewDelegate tableAnswers_;
  SessionContextDelegate sessionAnswers_;
  Observation businessCard_;
  std::vector<Observation> observations_;  // as long as there is a view
  StoreWatch named_;                       // what the title tells
};
