#pragma once

#include "platform/objects/stored_object.h"

class BaseChat;

// One file that travels between phone and server.
class FileTranslation : public StoredObject {
  ENTITY(FileTranslation, StoredObject);
  ATTRIBUTE(qint64, fileId, FileId);
  ATTRIBUTE(qint64, sId, SId);  // what a file without a chat belongs to
  ATTRIBUTE(QString, type, Type);
  ATTRIBUTE(QString, name, Name);
  ATTRIBUTE(qint64, size, Size);
  ATTRIBUTE(qint64, offset, Offset);
  OWN_ATTRIBUTE(qint64, state, State);
  ATTRIBUTE(QString, filePath, FilePath);  // below the documents folder
  ATTRIBUTE(QString, thumbFilePath, ThumbFilePath);
  ATTRIBUTE(qint64, width, Width);
  ATTRIBUTE(qint64, height, Height);
  ATTRIBUTE(bool, unRead, UnRead);
  ATTRIBUTE(qint32, duplicateTag, DuplicateTag);  // n of "name(n)", when the name was taken
  TO_ONE(BaseChat, chat, Chat, "fileTranslations");
  INDEX("type,sId");
  INDEX("name");

  // The end of the download has been reported.
  bool notifyed = false;
};
