#pragma once

#include "platform/base/timer.h"
#include "platform/views/lists/table_view.h"
#include "transfer/attach_download_operation_delegate.h"

class AffiCheFileTableViewCell;

// The attachments below an announcement, each with a button that fetches or opens it. As high as its rows.
class AfficheAttachmentList : public TableView {
 public:
  static std::shared_ptr<AfficheAttachmentList> withFiles(const QList<FileTranslation*>& files);
  explicit AfficheAttachmentList(const QList<FileTranslation*>& files);

 private:
  void fill(AffiCheFileTableViewCell& cell, FileTranslation& file);
  void fillButton(AffiCheFileTableViewCell& cell, FileTranslation& file);
  void showStates();
  void watch();

  const QList<FileTranslation*> files_;
  TableDataSource rows_;
  AttachDownloadOperationDelegate download_;
  Timer watching_;  // a download that breaks off tells nobody
};
