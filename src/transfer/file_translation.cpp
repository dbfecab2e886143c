#include "transfer/file_translation.h"

#include "store/affiche.h"

namespace {

// The message whose transfer state a file shares. An announcement doesn't share its own.
BaseChat* stateOwner(const FileTranslation& file) {
  auto* chat = file.chat();
  return chat && !dynamic_cast<Affiche*>(chat) ? chat : nullptr;
}

}  // namespace

qint64 FileTranslation::state() const {
  auto* chat = stateOwner(*this);
  return chat ? chat->state() : storedState();
}

void FileTranslation::setState(const qint64& state) {
  if (auto* chat = stateOwner(*this)) {
    chat->setState(qint16(state));
  } else {
    setStoredState(state);
  }
}
