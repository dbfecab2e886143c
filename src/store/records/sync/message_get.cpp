#include "store/records/sync/message_get.h"

#include "protocol/codec/context_names.h"

namespace {

struct Wrapped {
  quint16 cmd = 0;
  bool isWhole = false;  // as it came live, with header and id; otherwise the body as its sender sent it
};

// Which record stands in a message of this kind. Friend and group requests tell it in their own header.
Wrapped wrappedRecord(quint32 type, QByteArrayView rest) {
  switch (type) {
    case 1:
    case 2:
    case 3:
    case 18:
      return {74};
    case 4:
    case 14:
      return {41, true};
    case 5:
      return {43};
    case 6:
      return {21};
    case 7:
      return {23, true};
    case 8:
    case 9:
      return {17};
    case 10:
      return {126};
    case 11:
    case 17:
      // Never another fetched message: a packet could hold any number of them, one inside the other.
      if (const auto header = Messagex::fastParseWithData(rest); header && header->mCmd != 214) {
        return {header->mCmd, true};
      }
      return {};
    case 12:
      return {155, true};
    case 22:
    case 23:
      return {245};
    case 25:
      return {269, true};
    case 26:
      return {270, true};
    default:
      return {};
  }
}

}  // namespace

void MessageGet::read(ByteReader& reader) {
  PackedReader{reader}(type, time, recvSid, isReadFlag);
  const Wrapped wrapped = wrappedRecord(type, reader.rest());
  message = DataHandleFactory::dataHandleWithCmd(
      wrapped.cmd, contextIdentifier.isEmpty() ? QString(kWServerContext) : contextIdentifier);
  if (!message) return;
  message->isPushed = wrapped.isWhole;
  const bool isSound = wrapped.isWhole ? message->parsePacket(reader) : message->parse(reader);
  if (isSound) message->setEnvelope(recvSid, time, isReadFlag == 1);
}

void MessageGet::write(ByteWriter& writer) const {
  PackedWriter{writer}(type, time, recvSid, isReadFlag);
  if (message) writer.writeData(message->toData());
}
