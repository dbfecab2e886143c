#pragma once

#include "platform/base/queue.h"

#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <QByteArray>
#include <QString>
#include <vector>

// Where secrets outlive the program: one piece of data, read once and replaced whole. Both calls are made on
// the main thread and answer there later.
class SecretStore {
 public:
  enum class Result { kFound, kEmpty, kFailed };

  virtual ~SecretStore() = default;
  virtual void read(std::function<void(Result, const QByteArray&)> answer) = 0;
  virtual void write(const QByteArray& data, std::function<void(bool)> answer) = 0;
};

// Passwords and the lock pattern, by service and key. They are answered from memory, from any thread, without
// ever waiting; changes go to the desktop's secret service behind the caller's back. Without one, or when the
// user refuses it, secrets last until the program ends.
class Keychain {
 public:
  static Keychain& shared();
  explicit Keychain(std::unique_ptr<SecretStore> store);

  // Starts reading what is stored. Main thread, once, at the start of the program.
  void load();
  // Runs the block on the main thread as soon as load() has ended, well or badly.
  void whenLoaded(Queue::Block block);

  // Null when there is none, and for stored entries before they are loaded.
  QString text(const QString& service, const QString& key) const;
  // Whether a missing text is known to be missing. The stored entries may not have come yet, or the secret
  // service may be locked or away.
  bool knowsAll() const;
  // An entry set before the stored ones are loaded holds against them.
  void setText(const QString& service, const QString& key, const QString& text);
  void remove(const QString& service, const QString& key);

 private:
  using Name = std::pair<QString, QString>;
  using Entries = std::map<Name, QString>;
  enum class State { kUnread, kUsable, kMemoryOnly };

  void change(const Name& name, std::optional<QString> text);
  void didRead(SecretStore::Result result, const QByteArray& data);
  void write();
  static QByteArray encoded(const Entries& entries);

  const std::unique_ptr<SecretStore> store_;
  mutable std::mutex mutex_;
  Entries entries_;
  std::map<Name, std::optional<QString>> early_;  // changes made before the stored entries are known
  State state_ = State::kUnread;
  bool isWriteQueued_ = false;
  // Main thread only.
  Entries stored_;  // what the secret service holds
  bool isLoaded_ = false;
  bool isWriting_ = false;
  std::vector<Queue::Block> waiting_;
};
