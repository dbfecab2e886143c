#include "transfer/delegate_service/wc_attach_recv_list.h"

#include "platform/base/thread_manager.h"
#include "transfer/delegate_service/wc_attach_download_operation.h"

WCAttachRecvList& WCAttachRecvList::getInstance() {
  static auto* list = new WCAttachRecvList;  // its operations may outlast main()
  return *list;
}

WCAttachRecvList::WCAttachRecvList()
    : list_(ThreadManager::getInstance().chatAttachRecvQueue(),
            [](WaitingList& list) { return std::make_shared<WCAttachDownloadOperation>(list); }) {}

std::shared_ptr<Operation> WCAttachRecvList::removeFileModel(const WCFileModel& model) {
  return list_.remove([&](const TransferFile& file) { return file.isEqual(model); });
}

WCAttachRecvList::Model WCAttachRecvList::downloadingOrWaitingWithFileId(qint64 fileId,
                                                                         const QString& absolutePath,
                                                                         bool thumb) const {
  WCFileModel probe(fileId);
  (thumb ? probe.thumbFilePath : probe.absoluteFilePath) = absolutePath;
  return std::static_pointer_cast<WCFileModel>(
      list_.find([&](const TransferFile& file) { return file.isEqual(probe); }));
}

WCAttachRecvList::Model WCAttachRecvList::downloadingOrWaiting(qint64 fileId, bool thumb) const {
  return std::static_pointer_cast<WCFileModel>(list_.find([&](const TransferFile& file) {
    return file.fileId() == fileId &&
           (!thumb || static_cast<const WCFileModel&>(file).kType == WCFileModel::kThumb);
  }));
}
