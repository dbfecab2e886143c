#include "ui_kit/people/search/search_person_view_controller.h"

#include "api/accountx.h"
#include "api/router.h"
#include "directory/contact_info.h"
#include "directory/custom_group.h"
#include "directory/department.h"
#include "directory/domain.h"
#include "directory/person.h"
#include "platform/base/main_queue.h"
#include "platform/base/thread_manager.h"
#include "platform/objects/live_results.h"
#include "platform/objects/object_context.h"
#include "platform/views/controllers/search_controller.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "store/account/account_store.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/lists/empty_list.h"
#include "ui_kit/lists/ios7_style_table_view.h"
#include "ui_kit/people/chat_right.h"
#include "ui_kit/people/choose_group_cell.h"
#include "ui_kit/people/search/search_table_cell.h"
#include "ui_kit/people/yw_selected_manager.h"

#include <QKeyEvent>

namespace {

constexpr double kRowHeight = 56;

}  // namespace

std::shared_ptr<TableView> SearchPersonViewController::makeTableView(TableStyle style) {
  return std::make_shared<IOS7StyleTableView>(Phone::shared().applicationFrame(), style);
}

void SearchPersonViewController::viewDidLoad() {
  TableViewController::viewDidLoad();
  tableView()->setBackgroundColor(white(245 / 255.0));
  tableView()->setRowHeight(kRowHeight);
  tableView()->setTableFooterView(std::make_shared<View>());
  noHits_ = empty_list::addNoHitsTo(*tableView());
  source_.numberOfRows = [this](TableView&, int) { return count(); };
  source_.cellForRow = [this](TableView& table, IndexPath path) -> std::shared_ptr<TableViewCell> {
    StoredObject* const item = itemAtIndexPath(path);
    if (searchType == kPick && manager && item)
      return ChooseGroupCell::configureSelectedCell(*manager, item, table);
    return SearchTableCell::configureSearchCell(table, item);
  };
  events_.didSelectRow = [this](TableView&, IndexPath path) { didSelectRow(path); };
}

void SearchPersonViewController::viewWillAppear(bool animated) {
  TableViewController::viewWillAppear(animated);
  tableView()->reloadData();  // marks may have changed
}

// The texts.

void SearchPersonViewController::initFrcArrayObject() {
  sources_.clear();
  readTexts();
}

void SearchPersonViewController::addFrcArrayObject(const std::shared_ptr<LiveList>& list,
                                                   const SearchRule& rule) {
  if (!list) return;
  sources_.emplace_back(list, rule);
  readTexts();
}

void SearchPersonViewController::beginSearching() {
  if (std::exchange(isSearching_, true)) return;
  watch_ = StoreWatch(
      {StoreWatch::of<Person>({"name", "account", "bindMail", "bindPhone", "bindNickName", "personState",
                               "isFriend", "domainName", "department", "domain", "contactInfo"}),
       StoreWatch::of<ContactInfo>({"tel", "mobile"}), StoreWatch::of<Department>({"name", "state"}),
       StoreWatch::of<Domain>({"state"}), StoreWatch::of<CustomGroup>({"name"}),
       StoreWatch::of<PublicGroupChat>({"name", "chatState", "partners"})},
      [this] { readTexts(); });
  pictures_ = StoreWatch({StoreWatch::of<Person>({"headPic", "lAvatarTime"})}, [this] {
    for (const IndexPath& path : tableView()->indexPathsForVisibleRows()) {
      const auto cell = tableView()->cellForRow(path);
      const auto* person = dynamic_cast<Person*>(itemAtIndexPath(path));
      if (cell && person) cell->imageView()->setImage(person->avatar());
    }
  });
  readTexts();
}

void SearchPersonViewController::endSearching() {
  setSearchText({});
  isSearching_ = false;
  watch_ = {};
  pictures_ = {};
  indexes_.reset();
}

void SearchPersonViewController::readTexts() {
  if (!isSearching_) return;
  isOutdated_ = true;
  if (std::exchange(isReading_, true)) return;
  // Sources come one after the other: they are looked at when all are there.
  runOnMain([weak = weak(this)] {
    const auto self = weak.lock();
    if (!self) return;
    self->isOutdated_ = false;
    std::vector<SearchIndex::Source> sources;
    for (const auto& [list, rule] : self->sources_) {
      sources.push_back({&list->entity(), list->predicate(), list->sort(), rule});
    }
    const auto read = std::make_shared<Indexes>();
    ThreadManager::executeInBackgroundWithBlock(forThisAccount([read, sources] {
                                                  accountStore().read([&](ObjectContext& context) {
                                                    for (const auto& source : sources)
                                                      read->emplace_back(context, source);
                                                  });
                                                }),
                                                [weak, read] {
                                                  const auto self = weak.lock();
                                                  if (!self) return;
                                                  self->isReading_ = false;
                                                  if (!self->isSearching_) return;
                                                  self->indexes_ = read;
                                                  self->showNewTexts();
                                                  if (self->isOutdated_) self->readTexts();
                                                });
  });
}

// The hits.

void SearchPersonViewController::setSearchText(const QString& text) {
  if (text == searchText_) return;
  searchText_ = text;
  if (!text.isEmpty()) beginSearching();
  showHits();
  tableView()->setContentOffset({0, 0});
}

void SearchPersonViewController::showHits() {
  searchList_.clear();
  if (indexes_) {
    for (const SearchIndex& index : *indexes_) index.find(searchText_, searchList_);
  }
  tableView()->reloadData();
  noHits_->setHidden(!indexes_ || searchText_.isEmpty() || !searchList_.empty());
}

// The hit at the top stays there, and the chosen one stays chosen.
void SearchPersonViewController::showNewTexts() {
  if (searchText_.isEmpty()) return;
  TableView& table = *tableView();
  const std::vector<ObjectId> before = searchList_;
  const auto chosen = table.indexPathForSelectedRow();
  const double offset = table.contentOffset().y();
  showHits();
  const auto rowNow = [&](int row) {
    const auto found = std::find(searchList_.begin(), searchList_.end(), before[size_t(row)]);
    return found == searchList_.end() ? -1 : int(found - searchList_.begin());
  };
  if (chosen && rowNow(chosen->row) >= 0) table.selectRow({0, rowNow(chosen->row)}, false);
  if (offset <= 0) return;
  const int last = std::min(int(before.size()) - 1, int((offset + table.height()) / kRowHeight));
  for (int row = int(offset / kRowHeight); row <= last; ++row) {
    if (rowNow(row) < 0) continue;
    const QPointF wanted = table.restingOffset({0, offset + (rowNow(row) - row) * kRowHeight});
    return table.shiftContentOffset(wanted - table.contentOffset());
  }
}

StoredObject* SearchPersonViewController::itemAtIndexPath(IndexPath path) const {
  if (path.row < 0 || path.row >= count()) return nullptr;
  return accountStore().main().object(searchList_[size_t(path.row)]);
}

bool SearchPersonViewController::keyPressed(const QKeyEvent& event) {
  auto chosen = tableView()->indexPathForSelectedRow();
  const bool isStep = event.key() == Qt::Key_Down || event.key() == Qt::Key_Up;
  if (isStep && count() > 0) {
    const int row = chosen ? chosen->row + (event.key() == Qt::Key_Down ? 1 : -1) : 0;
    const IndexPath path{0, std::clamp(row, 0, count() - 1)};
    tableView()->selectRow(path, false);
    tableView()->scrollRectToVisible(tableView()->rectForRow(path), false);
    return true;
  }
  const bool isReturn = event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter;
  if (isReturn && chosen) {
    const auto kept = ref(this);
    didSelectRow(*chosen);
    if (searchType == kPick && chosen->row < count()) tableView()->selectRow(*chosen, false);
    return true;
  }
  if (isReturn && count() == 1) {
    // Who has been ticked before, perhaps with a whole department, must not be lost by being added again.
    const bool isTicked = searchType == kPick && manager && manager->markOf(itemAtIndexPath({0, 0})).isSelect;
    if (isTicked) {
      offerNextName();
    } else {
      didSelectRow({0, 0});
    }
    return true;
  }
  return TableViewController::keyPressed(event);
}

void SearchPersonViewController::didSelectRow(IndexPath path) {
  const auto kept = ref(this);
  StoredObject* const item = itemAtIndexPath(path);
  if (searchType != kPick || !item) tableView()->deselectRow(path, true);
  if (!item) return;
  if (searchType == kPick) offerNextName();
  if (searchType == kBrowse) return open(item);
  if (searchType == kPickOne) endSearch();
  if (didSelectBlock) didSelectBlock(*tableView(), path, item);
}

// The next name that one types takes the place of this one.
void SearchPersonViewController::offerNextName() {
  if (const auto bar = searchBar.lock()) bar->textField()->selectAll();
}

void SearchPersonViewController::open(StoredObject* item) {
  const auto account = Accountx::currentAccount();
  if (auto* person = dynamic_cast<Person*>(item)) {
    (person->personId() == account->personId() ? router::openPersonCard : router::openChatWithPerson)(person);
  } else if (auto* chat = dynamic_cast<PublicGroupChat*>(item)) {
    router::openChat(chat);
  } else if (auto* group = dynamic_cast<CustomGroup*>(item)) {
    const QList<Person*> members = group->members();
    if (members.isEmpty()) return;
    if (members.size() == 1) {
      router::openChatWithPerson(members.first());
    } else {
      if (!checkMayCreateMultyChat()) return;
      router::openChatWithPersons(members);
    }
  }
  endSearch();
}

void SearchPersonViewController::endSearch() {
  if (auto* search = dynamic_cast<SearchController*>(parentViewController())) search->setActive(false);
}
