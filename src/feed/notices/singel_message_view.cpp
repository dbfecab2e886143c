#include "feed/notices/singel_message_view.h"

#include "feed/models/article_model.h"
#include "platform/base/localized.h"
#include "platform/objects/object_context.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/color.h"
#include "store/display/display_content_info.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_comment.h"
#include "store/feed/message_list.h"
#include "utilities/text.h"
#include "utilities/theme.h"

namespace {

enum Type { kMentionInPost = 0, kComment = 1, kMentionInComment = 2, kLike = 3, kForward = 4, kReply = 5 };

constexpr QRectF kContentFrame{63, 30, 165, 17};

}  // namespace

SingelMessageView::SingelMessageView(double width)
    : View({0, 0, width, kHeight}),
      headerImageView_(std::make_shared<AvatarView>(false)),
      fromNameLabel_(addLabel({63, 9, 165, 17}, Font::boldSystem(14), LabelModel::linkColor())),
      timeLabel_(addLabel({63, 51, 165, 14}, Font::system(11), rgb(102, 102, 102))),
      dongtaiContentLabel_(addLabel({239, 6, 64, 67}, Font::system(12), rgb(102, 102, 102))),
      contentLabel_(std::make_shared<CircleLabel>()),
      zanView_(std::make_shared<ImageView>(QRectF(kContentFrame.topLeft(), QSizeF(15, 15)))),
      dongtaiImageView_(std::make_shared<CustomImageView>()) {
  headerImageView_->setFrame({12, 9, 40, 40});
  dongtaiContentLabel_->setNumberOfLines(0);
  contentLabel_->setFrame(kContentFrame);
  zanView_->setImage(themeImage("bottombar-btn-c3a"));
  dongtaiImageView_->setFrame({239, 9, 64, 64});
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([this](GestureRecognizer&) {
    if (showImages) showImages(dongtaiAttachs_);
  });
  dongtaiImageView_->addGestureRecognizer(tap);
  addSubview(headerImageView_);
  addSubview(contentLabel_);
  addSubview(zanView_);
  addSubview(dongtaiImageView_);
}

std::shared_ptr<Label> SingelMessageView::addLabel(const QRectF& frame, const Font& font,
                                                   const QColor& color) {
  const auto label = std::make_shared<Label>(frame);
  label->setFont(font);
  label->setTextColor(color);
  addSubview(label);
  return label;
}

void SingelMessageView::setMessageList(const MessageList& notice) {
  const DongTai* post = DongTai::confirmed(notice.dongTaiSId(), notice.context());
  headerImageView_->setPersonId(notice.fromId());
  fromNameLabel_->setText(Model::nameOf(notice.fromId()));
  refreshTime(notice);
  showContent(notice, post);

  dongtaiAttachs_ = ArticleModel::picturesOf(notice.dongTaiSId());
  dongtaiImageView_->setFileTranslation(dongtaiAttachs_.value(0));
  dongtaiImageView_->setHidden(dongtaiAttachs_.isEmpty());
  dongtaiContentLabel_->setHidden(!dongtaiAttachs_.isEmpty());
  constexpr int kMostShown = 60;
  EmoticonDic content = EmoticonManager::emoticonDicWithText(
      post ? text::trim(post->displayContentInfo()->displayContent) : QString());
  content.replaceStr = text::beginning(content.replaceStr, kMostShown);
  dongtaiContentLabel_->setAttributedText(LabelModel::withEmoticons(content, dongtaiContentLabel_->font()));
}

void SingelMessageView::refreshTime(const MessageList& notice) { timeLabel_->setText(notice.timeDesc()); }

void SingelMessageView::showContent(const MessageList& notice, bool hasPost) {
  const qint64 type = notice.type();
  zanView_->setHidden(type != kLike);
  if (type != kComment && type != kReply) {
    const bool isMention = type == kMentionInPost || type == kMentionInComment;
    contentLabel_->setTextColor(LabelModel::linkColor());
    return contentLabel_->setPlainText(localized(isMention          ? "@我"
                                                 : type == kForward ? "转发了我的动态"
                                                                    : "    "));
  }
  const auto model = std::make_shared<LabelModel>();
  model->size = kContentFrame.size();
  model->style.lineBreak = LineBreak::kTruncateTail;
  if (notice.state() != MessageList::kShown) {
    model->setText(localized(hasPost ? "该评论已被删除！" : "该动态已被删除！"));
  } else if (const auto* comment = notice.context().first<DongTaiComment>(
                 {"sId = %lld and state = %d", notice.commentSId(), feed::kConfirmed})) {
    model->setText({}, *comment->displayContentInfo());
  }
  contentLabel_->setTextColor(Qt::black);
  contentLabel_->setupWithLabelModel(model);
}
