#pragma once

#include "feed/text/label_model.h"

class DongTaiSource;
class FileTranslation;

// The post that another one quotes: its author's name, its text, its pictures.
class SourceCircleModel : public Model {
 public:
  static constexpr double kPadding = 6;

  bool isShowAll = false;  // else a text of more than five lines shrinks to one
  // Null for one that isn't stored: it takes no room.
  void setDongTaiSource(const DongTaiSource* source);
  double estimatedHeight() override;

  const DongTaiSource* dongTaiSource = nullptr;
  const std::shared_ptr<LabelModel> articleModel = std::make_shared<LabelModel>();
  QList<FileTranslation*> fileTranslations;
  bool isLongArticle = false;
};
