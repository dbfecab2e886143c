#pragma once

#include "feed/rows/article_view.h"
#include "feed/rows/circle_cell_delegate.h"
#include "platform/base/notification_center.h"
#include "platform/views/lists/table_view_cell.h"

class Button;

// Base of the rows that show a post. The views inside tell its delegate what was pressed.
class PostCell : public TableViewCell {
 public:
  explicit PostCell(const QString& reuseIdentifier);

  std::weak_ptr<CircleCellDelegate> delegate;

  const DongTai* dongTai() const { return dongTai_; }
  const std::shared_ptr<ArticleView>& articleView() const { return articleView_; }
  // Null in rows without one.
  const std::shared_ptr<CircleLabel>& deleteLabel() const { return deleteLabel_; }

  // The time of a post or a comment; or that it could not be sent.
  static void showTime(const DongTai& post, Label& label);
  static void showTime(const DongTaiComment& comment, Label& label);

 protected:
  void showModel(const std::shared_ptr<const ArticleModel>& model);
  double articleHeight() const;

  // Its pictures, and what it tells the screen.
  void wireLikeButton(Button& button);
  void addDeleteLabel();
  // A post that the server has not confirmed can be deleted while nothing is happening to it.
  void showDeleteLabel(bool mayDelete);

 private:
  const DongTai* dongTai_ = nullptr;
  std::shared_ptr<ArticleView> articleView_;
  std::shared_ptr<CircleLabel> deleteLabel_;
  std::shared_ptr<LinkLabelDelegate> deleting_;
  Observation likeSkin_;
};
