#include "transfer/received_file.h"

#include "platform/base/files.h"
#include "platform/objects/save_context.h"
#include "store/conversations/base_chat.h"
#include "transfer/file_places.h"
#include "transfer/file_translation.h"
#include "utilities/files.h"

namespace {

using file_places::numbered;

bool isTaken(const FileTranslation& file, SaveContext& save) {
  // A file that is still to be fetched has its place already.
  return files::fileExist(file.absolutePath()) || file_places::crossesPartial(file, file.filePath()) ||
         save.count<FileTranslation>({"filePath = %@ and self != %@", file.filePath(), &file}) > 0;
}

void choosePath(FileTranslation& file, SaveContext& save) {
  const QString folder = file.fileDir() + '/';
  // What is shown keeps its name, but no name leads out of the folder.
  const QString name = files::safeFileName(file.name());
  auto* last =
      save.first<FileTranslation>({"name = %@ and type = %@ and self != %@", file.name(), file.type(), &file},
                                  Sort::descending("duplicateTag"));
  int number = last ? last->duplicateTag() + 1 : 0;
  file.setFilePath(folder + numbered(name, number));
  while (isTaken(file, save)) file.setFilePath(folder + numbered(name, ++number));
  file.setDuplicateTag(number);
}

}  // namespace

BaseChat* ReceivedFile::addTo(ReceivedMessage& message, SaveContext& save) const {
  auto* chat = message.add("");
  auto* file = save.create<FileTranslation>();
  file->setType("file");
  file->setFileId(fileId);
  file->setName(name.mid(name.lastIndexOf('\\') + 1));
  file->setSize(size);
  file->setUnRead(true);
  choosePath(*file, save);
  file->setChat(chat);
  // The conversation shows it as well, by a row of its own.
  if (message.isLatest()) file->copy(save)->setChat(message.conversation());
  return chat;
}
