#pragma once

#include "service/organisation.h"
#include "service/server_time.h"
#include "service/session_server.h"

// Answers what clients ask about the company and its people.
class DirectoryDesk {
 public:
  DirectoryDesk(SessionServer& server, Organisation& organisation);

 private:
  void answerOrganisation();
  void answerCards();
  void answerSearch();

  SessionServer& server_;
  Organisation& organisation_;
  ServerTime changes_;
};
