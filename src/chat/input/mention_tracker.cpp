#include "chat/input/mention_tracker.h"

bool MentionTracker::Mention::isTouched(TextRange edit, const QString& text) const {
  return edit.intersects(range) && !(edit.isEmpty() && text.isEmpty());
}

void MentionTracker::updateAtInfos(TextRange range, const QString& text) {
  mentions_.removeIf([&](const Mention& mention) { return mention.isTouched(range, text); });
  for (Mention& mention : mentions_) {
    if (mention.range.location >= range.location) mention.range.location += int(text.size()) - range.length;
  }
}

TextRange MentionTracker::widened(TextRange range, const QString& text) const {
  TextRange whole = range;
  for (const Mention& mention : mentions_) {
    if (mention.isTouched(range, text)) whole = whole.united(mention.range);
  }
  return whole;
}

bool MentionTracker::isMention(int position) const {
  return std::ranges::any_of(mentions_,
                             [&](const Mention& mention) { return mention.range.contains(position); });
}

void MentionTracker::add(qint64 personId, TextRange range) {
  const auto next = std::ranges::find_if(
      mentions_, [&](const Mention& mention) { return mention.range.location > range.location; });
  mentions_.insert(next, {personId, range});
}

void MentionTracker::find(const QString& text, const Texts& mentions, int most) {
  for (auto at = text.indexOf('@'); at >= 0 && count() < most; at = text.indexOf('@', at + 1)) {
    if (isMention(int(at))) continue;
    const QStringView rest = QStringView(text).sliced(at);
    const auto found =
        std::ranges::find_if(mentions, [&](const auto& mention) { return rest.startsWith(mention.first); });
    if (found != mentions.end()) add(found->second, {int(at), int(found->first.size())});
  }
}

QString MentionTracker::realContent(QString text) const {
  for (auto mention = mentions_.crbegin(); mention != mentions_.crend(); ++mention) {
    text.replace(mention->range.location, mention->range.length, standIn_);
  }
  return text;
}

QStringList MentionTracker::atInfos() const {
  QStringList infos;
  qsizetype taken = 0;  // by which the text before has become shorter
  for (const Mention& mention : mentions_) {
    infos += QString("%1,%2").arg(mention.range.location - taken).arg(mention.personId);
    taken += mention.range.length - standIn_.size();
  }
  return infos;
}
