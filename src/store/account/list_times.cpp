#include "store/account/list_times.h"

#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/account/system_setting.h"

quint32 list_times::from(const char* list, double newestStored) {
  const double kept = readStored([list](ObjectContext& context) {
    auto* setting = context.first<SystemSetting>();
    return setting ? setting->valueForKey(list).real() : -1;
  });
  if (kept >= 0) return quint32(kept);
  accountStore().saveLater([list, newestStored](SaveContext& save) { reach(list, newestStored, save); });
  return quint32(newestStored);
}

void list_times::reach(const char* list, double time, SaveContext& save) {
  auto* setting = save.first<SystemSetting>();
  if (setting && setting->valueForKey(list).real() < time) setting->setValueForKey(list, time);
}
