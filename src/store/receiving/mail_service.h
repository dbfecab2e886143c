#pragma once

#include "protocol/session/dispatch/service_object.h"

class Accountx;
class MailNotify;
class MailPushMessage;
struct MailNotifyContent;

// The session with the server that tells of new mail, which accounts of server mode 1 have. Each notice is
// stored, and counted on the one row that mail has in the conversation list.
class MailService : public ServiceObject {
 public:
  MailService();

  // Has the session made ready as soon as an account turns out to have such a server. Once, at launch.
  static void prepare();
  static void startMserverSessionContext();
  static void loginAccount(const Accountx& account, bool clearSendList);

  // Stores the notice, on a full disk as soon as there is room, and then alerts. One without mail or mailbox
  // is dropped.
  static void insertMailChat(const MailNotifyContent& content);
  static void cleanUnread();

  void handleNewMailNotify(const std::shared_ptr<MailNotify>& notice);
  void handlePushMessage(const std::shared_ptr<MailPushMessage>& list);
  void handleLoginEx();  // the server has lost the session

 private:
  void ignoreAnswer() {}
};
