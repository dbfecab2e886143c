#pragma once

#include "protocol/codec/byte_reader.h"

#include <QList>
#include <QString>

// A record that travels as a packet of its own. Its classes derive from BaseHandle (aligned) or BaseVo
// (packed) and name their fields once, in fields(); see README.md for how to write one. A record belongs to
// one thread at a time.
class Parser {
 public:
  virtual ~Parser() = default;

  // The session that the record travels on; the receiving side sets it before decoding.
  QString contextIdentifier;

  // Made for a packet that came from the server, where a message begins with its id and time. One that goes
  // out has none yet; one that was fetched from the server's store has them in the MessageGet around it.
  bool isPushed = false;
  // Gives a fetched message what the server keeps beside it. Records that are never fetched ignore it.
  virtual void setEnvelope(quint64 /*recvSid*/, quint32 /*time*/, bool /*isRead*/) {}

  virtual quint16 cmd() const = 0;
  virtual void setCmd(quint16 cmd) = 0;

  // An aligned record gives its whole packet, a packed one its body without any header.
  virtual QByteArray toData() const = 0;
  // The packets that carry the record, complete but for number and session.
  virtual QList<QByteArray> packets() const = 0;

  // Decodes at the reader's place and moves it on. False: no record, and nothing of this one may be used.
  virtual bool parse(ByteReader& reader) = 0;
  bool parseWithData(QByteArrayView data);
  // The same from the header on, which a packed record passes over.
  virtual bool parsePacket(ByteReader& reader) = 0;

  // Sets each field that tells a length or a count from the value that it belongs to. Builders call it last;
  // encoding takes these fields as they stand.
  virtual void countFields() = 0;

 protected:
  Parser() = default;
  Parser(const Parser&) = default;
  Parser& operator=(const Parser&) = default;
};
