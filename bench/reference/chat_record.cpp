#include "reference/chat_record.h"

#include <QtEndian>

namespace plain {

namespace {

struct Reader {
  const uchar* at;
  const uchar* end;
  bool isWhole = true;

  bool has(quint64 bytes) { return isWhole = isWhole && quint64(end - at) >= bytes; }
  template <class T>
  T number() {
    if (!has(sizeof(T))) return 0;
    const T value = qFromBigEndian<T>(at);
    at += sizeof(T);
    return value;
  }
  const char* bytes(quint32 length) {
    if (!has(length)) return nullptr;
    const auto* start = reinterpret_cast<const char*>(at);
    at += length;
    return start;
  }
  // A text ends at its first zero byte, whatever its length says.
  QString text() {
    const quint32 length = number<quint32>();
    const char* start = bytes(length);
    return start ? QString::fromUtf8(start, qstrnlen(start, length)) : QString();
  }
};

struct Writer {
  char* at;

  template <class T>
  void number(T value) {
    qToBigEndian(value, at);
    at += sizeof(T);
  }
  void bytes(const QByteArray& bytes) {
    number(quint32(bytes.size()));
    memcpy(at, bytes.constData(), size_t(bytes.size()));
    at += bytes.size();
  }
};

}  // namespace

std::optional<Chat> readChat(const QByteArray& body) {
  const auto* start = reinterpret_cast<const uchar*>(body.constData());
  Reader reader{start, start + body.size()};
  Chat chat;
  if (!reader.has(8)) return {};
  chat.recvSid = qFromLittleEndian<quint64>(reader.at);
  reader.at += 8;
  chat.time = reader.number<quint32>();
  chat.type = reader.number<quint32>();
  chat.sender = reader.number<quint32>();

  const auto receivers = reader.number<quint32>();
  if (!reader.has(quint64(receivers) * 4)) return {};
  chat.receivers.resize(receivers);
  qFromBigEndian<quint32>(reader.at, receivers, chat.receivers.data());
  reader.at += size_t(receivers) * 4;

  const auto styleLength = reader.number<quint32>();
  if (const char* style = reader.bytes(styleLength)) chat.style = QByteArray(style, styleLength);
  chat.context = reader.text();

  const auto files = reader.number<quint32>();
  if (!reader.has(quint64(files) * 16)) return {};
  chat.files.resize(files);
  for (Attachment& file : chat.files) {
    file.idLength = reader.number<quint32>();
    file.id = reader.number<quint32>();
    file.size = reader.number<quint32>();
    file.name = reader.text();
  }

  const auto mentions = quint16(reader.number<quint32>());
  if (!reader.has(quint64(mentions) * 6)) return {};
  chat.mentions.resize(mentions);
  for (Mention& mention : chat.mentions) {
    mention.location = reader.number<quint16>();
    mention.contact = reader.number<quint32>();
  }
  if (!reader.isWhole) return {};
  return chat;
}

QByteArray writeChat(const Chat& chat) {
  const QByteArray context = chat.context.toUtf8();
  QList<QByteArray> names;
  names.reserve(chat.files.size());
  qsizetype size =
      28 + chat.receivers.size() * 4 + chat.style.size() + context.size() + chat.mentions.size() * 6;
  for (const Attachment& file : chat.files) {
    names.append(file.name.toUtf8());
    size += 16 + names.last().size();
  }

  QByteArray body(size, Qt::Uninitialized);
  Writer writer{body.data()};
  writer.number(chat.type);
  writer.number(chat.sender);
  writer.number(quint32(chat.receivers.size()));
  for (quint32 receiver : chat.receivers) writer.number(receiver);
  writer.bytes(chat.style);
  writer.bytes(context);
  writer.number(quint32(chat.files.size()));
  for (qsizetype i = 0; i < chat.files.size(); ++i) {
    writer.number(chat.files[i].idLength);
    writer.number(chat.files[i].id);
    writer.number(chat.files[i].size);
    writer.bytes(names[i]);
  }
  writer.number(quint32(chat.mentions.size()));
  for (const Mention& mention : chat.mentions) {
    writer.number(mention.location);
    writer.number(mention.contact);
  }
  return body;
}

Chat sampleToSend() {
  Chat chat;
  chat.type = 2;
  chat.sender = 10005;
  chat.receivers = {10003, 40, 10003, 10005, 10009, 10011, 10012, 10018, 10020, 10031};
  chat.context = QStringLiteral(
      "@李晓梅 "
      "这是今天现场的两张照片，请核对一下编号，没问题的话下班前归档。[\\INSPICID:7001][\\INSPICID:7002]");
  chat.files = {{0, 7001, 245760, QStringLiteral("a3f0c1d2e4b5968778695a4b3c2d1e0f.jpg")},
                {0, 7002, 198144, QStringLiteral("0f1e2d3c4b5a69788796b5e4d2c1f0a3.jpg")}};
  chat.mentions = {{0, 10009}};
  return chat;
}

QByteArray receivedChatBody() {
  QByteArray body(12, Qt::Uninitialized);
  qToLittleEndian<quint64>(880077, body.data());
  qToBigEndian<quint32>(1700000000, body.data() + 8);
  return body + writeChat(sampleToSend());
}

}  // namespace plain
