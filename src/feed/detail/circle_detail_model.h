#pragma once

#include "feed/models/article_model.h"

// The post at the top of its own screen, with all of its text; or an advertisement in its place.
class CircleDetailModel : public ArticleModel {
 public:
  static std::shared_ptr<CircleDetailModel> modelWithDongTai(const DongTai& post);
  static std::shared_ptr<CircleDetailModel> modelWithDongTaiAdMsg(const DongTaiAdMsg& ad);

  double estimatedHeight() override;
};
