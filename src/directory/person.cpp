#include "directory/person.h"

#include "api/accountx.h"
#include "api/singleton_object.h"
#include "directory/card_requests.h"
#include "directory/department.h"
#include "directory/domain.h"
#include "directory/my_group.h"
#include "directory/own_person.h"
#include "platform/base/thread_manager.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/save_context.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "store/conversations/public_group_chat.h"
#include "utilities/files.h"
#include "utilities/images.h"
#include "utilities/pinyin.h"
#include "utilities/text.h"

#include <algorithm>
#include <limits>

namespace {

// Sorts by what a function gives for each person, asked once.
template <class KeyOf>
QList<Person*> sortedBy(const QList<Person*>& persons, KeyOf keyOf) {
  using Key = std::invoke_result_t<KeyOf, Person*>;
  std::vector<std::pair<Key, Person*>> entries;
  entries.reserve(size_t(persons.size()));
  for (auto* person : persons) entries.emplace_back(keyOf(person), person);
  std::stable_sort(entries.begin(), entries.end(), [](auto& a, auto& b) { return a.first < b.first; });
  QList<Person*> sorted;
  sorted.reserve(persons.size());
  for (auto& entry : entries) sorted.append(entry.second);
  return sorted;
}

// The case decides only between names that are equal without it.
struct NameKey {
  explicit NameKey(const QString& name) : letters(pinyin::lettersOf(name)), folded(letters.toCaseFolded()) {}
  bool operator<(const NameKey& other) const {
    const int order = folded.compare(other.folded);
    return order != 0 ? order < 0 : letters < other.letters;
  }
  QString letters;
  QString folded;
};

QString pictureOfPerson(const char* folder, qint64 personId) {
  return Accountx::currentAccount()->accountPath() + '/' + folder + '/' + QString::number(personId) + ".png";
}

}  // namespace

// What is stored, and what is made of it

QString Person::name() const { return storedName(); }

void Person::setName(const QString& name) {
  setStoredName(name);
  setIndexTitle(QString(pinyin::firstLetterOf(name)).toUpper());
}

qint16 Person::personState() const {
  const qint16 stored = storedPersonState();
  const auto* node = isUser() ? nullptr : holder();
  return node ? qint16(stored | (node->state() & (kStateNoChat | kStateNoFiles))) : stored;
}

qint16 Person::state() const {
  if (!isUser()) return 3;
  // What the server last told of the user's presence may not be stored yet.
  const auto heard = qint16(SingletonObject::getStateWithId(personId()).value_or(0));
  return heard != 0 ? heard : storedState();
}

void Person::setState(const qint16& state) {
  if (!isUser()) return;
  own_person::notePresence(state, personId());
  setStoredState(state);
}

void Person::didChangeValueForKey(std::string_view key) {
  const bool isInMainContext = &context() == &context().main();
  if (isInMainContext && (key == "isFriend" || key == "personState" || key == "name")) {
    MemberSection::dropAllSortedPersons();
  }
  StoredObject::didChangeValueForKey(key);
}

DirectoryNode* Person::holder() const {
  if (auto* node = department()) return node;
  return domain();
}

bool Person::isUser() const { return personId() == Accountx::currentAccount()->personId(); }

void Person::setIsSelected(bool isSelected) { DirectoryNode::updateFatherNode(holder(), this, isSelected); }

// Persons by their ids

Person* Person::findOrCreateByPersonId(qint64 personId, SaveContext& save) {
  auto* person = save.first<Person>({"personId = %lld", personId});
  return person ? person : createDefaultPersonWithId(personId, save);
}

QList<Person*> Person::findOrCreateWithIds(const QList<quint32>& personIds, SaveContext& save) {
  auto persons = save.find<Person>({"personId in %@", personIds});
  QSet<qint64> known;
  for (auto* person : persons) known.insert(person->personId());
  for (const quint32 id : personIds) {
    if (known.contains(id)) continue;
    known.insert(id);
    persons.append(defaultPersonWithId(id, save));
  }
  return persons;
}

Person* Person::createDefaultPersonWithId(qint64 personId, SaveContext& save) {
  auto* person = save.create<Person>();
  person->setPersonId(personId);
  person->setAccount("");
  person->setName(QString::number(personId));
  person->setHeadPic("0");
  person->setPersonState(kStateDeleted);
  person->setRemark("");
  return person;
}

Person* Person::defaultPersonWithId(qint64 personId, SaveContext& save) {
  auto* person = createDefaultPersonWithId(personId, save);
  card_requests::ask(personId);
  return person;
}

// Who it is

bool Person::isCurrentPerson() const {
  const auto account = Accountx::currentAccount();
  switch (account->serverMode()) {
    case 1:
      return account->name() == this->account();
    case 2:
      return account->account() == this->account();
    default:
      return false;
  }
}

bool Person::isFriendForOrgMode() const {
  if (Accountx::currentAccount()->mode() == 1 || isFriend()) return true;
  const auto* node = holder();
  return node && (node->state() & (kStateOpen | kStateGranted)) == (kStateOpen | kStateGranted);
}

bool Person::isManualFriend() const {
  if (isUser() || personState() & kStateDeleted || Accountx::currentAccount()->mode() != 2 || !isFriend()) {
    return false;
  }
  const auto* node = holder();
  return node && !(node->state() & kStateGranted);
}

QString Person::departmentString() const {
  const auto* top = department();
  if (!top && domain() && !domain()->showName().isEmpty() && context().count<Domain>() >= 2) {
    return domain()->showName();
  }
  if (!top) return "";
  QString path = top->name();
  while (const auto* parent = top->parentDepartment()) {
    top = parent;
    path.prepend(top->name() + " -> ");
  }
  const auto* domain = top->domain();
  const bool isForeign =
      domain && !domain->showName().isEmpty() && top->domainName() != Accountx::currentDomain();
  return isForeign ? domain->showName() + " -> " + path : path;
}

QString Person::lastDeptString() const {
  if (department()) return department()->name();
  if (domain() && !domain()->showName().isEmpty()) return domain()->showName();
  if (Accountx::currentAccount()->serverMode() == 2) return "";
  return domain() ? domain()->name() : QString();
}

// Pictures

std::shared_ptr<ImageView> Person::statusImageView() const {
  const qint16 state = this->state();
  if (SingletonObject::getWNetWorkStatus() == 0 || (state != 1 && state != 2)) return nullptr;
  const Image picture = images::pngImageNamed(state == 1 ? "status_leave.png" : "status_phone.png");
  auto view = std::make_shared<ImageView>(picture);
  if (state == 1) view->setFrame({QPointF(), picture.size() * 6 / 7});
  return view;
}

Image Person::originalAvatar() const {
  Image picture;
  if (headPic() != "10000") {
    picture = images::pngImageNamed("header/" + headPic() + ".png");
  } else {
    const QString path = pictureOfPerson("head", personId());
    picture = images::cacheImageAndWaitWithIdentifier(path, {});
    // A home that was restored from a backup may lack its pictures.
    const bool isLost = picture.isNull() && !files::fileExist(path);
    const bool isOutdated = sAvatarTime() > lAvatarTime() || sAvatarTime() == 0 || isLost;
    const bool mayFetch =
        SingletonObject::getWNetWorkStatus() == 1 || UserDefaults::standard().flag("kAutoRecvPerPic");
    if (isOutdated && mayFetch && fetchAvatar) {
      ThreadManager::executeInBackgroundWithBlock(
          [fetch = fetchAvatar, domain = domainName(), id = personId()] { fetch(domain, id); });
    }
  }
  return picture.isNull() ? images::pngImageNamed(defaultAvatarName()) : picture;
}

Image Person::dongTaiHeaderImg() const {
  if (text::isNullString(dongTaiBackImg())) return {};
  return images::read(pictureOfPerson("circle/headerImage", personId()),
                      int(Phone::shared().applicationFrame().width()));
}

// Groups

qint64 Person::publicGroupStateInGroupChat(const PublicGroupChat* chat) const {
  if (!chat) return 3;
  if (chat->creater() && chat->creater()->personId() == personId()) return 1;
  return isPersonInArray(this, chat->admins()) ? 2 : 3;
}

QString Person::groupLevelStringInGroupChat(const PublicGroupChat* chat) const {
  const qint64 level = publicGroupStateInGroupChat(chat);
  const QString title = level == 1 ? "群主" : level == 2 ? "管理员" : "";
  if (!isUser()) return title;
  return title.isEmpty() ? "我" : "我、" + title;
}

QList<MyGroup*> Person::getMyGroups() const { return context().find<MyGroup>({"members CONTAINS %@", this}); }

QList<PublicGroupChat*> Person::pubilcGroups() const {
  return context().find<PublicGroupChat>(
      {"chatState = %d AND partners CONTAINS %@", PublicGroupChat::kMember, this});
}

// Lists

QList<Person*> Person::sortPersonArrayNoSelfFirst(const QList<Person*>& persons) {
  return sortedBy(persons, [](Person* person) { return NameKey(person->name()); });
}

QList<Person*> Person::sortPersonArray(const QList<Person*>& persons) {
  auto sorted = sortPersonArrayNoSelfFirst(persons);
  const auto user = std::find_if(sorted.begin(), sorted.end(), [](Person* each) { return each->isUser(); });
  if (user != sorted.end()) std::rotate(sorted.begin(), user, user + 1);
  return sorted;
}

QList<Person*> Person::sortPersonArray(const QList<Person*>& persons, const PublicGroupChat* chat) {
  return sortedBy(sortPersonArrayNoSelfFirst(persons),
                  [chat](Person* person) { return person->publicGroupStateInGroupChat(chat); });
}

QList<Person*> Person::sortPersonArray(const QList<Person*>& persons, const QString& searchText) {
  const auto placeIn = [&searchText](const QString& text) {
    const auto place = text.indexOf(searchText);
    return place < 0 ? std::numeric_limits<qsizetype>::max() : place;
  };
  return sortedBy(persons, [&](Person* person) {
    const auto inName = placeIn(person->name());
    // The account counts only for those whose name hasn't got the text.
    const bool isNamed = inName != std::numeric_limits<qsizetype>::max();
    return std::tuple(-person->state(), inName, isNamed ? 0 : placeIn(person->account()));
  });
}

qint64 Person::numOfAllOnLinePerson(const QList<Person*>& persons) {
  if (SingletonObject::getWNetWorkStatus() == 0) return 0;
  return std::count_if(persons.begin(), persons.end(), [](Person* person) { return person->isOnline(); });
}

bool Person::isPersonInArray(const Person* person, const QList<Person*>& persons) {
  return person && std::any_of(persons.begin(), persons.end(),
                               [id = person->personId()](Person* each) { return each->personId() == id; });
}

QString Person::getComponentsOfArray(const QList<Person*>& persons, std::string_view key,
                                     const QString& separator) {
  QStringList values;
  for (auto* person : persons) values.append(person->valueForKey(key).text());
  return values.join(separator);
}
