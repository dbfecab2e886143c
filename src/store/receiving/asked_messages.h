#pragma once

#include <QSet>

// The announced messages for which a screen has asked the server: each once, for as long as the session lasts
// that is to bring them. Main thread.
class AskedMessages {
 public:
  AskedMessages();

  QSet<quint64> recvSids;

  // What was on its way when the last session broke has to be asked for again. Answers whether one has.
  bool forgetLost();

 private:
  quint32 session_;
};
