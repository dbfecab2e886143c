#include "store/records/sync/message_get.h"

#include "protocol/codec/commands.h"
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
      return {command::kMessage};
    case 4:
    case 14:
      return {command::kFile, true};
    case 5:
      return {command::kFileToChat};
    case 6:
      return {command::kChatAdd};
    case 7:
      return {command::kChatExit, true};
    case 8:
    case 9:
      return {command::kBroadcast};
    case 10:
      return {command::kOfficeMessage};
    case 11:
    case 17:
      // Never another fetched message: a packet could hold any number of them, one inside the other.
      if (const auto header = Messagex::fastParseWithData(rest);
          header && header->mCmd != command::kFetchedMessage) {
        return {header->mCmd, true};
      }
      return {};
    case 12:
      return {command::kCallInvitation, true};
    case 22:
    case 23:
      return {command::kLocation};
    case 25:
      return {command::kReceiptReminder, true};
    case 26:
      return {command::kFileFeedback, true};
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
