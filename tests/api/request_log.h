#pragma once

#include "protocol/codec/byte_writer.h"
#include "protocol/codec/messagex.h"
#include "protocol/session/command_table.h"
#include "service/loopback_network.h"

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

// Packets written out by hand: what a request has to look like, apart from the classes that make it.
namespace wire {

// Numbers of 16, 32 and 64 bits.
struct S {
  quint16 value;
};
struct L {
  quint32 value;
};
struct LL {
  quint64 value;
};
// A text in so many bytes, and zero bytes.
struct Fixed {
  QString text;
  int size;
};
struct Zeros {
  int count;
};
// A text behind its length in bytes, and one that a zero byte ends.
struct Counted {
  QString text;
};
struct Ended {
  QString text;
};

inline void write(ByteWriter& out, S number) { out.writeInt16(number.value); }
inline void write(ByteWriter& out, L number) { out.writeInt32(number.value); }
inline void write(ByteWriter& out, quint32 number) { out.writeInt32(number); }
inline void write(ByteWriter& out, LL number) { out.writeLong(number.value); }
inline void write(ByteWriter& out, const Fixed& text) { out.writeString(text.text, quint32(text.size)); }
inline void write(ByteWriter& out, Zeros zeros) { out.writeZeros(zeros.count); }
inline void write(ByteWriter& out, const Counted& text) {
  const QByteArray bytes = text.text.toUtf8();
  out.writeInt32(quint32(bytes.size()));
  out.writeData(bytes);
}
inline void write(ByteWriter& out, const Ended& text) { out.writeData(text.text.toUtf8() + '\0'); }

template <class... Values>
QByteArray bytes(const Values&... values) {
  ByteWriter out;
  (write(out, values), ...);
  return out.take();
}

}  // namespace wire
