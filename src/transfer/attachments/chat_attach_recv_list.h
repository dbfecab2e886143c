#pragma once

#include "transfer/attachments/chat_attach_object.h"
#include "transfer/engine/waiting_list.h"

// The downloads from the attachment server: pictures, thumbnails, voice notes, videos, the files of
// announcements. A file that is on its way already is not fetched twice. Any thread.
//
//   auto& downloads = ChatAttachRecvList::getInstance();
//   downloads.push(*file, ChatAttachObject::kPicture, delegateOf(this, &Screen::download_));
class ChatAttachRecvList {
 public:
  using Entry = std::shared_ptr<ChatAttachObject>;

  static ChatAttachRecvList& getInstance();

  void push(const Entry& entry) { list_.push(entry); }
  void push(const FileTranslation& file, qint32 type,
            std::weak_ptr<AttachDownloadOperationDelegate> delegate = {}) {
    push(std::make_shared<ChatAttachObject>(file, type, std::move(delegate)));
  }
  void withdraw(const Entry& entry) { list_.withdraw(entry); }
  void postpone(const Entry& entry) { list_.postpone(entry); }
  Entry pop() { return std::static_pointer_cast<ChatAttachObject>(list_.pop()); }
  void retry(const Entry& entry) { list_.retry(entry); }

  // These go by the row, not by its id alone: another sender's file may have the same.
  // Gives the cancelled operation, to wait for, when the file was being fetched.
  std::shared_ptr<Operation> removeOne(const FileTranslation& file) { return list_.remove(sameAs(file)); }
  bool downloadingOrWaiting(const FileTranslation& file) const {
    return objectForDownloadingOrWaiting(file) != nullptr;
  }
  // Whether it runs or waits: a screen that has come back follows the entry.
  Entry objectForDownloadingOrWaiting(const FileTranslation& file) const {
    return std::static_pointer_cast<ChatAttachObject>(list_.find(sameAs(file)));
  }
  bool isEmpty() const { return list_.isEmpty(); }
  // Ends all of them.
  void clearControl();

 private:
  ChatAttachRecvList();
  static WaitingList::Match sameAs(const FileTranslation& file);

  WaitingList list_;
};
