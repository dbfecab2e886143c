#include "transfer/engine/attachment_upload.h"

#include "protocol/codec/records/message_ack.h"
#include "store/conversations/chat_state.h"
#include "transfer/records/message_attach_send_ack.h"
#include "transfer/records/message_attach_send_request.h"
#include "utilities/files.h"

void AttachmentUpload::move(TransferFile& file) {
  const auto facts = file.facts(TransferFile::kToAttachmentServer);
  if (!facts) return settle(file, {TransferEnd::kFailed}, std::nullopt);
  const bool isThere = files::fileExist(facts->path);
  bool isUp = false;
  qint64 position = 0;
  const bool isKept = file.change([&](TransferState& state) {
    isUp = state.has(kChatStateFileTransmited);
    if (isUp) return;
    markStarted(state);
    if (isThere) state.clear(kChatStateDelete);
    position = state.offset;
  });
  if (isUp) return;
  if (!isKept) return settle(file, {TransferEnd::kFailed}, std::nullopt);
  TransferEnd end{TransferEnd::kCutOff};
  if (file.hasNetwork()) end = isThere ? upload(file, *facts, position) : TransferEnd{TransferEnd::kMissing};
  if (end.result == TransferEnd::kCutOff && file.tryCount < facts->retries && list_.handBack(*this)) return;
  settle(file, end, position);
}

TransferEnd AttachmentUpload::upload(TransferFile& file, FileFacts facts, qint64& position) {
  facts.size = qint64(files::fileSize(facts.path));
  constexpr qint64 kLargest = std::numeric_limits<quint32>::max();
  if (facts.size > kLargest) return {TransferEnd::kTooLarge, kLargest};

  MessageAttachSendRequest request;
  request.setCmd(MessageAttachSendRequest::kCmd);
  request.fromId = facts.fromId;
  request.toCount = quint32(facts.receiverIds.size());
  request.fileId = quint32(file.fileId());
  request.fileSize = quint32(facts.size);
  request.startFileOffset = quint32(position);
  request.checkSum = checkSum(facts.path);
  request.type = facts.kind;
  if (request.checkSum.isNull()) return {isCancelled() ? TransferEnd::kStopped : TransferEnd::kMissing};

  using Ack = MessageAttachSendAck;
  const auto answer = std::make_shared<Ack>();
  auto result = ask(facts.login, packet(request, facts.login) + receiverList(facts.receiverIds), *answer, 20,
                    Ack::kCmd);
  if (result != TransferEnd::kDone) return {result};
  switch (answer->state) {
    case Ack::kAccepted:
      if (answer->startFileOffset >= facts.size) return {TransferEnd::kDone};
      [[fallthrough]];
    case Ack::kGoOn:
      position = answer->startFileOffset;
      break;
    case Ack::kFromTheStart:
      position = 0;
      break;
    case Ack::kHasIt:
      return {TransferEnd::kDone};
    case Ack::kTooLarge:
      return {TransferEnd::kTooLarge, answer->startFileOffset, answer};
    default:
      return {TransferEnd::kFailed, 0, answer};
  }

  result = sendBytes(file, facts, position);
  MessageAck closing;
  if (result == TransferEnd::kDone) result = hear(closing, 16, std::nullopt);
  return {closing.mAck == 0 ? result : TransferEnd::kFailed};
}

void AttachmentUpload::settle(TransferFile& file, TransferEnd end, std::optional<qint64> position) {
  if (end.result != TransferEnd::kDone && end.result != TransferEnd::kMissing && file.isPaused())
    end = {TransferEnd::kStopped};
  list_.willEnd(*this);
  file.settle([position, result = end.result](TransferState& state) {
    state.offset = std::min(position.value_or(state.offset), state.size);
    if (result == TransferEnd::kDone) {
      state.offset = state.size;
      state.set(kChatStateFileTransmited);
      state.clear(kChatStatePause);
    } else if (result == TransferEnd::kMissing) {
      state.offset = 0;
      state.set(kChatStateDelete | kChatStateFail);
    } else if (result == TransferEnd::kStopped) {
      state.set(kChatStatePause);
    } else {
      state.set(kChatStateFail | (result == TransferEnd::kLoginRefused ? kChatStatePause : 0));
    }
  });
  file.didEnd(end);
}
