#include "contacts/search/search_contacts_by_name_controller.h"

#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "contacts/groups/group_list_look.h"
#include "contacts/search/qx_search_view.h"
#include "contacts/search/search_result_of_deptment_controller.h"
#include "directory/department.h"
#include "directory/organization_service.h"
#include "directory/person.h"
#include "directory/records/people/contact_search_multiple_result.h"
#include "platform/objects/save_context.h"
#include "platform/views/controls/button.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "store/account/account_store.h"
#include "ui_kit/cells/right_angle_group_cell.h"
#include "ui_kit/people/account_line.h"
#include "ui_kit/refresh/pull_up_refresh_table_footer_view.h"
#include "utilities/data_util.h"
#include "utilities/images.h"
#include "utilities/text.h"

namespace {

constexpr qsizetype kPage = 30;
constexpr double kDepartmentWidth = 112;  // beside an account: whoever is looked for is known by it

// An answer may name the whole organisation. Nobody else has to wait until all who are new here are stored.
void storeInSlices(const std::shared_ptr<ContactSearchMultipleResult>& found) {
  constexpr qsizetype kSlice = 100;
  for (const auto& domain : found->domains) {
    for (qsizetype first = 0; first < domain.persons.size(); first += kSlice) {
      accountStore().saveLater([found, &domain, first](SaveContext& save) {
        const qsizetype end = std::min(first + kSlice, domain.persons.size());
        for (qsizetype i = first; i < end; ++i) domain.persons[i].toPerson(save);
      });
    }
  }
}

}  // namespace

std::shared_ptr<SearchContactsByNameController> SearchContactsByNameController::make() {
  auto screen = std::make_shared<SearchContactsByNameController>();
  screen->setTitle(localized("查找联系人"));
  return screen;
}

void SearchContactsByNameController::viewDidLoad() {
  CurrentScreen::viewDidLoad();
  TableView& table = *tableView();
  table.setRowHeight(55);
  table.setSectionHeaderHeight(0.1);
  table.setSectionFooterHeight(0.1);
  setUpSearchBox();

  noRecordView_ = group_list_look::placeholder("   " + localized("无结果！"), "blue122/no_img_13.png");
  table.addSubview(noRecordView_);

  footer_ = std::make_shared<PullUpRefreshTableFooterView>(QRectF(0, 0, table.width(), 40));
  showLoading(false);
  setCanLoadMore(false);
  setFooterView(footer_);

  source_.numberOfRows = [this](TableView&, int) { return int(showResultArray_.size()); };
  source_.cellForRow = std::bind_front(&SearchContactsByNameController::cellFor, this);
  events_.didSelectRow = [this](TableView& table, IndexPath path) {
    table.deselectRow(path, false);
    StoredObject* const item = showResultArray_.value(path.row);
    if (auto* person = dynamic_cast<Person*>(item)) router::openPersonCard(person);
    if (auto* department = dynamic_cast<Department*>(item)) {
      router::push(SearchResultOfDeptmentController::withDept(department));
    }
  };
  found_ = observe(kContactsSearchResultNoti, [this](const Notification& notice) {
    if (const auto found = notice.object.value<std::shared_ptr<ContactSearchMultipleResult>>())
      handleSearchResult(found);
  });
}

void SearchContactsByNameController::viewWillAppear(bool animated) {
  CurrentScreen::viewWillAppear(animated);
  if (textField_->text().isEmpty()) textField_->becomeFirstResponder();
}

void SearchContactsByNameController::setUpSearchBox() {
  const auto header = std::make_shared<QXSearchView>();
  header->box->setBorder(1, rgb(211, 211, 211));
  searchButton_ = header->searchButton;
  searchButton_->addAction(ControlEvent::kTouchUpInside, [this](Control&) { searchFriend(); });

  textField_ = header->textField;
  textField_->setPlaceholder(localized("请输入姓名/帐号/部门"));
  textField_->addAction(ControlEvent::kEditingChanged, [this](Control&) { textFieldTextChange(); });
  fieldAnswers_.shouldReturn = [this](TextField& field) {
    if (field.text().trimmed().isEmpty()) return false;
    searchFriend();
    return true;
  };
  textField_->delegate = delegateOf(this, &SearchContactsByNameController::fieldAnswers_);
  tableView()->setTableHeaderView(header);
}

void SearchContactsByNameController::textFieldTextChange() {
  constexpr int kLongest = 100;
  noRecordView_->setHidden(true);
  textField_->shorten(kLongest);
  searchButton_->setEnabled(!textField_->text().trimmed().isEmpty());
}

void SearchContactsByNameController::searchFriend() {
  if (!PendingRequest::checkNetwork()) return;
  const QString key = textField_->text().trimmed().toLower();
  request_.awaitNotice(kContactsSearchResultNoti, 0, {});

  // What waits of the last search would otherwise turn up below the new departments.
  nextPage_.stop();
  loadMoreCompleted();
  contactsRecord_.clear();
  setCanLoadMore(false);
  showResultArray_.clear();
  for (auto* department : accountStore().main().find<Department>({"name CONTAINS[c] %@", key}, "name")) {
    // Those of an organisation that has left the directory stay stored.
    if (!(department->state() & kStateDeleted) && department->rootDomain())
      showResultArray_.append(department);
  }
  tableView()->reloadData();
  tableView()->setContentOffset({0, 0});
  if (!showResultArray_.isEmpty()) noRecordView_->setHidden(true);

  const bool isAddress = DataUtil::validateEmailUsernamePattern(textField_->text());
  CommManager::contactSearchWithMailBox(key, isAddress ? QString() : key, {}, [weak = weak(this)](auto&&...) {
    if (const auto self = weak.lock()) self->noRecordView_->setHidden(!self->showResultArray_.isEmpty());
  });
}

void SearchContactsByNameController::handleSearchResult(
    const std::shared_ptr<ContactSearchMultipleResult>& found) {
  contactsRecord_.clear();
  // The answer to an earlier search may have come late. The last one is that to the words in the box.
  showResultArray_.removeIf([](const StoredObject* shown) { return dynamic_cast<const Person*>(shown); });
  QSet<qint64> listed;
  for (const auto& domain : std::as_const(found->domains)) {
    for (const auto& row : domain.persons) {
      if (row.id() < 1 || listed.contains(row.id())) continue;  // one without an id names nobody
      listed.insert(row.id());
      contactsRecord_.append(row);
    }
  }
  showMorePersons(kPage - showResultArray_.size());
  noRecordView_->setHidden(!showResultArray_.isEmpty());
  storeInSlices(found);
}

void SearchContactsByNameController::showMorePersons(qsizetype most) {
  const auto next = contactsRecord_.mid(0, std::max<qsizetype>(most, 0));
  contactsRecord_.remove(0, next.size());
  QList<ObjectId> persons;
  accountStore().save([&](SaveContext& save) {
    for (const auto& row : next) persons.append(row.toPerson(save)->objectID());
  });
  for (const ObjectId& id : persons) {
    if (Person* person = accountStore().main().object<Person>(id)) showResultArray_.append(person);
  }
  tableView()->reloadData();
  setCanLoadMore(!contactsRecord_.isEmpty());
}

void SearchContactsByNameController::setCanLoadMore(bool can) {
  CurrentScreen::setCanLoadMore(can);
  tableView()->setTableFooterView(can ? footerView() : nullptr);
}

bool SearchContactsByNameController::loadMore() {
  if (!CurrentScreen::loadMore()) return false;
  nextPage_ = Timer::once(2, [this] {
    const QPointF offset = tableView()->contentOffset();
    showMorePersons(kPage);
    const double further = canLoadMore() ? 0 : footer_->height();
    tableView()->setContentOffset(tableView()->restingOffset(offset + QPointF(0, further)));
    loadMoreCompleted();
  });
  return true;
}

void SearchContactsByNameController::loadMoreCompleted() {
  CurrentScreen::loadMoreCompleted();
  showLoading(false);
}

void SearchContactsByNameController::showLoading(bool isLoading) {
  footer_->infoLabel()->setHidden(!isLoading);
  footer_->activityIndicator()->setHidden(!isLoading);
  if (isLoading) {
    footer_->activityIndicator()->startAnimating();
  } else {
    footer_->activityIndicator()->stopAnimating();
  }
}

std::shared_ptr<TableViewCell> SearchContactsByNameController::cellFor(TableView& table,
                                                                       IndexPath path) const {
  auto cell = table.dequeue<RightAngleGroupCell>("Cell");
  if (!cell) {
    cell = std::make_shared<RightAngleGroupCell>(CellStyle::kValue1, "Cell");
    cell->textLabel()->setFont(Font::system(16));
    cell->textLabel()->setTextColor(Qt::black);
    cell->detailTextLabel()->setFont(Font::system(16));
    cell->detailTextLabel()->setTextColor(white(0.5));
    cell->detailTextLabel()->setLineBreak(LineBreak::kTruncateMiddle);
  }
  StoredObject* const item = showResultArray_.value(path.row);
  const auto* person = dynamic_cast<Person*>(item);
  const auto* department = person ? person->department() : dynamic_cast<Department*>(item);
  const QString place = department && !text::isNullString(department->name()) ? department->name() : "";
  cell->textLabel()->setText(person ? nameWithAccountOf(*person) : place);
  cell->detailTextLabel()->setText(person ? place : "");
  cell->detailLabelMinWidthWhenTruncated = person && !place.isEmpty() ? kDepartmentWidth : 0;
  cell->setSelectionStyle(person ? CellSelectionStyle::kNone : CellSelectionStyle::kDefault);
  cell->setAccessoryView(
      person ? nullptr : std::make_shared<ImageView>(images::pngImageNamed("blue122/list_triangle")));
  return cell;
}
