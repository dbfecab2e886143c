#include "store/receiving/catching_up.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/shell.h"
#include "directory/person.h"
#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "platform/base/notification_center.h"
#include "platform/base/timer.h"
#include "platform/objects/save_context.h"
#include "platform/objects/save_failure.h"
#include "store/account/account_store.h"
#include "store/account/db_manager.h"
#include "utilities/files.h"

#include <algorithm>

namespace {

constexpr double kPause = 3;
constexpr double kLongestPause = 30;
constexpr double kSilence = 600;  // until the user is told once more

int messageRounds = 0;

// Else the next login asks for everything.
bool isOnline() {
  const Person* own = Accountx::currentAccount()->person();
  return own && own->isOnline();
}

// Answers that can't be stored either start the next round. Main thread.
class Rounds {
 public:
  void saveDidFail() {
    const double now = Clock::shared().uptime();
    if (!messages_.isRunning()) {
      messages_ = Timer::once(kPause, [] {
        ++messageRounds;
        if (isOnline()) CommManager::messageListSync();
      });
    }
    if (all_.isRunning()) return;
    const bool isLasting = now < quietAt_;
    if (isLasting) {  // asking again hasn't helped
      tellUser(now);
      if (files::hasRoom()) DbManager::suspectStore(*Accountx::currentAccount());
    }
    // The whole directory may be among it: the longer the trouble lasts, the rarer it is asked for.
    pause_ = isLasting ? std::min(2 * pause_, kLongestPause) : kPause;
    quietAt_ = now + pause_ + kLongestPause;
    all_ = Timer::once(pause_, [] {
      if (isOnline()) CommManager::requestForRefreshForLogin(false);
    });
  }

 private:
  // Nothing else shows that messages are missing.
  void tellUser(double now) {
    if (now < silentUntil_ || !Shell::shared()->isActive()) return;
    silentUntil_ = now + kSilence;
    Shell::shared()->showError(catching_up::refusal(), 2);
  }

  Timer messages_, all_;
  double pause_ = kPause;
  double quietAt_ = 0;
  double silentUntil_ = 0;
  const Observation failures_ =
      observe(kSaveDidFailNotification, [this](const Notification&) { saveDidFail(); });
};

void saveLaterInOpening(quint32 opening, const ObjectStore::SaveBlock& block,
                        const ObjectStore::Completion& completion) {
  if (opening == 0 || accountStore().opening() != opening) return;
  accountStore().saveLater(block, [=](const SaveResult& result) {
    if (result.isFailure()) {
      runAfter(kPause, forThisAccount([=] { saveLaterInOpening(opening, block, completion); }));
    } else if (completion) {
      completion(result);
    }
  });
}

}  // namespace

void catching_up::prepare() {
  [[maybe_unused]] static auto* rounds = new Rounds;  // its timers end with the process
}

int catching_up::rounds() { return messageRounds; }

QString catching_up::refusal() {
  return localized(files::hasRoom() ? "消息未能保存，本机数据无法写入！" : "消息未能保存，请检查存储空间！");
}

void catching_up::saveSoonerOrLater(std::function<void(SaveContext&)> block, std::function<void()> didSave) {
  const quint32 opening = accountStore().opening();
  if (opening == 0) return;
  const SaveResult result = accountStore().save(block);
  if (result.saved && didSave) runOnMain(didSave);
  if (!result.isFailure()) return;
  runAfter(kPause, forThisAccount([=] {
             saveLaterInOpening(opening, block, [didSave](const SaveResult& later) {
               if (later.saved && didSave) didSave();
             });
           }));
}

void catching_up::saveLater(ObjectStore::SaveBlock block, ObjectStore::Completion completion) {
  saveLaterInOpening(accountStore().opening(), block, completion);
}
