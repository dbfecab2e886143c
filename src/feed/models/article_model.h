#pragma once

#include "feed/models/source_circle_model.h"

class DongTai;
class DongTaiAdMsg;

// Base of the rows that show a post or an advertisement: all that an ArticleView needs. The heirs add what
// stands around it, and know the heights.
class ArticleModel : public Model {
 public:
  // Nine at most.
  static QList<FileTranslation*> picturesOf(qint64 dongTaiSId);
  // Makes a measured text of more than five lines one line, and says so.
  static bool shrinkWhenLong(LabelModel& text);

  const DongTai* dongTai = nullptr;
  const DongTaiAdMsg* dongTaiAdMsg = nullptr;

  std::shared_ptr<LabelModel> authorModel;  // null where no author is shown
  const std::shared_ptr<LabelModel> articleModel = std::make_shared<LabelModel>();
  std::shared_ptr<SourceCircleModel> sourceModel;  // null unless a post is quoted
  QList<FileTranslation*> fileTranslations;
  QStringList adAttachments;
  qsizetype imageCount() const { return fileTranslations.size() + adAttachments.size(); }

  // Known once it is measured.
  bool isLongArticle = false;
  QSizeF articleSize{0, 0};  // only the height counts

 protected:
  // The body of a row with a person's picture on its left, and of one with a date there.
  static double widthBesideAvatar() { return screenWidth() - 46 - 12; }
  static double widthBesideDate() { return screenWidth() - 58 - 12; }

  void bind(const DongTai& post, double width, double quoteWidth, bool isShowAll);
  void bind(const DongTaiAdMsg& ad, double width);
  void setupAuthor(const QString& name, const QUrl& link);
  void setupAuthor();  // of the post

  double authorHeight() { return authorModel ? authorModel->estimatedHeight() : 0; }
  // Text, pictures, quote and place; a long text may become a box of one line.
  double bodyHeight(bool mayShrink, double placeHeight);
};
