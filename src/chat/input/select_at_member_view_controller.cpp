#include "chat/input/select_at_member_view_controller.h"

#include "api/accountx.h"
#include "directory/directory_lists.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "ui_kit/people/search/person_search.h"
#include "ui_kit/people/search/search_table_cell.h"
#include "ui_kit/people/section_header_view.h"
#include "utilities/images.h"
#include "utilities/theme.h"

#include <QKeyEvent>

namespace {

const QString kAll = "all", kManagers = "群主、管理员", kNoLetter = "{";
constexpr double kRow = 56, kHeader = 25;

}  // namespace

std::shared_ptr<SelectAtMemberViewController> SelectAtMemberViewController::withGroupOrPublicGroup(
    BaseChat* chat, SelectBlock selectBlock) {
  const std::shared_ptr<SelectAtMemberViewController> screen(new SelectAtMemberViewController);
  screen->groupOrPublicGroup_ = chat;
  screen->selectBlock_ = selectBlock ? std::move(selectBlock) : [](const Person*, bool, const QString&) {};
  screen->setTitle(chat->kind() == kRecentPublicGroupChat ? "选择群成员" : "选择联系组成员");
  return screen;
}

void SelectAtMemberViewController::viewDidLoad() {
  IOS7StyleTableViewController::viewDidLoad();
  const auto back =
      std::make_shared<BarButtonItem>(" 返回", [this](BarButtonItem&) { close(nullptr, false); });
  appendBackItemStyleWhite(*back, true);
  navigationItem()->setLeftItem(back);

  TableView& table = *tableView();
  table.setBackgroundColor(white(245 / 255.0));
  table.setRowHeight(kRow);
  events_.heightForHeader = [this](TableView&, int section) {
    return dataSource_->allOrderKeys().value(section) == kAll ? 0 : kHeader;
  };
  events_.viewForHeader = [this](TableView& table, int section) {
    const QString key = dataSource_->allOrderKeys().value(section);
    auto header = std::make_shared<SectionHeaderView>(QRectF(0, 0, table.width(), kHeader));
    header->label()->setText(key == kNoLetter ? "#" : localized(key));
    return header;
  };
  events_.didSelectRow = [this](TableView&, IndexPath path) {
    const Person* person = dataSource_->itemAtIndexPath(path).value_or(nullptr);
    close(person, !person);
  };

  setupDataSource();
  setupSearchDelegate();
}

// One types on after the "@"; an input method needs the caret before the first key.
void SelectAtMemberViewController::viewWillAppear(bool animated) {
  IOS7StyleTableViewController::viewWillAppear(animated);
  search_->searchBar()->becomeFirstResponder();
}

void SelectAtMemberViewController::setupSearchDelegate() {
  search_ = PersonSearch::make(*this, SearchPersonViewController::kPickOne);
  search_->controller().beginsWhenTyped = true;
  const Predicate members("((personState & %d) = 0 and joinChats contains %@) or self = %@", kStateDeleted,
                          groupOrPublicGroup_, Accountx::currentAccount()->person());
  search_->setSources(directory_lists::persons(members));
  search_->results().didSelectBlock = [this](TableView&, IndexPath, StoredObject* hit) {
    if (const auto* person = dynamic_cast<Person*>(hit)) close(person, false);
  };
  search_->didType = [this](const QString& typed) { typed_ = typed; };
  search_->didChangeActive = [this](bool isActive) {
    dataSource_->setIndexTitleHidden(isActive);
    tableView()->reloadSectionIndexTitles();
  };
  tableView()->setTableHeaderView(search_->searchBar());
}

bool SelectAtMemberViewController::keyPressed(const QKeyEvent& event) {
  if (event.key() == Qt::Key_Escape) {
    close(nullptr, false);
    return true;
  }
  return IOS7StyleTableViewController::keyPressed(event);
}

void SelectAtMemberViewController::setupDataSource() {
  Source::Items sections;
  QStringList keys;
  const auto add = [&](const QString& key, Person* person) {
    if (!keys.contains(key)) keys << key;
    if (!sections[key].contains(person)) sections[key] << person;
  };
  add(kAll, nullptr);
  QList<Person*> members;
  if (const auto* group = dynamic_cast<PublicGroupChat*>(groupOrPublicGroup_)) {
    if (group->creater()) add(kManagers, group->creater());
    for (Person* admin : Person::sortPersonArrayNoSelfFirst(group->admins())) add(kManagers, admin);
    members = group->sortedPersons();
    members.removeIf(
        [&](Person* person) { return person == group->creater() || group->admins().contains(person); });
    members = Person::sortPersonArrayNoSelfFirst(members);
  } else {
    members = groupOrPublicGroup_->partners();
    if (Person* own = Accountx::currentAccount()->person(); own && !members.contains(own)) members << own;
    members = Person::sortPersonArrayNoSelfFirst(members);
  }
  for (Person* person : members)
    add(person->indexTitle().isEmpty() ? kNoLetter : person->indexTitle(), person);
  if (keys.removeOne(kNoLetter)) keys << kNoLetter;
  dataSource_ = Source::withDic(
      sections, keys, [this](TableView& table, Person* person, IndexPath) { return cellFor(table, person); });
  tableView()->setDataSource(dataSource_->tableSource());
  tableView()->reloadData();
}

std::shared_ptr<TableViewCell> SelectAtMemberViewController::cellFor(TableView& table, Person* person) const {
  auto cell = SearchTableCell::configureSearchCell(table, person);
  cell->rightPadding = 20;
  cell->imageView()->setUserInteractionEnabled(false);  // a card would open below this screen
  if (!person) {
    cell->imageView()->setImage(images::pngImageNamed("blue122/Category_icon_15"));
    cell->textLabel()->setText(localized("全体成员"));
  }
  const auto* group = dynamic_cast<PublicGroupChat*>(groupOrPublicGroup_);
  cell->detailTextLabel()->setText(!person                     ? QString()
                                   : group                     ? person->groupLevelStringInGroupChat(group)
                                   : person->isCurrentPerson() ? "我"
                                                               : QString());
  return cell;
}

void SelectAtMemberViewController::close(const Person* person, bool isEveryone) {
  const auto told = std::exchange(selectBlock_, nullptr);  // a second tap is one too many
  if (!told) return;
  dismissViewControllerAnimated(true);
  told(person, isEveryone, typed_);  // one types on while this screen leaves
}
