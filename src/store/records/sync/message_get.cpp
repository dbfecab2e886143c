#include "store/records/sync/message_get.h"

#include "protocol/codec/commands.h"
#include "protocol/codec/context_names.h"
#include "store/records/sync/message_kind.h"

namespace {

struct Wrapped {
  quint16 cmd = 0;
  bool isWhole = false;  // as it came live, with header and id; otherwise the body as its sender sent it
};

// Which record stands in a message of this kind. Friend and group requests tell it in their own header.
Wrapped wrappedRecord(quint32 type, QByteArrayView rest) {
  switch (type) {
    case message_kind::kSingleChat:
    case message_kind::kGroupChat:
    case message_kind::kPublicGroup:
    case message_kind::kOwnText:
      return {command::kMessage};
    case message_kind::kFile:
    case message_kind::kOwnFile:
      return {command::kFile, true};
    case message_kind::kFileToChat:
      return {command::kFileToChat};
    case message_kind::kChatAdd:
      return {command::kChatAdd};
    case message_kind::kChatExit:
      return {command::kChatExit, true};
    case message_kind::kBroadcast:
    case message_kind::kSystemMessage:
      return {command::kBroadcast};
    case message_kind::kOfficeMessage:
      return {command::kOfficeMessage};
    case message_kind::kFriendRequest:
    case message_kind::kGroupRequest:
      // Never another fetched message: a packet could hold any number of them, one inside the other.
      if (const auto header = Messagex::fastParseWithData(rest);
          header && header->mCmd != command::kFetchedMessage) {
        return {header->mCmd, true};
      }
      return {};
    case message_kind::kCall:
      return {command::kCallInvitation, true};
    case message_kind::kLocation:
    case message_kind::kLocationToChat:
      return {command::kLocation};
    case message_kind::kReceiptReminder:
      return {command::kReceiptReminder, true};
    case message_kind::kFileFeedback:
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
