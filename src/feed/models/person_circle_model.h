#pragma once

#include "feed/models/article_model.h"

// A row of a person's page.
class PersonCircleModel : public ArticleModel {
 public:
  static std::shared_ptr<PersonCircleModel> modelWithDongTai(const DongTai& post);
  static std::shared_ptr<PersonCircleModel> modelWithDongTaiAdMsg(const DongTaiAdMsg& ad);

  double estimatedHeight() override;

 protected:
  double estimatedHeightForAd();
};
