#include "transfer/delegate_service/wc_file_model.h"

#include "platform/base/delegate.h"
#include "platform/base/folders.h"
#include "protocol/session/session_context.h"
#include "store/conversations/chat_state.h"
#include "transfer/delegate_service/wc_file_translation_manager.h"
#include "utilities/files.h"
#include "utilities/text.h"

#include <QFileInfo>

namespace {

template <class Call, class Value>
void report(Call call, WCFileModel& model, const Value& value) {
  runOnMainAndWait([&] {
    const auto& manager = WCFileTranslationManager::sharedFileManager();
    ask(manager.uiDelegate, call, model, value);
    ask(std::weak_ptr(manager.serviceDelegate), call, model, value);
  });
}

}  // namespace

bool WCFileModel::isEqual(const TransferFile& other) const {
  const auto* model = dynamic_cast<const WCFileModel*>(&other);
  if (!model || model->fileId_ != fileId_) return false;
  // Uploads go by their id alone.
  if (state_ & model->state_ & kChatStateSend && kType == kNoPicture && model->kType == kNoPicture)
    return true;
  return (text::isNullString(absoluteFilePath) || absoluteFilePath == model->absoluteFilePath) &&
         (text::isNullString(thumbFilePath) || thumbFilePath == model->thumbFilePath);
}

QString WCFileModel::tmpFilePath() const {
  return realPath().isEmpty() ? QString() : folders::temporary() + '/' + QFileInfo(realPath()).fileName();
}

void WCFileModel::setOffset(qint64 offset) {
  const qint64 size = size_;
  offset_ = std::min(offset, size);
  if (offset >= 1 && size >= 1) notifyDidChangeProcess(std::min(double(offset) / double(size), 1.0));
}

void WCFileModel::setState(quint64 state) {
  if (state_.exchange(state) != state) needNotifyState_ = true;
}

void WCFileModel::notifyDidChangeState() {
  if (needNotifyState_.exchange(false)) report(&WCFileTranslationDelegate::didChangeState, *this, state());
}

void WCFileModel::notifyDidChangeProcess(double process) {
  report(&WCFileTranslationDelegate::didChangeProcess, *this, float(process));
}

void WCFileModel::notifyFailWithAck(const std::shared_ptr<Parser>& answer) {
  report(&WCFileTranslationDelegate::failWithAck, *this, answer);
}

bool WCFileModel::hasNetwork() const { return SessionContext::networkStatus() != 0; }

std::optional<FileFacts> WCFileModel::facts(Way way) {
  const SessionContext* session = WCFileTranslationManager::sharedFileManager().wServerContext();
  FileFacts facts{.login = {.userName = username,
                            .password = password,
                            .version = mVersion,
                            .sourceType = mSourcetype,
                            .systemType = mSystemType,
                            .contextIdentifier = session ? session->identifier() : kWServerContext,
                            .declaredLength = 316},
                  .fromId = quint32(senderId),
                  .receiverIds = recverIds,
                  .kind = quint16(type),
                  .size = size_,
                  .path = files::fullPathOfFile(realPath()),
                  .partialPath = tmpFilePath()};
  switch (way) {
    case kToAttachmentServer:
      facts.kind = quint16(type - 1000);
      break;
    case kFromAttachmentServer:
      facts.kind = quint16(kType);
      facts.isThumb = kType == kThumb;
      facts.operationName =
          QString("%1WCAttachDownloadOperation-%2").arg(facts.isThumb ? "thumb" : "").arg(fileId());
      facts.pieceSize = 2048;
      if (!facts.isThumb && !facts.path.isEmpty()) facts.partialPath = facts.path + ".tmp";
      break;
    case kToProxy:
      if (type == kVisitorCommonFile) facts.receiverIds.clear();
      facts.toId = quint32(facts.receiverIds.size());
      break;
    case kFromProxy:
      facts.toId = recverIds.value(0);
  }
  return facts;
}

bool WCFileModel::change(const Change& change) {
  TransferState state{qint64(state_.load()), offset_, size_};
  change(state);
  setState(quint64(state.bits));
  size_ = state.size;
  if (state.offset != offset_) setOffset(state.offset);
  notifyDidChangeState();
  return true;
}

bool WCFileModel::didMove(qint64 position, qint64) {
  setOffset(position);
  return true;
}

bool WCFileModel::isPaused() const { return state_ & kChatStatePause; }

void WCFileModel::didEnd(const TransferEnd& end) {
  if (end.answer && !(state_ & kChatStateFileTransmited)) notifyFailWithAck(end.answer);
}
