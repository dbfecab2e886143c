#include "transfer/engine/proxy_download.h"

#include "protocol/codec/records/message_ack.h"
#include "store/conversations/chat_state.h"
#include "transfer/engine/partial_file.h"
#include "transfer/records/file_proxy_connect.h"
#include "utilities/files.h"

void ProxyDownload::move() {
  const auto facts = file_->facts(TransferFile::kFromProxy);
  std::optional<qint64> position;
  const auto result = facts && file_->hasNetwork() ? download(*facts, position) : TransferEnd::kFailed;
  connection_.close();
  if (result == TransferEnd::kNotOnServer && !isCancelled() && handOver()) return;
  file_->settle([position, result](TransferState& state) {
    state.offset = position.value_or(state.offset);
    if (result == TransferEnd::kDone) {
      state.offset = state.size;
      state.set(kChatStateFileTransmited);
    } else if (result == TransferEnd::kNotOnServer) {
      state.set(kChatStateDelete);
    } else if (!state.has(kChatStateFileTransmited)) {
      state.set(kChatStatePause);
    }
  });
  file_->didEnd({result});
}

TransferEnd::Result ProxyDownload::download(const FileFacts& facts, std::optional<qint64>& position) {
  // Nothing but a whole file ever stands under the final name.
  const bool isThere = files::fileExist(facts.path);
  PartialFile partial(facts.partialPath);
  const bool isOpen = !isThere && partial.open();
  if (isOpen) position = partial.size() <= facts.size ? partial.size() : 0;
  const bool isKept = file_->change([&](TransferState& state) {
    if (isThere && state.has(kChatStateFileTransmited)) return state.clear(kChatStateWaiting);
    state.clear(kChatStateFileTransmited | kChatStateDelete);
    markStarted(state);
    state.offset = position.value_or(state.offset);
  });
  if (isThere) return TransferEnd::kDone;
  if (!isOpen || !isKept) return TransferEnd::kNoRoom;

  if (*position < facts.size) {
    FileProxyConnect record = request(FileProxyConnect::kDownload, facts, *position);
    record.mCheckSum = " ";
    if (!connect() || !connection_.write(packet(record, facts.login))) return interruption();
    const auto bytes = hear({16});
    MessageAck answer;
    if (!bytes || !answer.parseWithData(*bytes)) return interruption();
    if (answer.mAck != 0) return answer.mAck == 2 ? TransferEnd::kNotOnServer : TransferEnd::kFailed;
  }
  return receiveBytes(*file_, facts, partial, *position);
}
