#pragma once

#include <optional>
#include <QByteArray>
#include <QList>
#include <QString>

// The plain side of the codec's bars: one chat record, read and written by hand.
//
// What the codec must do to be comparable: turn receivedChatBody() (a body without packet header) into a
// record whose fields, texts and lists can be used on their own, as readChat does, every count and length
// checked against the bytes left; and write the body of the record that sampleToSend() describes, as
// writeChat does. One run does either kChatRounds times, inside countInstructions.
namespace plain {

inline constexpr int kChatRounds = 1000;

struct Attachment {
  quint32 idLength = 0;
  quint32 id = 0;
  quint32 size = 0;
  QString name;
};

struct Mention {
  quint16 location = 0;
  quint32 contact = 0;
};

struct Chat {
  quint64 recvSid = 0;  // this and the time are received only
  quint32 time = 0;
  quint32 type = 0;
  quint32 sender = 0;
  QList<quint32> receivers;
  QByteArray style;
  QString context;
  QList<Attachment> files;
  QList<Mention> mentions;
};

std::optional<Chat> readChat(const QByteArray& body);
QByteArray writeChat(const Chat& chat);

// A message to a group of eight, with text, two pictures and a mention.
Chat sampleToSend();
// The same as others receive it.
QByteArray receivedChatBody();

}  // namespace plain
