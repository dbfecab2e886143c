#pragma once

#include "platform/objects/object_id.h"
#include "transfer/engine/transfer_file.h"

class Accountx;
class FileTranslation;
class SaveContext;

// A row of the store on its way, for the account that is signed in when this is made. Its progress is saved a
// few times a second, and told whenever the percentage changes.
class StoredFile : public TransferFile, public std::enable_shared_from_this<StoredFile> {
 public:
  qint64 fileId() const override { return fileId_; }
  const ObjectId& rowId() const { return rowId_; }
  // Main thread; null when the row has gone.
  FileTranslation* translation() const;

  bool hasNetwork() const override;
  bool change(const Change& change) override;
  void settle(const Change& change) override;
  bool didMove(qint64 position, qint64 size) override;
  bool isPaused() const override { return false; }

 protected:
  // The row may be of any context.
  explicit StoredFile(const FileTranslation& row);

  // Login, size and paths.
  FileFacts factsOf(const FileTranslation& row) const;
  // The partners of the conversation that its message stands in.
  static QList<quint32> partnersOf(const FileTranslation& row);
  static quint32 senderOf(const FileTranslation& row);
  bool isSignedIn() const;

  virtual void make(const Change& change, TransferState& state) const { change(state); }
  virtual bool isWorthSaving(int /*percent*/) { return true; }
  virtual void didSaveProgress() {}
  // Main thread.
  virtual void showProgress(FileTranslation& /*row*/, int /*percent*/) {}
  void updateProcess(int percent);
  // Later, on the main thread, if the row is still there.
  void tell(std::function<void(FileTranslation&)> block);
  static void showTooLarge(qint64 limit);
  // For a file that the user has asked for.
  void showNoRoom();

  const std::shared_ptr<Accountx> account_;

 private:
  void changeRow(FileTranslation& row, const Change& change, SaveContext& save) const;

  const ObjectId rowId_;
  const qint64 fileId_;
  std::optional<double> savedAt_;
  int percent_ = -1;
};
