#include "feed/models/model.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/objects/object_context.h"
#include "platform/views/tree/phone.h"
#include "store/account/account_store.h"

namespace {

// As they were first given out since the models were last forgotten.
QHash<qint64, QString> shownNames;

}  // namespace

ObjectCache& Model::circleModleCache() {
  constexpr int kMostModels = 600;
  static auto* cache = new ObjectCache(kMostModels);  // its laid-out texts must not outlive the fonts
  return *cache;
}

QString Model::identifierWithId(const char* className, qint64 id) {
  return QLatin1StringView(className) + '-' + Accountx::currentAccount()->account() + '-' +
         QString::number(id);
}

void Model::forgetAll() {
  circleModleCache().removeAllObjects();
  shownNames.clear();
  ++generation_;
}

Person* Model::personWithId(qint64 personId) {
  return accountStore().main().first<Person>({"personId = %lld", personId});
}

QString Model::nameOf(qint64 personId) {
  const Person* person = personWithId(personId);
  const QString name = person ? person->name() : QString();
  if (!shownNames.contains(personId)) shownNames.insert(personId, name);
  return name;
}

void Model::followNames() {
  const auto isCurrent = [](const auto& shown) { return shown.second == nameOf(shown.first); };
  if (!std::ranges::all_of(shownNames.asKeyValueRange(), isCurrent)) forgetAll();
}

double Model::screenWidth() { return Phone::shared().size.width(); }
