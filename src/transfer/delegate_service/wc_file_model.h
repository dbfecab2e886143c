#pragma once

#include "transfer/engine/transfer_file.h"

// A file of the delegate-based service: all that is known of it stands here, and nothing in the store. The
// plain members are set before it is handed on; offset, size and state are for any thread.
class WCFileModel final : public TransferFile {
 public:
  enum Type : qint32 {
    kFile = 1,
    kVisitorCommonFile = 7,
    kVisitorFile = 8,
    kImage = 1001,
    kAudio = 1003,
    kTarniImage = 1009,
    kVisitorAttach = 1010,
  };
  enum PictureKind : qint32 { kNoPicture = 0, kPicture = 1, kThumb = 2, kTarniPicture = 9 };

  explicit WCFileModel(qint64 fileId) : fileId_(fileId) {}

  qint64 senderId = 0;
  QList<quint32> recverIds;
  QString absoluteFilePath;
  QString thumbFilePath;
  qint32 type = 0;
  qint32 kType = kNoPicture;
  QString username;
  QString password;
  quint32 mVersion = 0;
  quint16 mSourcetype = 0;
  quint16 mSystemType = 0;

  qint64 fileId() const override { return fileId_; }
  // The same id, and the same paths as far as this one has them.
  bool isEqual(const TransferFile& other) const override;
  QString realPath() const { return kType == kThumb ? thumbFilePath : absoluteFilePath; }
  QString tmpFilePath() const;

  qint64 size() const { return size_; }
  void setSize(qint64 size) { size_ = size; }
  qint64 offset() const { return offset_; }
  // No further than the size. Reports the progress.
  void setOffset(qint64 offset);
  quint64 state() const { return state_; }
  void setState(quint64 state);

  // To the delegates of the service, on the main thread; the caller waits. A change of state is reported
  // once.
  void notifyDidChangeState();
  void notifyDidChangeProcess(double process);
  void notifyFailWithAck(const std::shared_ptr<Parser>& answer);

 private:
  bool hasNetwork() const override;
  std::optional<FileFacts> facts(Way way) override;
  bool change(const Change& change) override;
  bool didMove(qint64 position, qint64 size) override;
  bool isPaused() const override;
  void didEnd(const TransferEnd& end) override;

  const qint64 fileId_;
  std::atomic<qint64> size_{0};
  std::atomic<qint64> offset_{0};
  std::atomic<quint64> state_{0};
  std::atomic<bool> needNotifyState_{false};
};
