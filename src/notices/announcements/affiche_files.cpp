#include "notices/announcements/affiche_files.h"

#include "store/items/affiche.h"
#include "transfer/attachments/chat_attach_recv_list.h"
#include "transfer/file_translation.h"
#include "utilities/files.h"

QList<FileTranslation*> affiche_files::ofType(const Affiche& affiche, const QString& type) {
  QList<FileTranslation*> found = affiche.fileTranslations();
  found.removeIf([&](const FileTranslation* file) { return file->type() != type; });
  std::ranges::sort(found, {}, [](const FileTranslation* file) { return file->objectID().key(); });
  return found;
}

bool affiche_files::isComplete(const FileTranslation& file) {
  return file.offset() == file.size() && files::fileExist(file.absolutePath());
}

bool affiche_files::follow(const FileTranslation& file,
                           const std::weak_ptr<AttachDownloadOperationDelegate>& delegate) {
  const auto entry = ChatAttachRecvList::getInstance().objectForDownloadingOrWaiting(file);
  if (entry) entry->follow(delegate);
  return entry != nullptr;
}
