#pragma once

#include "protocol/codec/messagex.h"
#include "protocol/session/engine/command_table.h"
#include "service/sessions/loopback_network.h"
#include "support/wire.h"

// What a client has sent to its server, without the packets by which the session lives.
class RequestLog {
 public:
  struct Request {
    quint16 cmd = 0;
    QByteArray body;  // behind the header
    bool operator==(const Request&) const = default;
    friend void PrintTo(const Request& request, std::ostream* out) {
      *out << request.cmd << ": " << request.body.toHex(' ').toStdString();
    }
  };

  RequestLog(LoopbackNetwork& network, const CommandTable& commands) {
    network.fate = [this, commands](bool isFromClient, const QByteArray& datagram) {
      const auto header = Messagex::fastParseWithData(datagram);
      const int own[] = {commands.acknowledgement, commands.acknowledgementWithId, commands.heartbeat};
      if (isFromClient && header && std::ranges::find(own, header->mCmd) == std::end(own)) {
        requests_.append({header->mCmd, datagram.mid(Messagex::kSize)});
      }
      return LoopbackNetwork::Copies{0};
    };
  }

  QList<Request> take() { return std::exchange(requests_, {}); }

 private:
  QList<Request> requests_;
};
