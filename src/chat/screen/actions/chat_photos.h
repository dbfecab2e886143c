#pragma once

#include "chat/media/browser/vb_photo_browser.h"

class ChatView;

// The pictures among the messages of a table, in the photo browser. Main thread.
class ChatPhotos : public std::enable_shared_from_this<ChatPhotos> {
 public:
  // The screen owns this.
  ChatPhotos(ViewController& screen, const std::shared_ptr<ChatView>& table);

  std::function<void()> didClose;  // and the chat can be seen again
  bool isOpen() const { return !browser_.expired(); }

  void viewImageWithFiletranslation(const FileTranslation& tapped);

 private:
  QRectF rectInWindowWithIndex(int index) const;
  void transmitAtIndex(VBPhotoBrowser& browser, int index);

  ViewController& screen_;
  const std::shared_ptr<ChatView> table_;
  std::vector<VBPhoto::Ptr> photoArray_;
  VBPhotoBrowserDelegate answers_;
  std::weak_ptr<VBPhotoBrowser> browser_;
};
