#pragma once

#include "transfer/engine/waiting_list.h"

#include <QHash>

class FileTranslation;

// Tells the open chat how far the file of a message has gone up. The object is the main context's
// FileTranslation*, "process" the percentage.
inline const QString kAttachUploadProcessNotification = "kAttachUploadProcessNotification";

// The uploads to the attachment server. A file that is on its way already is not sent twice. Any thread; the
// rows may be of any context.
//
//   ChatAttachSendList::getInstance().push(*file, [](FileTranslation* file, bool isUp) { ... });
class ChatAttachSendList {
 public:
  // Main thread, once for each file that ends: after the server's closing answer, or when it has failed. Not
  // for one that the user has paused or removed, or that was up before.
  using Complete = std::function<void(FileTranslation* file, bool success)>;

  static ChatAttachSendList& getInstance();

  // The files of one post share their block, which stays until it is deleted.
  void push(const FileTranslation& file, Complete complete = {});
  Complete completeBlockWithFile(const FileTranslation& file) const;
  void deleteCompleteBlockWithFile(const FileTranslation& file);

  // Gives the cancelled operation, to wait for, when the file was being sent.
  std::shared_ptr<Operation> removeOneWithFileId(qint64 fileId) {
    return list_.remove(WaitingList::withId(fileId));
  }
  bool uploadingOrWaiting(qint64 fileId) const { return list_.find(WaitingList::withId(fileId)) != nullptr; }
  bool isEmpty() const { return list_.isEmpty(); }
  // All of them stop: those of messages fail, the others set out again while their user is signed in. Not
  // inside a save.
  void clearControl();
  void retry(const WaitingList::File& file) { list_.retry(file); }

 private:
  ChatAttachSendList();

  WaitingList list_;
  mutable std::mutex mutex_;
  QHash<QString, Complete> completeBlockDic_;
};
