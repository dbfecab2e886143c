#pragma once

#include "platform/objects/stored_object.h"
#include "platform/views/tree/image.h"

#include <memory>
#include <QStringList>

struct AttachDownloadOperationDelegate;
class BaseChat;
class Operation;
class OperationQueue;
class SaveContext;

// One file that travels between phone and server.
class FileTranslation : public StoredObject {
  ENTITY(FileTranslation, StoredObject);
  ATTRIBUTE(qint64, fileId, FileId);
  ATTRIBUTE(qint64, sId, SId);  // what a file without a chat belongs to
  ATTRIBUTE(QString, type, Type);
  ATTRIBUTE(QString, name, Name);
  ATTRIBUTE(qint64, size, Size);
  OWN_ATTRIBUTE(qint64, offset, Offset);   // a step forward shows in the message's state
  OWN_ATTRIBUTE(qint64, state, State);     // of the message, where there is one; see ChatState
  ATTRIBUTE(QString, filePath, FilePath);  // below the documents folder
  ATTRIBUTE(QString, thumbFilePath, ThumbFilePath);
  ATTRIBUTE(qint64, width, Width);
  ATTRIBUTE(qint64, height, Height);
  ATTRIBUTE(bool, unRead, UnRead);
  ATTRIBUTE(qint32, duplicateTag, DuplicateTag);  // n of "name(n)", when the name was taken
  TO_ONE(BaseChat, chat, Chat, "fileTranslations");
  INDEX("type,sId");
  INDEX("name");
  INDEX("filePath");
  INDEX("thumbFilePath");

  // Rows for a local file of that type: one, or none without a path.
  static QList<FileTranslation*> fileTranslationSet(const QString& path, SaveContext& save, quint32 fileId,
                                                    const QString& type);
  // A row of its own for the same file, without chat, owner and state.
  FileTranslation* copy(SaveContext& save) const;

  // New ids for files of this phone, each given out once. Any thread.
  static quint32 createFileId() { return getGlobalFileId(1); }
  static QList<quint32> createFileIds(quint32 count);
  // The first of so many.
  static quint32 getGlobalFileId(quint32 count);
  // An id from another of the user's devices, which count by the clock as well. The servers and the receivers
  // know a file by its sender and its id alone: one of two with the same id would be lost to them.
  static void keepClearOf(quint32 fileId);
  // The disk has to know of ids before anybody gets them, which this sees to for so long. A worker.
  static void reserveFileIds();
  static constexpr int kReservedSeconds = 3600;
  // At the program's end: ids that ran ahead of the clock could meet those of the user's other devices.
  static void handBackFileIds();

  // Full paths; null when there is none.
  QString absolutePath() const;
  QString tmpFilePath() const;
  QString absoluteThumbPath() const;
  // The folder, below the documents folder. Offline files have theirs by their extension.
  QString fileDir() const;
  // The icon of such files, by the folder or by the extension.
  Image fileImage() const;
  Image byExtenstionReturnFileImage() const;

  bool isOfflineFile() const;
  bool isCircleFile() const;
  // Whether no other file of the same type and owner is still on its way to the server.
  bool isAllFileUpload() const;
  // What the receiver of a message is told about its files, a text each.
  static QStringList attachinfo(const QList<FileTranslation*>& files);

  // The operation that moves the file is found by its name in a queue of offline files, or of attachments.
  QString operationName() const;
  QString attachOperationName(bool isThumb) const;
  std::shared_ptr<Operation> operation() const;
  void cancelOperation(OperationQueue& queue) const;
  // Cancels the one that is queued and makes a new UploadFileOperation or DownLoadFileOperation, for the
  // caller to add to offline_file_queues::of() it.
  std::shared_ptr<Operation> createOperation() const;
  // Stops the offline file wherever it is on its way; the next operation goes on from there. Main thread.
  void pause() const;
  // Fetches the thumbnail when it is missing and the user is online. Main thread.
  void checkThumbImageDownload(std::weak_ptr<AttachDownloadOperationDelegate> delegate) const;
  // Whether a transfer of any kind holds it, running or waiting.
  bool isOnItsWay() const;

  void willSave() override;

  // The end of the download has been reported.
  bool notifyed = false;
};
