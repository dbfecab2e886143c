#include "transfer/avatars/avatar_service.h"

#include "api/accountx.h"
#include "api/shell.h"
#include "directory/domain.h"
#include "directory/person.h"
#include "platform/base/notification_center.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"

void AvatarService::didSearchAvatar(const QString& domain, const QHash<qint64, qint64>& times) {
  accountStore().save(
      [&](SaveContext& save) {
        auto* organisation = save.first<Domain>({"name = %@", domain});
        for (auto* person : save.find<Person>({"personId in %@", times.keys()})) {
          const auto time = double(times[person->personId()]);
          person->setSAvatarTime(time);
          if (organisation && organisation->avatarTime() < time) organisation->setAvatarTime(time);
        }
      },
      [](const SaveResult&) { Shell::shared()->reloadAllVc(); });
}

void AvatarService::didSaveAvatar(qint64 avatarId, qint64 time) {
  accountStore().save(
      [&](SaveContext& save) {
        auto* person = save.first<Person>({"personId = %lld", avatarId});
        if (!person) return;
        // 0 means that there is none yet.
        person->setLAvatarTime(time == 0 ? 1 : double(time));
        // Whatever a search has told, the server has none newer to give: it would be fetched without end.
        person->setSAvatarTime(person->lAvatarTime());
      },
      [avatarId](const SaveResult&) {
        Shell::shared()->reloadPerson(avatarId);
        if (avatarId == Accountx::currentAccount()->personId())
          postNotification(kSelfAvatarDownloadSucc, avatarId);
      });
}
