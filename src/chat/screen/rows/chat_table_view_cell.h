#pragma once

#include "chat/screen/rows/cell_attributes.h"
#include "platform/base/delegate.h"
#include "platform/base/notification_center.h"
#include "platform/views/lists/table_view_cell.h"
#include "platform/views/text/link_label.h"

class BaseChat;
class Button;
class ChatTableViewCell;
class ImageView;
class SharpAngleView;
class Spinner;

// What a screen wants to hear of its messages. What it doesn't answer isn't offered: a menu has only the
// commands that somebody carries out. Only links look the same everywhere, and so they work everywhere.
struct ChatTableViewCellDelegate : LinkLabelDelegate {
  using Call = std::function<void(ChatTableViewCell&)>;

  ChatTableViewCellDelegate();

  Call refreshLocationCell;  // the picture of its map has come
  Call chatTableViewCellResend;
  Call chatTableViewCellAudioPress;
  Call chatTableViewCellMediaPress;  // a call
  Call chatTableViewCellFilePress;   // or a video
  std::function<void(ChatTableViewCell&, ImageView&, FileTranslation&)> chatTableViewCellImageView;
  std::function<void(ChatTableViewCell&, MapInfo&)> chatTableViewCellMapInfo;
  Call chatTableViewCellAvatarPress;
  Call chatTableViewCellDonotShowButton;
  // The commands for the message that was pressed long, of ChatTableViewCell::Menu; 0: no menu.
  std::function<int(ChatTableViewCell&)> chatTableViewCellLongPressResponseType;
  std::function<bool()> cellCanAvatarAt;  // a long press on the picture of a person mentions them
  Call cellAvatarLongPress;
  Call cellCopy;
  Call cellTransmit;
  Call cellDelete;
  Call cellAddToEmoticon;
  Call cellTuya;
  Call cellSearchResult;
};

// The row of one message: who wrote it, when, the bubble, and what became of it.
class ChatTableViewCell : public TableViewCell {
 public:
  static inline const QString kReuseIdentifier = "kReuseCellIndetifier";

  enum Menu {
    kMenuCopy = 1,
    kMenuTransmit = 2,
    kMenuSearchResult = 4,
    kMenuTuya = 8,
    kMenuAddToEmoticon = 16,
    kMenuDelete = 32,
  };

  // One for all cells: the screen on top sets itself when it comes and clears it when it goes.
  static void setDelegate(std::weak_ptr<ChatTableViewCellDelegate> delegate);
  static const std::weak_ptr<ChatTableViewCellDelegate>& delegate();

  ChatTableViewCell(bool isMy, bool hasNoticeButton);
  ~ChatTableViewCell() override;

  // The height of a message's row. It fills `attributes`, which has to be fresh. `preChat` is the message
  // above, if any; notices don't count.
  static double cellHighFromChat(const BaseChat& chat, const BaseChat* preChat, CellAttributes& attributes,
                                 bool hasButton, bool isLimit = false);
  // Messages of one minute share the time above the first.
  static bool hasTimeLabel(const BaseChat& chat, const BaseChat* preChat);
  static QString timeText(double logTime);

  void setIsMy(bool isMy);
  bool isMy() const { return isMy_; }
  void setHasNoticeButton(bool has);
  void setButtonCanPress(bool can);
  void setCanDownload(bool can);

  void clear();
  void updateCell(BaseChat& chat, const BaseChat* preChat, const CellAttributes& attributes);
  BaseChat* chatRecord() const { return chatRecord_; }
  const std::shared_ptr<SharpAngleView>& baseView() const { return baseView_; }
  const std::shared_ptr<ImageView>& avatarView() const { return avatarView_; }

  // The directory has news of the sender.
  void updateAvatar();
  void updateAvatarStateWithChat(const BaseChat& chat);
  void updateFileContentView();
  void updateDown(const FileTranslation& file, int percent);
  // Whether more has become of its message than a further step of a transfer.
  bool isOutdated() const;
  void showSendFailButton();

  // Marks of a voice note.
  void voiceAnimation();
  void voiceStopAnimation();
  void showAudioDuration(const FileTranslation& file, int seconds);  // 0: its recording may tell
  void showAudioUnread(bool isUnread);
  void showAudioTransmitIndicator();
  void hideAudioMarks();

  // What the bubble tells of touches.
  void resend();
  void avatarPress();
  void imageViewPress(ImageView& view, FileTranslation& translation);
  void locationPress(MapInfo& mapInfo);
  void detachTap();
  void noNoticeButtonPress();

  void prepareForReuse() override;
  bool canBecomeFirstResponder() const override { return true; }
  bool canPerformAction(const QString& action) const override;
  void performAction(const QString& action) override;

 private:
  bool updateTimeLabel(const BaseChat& chat, const BaseChat* preChat);
  void updateImageInfo(const BaseChat& chat);
  void longPressHandle(GestureRecognizer& recognizer);

  bool isMy_ = false;
  BaseChat* chatRecord_ = nullptr;
  int shownState_ = 0;
  std::shared_ptr<ImageView> avatarView_;
  std::shared_ptr<ImageView> statusImageView_;
  std::shared_ptr<Label> timeLabel_;
  std::shared_ptr<SharpAngleView> baseView_;
  std::shared_ptr<Button> sendFailView_;
  std::shared_ptr<Label> audioDurationView_;
  std::shared_ptr<ImageView> audioUnreadView_;
  std::shared_ptr<Spinner> indicatoer_;
  std::shared_ptr<Label> imageInfoLabel_;
  const BaseChat* menuRecord_ = nullptr;  // whose menu is open
  Observation menuHides_;
};
