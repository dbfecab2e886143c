#pragma once

#include "platform/base/notification_center.h"
#include "platform/views/tree/image_view.h"

// The picture behind the header of a list of posts. It ends where the header's upper part does; what is
// higher shows when the list is pulled down. It follows the person's stored cover.
class CoverView : public ImageView {
 public:
  static std::shared_ptr<CoverView> withPersonId(qint64 personId, double width);

  void refreshBackgroundImg();
  void draw(QPainter& painter) override;

 private:
  void show(const QImage& picture);

  qint64 personId_ = 0;
  std::optional<QString> path_;  // of what is shown, or being read
  Observation covers_;
};
