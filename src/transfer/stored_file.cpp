#include "transfer/stored_file.h"

#include "api/accountx.h"
#include "api/shell.h"
#include "api/singleton_object.h"
#include "directory/person.h"
#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "platform/base/main_queue.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "store/receiving/catching_up.h"
#include "transfer/file_translation.h"
#include "utilities/text.h"

namespace {

constexpr double kSaveEvery = 0.15;

}  // namespace

StoredFile::StoredFile(const FileTranslation& row)
    : account_(Accountx::currentAccount()), rowId_(row.objectID()), fileId_(row.fileId()) {}

FileTranslation* StoredFile::translation() const {
  return accountStore().main().object<FileTranslation>(rowId_);
}

bool StoredFile::hasNetwork() const { return SingletonObject::getWNetWorkStatus() != 0 && isSignedIn(); }

bool StoredFile::isSignedIn() const {
  return !account_->account().isEmpty() && Accountx::currentAccount()->account() == account_->account();
}

bool StoredFile::change(const Change& change) {
  bool isThere = false;
  const SaveResult result = accountStore().save([&](SaveContext& save) {
    auto* row = save.object<FileTranslation>(rowId_);
    if (!row) return;
    isThere = true;
    changeRow(*row, change, save);
  });
  return isThere && !result.isFailure();
}

void StoredFile::settle(const Change& change) {
  const auto hasFailed = std::make_shared<bool>(false);
  catching_up::saveSoonerOrLater([self = shared_from_this(), change, hasFailed](SaveContext& save) {
    auto* row = save.object<FileTranslation>(self->rowId_);
    // By then the next try may have begun.
    const bool isLate = std::exchange(*hasFailed, true) && row && row->isOnItsWay();
    if (row && !isLate) self->changeRow(*row, change, save);
  });
}

void StoredFile::changeRow(FileTranslation& row, const Change& change, SaveContext& save) const {
  TransferState state{row.state(), row.offset(), row.size()};
  make(change, state);
  const bool hasFailed = state.has(kChatStateFail) && !(row.state() & kChatStateFail);
  if (state.bits != row.state()) row.setState(state.bits);
  if (hasFailed && row.chat()) row.chat()->listFailure(save);
  if (state.size != row.size()) row.setSize(state.size);
  if (state.offset != row.offset()) row.setOffset(state.offset);
}

bool StoredFile::didMove(qint64 position, qint64 size) {
  const int percent = int(position * 100 / size);
  const double now = Clock::shared().uptime();
  if ((!savedAt_ || now - *savedAt_ >= kSaveEvery) && isWorthSaving(percent)) {
    savedAt_ = now;
    if (!change([&](TransferState& state) { state.offset = position; })) return false;
    didSaveProgress();
  }
  updateProcess(percent);
  return true;
}

FileFacts StoredFile::factsOf(const FileTranslation& row) const {
  return {.login = {.userName = account_->account(), .password = account_->password().toLower()},
          .size = row.size(),
          .path = row.absolutePath(),
          .partialPath = row.tmpFilePath()};
}

QList<quint32> StoredFile::partnersOf(const FileTranslation& row) {
  QList<quint32> ids;
  if (const BaseChat* conversation = row.chat() ? row.chat()->conversation() : nullptr) {
    for (const Person* partner : conversation->partners()) ids.append(quint32(partner->personId()));
  }
  return ids;
}

quint32 StoredFile::senderOf(const FileTranslation& row) {
  return row.chat() && row.chat()->sender() ? quint32(row.chat()->sender()->personId()) : 0;
}

void StoredFile::updateProcess(int percent) {
  if (std::exchange(percent_, percent) == percent) return;
  tell([this, percent](FileTranslation& row) { showProgress(row, percent); });
}

void StoredFile::tell(std::function<void(FileTranslation&)> block) {
  runOnMain([self = shared_from_this(), block = std::move(block)] {
    if (auto* row = self->translation()) block(*row);
  });
}

void StoredFile::showNoRoom() {
  tell([](FileTranslation&) { Shell::shared()->showError(localized("文件未能保存，请检查存储空间！"), 2); });
}

void StoredFile::showTooLarge(qint64 limit) {
  runOnMain([limit] {
    Shell::shared()->showError(localized("文件大小不能超过") + text::getUnitOfSize(quint64(limit)) + "！", 2);
  });
}
