#pragma once

#include "feed/models/person_circle_model.h"
#include "feed/models/reply_model.h"

#include <QHash>

// A row of the timeline: a post with its author, its likes and its comments, or an advertisement.
class CircleModel : public PersonCircleModel {
 public:
  static std::shared_ptr<CircleModel> modelWithDongTai(const DongTai& post);
  static std::shared_ptr<CircleModel> modelWithDongTaiAdMsg(const DongTaiAdMsg& ad);

  double estimatedHeight() override;

  // Above the comments. Once the height has been asked for.
  double likesHeight() const;

  std::vector<std::shared_ptr<ReplyModel>> replyModels;  // the likes first
  QSizeF replySize{0, 0};

 private:
  using Lines = QHash<const DongTaiComment*, std::shared_ptr<ReplyModel>>;
  static Lines knownLinesOf(const DongTai& post);
  void setDongTai(const DongTai& post);
  void setDongTaiAdMsg(const DongTaiAdMsg& ad);
};
