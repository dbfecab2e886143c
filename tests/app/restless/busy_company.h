#pragma once

#include "service/messages/sample_messages.h"
#include "support/dice.h"
#include "support/test_photo_library.h"

// Everybody but the user: they write, send, post, announce, join and leave, by chance.
class BusyCompany {
 public:
  // Gives the service a past, and the library pictures and a film.
  BusyCompany(LoopbackService& service, TestPhotoLibrary& library, quint32 userId, Dice& dice);

  void doSomething();
  // Anything that people write.
  QString someText();
  // Anything that a camera may be shown as a code.
  QString someCode();
  // As another program of the desktop hands it over.
  QString someAddress();

 private:
  const Organisation::Person& somebody();  // but the user
  void write();
  void sendFile();
  void post();
  void answerPost();
  void announce();
  void changeDirectory();
  void changeGroups();
  void changeFriends();

  LoopbackService& service_;
  const quint32 user_;
  Dice& dice_;
  QList<std::pair<QString, QByteArray>> files_;  // with their names
  QByteArray photo_;
  std::optional<SampleMessages> samples_;
  QList<quint32> groups_, announcements_;
};
