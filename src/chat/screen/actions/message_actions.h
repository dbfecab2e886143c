#pragma once

#include "chat/input/voice/audio_controller.h"
#include "chat/screen/actions/transfer_progress.h"

class BaseChat;
class ChatPhotos;
class ChatTableViewCell;
struct ChatTableViewCellDelegate;
class ViewController;

// What can be done with a message wherever it is shown: its picture, voice note or file is opened or fetched,
// it is copied, forwarded or kept as an emoticon, its links are followed. It also keeps the table up with the
// transfers. The screen owns this. Main thread.
//
//   table->canDownload = true;
//   actions_ = MessageActions::withTable(*this, table);
//   actions_->answer(cellAnswers_);  // and then add or replace single answers
class MessageActions : public std::enable_shared_from_this<MessageActions> {
 public:
  static std::shared_ptr<MessageActions> withTable(ViewController& screen,
                                                   const std::shared_ptr<ChatView>& table);

  // Asked before a tap does anything; the screen may use the tap for something else and say no.
  std::function<bool()> mayTap;

  // Answers all but the long press, resending, deleting, doodling and what concerns the sender's picture.
  // The answers hold this weakly.
  void answer(ChatTableViewCellDelegate& cells);
  // For a menu that is about to open: the commands that a chat offers for the message, of
  // ChatTableViewCell::Menu. Its picture is fetched meanwhile.
  static int menuFor(const ChatTableViewCell& cell);

  ChatPhotos& photos() const { return *photos_; }
  // To be called when the screen goes.
  void stopPlay();
  void open(const FileTranslation& file);  // one that is on the phone
  void moviePlay(const QString& path);
  // Gives the path of a message's picture, to be drawn on, when it has come. The user is told when it is
  // missing.
  static void usePictureOf(const BaseChat* message, std::function<void(const QString& path)> use);

 private:
  MessageActions(ViewController& screen, const std::shared_ptr<ChatView>& table);

  void imagePress(ChatTableViewCell& cell, FileTranslation& file);
  void audioPress(ChatTableViewCell& cell);
  void filePress(BaseChat& message);
  void startTransfer(BaseChat& message, const FileTranslation& file);

  ViewController& screen_;
  const std::shared_ptr<ChatView> table_;
  const TransferProgress progress_;
  const std::shared_ptr<ChatPhotos> photos_;
  const std::shared_ptr<AudioController> audio_ = std::make_shared<AudioController>();
  pAudioControllerDelegate playerEvents_;
  Observation absence_;
};
