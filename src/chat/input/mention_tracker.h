#pragma once

#include "platform/views/text/text_range.h"

#include <functional>
#include <limits>
#include <map>
#include <QStringList>

// Knows which stretches of a text that is being written mention somebody. Whoever owns the field tells it
// every edit, once, before it happens.
class MentionTracker {
 public:
  // What stands for a mention in the text that is sent: a space in chats, nothing in the feed.
  explicit MentionTracker(const QString& standIn = {}) : standIn_(standIn) {}

  int count() const { return int(mentions_.size()); }
  void clear() { mentions_.clear(); }

  // `range` is about to be replaced by the text. The mentions that this touches are plain text from now on;
  // writing at the edge of one doesn't touch it.
  void updateAtInfos(TextRange range, const QString& text);
  // The range with all the mentions that this edit would touch, for fields in which one goes as a whole.
  TextRange widened(TextRange range, const QString& text) const;
  bool isMention(int position) const;
  // A stretch, whose writing has been told already, mentions that person; 0 is everyone.
  void add(qint64 personId, TextRange range);
  // Texts that mention somebody, a longer name before its beginning.
  using Texts = std::map<QString, qint64, std::greater<>>;
  // Whatever of these stands in the text mentions its person from now on, until there are so many.
  void find(const QString& text, const Texts& mentions, int most = std::numeric_limits<int>::max());

  // What is sent: the field's text without the mentions, and an item for each, "3,42": at position 3 of that
  // stands person 42.
  QString realContent(QString text) const;
  QStringList atInfos() const;

 private:
  struct Mention {
    qint64 personId;
    TextRange range;
    bool isTouched(TextRange edit, const QString& text) const;
  };

  QString standIn_;
  QList<Mention> mentions_;  // in the order of the text
};
