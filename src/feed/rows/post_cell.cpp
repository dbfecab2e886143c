#include "feed/rows/post_cell.h"

#include "api/singleton_object.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/views/controls/button.h"
#include "platform/views/tree/color.h"
#include "store/feed/circle_links.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_comment.h"
#include "store/feed/dong_tai_service.h"
#include "ui_kit/status/badge_label.h"
#include "utilities/theme.h"

namespace {

void showTimeOf(const auto& written, Label& label) {
  const bool hasFailed = DongTaiService::hasFailed(written);
  label.setText(hasFailed ? localized("发送失败") : written.timeDesc());
  label.setTextColor(hasFailed ? BadgeLabel::color() : rgb(142, 142, 146));
}

}  // namespace

PostCell::PostCell(const QString& reuseIdentifier)
    : TableViewCell(CellStyle::kDefault, reuseIdentifier), articleView_(std::make_shared<ArticleView>()) {
  setBackgroundColor(Qt::transparent);  // its table is white already
  setSeparatorInset(0);
  setSelectionStyle(CellSelectionStyle::kNone);
  contentView()->addSubview(articleView_);
}

void PostCell::showTime(const DongTai& post, Label& label) { showTimeOf(post, label); }
void PostCell::showTime(const DongTaiComment& comment, Label& label) { showTimeOf(comment, label); }

void PostCell::showModel(const std::shared_ptr<const ArticleModel>& model) {
  dongTai_ = model->dongTai;
  articleView_->setCircleModel(model);
  setNeedsLayout();
}

double PostCell::articleHeight() const {
  return articleView_->circleModel() ? articleView_->circleModel()->articleSize.height() : 0;
}

void PostCell::wireLikeButton(Button& button) {
  button.addAction(ControlEvent::kTouchUpInside, [this](Control& pressed) {
    ask(delegate, &CircleCellDelegate::didPressLike, *this, pressed.isSelected());
  });
  const auto showSkin = [&button] {
    button.setImage(themeImage("colleague_icon_1a"), Control::kHighlighted);
    button.setImage(themeImage("colleague_icon_1c"), Control::kSelected);
  };
  showSkin();
  likeSkin_ = observe(kChangeBackgroundSuiteNotification, [showSkin](const Notification&) { showSkin(); });
}

void PostCell::addDeleteLabel() {
  deleting_ = std::make_shared<LinkLabelDelegate>();
  deleting_->didSelectLink = [this](LinkLabel&, const LabelLink&) {
    ask(delegate, &CircleCellDelegate::didPressDelete, *this);
  };
  deleteLabel_ = std::make_shared<CircleLabel>();
  deleteLabel_->setFont(Font::system(12));
  deleteLabel_->setNumberOfLines(1);
  deleteLabel_->setPlainText(localized(" 删除 "));
  deleteLabel_->sizeToFit();
  deleteLabel_->delegate = deleting_;
  contentView()->addSubview(deleteLabel_);
}

void PostCell::showDeleteLabel(bool mayDelete) {
  if (dongTai_->state() != feed::kConfirmed) {
    mayDelete = SingletonObject::getWNetWorkStatus() == 0 || DongTaiService::hasFailed(*dongTai_);
  }
  deleteLabel_->setHidden(!mayDelete);
  if (!mayDelete) return;
  const QString text = deleteLabel_->text();
  deleteLabel_->setPlainText(text);
  deleteLabel_->addLink({{0, int(text.size())}, circle_links::deleteUrl(dongTai_->sId()).toString()});
}
