#pragma once

#include "protocol/codec/parser.h"

#include <optional>

class BaseChat;
class SaveContext;

// Base of the received records that become a message, a notice or an item in the account's store:
//
//   class ChatAddVo : public BaseVo<ChatAddVo, StoredRecord> {
//     BaseChat* store(SaveContext& save) override;
//
// They come live, or fetched after a login as the content of a MessageGet; SessionService stores both alike.
class StoredRecord : public Parser {
 public:
  bool isRead = false;     // not on the wire: on another of the user's devices
  bool wasMissed = false;  // not on the wire: the server has kept it until the user was back
  bool alertSound = true;  // not on the wire: storing clears it when the user needn't hear of the record

  // Writes what the record says, inside the save of its caller. Decode and check before it. Returns the
  // conversation or item that shows it, or null when nothing was stored: the record is known already, too
  // short for its kind, or of no concern here.
  BaseChat* persistentInContext(SaveContext& save);

 protected:
  // The server may send anything twice: what is stored under this id already isn't stored again. Records
  // without one see to that themselves.
  virtual std::optional<quint64> knownBy() const { return {}; }
  virtual BaseChat* store(SaveContext& /*save*/) { return nullptr; }
};

// Those that begin with their id and time when they come live.
class MessageRecord : public StoredRecord {
 public:
  quint64 recvSid = 0;
  quint32 time = 0;

  void setEnvelope(quint64 recvSid, quint32 time, bool isRead) override {
    this->recvSid = recvSid;
    this->time = time;
    this->isRead = isRead;
  }

 protected:
  std::optional<quint64> knownBy() const override { return recvSid; }
};
