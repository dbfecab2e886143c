#pragma once

#include <QList>
#include <QSet>

#include <utility>

// The announced messages for which a screen has asked the server: each once, unless the session that was to
// bring them is over, or the store took nothing meanwhile. Main thread.
class AskedMessages {
 public:
  AskedMessages();

  QSet<quint64> recvSids;

  // What was on its way when the last session broke, or a save failed, has to be asked for again. Answers
  // whether one has.
  bool forgetLost();

  // Whether the server has come to the end of these, when a notice names one message that has come with an
  // end; 0 when it had nothing to send.
  static bool haveCome(const QList<quint64>& recvSids, quint64 named);

 private:
  std::pair<quint32, int> since_;  // the session, and the round of catching_up
};
