#pragma once

#include "service/people/organisation.h"
#include "service/sessions/server_time.h"
#include "service/sessions/session_server.h"

// Answers what clients ask about the company and its people.
class DirectoryDesk {
 public:
  DirectoryDesk(SessionServer& server, Organisation& organisation);

  // Somebody has sent a picture of their own.
  std::function<void(quint32 personId, const QByteArray& picture, quint32 time)> didGetPicture;
  // Everybody is told that the directory has changed.
  void change(const Organisation::Person& person);

 private:
  void answerOrganisation();
  void answerCards();
  void answerSearch();
  void answerPictures();

  SessionServer& server_;
  Organisation& organisation_;
  ServerTime changes_;
};
