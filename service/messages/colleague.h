#pragma once

#include "service/messages/im_server.h"

// Everybody in the company who never signs in: they read what they are sent and answer after a moment, by a
// script.
class Colleague {
 public:
  explicit Colleague(ImServer& server);

  struct Line {
    QString heard;  // a part of the text
    QString answer;
  };
  // What is answered to what; the first line that fits counts. A text that fits none gets the next of the
  // small talk.
  QList<Line> script;
  QStringList smallTalk;
  double thinkingTime = 1.5;

 private:
  void read(quint32 personId, const Conversation& conversation, const Post& post);
  QString answerTo(const QString& text);

  ImServer& server_;
  qsizetype said_ = 0;
  std::map<int, Timer> answers_;  // being thought about
  int lastAnswer_ = 0;
};
