#include "chat/conversations/recent_chat_cell.h"

#include "api/router.h"
#include "chat/conversations/row_texts.h"
#include "chat/conversations/summary_label.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "ui_kit/cells/cell_look.h"
#include "utilities/images.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kMargin = 10;
constexpr double kAvatarSide = 46;
constexpr double kTextLeft = kMargin + kAvatarSide + kMargin;
// In a row of the usual height; in others all moves with the middle.
constexpr double kCellHeight = 60, kNameMiddle = 20.5, kSummaryMiddle = 42;

struct Category {
  const char* picture;
  const char* name;
};

// What stands for a category; that of 0 for items of no known kind.
Category categoryOf(qint16 type) {
  switch (type) {
    case kRecentBroadCast:
      return {"Category_icon_4", "broadCast"};
    case kRecentSysChat:
      return {"Category_icon_7", "系统消息"};
    case kRecentValidation:
      return {"Category_icon_2", "验证消息"};
    case kRecentMail:
      return {"Category_icon_1", "电子邮件"};
    case kRecentCallRecord:
      return {"Category_icon_8", "通话记录"};
    case kRecentDataLine:
      return {"Category_icon_10", "我的电脑"};
    case kRecentService:
      return {"Category_icon_12", "YW团队"};
    case kRecentOaMsg:
      return {"Category_icon_14", "OA消息"};
    case kRecentAffiche:
      return {"Category_icon_13", "电子公告"};
    default:
      return {"Category_icon_4", nullptr};
  }
}

std::pair<Image, QString> faceOf(const RecentChat& row) {
  const auto icon = [](const char* name) { return images::pngImageNamed(QString("blue122/") + name); };
  const BaseChat* chat = row.chat();
  if (chat && chat->kind() == kRecentSingleChat && row.type() == kRecentSingleChat) {
    const Person* partner = chat->partners().value(0);
    return {partner ? partner->avatar() : images::pngImageNamed(Person::defaultAvatarName()),
            partner ? partner->name() : QString()};
  }
  if (const auto* group = dynamic_cast<const GroupChat*>(chat)) {
    return {icon("Category_icon_3"), row_texts::nameOfGroup(*group)};
  }
  if (const auto* group = dynamic_cast<const PublicGroupChat*>(chat)) {
    return {icon("Category_icon_5"), group->name()};
  }
  const Category category = categoryOf(row.type());
  return {icon(category.picture), category.name ? localized(category.name)
                                                : row_texts::nameWithRemark(chat ? chat->sender() : nullptr)};
}

// What the user has typed and not sent, where something can still be sent.
QString unsentInput(const BaseChat* chat) {
  const QString typed = chat ? chat->inputContent() : QString();
  return typed.isEmpty() || chat->isClosed() ? QString() : typed;
}

// Places a label of one line by its middle.
void place(Label& label, double x, double middle, double width) {
  const double height = label.font().lineHeight();
  label.setFrame({x, middle - height / 2, std::max(0.0, width), height});
}

}  // namespace

RecentChatCell::RecentChatCell(CellStyle style, const QString& reuseIdentifier, TableView& table)
    : SwipeTableCell(style, reuseIdentifier, table),
      timeLabel_(std::make_shared<Label>()),
      detailLabel_(std::make_shared<SummaryLabel>()),
      unsendView_(std::make_shared<ImageView>(images::pngImageNamed("blue122/news_write"))),
      badgeView_(std::make_shared<DragableBadgeView>()) {
  textLabel()->setFont(Font::system(18));
  textLabel()->setTextColor(white(25 / 255.0));
  textLabel()->setLineBreak(LineBreak::kTruncateMiddle);  // groups of one kind differ at their end
  detailLabel_->setFont(Font::system(14));
  detailLabel_->setTextColor(white(0.5));
  timeLabel_->setFont(Font::system(12));
  timeLabel_->setTextColor(white(0.5));
  unsendView_->setHidden(true);
  contentView()->addSubview(detailLabel_);
  contentView()->addSubview(timeLabel_);
  contentView()->addSubview(unsendView_);

  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([this](GestureRecognizer&) {
    ask(avatarDelegate, &RecentChatCellDelegate::didPressAvatar, *this, *imageView());
  });
  cells::roundFace(*imageView(), kAvatarSide);
  imageView()->addGestureRecognizer(tap);
  imageView()->setUserInteractionEnabled(true);

  badge_->shouldDismissWhenSingleClickBadgeView = [](DragableBadgeView&) { return true; };
  badge_->didBrokenBadgeView = [this](DragableBadgeView&) {
    if (!recentChat_) return;
    recentChat_->clearUnReadNumAndSaveIfNeed([cell = weak(this)] {
      // Where nothing could be read it stands there again.
      if (const auto kept = cell.lock()) kept->updateUnReadNum();
    });
  };
  badgeView_->delegate = badge_;
}

void RecentChatCell::setRecentChat(RecentChat* recentChat) {
  if (std::exchange(recentChat_, recentChat) != recentChat) badgeView_->letGo();
}

void RecentChatCell::setupViews() {
  if (!recentChat_) return;
  updateUnReadNum();
  updateTimeLabel();
  updateAvatar();
  updateUnsendView();
  updateDetailLabel();
}

void RecentChatCell::updateUnReadNum() {
  unReadNums_ = recentChat_->realUnReadNum();
  badgeView_->badgeView()->setText(unReadNums_ < 100 ? QString::number(unReadNums_) : "99+");
  badgeView_->sizeToFit();
  setNeedsLayout();
}

void RecentChatCell::updateTimeLabel() {
  // A new chat has nothing but its draft.
  if (const BaseChat* chat = recentChat_->chat(); chat && chat->logTime() > 0) {
    row_texts::showTime(*chat, *timeLabel_);
  } else {
    timeLabel_->setText({});
  }
  setNeedsLayout();
}

void RecentChatCell::updateAvatar() {
  if (!recentChat_) return;
  const auto [picture, name] = faceOf(*recentChat_);
  imageView()->setImage(picture);
  textLabel()->setText(name);
  setNeedsLayout();
}

void RecentChatCell::updateUnsendView() {
  unsendView_->setHidden(unsentInput(recentChat_->chat()).isEmpty());
  setNeedsLayout();
}

void RecentChatCell::updateDetailLabel() {
  detailLabel_->setSummary(
      MessageSummary::withRecentChat(*recentChat_, isShowSenderName, detailLabel_->font()));
}

bool RecentChatCell::openPeople() const {
  BaseChat* chat = recentChat_->chat();
  if (recentChat_->type() == kRecentSingleChat) {
    if (Person* partner = chat ? chat->partners().value(0) : nullptr) router::openPersonCard(partner);
    return true;
  }
  if (recentChat_->type() != kRecentGroupChat && recentChat_->type() != kRecentPublicGroupChat) return false;
  if (chat) router::openMembers(chat);
  return true;
}

void RecentChatCell::setHighlighted(bool highlighted, bool animated) {
  SwipeTableCell::setHighlighted(highlighted, animated);
  textLabel()->setHighlighted(highlighted);
  detailLabel_->setHighlighted(highlighted);
  timeLabel_->setHighlighted(highlighted);
}

void RecentChatCell::layoutSubviews() {
  SwipeTableCell::layoutSubviews();
  const double width = contentView()->width();
  const double top = (height() - kCellHeight) / 2;
  imageView()->setFrame({kMargin, (height() - kAvatarSide) / 2, kAvatarSide, kAvatarSide});

  const double timeWidth = std::ceil(timeLabel_->sizeThatFits({}).width());
  const double timeLeft = width - kMargin - timeWidth;
  place(*timeLabel_, timeLeft, top + kNameMiddle, timeWidth);
  constexpr double kGap = 16;
  place(*textLabel(), kTextLeft, top + kNameMiddle, timeLeft - kGap - kTextLeft);

  double right = width - kMargin;
  if (!unsendView_->isHidden()) {
    const QSizeF mark = unsendView_->bounds().size();
    right -= mark.width() + 2;
    unsendView_->setFrame({{right, top + kSummaryMiddle - mark.height() / 2}, mark});
    right -= kMargin;
  }
  place(*detailLabel_, kTextLeft, top + kSummaryMiddle, right - kTextLeft);

  placeBadge();
}

// On the picture's corner. Once dismissed it is in no view, and while it is dragged it is in another one.
void RecentChatCell::placeBadge() {
  badgeView_->setHidden(unReadNums_ < 1);
  if (unReadNums_ > 0 && !badgeView_->superview()) contentView()->addSubview(badgeView_);
  if (badgeView_->superview() != contentView()) return;
  contentView()->bringSubviewToFront(badgeView_.get());
  const QSizeF size = badgeView_->bounds().size();
  const QPointF corner = imageView()->frame().topRight();
  const double left = std::min(corner.x() - 2 - size.width() / 2, kTextLeft - 1 - size.width());
  badgeView_->setFrame({{left, corner.y() - 4.5}, size});
}
