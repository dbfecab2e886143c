#include "feed/text/label_model.h"

#include "platform/views/tree/image_view.h"
#include "store/display/display_content_info.h"
#include "store/feed/circle_links.h"
#include "store/feed/dong_tai_comment.h"
#include "ui_kit/status/badge_label.h"
#include "utilities/links.h"
#include "utilities/text.h"

namespace {

constexpr QSizeF kEmoticonSize{14, 14};

std::shared_ptr<InlinePicture> emoticonPicture(const QString& token, const Font& font) {
  const auto picture = InlinePicture::make(kEmoticonSize, font);
  picture->draw = [token](QPainter& painter, const QRectF& box) {
    if (const auto emoticon = EmoticonManager::shareManager().emoticon(token)) {
      Image(emoticon->frames.front().image).draw(painter, box);
    }
  };
  return picture;
}

// Whatever is cut to one line begins with its first words, and not with the blank lines above them.
void hideBlankLines(QString& text) {
  const auto words = std::ranges::find_if_not(text, [](QChar c) { return c.isSpace(); });
  const auto blank = text.lastIndexOf('\n', words - text.begin());
  std::fill_n(text.begin(), blank + 1, QChar(0x200B));
}

}  // namespace

std::vector<LabelLink> LabelModel::linksIn(const QString& text) {
  std::vector<LabelLink> links;
  for (const TextLink& link : text::calculateLink(text)) {
    const bool isNumber = link.kind == TextLink::Kind::kPhoneNumber;
    links.push_back({{link.location, link.length},
                     link.target,
                     isNumber ? LabelLink::Kind::kPhoneNumber : LabelLink::Kind::kAddress});
  }
  return links;
}

void LabelModel::setText(const QString& text) {
  text_ = text;
  emoticonDic_ = EmoticonManager::emoticonDicWithText(text::withoutLastBreaks(text));
  warning_ = {};
  linkDic_.clear();
  linksArray_.reset();
  layout_.reset();
}

void LabelModel::setText(const QString& prefix, const DisplayContentInfo& info) {
  setText(prefix + info.displayContent);
  for (qsizetype i = 0; i < info.urls.size(); ++i) {
    addLink({info.atRanges[i].location + int(prefix.size()), info.atRanges[i].length}, info.urls[i]);
  }
  // Given out with the text, which is made anew when one of them changes or becomes known.
  for (const qint64 personId : info.personIds) nameOf(personId);
}

bool LabelModel::setComment(const DongTaiComment& comment, bool hasText) {
  const bool isReply = comment.replyId() != 0;
  const QString author = nameOf(comment.authorId()),
                answered = isReply ? nameOf(comment.replyId()) : QString();
  if (author.isEmpty() || (isReply && answered.isEmpty())) return false;
  const QString names = isReply ? QString(author + "回复" + answered) : author;
  if (hasText) {
    setText(names + ':', *comment.displayContentInfo());
  } else {
    setText(names);
  }
  addPersonLink({0, int(author.size())}, comment.authorId());
  addPersonLink({int(names.size() - answered.size()), int(answered.size())}, comment.replyId());
  return true;
}

void LabelModel::appendWarning(const QString& warning) {
  warning_ = {int(shownText().size()), int(warning.size())};
  emoticonDic_.replaceStr += warning;
  layout_.reset();
}

void LabelModel::addLink(TextRange range, const QUrl& url) {
  if (url.isEmpty() || range.isEmpty() || range.location < 0 || range.end() > shownText().size()) return;
  linkDic_.push_back({range, url.toString(QUrl::FullyEncoded)});
  linksArray_.reset();
  layout_.reset();
}

void LabelModel::addPersonLink(TextRange range, qint64 personId) {
  addLink(range, circle_links::pushUrlToPersonCircle(personId));
}

// Two mentions in a row can look like a mail address, and a name like a number: they lead to their people.
const std::vector<LabelLink>& LabelModel::links() const {
  if (linksArray_) return *linksArray_;
  QString rest = shownText();
  for (const LabelLink& link : linkDic_) {
    std::fill_n(rest.begin() + link.range.location, link.range.length,
                QChar(QChar::ObjectReplacementCharacter));
  }
  linksArray_ = linkDic_;
  const std::vector<LabelLink> found = linksIn(rest);
  linksArray_->insert(linksArray_->end(), found.begin(), found.end());
  return *linksArray_;
}

AttributedText LabelModel::withEmoticons(const EmoticonDic& text, const Font& font) {
  AttributedText drawn(text.replaceStr, font);
  for (qsizetype i = 0; i < text.ranges.size(); ++i) {
    const auto picture = emoticonPicture(text.originalStrs[i], font);
    drawn.style(text.ranges[i], [&](TextAttributes& attributes) { attributes.picture = picture; });
  }
  return drawn;
}

bool LabelModel::wraps() const {
  return style.lineBreak == LineBreak::kWordWrap || style.lineBreak == LineBreak::kCharacterWrap;
}

AttributedText LabelModel::attributedText() const {
  EmoticonDic shown = emoticonDic_;
  if (!wraps()) hideBlankLines(shown.replaceStr);
  AttributedText text = withEmoticons(shown, font);
  for (const LabelLink& link : links()) {
    text.style(link.range, [](TextAttributes& attributes) { attributes.color = linkColor(); });
  }
  text.style(warning_, [](TextAttributes& attributes) { attributes.color = BadgeLabel::color(); });
  return text;
}

const TextLayout& LabelModel::layout(double width) const {
  width -= textInsets.left() + textInsets.right();
  const bool isShort =
      layout_ && layout_->lineCount() == 1 && !layout_->isTruncated() && layout_->size().width() <= width;
  if (!layout_ || layoutStyle_ != style || (layoutWidth_ != width && !isShort)) {
    layout_ = std::make_unique<TextLayout>(attributedText(), style, QSizeF(width, TextLayout::kUnlimited),
                                           wraps() ? 0 : 1);
    layoutStyle_ = style;
    layoutWidth_ = width;
  }
  return *layout_;
}

double LabelModel::estimatedHeight() {
  if (size.width() <= 0 || shownText().isEmpty()) return 0;
  constexpr double kNoise = 1e-6;  // five lines of 16.8 are 84
  size.setHeight(std::ceil(layout(size.width()).size().height() - kNoise));
  return size.height();
}
