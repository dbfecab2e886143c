#pragma once

#include "protocol/session/dispatch/service_object.h"

class Affiche;
class AfficheDeleteNotify;
class AfficheReadSelect;
class AfficheReceiptNotify;
class AfficheReceiptSelectResult;
class AfficheSelectResult;
class MessageAck;
class SaveBacklog;
class TransAck;
class TransAck2;

// Keeps the announcements in step with the app server: asks for what is newer than three stored times, and
// follows receipts, read marks and removals. What meets a full disk is saved later and in its order: no
// stored time may pass what is missing, for the server would never send that again.
class AfficheService : public ServiceObject {
 public:
  AfficheService();

  // Ties it to logins. Once, at launch.
  static void prepare();

  static void syncAffiche();  // any thread
  // The transaction id of the answer 32010; 0 when there is a receipt already, and nothing is sent.
  static quint32 sendAfficheReceiptWithAffiche(const Affiche& affiche);

  void handleAfficheSelectResult(const std::shared_ptr<AfficheSelectResult>& list);
  void handleAfficheReceiptSelectResult(const std::shared_ptr<AfficheReceiptSelectResult>& list);
  void handleAfficheDeleteAck(const std::shared_ptr<TransAck2>& ack);
  void handleAfficheDeleteNotify(const std::shared_ptr<AfficheDeleteNotify>& notice);
  void handleAfficheReceiptSend(const std::shared_ptr<TransAck>& ack);
  void handleAfficheReceiptNotify(const std::shared_ptr<AfficheReceiptNotify>& notice);
  void handleAfficheReadSelect(const std::shared_ptr<AfficheReadSelect>& list);
  void handleAfficheSetReadNotify(const std::shared_ptr<MessageAck>& notice);

 private:
  void withdraw(qint64 sid);

  const std::shared_ptr<SaveBacklog> backlog_;
};
