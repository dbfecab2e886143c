#pragma once

#include <QByteArray>

#include <optional>

class ByteReader;

// The header of every packet of a session.
struct Messagex {
  static constexpr qsizetype kSize = 12;

  quint16 mLen =
      0;  // the whole packet with its header; 0 in a record that goes out: measured when it is encoded
  quint16 mCmd = 0;
  quint32 mSeqNum = 0;
  quint32 mSessionID = 0;

  void fields(auto& f) { f(mLen, mCmd, mSeqNum, mSessionID); }

  // A length that is given goes out as it is.
  static Messagex messageWithCMD(quint16 cmd, quint16 mLen = 0) { return {mLen, cmd, 0, 0}; }
  // Fewer than 12 bytes are no header.
  static std::optional<Messagex> fastParseWithData(QByteArrayView data);

  // The 12 bytes. Numbers that the client sends go out masked with the session's security code, in every
  // command but those of the attachment server's own login.
  QByteArray toData(quint32 mask = 0) const;
  // Puts number and session into a packet that is ready to go.
  static void stamp(QByteArray& packet, quint32 seqNum, quint32 sessionID, quint32 mask = 0);
  // Fills in the length of a whole packet that doesn't tell any.
  static QByteArray measured(QByteArray packet);
  // The low 32 bits of the code's decimal text; 0 for an empty one, which masks nothing.
  static quint32 maskOfSecurityCode(const QString& securityCode);
};

// The header of the route lookup, which has no session yet.
struct MessageOld {
  quint16 mLen = 0;
  quint16 mCmd = 0;
  quint32 mSeqNum = 0;

  void fields(auto& f) { f(mLen, mCmd, mSeqNum); }
};
