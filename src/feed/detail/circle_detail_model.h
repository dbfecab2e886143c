#pragma once

#include "feed/models/article_model.h"

// The post at the top of its own screen, with all of its text.
class CircleDetailModel : public ArticleModel {
 public:
  static std::shared_ptr<CircleDetailModel> modelWithDongTai(const DongTai& post);

  double estimatedHeight() override;
};
