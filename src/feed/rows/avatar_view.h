#pragma once

#include "platform/views/tree/image_view.h"

// The small picture of a person in the feed.
class AvatarView : public ImageView {
 public:
  static constexpr QRectF kFrame{8, 8, 32, 32};  // in a row

  // `opensPage`: a tap leads to the person's feed.
  explicit AvatarView(bool opensPage);

  // The plain one for somebody whom the directory doesn't know.
  void setPersonId(qint64 personId);

 private:
  qint64 personId_ = 0;
};
