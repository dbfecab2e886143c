#pragma once

#include "protocol/codec/context_names.h"
#include "protocol/codec/fragments.h"
#include "protocol/session/engine/command_table.h"
#include "service/sessions/client_session.h"

#include <map>
#include <optional>
#include <set>

// A request that has arrived whole. Messages get an id and a time from the server, which their sender is told
// in the acknowledgement.
struct Request {
  ClientSession& session;
  quint64 sid = 0;
  quint32 time = 0;

  quint32 personId() const { return session.personId(); }
};

// One server with its sessions: logs clients in, acknowledges, joins and cuts what they exchange. What a
// request is answered with is entered by command. Lives on the main queue.
//
//   server.answer<ContactSelectSingleVo>(82, [this](const Request& from, const auto& wish) { ... });
class SessionServer {
 public:
  explicit SessionServer(const CommandTable& commands) : commands_(commands) {}
  virtual ~SessionServer() = default;

  void receive(const QByteArray& datagram, const Answer& answer);

  template <class Record, class Handler>
  void answer(quint16 cmd, Handler handler) {
    handlers_[cmd] = [handler](const Request& from, const QByteArray& packet) {
      Record record;
      record.contextIdentifier = kWServerContext;
      ByteReader reader(packet);
      if (record.parsePacket(reader)) handler(from, record);
    };
  }

  // The person's sessions that are not over.
  QList<ClientSession*> sessionsOf(quint32 personId) const;
  void push(const std::set<quint32>& personIds, const Parser& record) const;
  // To the same person's other sessions.
  void pushToOthers(const ClientSession& session, const Parser& record) const;
  // Forgets all sessions, as a server does that starts anew.
  void restart() { sessions_.clear(); }

 protected:
  // The answer code, and whose login it is; nothing for a packet that can't be read.
  virtual std::optional<quint32> judge(const QByteArray& packet, Login& login) = 0;
  virtual QByteArray loginResult(quint32 code, const QString& securityCode) const = 0;
  virtual bool isWelcome(quint32 code) const { return code == 1; }
  virtual void signedIn(ClientSession&) {}
  // The id for a message that arrived with this command, 0 for what is no message.
  virtual quint64 idFor(quint16 /*cmd*/) { return 0; }
  virtual QString newSecurityCode() const;

 private:
  struct Client {
    std::unique_ptr<ClientSession> session;
    FragmentJoiner joiner;
    QByteArray loginResult;
  };

  void logIn(const QByteArray& packet, const Answer& answer);
  void meetStranger(const Messagex& header, const Answer& answer);
  void handle(Client& client, const QByteArray& packet, const Messagex& header);

  const CommandTable commands_;
  std::map<quint32, Client> sessions_;
  std::map<quint16, std::function<void(const Request&, const QByteArray& packet)>> handlers_;
};
