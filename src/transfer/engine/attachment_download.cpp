#include "transfer/engine/attachment_download.h"

#include "store/conversations/chat_state.h"
#include "transfer/engine/partial_file.h"
#include "transfer/records/message_attach_recv_ack.h"
#include "transfer/records/message_attach_recv_request.h"

#include <QFile>

namespace {

// Thumbnails are fetched unasked, so no sender may fill the disk with one.
constexpr qint64 kLargestThumb = 4 << 20;

// A receiver often asks before the sender's upload has ended, or makes room on his disk when told that it is
// full.
int retriesAfter(TransferEnd::Result result, const FileFacts& facts) {
  const bool isMissing = result == TransferEnd::kNotNow || result == TransferEnd::kNotOnServer;
  const bool isWithoutRoom = result == TransferEnd::kNoRoom || result == TransferEnd::kNotWritable;
  if (result == TransferEnd::kCutOff || ((isMissing || isWithoutRoom) && facts.mayStillCome))
    return facts.retries;
  if (result == TransferEnd::kNotNow || result == TransferEnd::kNonsense) return 6;
  return result == TransferEnd::kNotOnServer ? 3 : 0;
}

}  // namespace

void AttachmentDownload::move(TransferFile& file) {
  auto facts = file.facts(TransferFile::kFromAttachmentServer);
  if (!facts) return;
  setName(facts->operationName);
  qint64 position = 0;
  const bool isKept = file.change([&](TransferState& state) {
    if (facts->isThumb) {
      state.clear(kChatStateThumbFail);
      state.set(kChatStateThumbWaiting);
      return;
    }
    if (state.has(kChatStateFileTransmited | kChatStateDelete)) state.offset = 0;
    state.clear(kChatStateFileTransmited | kChatStateDelete);
    markStarted(state);
    position = state.offset;
  });
  const auto result = isKept ? download(file, *facts, position) : TransferEnd::kNoRoom;
  if (facts->isThumb && result != TransferEnd::kDone) QFile::remove(facts->partialPath);  // it begins anew
  settle(file, *facts, result, position);
}

TransferEnd::Result AttachmentDownload::download(TransferFile& file, FileFacts& facts, qint64& position) {
  PartialFile partial(facts.partialPath);
  if (!partial.open()) return TransferEnd::kNotWritable;
  position = std::min(position, partial.size());

  MessageAttachRecvRequest request;
  request.setCmd(MessageAttachRecvRequest::kCmd);
  request.fromId = facts.fromId;
  request.fileId = quint32(file.fileId());
  request.startFileOffset = quint32(position);
  request.type = facts.kind;
  using Ack = MessageAttachRecvAck;
  Ack answer;
  const auto result = ask(facts.login, packet(request, facts.login), answer, 24, Ack::kCmd);
  if (result != TransferEnd::kDone) return result;
  switch (answer.state) {
    case Ack::kFollows:
    case Ack::kFollowsFromElsewhere:
      if (facts.isThumb && answer.fileSize > kLargestThumb) return hangUp(TransferEnd::kFailed);
      // The rest is still on its way there. Nobody has announced a size for the thumbnail, but it has one.
      if (answer.fileSize < (facts.isThumb ? 1 : facts.size)) return hangUp(TransferEnd::kNotNow);
      facts.size = answer.fileSize;
      position = answer.startFileOffset;
      file.change([&](TransferState& state) {
        state.offset = std::min({position, partial.size(), facts.size});
      });
      return receiveBytes(file, facts, partial, position);
    case Ack::kNotNow:
      return TransferEnd::kNotNow;
    case Ack::kNoFile:
      return TransferEnd::kNotOnServer;
    case Ack::kFailed:
      return TransferEnd::kFailed;
    default:
      return hangUp(TransferEnd::kFailed);  // who knows what follows
  }
}

void AttachmentDownload::settle(TransferFile& file, const FileFacts& facts, TransferEnd::Result result,
                                qint64 position) {
  if (file.tryCount < retriesAfter(result, facts)) {
    if (list_.handBack(*this)) return;
    result = TransferEnd::kStopped;
  }
  list_.willEnd(*this);
  file.settle([position, result, size = facts.size, isThumb = facts.isThumb](TransferState& state) {
    state.offset = position;
    if (result == TransferEnd::kDone) {
      state.size = size;  // until then the announced one holds: what the server says may be wrong just now
      state.set(isThumb ? kChatStateThumbTransmited : kChatStateFileTransmited);
    } else if (result == TransferEnd::kNotOnServer) {
      state.set(kChatStateDelete);
      state.clear(kChatStateThumbWaiting);
    } else if (isThumb) {
      // One that was merely stopped is asked for again when it is shown.
      if (result != TransferEnd::kStopped) state.set(kChatStateThumbFail);
      state.clear(kChatStateThumbWaiting);
    } else {
      state.set(kChatStatePause);
    }
  });
  file.didEnd({result});
}
