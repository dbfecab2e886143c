#pragma once

#include "service/sessions/server_time.h"
#include "service/sessions/session_server.h"
#include "store/records/announcements/affiche_select_result.h"

class AfficheSelect;
class Organisation;

// Announcements, which go to everybody, with their receipts and who has read them.
class AnnouncementDesk {
 public:
  AnnouncementDesk(SessionServer& server, const Organisation& organisation);

  // Gives its id. Its files lie at the attachment server, as the sender's. Without a time it is now.
  quint32 publish(quint32 senderId, const AffiCheMsgContent& content, quint32 time = 0);
  void remove(quint32 sid);
  // As that person would on another device.
  void giveReceipt(quint32 sid, quint32 personId);
  void markRead(quint32 sid, quint32 personId, const ClientSession* origin = nullptr);

  quint32 receiptAnswer = 0;  // any other refuses them
  // A client has asked for everything there is: it has no data of its own yet.
  std::function<void(quint32 personId)> didMeetNewClient;

 private:
  struct Announcement {
    AfficheSelectResultOne item;
    std::map<quint32, quint32> receipts, reads;  // times by person
  };

  void select(ClientSession& session, const AfficheSelect& since) const;
  void tellEverybody(const Parser& record) const;

  SessionServer& server_;
  const Organisation& organisation_;
  std::map<quint32, Announcement> announcements_;
  ServerTime changes_;
};
