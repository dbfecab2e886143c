#include "transfer/received_file.h"

#include "platform/objects/save_context.h"
#include "store/conversations/base_chat.h"
#include "transfer/file_places.h"
#include "transfer/file_translation.h"

BaseChat* ReceivedFile::addTo(ReceivedMessage& message, SaveContext& save) const {
  auto* chat = message.add("");
  auto* file = save.create<FileTranslation>();
  file->setType("file");
  file->setFileId(fileId);
  file->setName(name.mid(name.lastIndexOf('\\') + 1));
  file->setSize(size);
  file->setUnRead(true);
  file_places::takeForReceived(*file, save);
  file->setChat(chat);
  // The conversation shows it as well, by a row of its own.
  if (message.isLatest()) file->copy(save)->setChat(message.conversation());
  return chat;
}
