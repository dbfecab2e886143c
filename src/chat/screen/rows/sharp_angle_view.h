#pragma once

#include "chat/screen/rows/cell_attributes.h"
#include "chat/screen/rows/shar_base_view.h"

class BaseChat;
class Button;
class ChatTableViewCell;
class Label;
class TapGestureRecognizer;

// The bubble of a message with what is in it. It belongs to a cell, and keeps the views of one message for
// the next, so that scrolling makes none.
class SharpAngleView : public SharBaseView {
 public:
  static constexpr int kVoiceMarkTag = 9999;

  SharpAngleView(bool isMy, bool hasNoticeButton);
  ~SharpAngleView() override;

  void setChatTableViewCell(ChatTableViewCell* cell) { cell_ = cell; }
  // Whether it fetches missing thumbnails and voice notes by itself.
  void setCanDown(bool can) { canDown_ = can; }

  void updateSharpAngleView(BaseChat& chat, const CellAttributes& attributes, bool isMy,
                            bool isYWDataLineFromPC);
  // Before the next message is shown.
  void clear();
  // Out of sight nothing moves.
  void stopAnimating();
  // The files have gone on, or have gone.
  void updateFileContentView();
  void updateDown(const FileTranslation& file, int percent);

  const std::vector<std::shared_ptr<View>>& inUsingViewArray() const { return inUsing_; }

 private:
  template <class T>
  std::shared_ptr<T> takeView();
  void updateText(const CellContentAttributes& run);
  void updateEmoticon(const CellContentAttributes& run);
  void updatePicture(const CellContentAttributes& run);
  void updateVoice(const CellContentAttributes& run, int audioDuration);
  void updateFile(const CellContentAttributes& run);
  void updateLocation(const CellContentAttributes& run);
  void updateTap(bool isWanted);
  void updateNoticeButton();

  ChatTableViewCell* cell_ = nullptr;  // owns this view
  BaseChat* baseChat_ = nullptr;
  bool canDown_ = false;
  std::shared_ptr<Label> senderNameLabel_;
  std::shared_ptr<Button> noNoticeButton_;
  std::shared_ptr<TapGestureRecognizer> tapGesture_;
  std::vector<std::shared_ptr<View>> inUsing_;
  std::vector<std::shared_ptr<View>> reusable_;  // hidden, of all kinds
};
