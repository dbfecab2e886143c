#include "contacts/groups/group_contacts_delegate_object.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/requests/contact_group.h"
#include "api/router.h"
#include "chat/screen/chat_view_controller.h"
#include "contacts/groups/members/partner_list_cell.h"
#include "directory/custom_group.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "platform/objects/live_results.h"
#include "platform/objects/save_context.h"
#include "platform/views/controls/button.h"
#include "platform/views/text/label.h"
#include "store/account/account_store.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/people/chat_right.h"
#include "utilities/images.h"
#include "utilities/theme.h"

namespace {

// The chat is bound to the group at the server, but was never stored here.
GroupChat* storeChatOf(const ContactGroup& group, const QList<Person*>& partners) {
  ObjectId id;
  accountStore().save([&](SaveContext& save) {
    auto* chat = save.create<GroupChat>();
    chat->setChatId(group.chatId);
    chat->setSender(Accountx::currentAccount()->personIn(save));
    chat->setCreater(chat->sender());
    for (const Person* person : partners) chat->addPartners(save.take(person));
    id = chat->objectID();
  });
  return accountStore().main().object<GroupChat>(id);
}

// The server may not have heard that somebody else was asked in, and still give the chat as the group's. Who
// has left the organisation may stand in either list alone.
bool isChatOf(const GroupChat& chat, const QList<Person*>& persons) {
  const auto areIn = [](const QList<Person*>& some, const QList<Person*>& all) {
    return std::ranges::all_of(some, [&all](Person* each) { return all.contains(each); });
  };
  const auto present = filtered(persons, {"(personState & %d) = 0", kStateDeleted});
  return areIn(present, chat.partners()) && areIn(chat.partnersExceptDeleted(), persons);
}

}  // namespace

std::shared_ptr<GroupContactsDelegateObject> GroupContactsDelegateObject::withTableView(
    TableView& table, const std::shared_ptr<LiveList>& groups) {
  const auto source = std::make_shared<GroupContactsDelegateObject>();
  source->takeOver(table, groups);
  return source;
}

GroupContactsDelegateObject::GroupContactsDelegateObject() {
  cellIdentifier = "GroupContactsCell";
  source_.numberOfSections = [this](TableView&) { return collectSections(); };
  source_.numberOfRows = [this](TableView&, int section) {
    return int(sections_[size_t(section)].persons.size());
  };
  source_.objectForRow = [this](TableView&, IndexPath path) { return itemAtIndexPath(path); };
  events_.heightForHeader = [](TableView&, int) { return SectionView::kHeight; };
  events_.viewForHeader = [this](TableView&, int section) {
    return viewForHeader(sections_[size_t(section)].group);
  };
  events_.didSelectRow = [this](TableView& table, IndexPath path) {
    table.deselectRow(path, true);
    if (Person* person = itemAtIndexPath(path)) router::openPersonCard(person);
  };
  sectionDelegateObject_->sectionViewRightButtonPressed = [](SectionView& header) {
    if (auto* group = dynamic_cast<CustomGroup*>(header.deptOrDomain())) openChatOf(*group);
    if (auto* group = dynamic_cast<PublicGroupChat*>(header.deptOrDomain())) router::openChat(group);
  };
  watch_ = StoreWatch({StoreWatch::of<Person>({"name", "remark", "headPic", "personState"})},
                      [this] { reloadInPlace(); });
}

int GroupContactsDelegateObject::collectSections() {
  sections_.clear();
  for (int i = 0; i < frc()->count(); ++i) {
    StoredObject* group = frc()->objectAt(i);
    const auto& members = dynamic_cast<MemberSection&>(*group);
    sections_.push_back({group, members.open ? members.sortedPersons() : QList<Person*>()});
  }
  return int(sections_.size());
}

Person* GroupContactsDelegateObject::itemAtIndexPath(IndexPath path) const {
  return size_t(path.section) < sections_.size() ? sections_[size_t(path.section)].persons.value(path.row)
                                                 : nullptr;
}

void GroupContactsDelegateObject::controllerDidChangeContent(LiveList& frc) {
  reloadInPlace();
  const auto table = tableView();
  if (table && frcDidChangeBlock) frcDidChangeBlock(*table, frc);
}

// Who reads the members of a long group sees them stay while others join.
void GroupContactsDelegateObject::reloadInPlace() {
  const auto table = tableView();
  if (!table) return;
  const std::vector<Section> former = sections_;
  table->reloadAfterMoves([&](IndexPath path) -> std::optional<IndexPath> {
    const Section& before = former[size_t(path.section)];
    const auto now = std::ranges::find(sections_, before.group, &Section::group);
    if (now == sections_.end()) return {};
    const int row = int(now->persons.indexOf(before.persons.value(path.row)));
    return row < 0 ? std::nullopt : std::optional(IndexPath{int(now - sections_.begin()), row});
  });
}

std::shared_ptr<TableViewCell> GroupContactsDelegateObject::configureCell(std::shared_ptr<TableViewCell> used,
                                                                          IndexPath path) {
  Person* person = itemAtIndexPath(path);
  if (!person) return nullptr;
  auto cell = std::dynamic_pointer_cast<PartnerListCell>(used);
  if (!cell) cell = std::make_shared<PartnerListCell>(cellIdentifier, *tableView());
  const auto* publicGroup = dynamic_cast<PublicGroupChat*>(sections_[size_t(path.section)].group);
  cell->setPerson(person);
  cell->setIndent(publicGroup ? 0 : 2);
  cell->setLevel(publicGroup ? person->publicGroupStateInGroupChat(publicGroup) : 0);
  return cell;
}

std::shared_ptr<View> GroupContactsDelegateObject::viewForHeader(StoredObject* group) const {
  const auto& members = dynamic_cast<MemberSection&>(*group);
  const auto* publicGroup = dynamic_cast<PublicGroupChat*>(group);
  const auto header = std::make_shared<SectionView>();
  header->indent = -6;
  header->delegate = sectionDelegateObject_;
  header->setDeptOrDomain(group);
  header->titleLabel()->setText(publicGroup ? publicGroup->name() : static_cast<CustomGroup*>(group)->name());
  header->setOpen(members.open);
  header->setRightLabelString({});
  header->rightButton()->setImage(images::pngImageNamed("blue122/bottombar-btn-c1"));
  header->rightButton()->setImage(themeImage("bottombar-btn-c1a"), Control::kHighlighted);
  header->rightButton()->setEnabled(!members.sortedPersons().isEmpty());
  return header;
}

// A contact group remembers its chat, which serves as long as its members are those of the group.
void GroupContactsDelegateObject::openChatOf(CustomGroup& group) {
  const ContactGroup wanted = ContactGroup::withId(quint32(group.sId()));
  QList<Person*> partners = wanted.persons();
  partners.removeAll(Accountx::currentAccount()->person());
  if (partners.isEmpty()) return;
  const bool isBound = wanted.chatId >= 1;
  auto* chat = isBound ? accountStore().main().first<GroupChat>({"chatId = %u", wanted.chatId}) : nullptr;
  if (isBound && !chat) {
    chat = storeChatOf(wanted, partners);
    if (!chat) return;
  } else if (!checkMayCreateMultyChat()) {
    return;
  }
  const bool serves = chat && !chat->exit() && isChatOf(*chat, partners);
  const auto screen =
      serves ? ChatViewController::withBaseChat(chat) : ChatViewController::newGroupWithPersonGroup(partners);
  if (!screen) return;
  screen->setCustomGroup(&group);
  router::push(screen);
  if (serves) return;
  const qint64 chatId = static_cast<GroupChat*>(screen->singleOrGroupChat())->chatId();
  // At once: without a connection the server never hears of it, and the next press would begin another chat.
  accountStore().save([&](SaveContext& save) {
    if (auto* bound = save.take(&group)) bound->setChatId(chatId);
  });
  CommManager::bindCustomGroup(wanted.id, quint32(chatId));
}
