#include "settings/profile/own_card.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/services/other_service.h"
#include "directory/contact_info.h"
#include "directory/person.h"
#include "directory/records/people/contact_select_single_result.h"
#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "platform/base/notification_center.h"
#include "platform/base/thread_manager.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "ui_kit/status/pending_request.h"
#include "utilities/files.h"
#include "utilities/images.h"

#include <deque>
#include <vector>

namespace own_card {
namespace {

constexpr QSizeF kAvatarSize{60, 60};
const QString kOwnPicture = "10000";
constexpr double kLatestCard = 60;  // seconds

struct Place {
  const char* key;
  bool isOfCard;  // else of the person
};
// By Field.
constexpr Place kPlaces[] = {{"sex", true}, {"post", true},  {"remark", false}, {"mobile", true},
                             {"tel", true}, {"email", true}, {"headPic", false}};

struct Change {
  int number;
  Accountx::Ptr account;
  Field field;
  QString value;
  Done done;
  QString former = {};  // what it took the place of
  double acceptedAt = 0;
};
// The first one is on its way.
std::deque<Change> changes;
std::vector<Change> accepted;  // the latest ones

void store(const Change& change) {
  accountStore().save([&](SaveContext& save) {
    Person* person = change.account->personIn(save);
    ContactInfo* card = person ? person->contactInfo() : nullptr;
    if (!card) return;
    switch (change.field) {
      case Field::kSex:
        return card->setSex(change.value.toShort());
      case Field::kPost:
        return card->setPost(change.value);
      case Field::kMobile:
        return card->setMobile(change.value);
      case Field::kTel:
        return card->setTel(change.value);
      case Field::kEmail:
        return card->setEmail(change.value);
      case Field::kRemark:
        return person->setRemark(change.value);
      case Field::kHeadPic:
        return person->setHeadPic(change.value);
    }
  });
}

bool isSignedIn(const Accountx::Ptr& account) { return account == Accountx::currentAccount(); }

void tellFailure(const Accountx::Ptr& account) {
  if (!isSignedIn(account)) return;
  HPProgressHUD::showErrorWithStatus(
      localized(files::hasRoom() ? "连接服务器失败！" : "修改未能保存，请检查存储空间！"), 2);
}

void sendFirst();

// Nothing happens when it has been given up meanwhile.
void end(int number, bool isAccepted) {
  if (changes.empty() || changes.front().number != number) return;
  const Change change = std::move(changes.front());
  changes.pop_front();
  const bool succeeded = isAccepted && isSignedIn(change.account);
  if (succeeded) {
    store(change);
    accepted.push_back(change);
    accepted.back().acceptedAt = Clock::shared().uptime();
    postNotification(kChanged);
  } else {
    tellFailure(change.account);
  }
  if (!changes.empty()) sendFirst();
  change.done(succeeded);
}

// A card that has set out before the server took a change may arrive after that, and would take it back. One
// that shows neither the change nor what was there before it is newer: another device has changed it since.
void storeAgain(const Accountx::Ptr& account) {
  const double now = Clock::shared().uptime();
  std::erase_if(accepted, [=](const Change& earlier) {
    return earlier.account != account || now - earlier.acceptedAt > kLatestCard;
  });
  for (const Change& earlier : accepted) {
    if (value(earlier.field) == earlier.former) store(earlier);
  }
}

void sendCard(int number) {
  if (changes.empty() || changes.front().number != number) return;
  Change& change = changes.front();
  if (!isSignedIn(change.account)) return end(number, false);
  storeAgain(change.account);
  change.former = value(change.field);
  const Place& place = kPlaces[int(change.field)];
  CommManager::updateContactInfo(
      change.value, place.key, place.isOfCard ? "contactInfo" : "", [=](auto&&...) { end(number, true); },
      [=] { end(number, false); });
}

// The rest of the card may have changed on another device, and would be taken back: it is fetched first, and
// has to be kept.
void sendFirst() {
  const Change& change = changes.front();
  const int number = change.number;
  if (!isSignedIn(change.account) || !files::hasRoom()) return end(number, false);
  static auto& card = *new PendingRequest;  // for the whole run, whatever screen has asked
  const qint64 own = change.account->personId();
  card.cancel();
  card.awaitRecord<ContactSelectSingleResult>(
      0, [own](const auto& answer) { return answer.person_id.toLongLong() == own; },
      [number](const auto&) { sendCard(number); },
      {PendingRequest::Progress::kNone, [number] { end(number, false); }});
  CommManager::getContactInfoWithPersonId(own);
}

void keepAvatar(const Accountx& account, const QImage& picture) {
  const QString id = QString::number(account.personId());
  const QString path = account.absoluteFilePathWithKFolder("head") + '/' + id + ".png";
  // One after the other, so that the newest stays.
  ThreadManager::executeInBackgroundWithBlock(
      [picture, path] { files::writeAtomically(path, images::jpegAtQuality(picture, 1)); },
      ThreadManager::getInstance().serialOperQueue(), [id] { postNotification(kAccountHeaderImage, id); });
}

}  // namespace

QString value(Field field) {
  const Place& place = kPlaces[int(field)];
  const Person* person = Accountx::currentAccount()->person();
  const StoredObject* holder = person;
  if (person && place.isOfCard) holder = person->contactInfo();
  return holder ? holder->valueForKey(place.key).text() : QString();
}

void change(Field field, const QString& value, Done done) {
  static int last = 0;
  changes.push_back({++last, Accountx::currentAccount(), field, value, std::move(done)});
  if (changes.size() == 1) return sendFirst();
  // What somebody else has left behind holds up nobody.
  if (!isSignedIn(changes.front().account)) end(changes.front().number, false);
}

void changeAvatar(const QImage& square, Done done) {
  const auto account = Accountx::currentAccount();
  const QImage picture = images::resizeImageWithSize(square, kAvatarSize);
  const auto failed = [=] {
    tellFailure(account);
    done(false);
  };
  const auto uploaded = [=](auto&&...) {
    if (!isSignedIn(account)) return failed();
    change(Field::kHeadPic, kOwnPicture, [=](bool succeeded) {
      if (succeeded) keepAvatar(*account, picture);
      done(succeeded);
    });
  };
  CommManager::updateAvatar(picture, "png", uploaded, failed);
}

}  // namespace own_card
