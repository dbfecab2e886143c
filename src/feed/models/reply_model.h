#pragma once

#include "feed/text/label_model.h"

class DongTaiComment;

// One line of the grey block below a post: all who like it, or one comment.
class ReplyModel : public LabelModel {
 public:
  // Null when nobody likes the post.
  static std::shared_ptr<ReplyModel> withSid(qint64 dongTaiSId, double width);
  // Null when the directory doesn't know who wrote it, or whom it answers.
  static std::shared_ptr<ReplyModel> withDongtaiComment(const DongTaiComment& comment, double width);
  // Whether it shows the comment as it is now, but for changed names.
  bool shows(const DongTaiComment& comment) const;

  bool isZan() const { return !dongtaiComment; }
  double estimatedHeight() override;
  QString textToCopy() const override;

  const DongTaiComment* dongtaiComment = nullptr;

 private:
  std::shared_ptr<const DisplayContentInfo> content_;
  bool hasFailed_ = false;
};
