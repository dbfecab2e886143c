#include "transfer/engine/proxy_upload.h"

#include "protocol/codec/records/message_ack.h"
#include "store/conversations/chat_state.h"
#include "transfer/records/file_proxy_connect.h"
#include "transfer/records/file_proxy_connect_ack.h"
#include "utilities/files.h"

namespace {

// Unlike the attachment server, the proxy says 0 for a failure.
TransferEnd::Result outcome(const QByteArray& closingAnswer) {
  MessageAck answer;
  return answer.parseWithData(closingAnswer) && answer.mAck != 0 ? TransferEnd::kDone : TransferEnd::kFailed;
}

}  // namespace

void ProxyUpload::move() {
  const auto facts = file_->facts(TransferFile::kToProxy);
  if (!facts || !file_->hasNetwork()) return settle({TransferEnd::kFailed}, std::nullopt);
  if (!files::fileExist(facts->path)) return settle({TransferEnd::kMissing}, std::nullopt);
  qint64 position = 0;
  const bool isKept = file_->change([&](TransferState& state) {
    if (state.has(kChatStateDelete)) state.offset = 0;  // it is back, perhaps as another
    state.clear(kChatStateDelete);
    if (!state.has(kChatStateFileTransmited)) markStarted(state);
    position = state.offset;
  });
  const TransferEnd end = isKept ? upload(*facts, position) : TransferEnd{TransferEnd::kFailed};
  settle(end, position);
}

TransferEnd ProxyUpload::upload(FileFacts facts, qint64& position) {
  const auto size = qint64(files::fileSize(facts.path));
  if (size != facts.size) {
    // It has been edited. That is another file for whoever was told the size of the first.
    bool isTold = false;
    file_->change([&](TransferState& state) {
      isTold = state.has(kChatStateSucc);
      if (isTold) return;
      state.clear(kChatStateFileTransmited);
      state.size = size;
      state.offset = 0;
    });
    if (isTold) return {TransferEnd::kFailed};
    facts.size = size;
    position = 0;
  }
  FileProxyConnect record = request(FileProxyConnect::kUpload, facts, position);
  record.mCheckSum = checkSum(facts.path);
  if (record.mCheckSum.isNull()) return {isCancelled() ? TransferEnd::kStopped : TransferEnd::kMissing};
  if (!connect() || !connection_.write(packet(record, facts.login) + receiverList(facts.receiverIds))) {
    return {interruption()};
  }

  const auto first = hear({16, 28});
  if (!first) return {interruption()};
  if (first->size() == 16) return {outcome(*first)};
  const auto answer = std::make_shared<FileProxyConnectAck>();
  answer->parseWithData(*first);
  const quint64 named = quint64(answer->mFileSizeHigh) << 32 | answer->mFileSizeLow;
  if (answer->mState == 2) return {TransferEnd::kTooLarge, qint64(named), answer};
  const bool isAccepted = answer->mState == 0 || answer->mState == 3 || answer->mState == 4;
  if (isAccepted && holdsWholeFile(named, quint64(facts.size))) return {TransferEnd::kDone};
  if (!isAccepted || named > quint64(facts.size)) return {TransferEnd::kFailed, 0, answer};

  position = qint64(named);
  file_->change([&](TransferState& state) { state.offset = position; });
  if (const auto result = sendBytes(*file_, facts, position); result != TransferEnd::kDone) return {result};
  const auto closing = hear({16});
  return {closing ? outcome(*closing) : interruption()};
}

void ProxyUpload::settle(const TransferEnd& end, std::optional<qint64> position) {
  connection_.close();
  const bool isFailure = end.result != TransferEnd::kStopped || !file_->hasNetwork();
  file_->settle([position, isFailure, result = end.result](TransferState& state) {
    state.offset = position.value_or(state.offset);
    if (result == TransferEnd::kDone) {
      state.offset = state.size;
      state.set(kChatStateFileTransmited);
      state.clear(kChatStatePause | kChatStateWaiting);
    } else if (result == TransferEnd::kMissing) {
      state.set(kChatStateDelete);
    } else if (!state.has(kChatStateFileTransmited)) {
      state.set(kChatStatePause | (isFailure ? kChatStateFail : 0));
    }
  });
  file_->didEnd(end);
}
