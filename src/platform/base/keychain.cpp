#include "platform/base/keychain.h"

#include "platform/base/log.h"
#include "platform/base/main_queue.h"
#include "platform/base/property_list.h"
#include "platform/base/secret_service.h"

Keychain& Keychain::shared() {
  static Keychain* keychain = new Keychain(std::make_unique<SecretService>());
  return *keychain;
}

Keychain::Keychain(std::unique_ptr<SecretStore> store) : store_(std::move(store)) {}

void Keychain::load() {
  store_->read([this](SecretStore::Result result, const QByteArray& data) { didRead(result, data); });
}

void Keychain::whenLoaded(Queue::Block block) {
  runOnMain([this, block = std::move(block)]() mutable {
    if (isLoaded_) {
      block();
    } else {
      waiting_.push_back(std::move(block));
    }
  });
}

QString Keychain::text(const QString& service, const QString& key) const {
  std::lock_guard lock(mutex_);
  const auto found = entries_.find({service, key});
  return found == entries_.end() ? QString() : found->second;
}

bool Keychain::knowsAll() const {
  std::lock_guard lock(mutex_);
  return state_ == State::kUsable;
}

void Keychain::setText(const QString& service, const QString& key, const QString& text) {
  change({service, key}, text);
}

void Keychain::remove(const QString& service, const QString& key) { change({service, key}, std::nullopt); }

void Keychain::change(const Name& name, std::optional<QString> text) {
  std::lock_guard lock(mutex_);
  if (text) {
    entries_[name] = *text;
  } else {
    entries_.erase(name);
  }
  if (state_ == State::kUnread) early_[name] = text;
  if (state_ != State::kUsable || isWriteQueued_) return;
  isWriteQueued_ = true;
  runOnMain([this] { write(); });
}

void Keychain::didRead(SecretStore::Result result, const QByteArray& data) {
  std::optional<QVariant> stored;
  if (result == SecretStore::Result::kFound) {
    stored = property_list::decode(data);
    if (!stored) logError("The stored secrets are damaged");
  }
  {
    std::lock_guard lock(mutex_);
    const QVariantMap services = stored.value_or(QVariant()).toMap();
    for (auto service = services.begin(); service != services.end(); ++service) {
      const QVariantMap texts = service->toMap();
      for (auto text = texts.begin(); text != texts.end(); ++text) {
        const Name name{service.key(), text.key()};
        stored_[name] = text->toString();
        if (!early_.contains(name)) entries_[name] = text->toString();
      }
    }
    // What could not be read must not be written over either.
    state_ = result == SecretStore::Result::kFailed ? State::kMemoryOnly : State::kUsable;
    if (state_ == State::kUsable && !early_.empty()) {
      isWriteQueued_ = true;
      runOnMain([this] { write(); });
    }
    early_.clear();
  }
  isLoaded_ = true;
  for (auto& block : std::exchange(waiting_, {})) block();
}

void Keychain::write() {
  if (isWriting_) return;  // goes on when the present one has ended
  Entries entries;
  {
    std::lock_guard lock(mutex_);
    isWriteQueued_ = false;
    entries = entries_;
  }
  // A write may put a dialog before the user: to unlock the keyring, or to make one.
  if (entries == stored_) return;
  isWriting_ = true;
  store_->write(encoded(entries), [this, entries](bool isWritten) {
    if (isWritten) {
      stored_ = entries;
    } else {
      logWarning("The secret service took no entries; they last until the program ends");
    }
    isWriting_ = false;
    bool isBehind = false;
    {
      std::lock_guard lock(mutex_);
      isBehind = isWriteQueued_;
    }
    if (isBehind) write();
  });
}

QByteArray Keychain::encoded(const Entries& entries) {
  QVariantMap services;
  for (const auto& [name, text] : entries) {
    QVariantMap texts = services.value(name.first).toMap();
    texts.insert(name.second, text);
    services.insert(name.first, texts);
  }
  return property_list::encode(services);
}
