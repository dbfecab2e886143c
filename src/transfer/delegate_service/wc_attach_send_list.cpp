#include "transfer/delegate_service/wc_attach_send_list.h"

#include "platform/base/thread_manager.h"
#include "transfer/delegate_service/wc_attach_upload_operation.h"

WCAttachSendList& WCAttachSendList::getInstance() {
  static auto* list = new WCAttachSendList;  // its operations may outlast main()
  return *list;
}

WCAttachSendList::WCAttachSendList()
    : list_(ThreadManager::getInstance().chatAttachSendQueue(),
            [](WaitingList& list) { return std::make_shared<WCAttachUploadOperation>(list); }) {}
