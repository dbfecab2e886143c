#pragma once

#include "protocol/codec/parser.h"

#include <initializer_list>
#include <memory>

// Knows which record a received command carries. Records enter themselves, one line behind their class:
//   inline const Received<TransAck> receivedTransAck{97, 103, 32010, 32016};
// Numbers below 30000 belong to the message servers, the others to the app server; the mail server has
// numbers of its own (ReceivedMail). All of it happens before main(), after that any thread may ask.
class DataHandleFactory {
 public:
  using Make = std::shared_ptr<Parser> (*)();

  // A new record for the command as the named session understands it, or null when it has none.
  static std::shared_ptr<Parser> dataHandleWithCmd(quint16 cmd, const QString& contextIdentifier);
  // The decoded record of a whole packet, or null; when it is broken the log tells why, without its content.
  // On the message sessions a command without a record of its own is a bare header.
  static std::shared_ptr<Parser> dataHandleWithPacket(const QByteArray& packet,
                                                      const QString& contextIdentifier);

  struct Entry {
    quint16 cmd;
    QString contextIdentifier;
  };
  static QList<Entry> entries();

  static void add(bool isMail, std::initializer_list<quint16> cmds, Make make);
};

template <class Record>
class Received {
 public:
  template <class... Cmd>
  explicit Received(Cmd... cmds) {
    DataHandleFactory::add(false, {quint16(cmds)...}, make);
  }
  static std::shared_ptr<Parser> make() { return std::make_shared<Record>(); }
};

template <class Record>
class ReceivedMail {
 public:
  template <class... Cmd>
  explicit ReceivedMail(Cmd... cmds) {
    DataHandleFactory::add(true, {quint16(cmds)...}, Received<Record>::make);
  }
};
