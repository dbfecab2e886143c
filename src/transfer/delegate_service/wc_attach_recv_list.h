#pragma once

#include "transfer/delegate_service/wc_file_model.h"
#include "transfer/engine/waiting_list.h"

// The downloads of the delegate-based service from the attachment server. A picture and its thumbnail can
// wait side by side. Any thread.
class WCAttachRecvList {
 public:
  using Model = std::shared_ptr<WCFileModel>;

  static WCAttachRecvList& getInstance();

  void push(const Model& model) { list_.push(model); }
  Model pop() { return std::static_pointer_cast<WCFileModel>(list_.pop()); }
  void retry(const Model& model) { list_.retry(model); }

  // Both give the cancelled operation when the file was being fetched.
  std::shared_ptr<Operation> removeOneWithFileId(qint64 fileId) {
    return list_.remove(WaitingList::withId(fileId));
  }
  std::shared_ptr<Operation> removeFileModel(const WCFileModel& model);

  Model downloadingOrWaitingWithFileId(qint64 fileId, const QString& absolutePath, bool thumb) const;
  // Without `thumb`, any model of that id.
  Model downloadingOrWaiting(qint64 fileId, bool thumb) const;
  bool isEmpty() const { return list_.isEmpty(); }
  void clearControl() { list_.clear(); }

 private:
  WCAttachRecvList();

  WaitingList list_;
};
