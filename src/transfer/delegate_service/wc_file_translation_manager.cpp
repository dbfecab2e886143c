#include "transfer/delegate_service/wc_file_translation_manager.h"

#include "platform/base/thread_manager.h"
#include "protocol/session/session_context.h"
#include "store/conversations/chat_state.h"
#include "transfer/delegate_service/wc_attach_recv_list.h"
#include "transfer/delegate_service/wc_attach_send_list.h"
#include "transfer/delegate_service/wc_download_file_operation.h"
#include "transfer/delegate_service/wc_upload_file_operation.h"
#include "utilities/digests.h"

namespace {

using Manager = WCFileTranslationManager;

QString operationName(const char* kind, qint64 fileId, qint64 senderId, qint32 type, const QString& path) {
  const QString name = QString("%1-%2-%3-%4").arg(kind).arg(fileId).arg(senderId).arg(type);
  return type == WCFileModel::kVisitorCommonFile ? name + '-' + digests::md5(path) : name;
}

OperationQueue& proxyQueue() { return ThreadManager::getInstance().offlineFileQueue(); }

}  // namespace

Manager& Manager::sharedFileManager() {
  static auto* manager = new Manager;  // its operations may outlast main()
  return *manager;
}

void Manager::configFileTranslation(const QString& account, const QString& password, quint16 sourceType,
                                    quint32 version, quint16 system,
                                    std::shared_ptr<WCFileTranslationDelegate> service) {
  serviceDelegate = std::move(service);
  std::lock_guard lock(mutex_);
  login_ = {account, password.toLower(), version, sourceType, system};
}

SessionContext* Manager::wServerContext() const {
  SessionContext* last = nullptr;
  for (SessionContext* context : SessionContext::allContext()) {
    if (context->identifier() == kWServerContext || context->identifier() == kPXWServerContext)
      last = context;
  }
  return last;
}

void Manager::prepareForSend(WCFileModel& model) const {
  std::lock_guard lock(mutex_);
  model.username = login_.userName;
  model.password = login_.password;
  model.mVersion = login_.version;
  model.mSourcetype = login_.sourceType;
  model.mSystemType = login_.systemType;
}

Manager::Model Manager::makeModel(const File& file, qint32 type, qint32 kType,
                                  const QList<quint32>& recverIds) const {
  auto model = std::make_shared<WCFileModel>(file.fileId);
  model->senderId = file.senderId;
  model->recverIds = recverIds;
  model->type = type;
  model->kType = kType;
  (kType == WCFileModel::kThumb ? model->thumbFilePath : model->absoluteFilePath) = file.absoluteFilePath;
  prepareForSend(*model);
  model->setState(file.state);
  model->setSize(file.size);
  model->setOffset(file.offset);
  return model;
}

Manager::Model Manager::fetchAttachment(const File& file, qint32 type, qint32 kType) {
  const Model model = makeModel(file, type, kType, {});
  WCAttachRecvList::getInstance().push(model);
  return model;
}

Manager::Model Manager::sendAttachment(const File& file, qint32 type, const QList<quint32>& recverIds) {
  const Model model = makeModel(file, type, WCFileModel::kNoPicture, recverIds);
  WCAttachSendList::getInstance().push(model);
  return model;
}

template <class Transfer>
Manager::Model Manager::moveByProxy(const File& file, qint32 type, const QList<quint32>& recverIds) {
  const QString name =
      operationName(Transfer::kName, file.fileId, file.senderId, type, file.absoluteFilePath);
  for (;;) {
    const auto running = std::dynamic_pointer_cast<Transfer>(proxyQueue().operationNamed(name));
    if (running && !running->isCancelled()) return running->model();
    const Model model = makeModel(file, type, WCFileModel::kNoPicture, recverIds);
    if (ThreadManager::addOperation(std::make_shared<Transfer>(name, model), proxyQueue())) return model;
  }
}

Manager::Model Manager::downloadImage(const File& file) {
  return fetchAttachment(file, WCFileModel::kImage, WCFileModel::kPicture);
}

Manager::Model Manager::downloadThumbImage(const File& file) {
  return fetchAttachment(file, WCFileModel::kImage, WCFileModel::kThumb);
}

Manager::Model Manager::downloadTarniImage(const File& file) {
  return fetchAttachment(file, WCFileModel::kTarniImage, WCFileModel::kTarniPicture);
}

Manager::Model Manager::downloadAudio(const File& file) {
  return fetchAttachment(file, WCFileModel::kAudio, WCFileModel::kNoPicture);
}

Manager::Model Manager::downloadVisitorAttach(const File& file) {
  return fetchAttachment(file, WCFileModel::kVisitorAttach, WCFileModel::kNoPicture);
}

Manager::Model Manager::uploadImage(const File& file, const QList<quint32>& recverIds) {
  return sendAttachment(file, WCFileModel::kImage, recverIds);
}

Manager::Model Manager::uploadAudio(const File& file, const QList<quint32>& recverIds) {
  return sendAttachment(file, WCFileModel::kAudio, recverIds);
}

Manager::Model Manager::uploadVisitorAttach(const File& file, quint32 orgId) {
  return sendAttachment(file, WCFileModel::kVisitorAttach, {orgId});
}

Manager::Model Manager::downloadFile(const File& file, const QList<quint32>& recverIds) {
  return moveByProxy<WCDownloadFileOperation>(file, WCFileModel::kFile, recverIds);
}

Manager::Model Manager::downloadVisitorFile(const File& file, quint32 orgId) {
  return moveByProxy<WCDownloadFileOperation>(file, WCFileModel::kVisitorFile, {orgId});
}

Manager::Model Manager::downloadVisitorCommonFile(const File& file) {
  return moveByProxy<WCDownloadFileOperation>(file, WCFileModel::kVisitorCommonFile, {});
}

Manager::Model Manager::uploadFile(const File& file, const QList<quint32>& recverIds) {
  return moveByProxy<WCUploadFileOperation>(file, WCFileModel::kFile, recverIds);
}

Manager::Model Manager::uploadVisitorFile(const File& file, quint32 orgId) {
  return moveByProxy<WCUploadFileOperation>(file, WCFileModel::kVisitorFile, {orgId});
}

void Manager::cancelFileTransmit(const WCFileModel& model) {
  const bool isUpload = model.state() & kChatStateSend && model.type != WCFileModel::kVisitorCommonFile;
  const QString name = operationName(isUpload ? WCUploadFileOperation::kName : WCDownloadFileOperation::kName,
                                     model.fileId(), model.senderId, model.type, model.absoluteFilePath);
  if (const auto operation = proxyQueue().operationNamed(name)) operation->cancel();
}

void Manager::cancelAllTranslationAndWait(bool wait) {
  auto& queues = ThreadManager::getInstance();
  proxyQueue().cancelAll();
  if (wait) proxyQueue().waitUntilFinished();
  WCAttachRecvList::getInstance().clearControl();
  if (wait) queues.chatAttachSendQueue().waitUntilFinished();
  WCAttachSendList::getInstance().clearControl();
  if (wait) queues.chatAttachRecvQueue().waitUntilFinished();
}
