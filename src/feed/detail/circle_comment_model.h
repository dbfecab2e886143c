#pragma once

#include "feed/text/label_model.h"

class DongTaiComment;

// A comment in a row of its own: who wrote it and whom it answers, and below that the text.
class CircleCommentModel : public Model {
 public:
  static std::shared_ptr<CircleCommentModel> modelWithDongTaiComment(const DongTaiComment& comment);

  double estimatedHeight() override;

  const std::shared_ptr<LabelModel> authorModel = std::make_shared<LabelModel>();
  const std::shared_ptr<LabelModel> commentModel = std::make_shared<LabelModel>();

 private:
  void setDongTaiComment(const DongTaiComment& comment);
};
