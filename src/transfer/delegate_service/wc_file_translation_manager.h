#pragma once

#include "transfer/delegate_service/wc_file_model.h"

#include <mutex>

class SessionContext;

// Main thread.
struct WCFileTranslationDelegate {
  std::function<void(WCFileModel& model, quint64 state)> didChangeState;
  std::function<void(WCFileModel& model, float process)> didChangeProcess;  // from 0 to 1
  std::function<void(WCFileModel& model, const std::shared_ptr<Parser>& answer)> failWithAck;
};

// Moves files for callers that keep no rows in the store: they describe a file, get its model, and hear of it
// through two delegates. Pictures, voice notes and visitors' attachments travel by the attachment server,
// files by the file proxy. Any thread.
class WCFileTranslationManager {
 public:
  using Model = std::shared_ptr<WCFileModel>;
  struct File {
    quint32 senderId = 0;
    quint32 fileId = 0;
    QString absoluteFilePath;
    qint64 offset = 0;
    qint64 size = 0;
    quint64 state = 0;  // see ChatState; kChatStateSend marks an upload
  };

  static WCFileTranslationManager& sharedFileManager();

  // Main thread, all three. The screen hears first.
  std::weak_ptr<WCFileTranslationDelegate> uiDelegate;
  std::shared_ptr<WCFileTranslationDelegate> serviceDelegate;
  void configFileTranslation(const QString& account, const QString& password, quint16 sourceType,
                             quint32 version, quint16 system,
                             std::shared_ptr<WCFileTranslationDelegate> service);

  // The session whose id and code the packets carry; null without one.
  SessionContext* wServerContext() const;
  // Gives it the login.
  void prepareForSend(WCFileModel& model) const;

  Model downloadImage(const File& file);
  Model downloadThumbImage(const File& file);
  Model downloadTarniImage(const File& file);
  Model downloadAudio(const File& file);
  Model downloadVisitorAttach(const File& file);
  Model uploadImage(const File& file, const QList<quint32>& recverIds);
  Model uploadAudio(const File& file, const QList<quint32>& recverIds);
  Model uploadVisitorAttach(const File& file, quint32 orgId);

  // Who asks for a file that is on its way gets the model that it has.
  Model downloadFile(const File& file, const QList<quint32>& recverIds);
  Model downloadVisitorFile(const File& file, quint32 orgId);
  Model downloadVisitorCommonFile(const File& file);
  Model uploadFile(const File& file, const QList<quint32>& recverIds);
  Model uploadVisitorFile(const File& file, quint32 orgId);

  // For those of the file proxy; the others are removed from their lists.
  void cancelFileTransmit(const WCFileModel& model);
  // With `wait`, attachments that are going up end first, and nothing runs afterwards.
  void cancelAllTranslationAndWait(bool wait);

 private:
  WCFileTranslationManager() = default;

  Model makeModel(const File& file, qint32 type, qint32 kType, const QList<quint32>& recverIds) const;
  Model fetchAttachment(const File& file, qint32 type, qint32 kType);
  Model sendAttachment(const File& file, qint32 type, const QList<quint32>& recverIds);
  template <class Transfer>
  Model moveByProxy(const File& file, qint32 type, const QList<quint32>& recverIds);

  mutable std::mutex mutex_;
  TransferLogin login_{.version = 0, .sourceType = 0};
};
