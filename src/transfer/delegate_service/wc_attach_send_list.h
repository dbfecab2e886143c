#pragma once

#include "transfer/delegate_service/wc_file_model.h"
#include "transfer/engine/waiting_list.h"

// The uploads of the delegate-based service to the attachment server. Any thread.
class WCAttachSendList {
 public:
  using Model = std::shared_ptr<WCFileModel>;

  static WCAttachSendList& getInstance();

  void push(const Model& model) { list_.push(model); }
  Model pop() { return std::static_pointer_cast<WCFileModel>(list_.pop()); }
  // Gives the cancelled operation when the file was being sent.
  std::shared_ptr<Operation> removeOneWithFileId(qint64 fileId) {
    return list_.remove(WaitingList::withId(fileId));
  }
  bool uploadingOrWaiting(qint64 fileId) const { return list_.find(WaitingList::withId(fileId)) != nullptr; }
  bool isEmpty() const { return list_.isEmpty(); }
  void clearControl() { list_.clear(); }

 private:
  WCAttachSendList();

  WaitingList list_;
};
