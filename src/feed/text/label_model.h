#pragma once

#include "feed/models/model.h"
#include "platform/views/text/link_label.h"
#include "utilities/emoticon_manager.h"

#include <optional>
#include <QUrl>

class DisplayContentInfo;
class DongTaiComment;

// One text of the feed with its emoticons and links. The lines that it is measured by are the ones that its
// label draws.
class LabelModel : public Model {
 public:
  static QColor linkColor() { return {29, 147, 221}; }

  // The numbers and addresses that stand in a text.
  static std::vector<LabelLink> linksIn(const QString& text);
  // A text with its emoticons drawn.
  static AttributedText withEmoticons(const EmoticonDic& text, const Font& font);

  const QString& text() const { return text_; }
  // Takes the links of the text before away.
  void setText(const QString& text);
  // A stored text with its mentions, behind a beginning of the owner's.
  void setText(const QString& prefix, const DisplayContentInfo& info);
  // "甲" or "甲回复乙", and with `hasText` a colon and what he wrote. False when a name isn't known.
  bool setComment(const DongTaiComment& comment, bool hasText);
  // In red, behind the text and its links.
  void appendWarning(const QString& warning);
  // Ranges count in shownText(). One that doesn't fit is dropped, and so is an empty link.
  void addLink(TextRange range, const QUrl& url);
  void addPersonLink(TextRange range, qint64 personId);

  // With one character for each emoticon.
  const QString& shownText() const { return emoticonDic_.replaceStr; }
  // Those added, then the numbers and addresses that stand in the text between them.
  const std::vector<LabelLink>& links() const;
  virtual QString textToCopy() const { return text_; }

  Font font = Font::system(14);
  ParagraphStyle style;  // any line break but the two that wrap makes it one line
  QMarginsF textInsets;
  LinkLabel::VerticalAlignment verticalAlignment = LinkLabel::VerticalAlignment::kCenter;

  // Of the lines alone, within the width that the insets leave.
  double estimatedHeight() override;
  // The lines in a label of that width.
  const TextLayout& layout(double width) const;

 private:
  bool wraps() const;
  AttributedText attributedText() const;

  QString text_;
  EmoticonDic emoticonDic_;
  TextRange warning_;
  std::vector<LabelLink> linkDic_;
  mutable std::optional<std::vector<LabelLink>> linksArray_;  // unset until somebody asks
  mutable std::unique_ptr<TextLayout> layout_;
  mutable ParagraphStyle layoutStyle_;
  mutable double layoutWidth_ = 0;
};
