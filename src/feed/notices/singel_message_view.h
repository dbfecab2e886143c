#pragma once

#include "feed/rows/avatar_view.h"
#include "feed/rows/custom_image_view.h"
#include "feed/text/circle_label.h"

class MessageList;

// One notice: who has done what and when, and on the right the post's first picture or else its text.
class SingelMessageView : public View {
 public:
  static constexpr double kHeight = 82;

  explicit SingelMessageView(double width);

  void setMessageList(const MessageList& notice);
  // Time has passed.
  void refreshTime(const MessageList& notice);
  // The picture was tapped; these are all of the post's.
  std::function<void(const QList<FileTranslation*>&)> showImages;

 private:
  std::shared_ptr<Label> addLabel(const QRectF& frame, const Font& font, const QColor& color);
  void showContent(const MessageList& notice, bool hasPost);

  std::shared_ptr<AvatarView> headerImageView_;
  std::shared_ptr<Label> fromNameLabel_, timeLabel_, dongtaiContentLabel_;
  std::shared_ptr<CircleLabel> contentLabel_;
  std::shared_ptr<ImageView> zanView_;
  std::shared_ptr<CustomImageView> dongtaiImageView_;
  QList<FileTranslation*> dongtaiAttachs_;
};
