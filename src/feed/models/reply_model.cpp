#include "feed/models/reply_model.h"

#include "platform/base/localized.h"
#include "platform/objects/object_context.h"
#include "store/account/account_store.h"
#include "store/feed/dong_tai_comment.h"
#include "store/feed/dong_tai_service.h"

namespace {

constexpr int kMostNames = 100;
const QString kRoomForHeart = "     ";

// Blanks are narrow in this font.
double indentBehindHeart(const Font& font) {
  constexpr double kHeartRoom = 21;
  static const double blanks =
      TextLayout::measure(kRoomForHeart + '|', font).width() - TextLayout::measure("|", font).width();
  return std::max(0.0, kHeartRoom - blanks);
}

}  // namespace

// Of more than a hundred, the first 98 are named, and the last.
std::shared_ptr<ReplyModel> ReplyModel::withSid(qint64 dongTaiSId, double width) {
  QList<std::pair<qint64, QString>> likers;
  for (const DongTaiComment* like :
       accountStore().main().find<DongTaiComment>(DongTaiComment::shownOf(dongTaiSId, DongTaiComment::kLike),
                                                  DongTaiComment::orderOf(DongTaiComment::kLike))) {
    if (const QString name = nameOf(like->authorId()); !name.isEmpty())
      likers.append({like->authorId(), name});
  }
  if (likers.isEmpty()) return nullptr;
  const bool areTooMany = likers.size() > kMostNames;
  if (areTooMany) likers.remove(kMostNames - 2, likers.size() - (kMostNames - 1));

  QString allZanNames = kRoomForHeart;
  QList<TextRange> ranges;
  for (const auto& [personId, name] : likers) {
    if (!ranges.isEmpty()) allZanNames += areTooMany && ranges.size() == likers.size() - 1 ? " ... " : "，";
    ranges.append({int(allZanNames.size()), int(name.size())});
    allZanNames += name;
  }
  const auto model = std::make_shared<ReplyModel>();
  model->size = {width, 0};
  model->textInsets = {10, 0, 10, 0};
  model->style.firstLineIndent = indentBehindHeart(model->font);
  model->setText(allZanNames);
  for (qsizetype i = 0; i < likers.size(); ++i) model->addPersonLink(ranges[i], likers[i].first);
  return model;
}

std::shared_ptr<ReplyModel> ReplyModel::withDongtaiComment(const DongTaiComment& comment, double width) {
  const auto model = std::make_shared<ReplyModel>();
  model->dongtaiComment = &comment;
  model->size = {width, 0};
  if (!model->setComment(comment, true)) return nullptr;
  model->content_ = comment.displayContentInfo();
  model->hasFailed_ = DongTaiService::hasFailed(comment);
  if (model->hasFailed_) model->appendWarning(' ' + localized("发送失败"));
  return model;
}

bool ReplyModel::shows(const DongTaiComment& comment) const {
  return dongtaiComment == &comment && content_ == comment.displayContentInfo() &&
         hasFailed_ == DongTaiService::hasFailed(comment);
}

double ReplyModel::estimatedHeight() {
  size.setHeight(LabelModel::estimatedHeight() + (isZan() ? 10 : 8));
  return size.height();
}

QString ReplyModel::textToCopy() const { return dongtaiComment ? dongtaiComment->content() : text(); }
