#pragma once

#include "chat/input/mention_tracker.h"

class Person;
class TextView;
class ViewController;
struct YWSelectedDelegate;

// A field of the feed in which people can be mentioned. Its delegate passes the user's edits on, before and
// after they happen; what the program does to the text goes through here.
class MentionField {
 public:
  static constexpr int kMostMentions = 10;

  explicit MentionField(TextView& view) : view_(view) {}

  void willChange(TextRange range, const QString& text) { tracker_.updateAtInfos(range, text); }
  // Mentions that undoing or pasting has brought back as text are mentions again.
  void didChange();
  // These can be undone; the caret stands behind the new text.
  void replace(TextRange range, const QString& text);
  void addAtPersons(const QList<Person*>& persons, TextRange range);
  // As Backspace does, with an emoticon as a whole.
  void deleteBackwards(TextRange selection);
  // In place of an edit that would take only a piece of an emoticon, as Backspace does. False for others.
  bool deleteWholeEmoticon(TextRange range, const QString& text);
  void cut(int length);  // undone with the change that made it too long
  void clear();          // for good

  // What stands in it, to be written on in a new field.
  struct Draft {
    QString text;
    MentionTracker::Texts mentions;
  };
  Draft draft() const;
  void resume(const Draft& draft);

  TextRange end() const;
  QString realContent() const;
  int countOfMentions() const { return tracker_.count(); }
  QString atInfos() const { return tracker_.atInfos().join('|'); }

  // Lets the user choose whom to mention, and comes back to the screen with them. With all mentions used up
  // it says `tooMany`, and answers false.
  bool pick(ViewController& screen, const QString& tooMany,
            std::function<void(const QList<Person*>&)> didPick);

 private:
  TextView& view_;
  MentionTracker tracker_;
  MentionTracker::Texts written_;
  std::shared_ptr<YWSelectedDelegate> picking_;
};
