#include "chat/management/hint_chat_view_controller.h"

#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "chat/management/list_search.h"
#include "directory/person.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/objects/object_context.h"
#include "platform/objects/object_id.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/text/font.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/gesture_recognizer.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image.h"
#include "platform/views/tree/image_view.h"
#include "store/account/account_store.h"
#include "store/conversations/message_no_hint.h"
#include "store/conversations/public_group_chat.h"
#include "store/receiving/session_service.h"
#include "ui_kit/lists/empty_list.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/people/search/search_index.h"
#include "ui_kit/people/search/search_table_cell.h"
#include "ui_kit/people/section_header_view.h"
#include "ui_kit/swipe/swipe_table_cell.h"
#include "utilities/images.h"
#include "utilities/views.h"

#include <QPainter>

namespace {

constexpr double kHeader = 25, kPicture = 40;
const QString kCell = "Cell";

// With the mark of what is muted over it.
Image hintImage(const Image& picture, double inset) {
  return Image({kPicture, kPicture}, [picture, inset, mark = images::pngImageNamed("blue122/news_no")](
                                         QPainter& painter, const QRectF& target) {
    picture.draw(painter, target.adjusted(inset, inset, -inset, -inset));
    mark.draw(painter, target);
  });
}

}  // namespace

HintChatViewController::HintChatViewController(bool isGroup)
    : IOS7StyleTableViewController(TableStyle::kPlain), isGroup_(isGroup) {
  setTitle(localized(isGroup ? "屏蔽群消息提示" : "屏蔽消息提示"));
}

void HintChatViewController::viewDidLoad() {
  IOS7StyleTableViewController::viewDidLoad();
  TableView& table = *tableView();
  table.setRowHeight(56);
  table.setTableFooterView(std::make_shared<View>());
  table.setBackgroundColor(white(245 / 255.0));
  search_ = ListSearch::make(*this, localized("搜索"), 128, [this] { queryDataSource(); });
  table.setTableHeaderView(search_->searchBar());
  noRecordImageView_ = isGroup_ ? empty_list::addTo(table, "无屏蔽群", "blue122/no_img_12")
                                : empty_list::addTo(table, "无屏蔽联系人", "blue122/no_img_11");

  source_.numberOfSections = [this](TableView&) { return int(sections_.size()); };
  source_.numberOfRows = [this](TableView&, int section) {
    return int(sections_.value(section).entries.size());
  };
  source_.cellForRow = [this](TableView&, IndexPath path) { return cellFor(entryAt(path)); };
  events_.heightForHeader = [this](TableView&, int section) {
    return sections_.value(section).title.isEmpty() ? 0 : kHeader;
  };
  events_.viewForHeader = [this](TableView& table, int section) {
    const auto header = std::make_shared<SectionHeaderView>(QRectF(0, 0, table.width(), kHeader));
    header->label()->setText(sections_.value(section).title.replace('{', '#'));
    return header;
  };
  events_.didSelectRow = [](TableView& table, IndexPath path) { table.deselectRow(path, true); };
  swipes_.didTriggerRightUtilityButton = [this](RJTableViewCell& cell, int) {
    if (const auto path = tableView()->indexPathForCell(&cell)) liftMute(entryAt(*path));
    cell.hideUtilityButtons(true);
  };
  noHintChange_ = observe(kChatInfoNoHintNotify, [this](const Notification&) { queryDataSource(); });
  queryDataSource();
}

void HintChatViewController::viewWillAppear(bool animated) {
  IOS7StyleTableViewController::viewWillAppear(animated);
  way_back::setCanDrag(*this, false);
}

void HintChatViewController::viewWillDisappear(bool animated) {
  IOS7StyleTableViewController::viewWillDisappear(animated);
  way_back::setCanDrag(*this, true);
}

// A portrait has come.
void HintChatViewController::reloadPerson(qint64) {
  if (isViewLoaded()) queryDataSource();
}

void HintChatViewController::queryDataSource() {
  ObjectContext& context = accountStore().main();
  const auto ids = context.distinct<MessageNoHint>("chatId", {"type = %d", int(isGroup_)});
  const SearchIndex::Source muted = isGroup_
                                        ? SearchIndex::Source{PublicGroupChat::entityOfClass,
                                                              {"chatId in %@", ids},
                                                              {},
                                                              SearchTableCell::groupSearchPredicateBlock()}
                                        : SearchIndex::Source{Person::entityOfClass,
                                                              {"personId in %@", ids},
                                                              "indexTitle,name",
                                                              SearchTableCell::contactSearchPredicateBlock()};
  QList<StoredObject*> entries = context.findObjects(*muted.entity, muted.predicate, muted.sort);
  noRecordImageView_->setHidden(!entries.isEmpty());
  if (search_->isActive() && !search_->text().isEmpty()) {
    std::vector<ObjectId> hits;
    SearchIndex(context, muted).find(search_->text(), hits);
    entries.clear();
    for (const ObjectId& hit : hits) entries.append(context.object(hit));
  }
  sections_.clear();
  for (StoredObject* entry : std::as_const(entries)) {
    const QString title = search_->isActive() ? QString() : entry->valueForKey("indexTitle").text();
    if (sections_.isEmpty() || sections_.last().title != title) sections_.append({title, {}});
    sections_.last().entries.append(entry);
  }
  tableView()->closeOpenCell();
  tableView()->reloadData();
}

StoredObject* HintChatViewController::entryAt(IndexPath path) const {
  return sections_.value(path.section).entries.value(path.row);
}

std::shared_ptr<TableViewCell> HintChatViewController::cellFor(StoredObject* entry) {
  auto cell = tableView()->dequeue<SwipeTableCell>(kCell);
  if (!cell) {
    cell = std::make_shared<SwipeTableCell>(CellStyle::kDefault, kCell, *tableView());
    cell->delegate = delegateOf(this, &HintChatViewController::swipes_);
    cell->textLabel()->setFont(Font::system(16));
    cell->textLabel()->setTextColor(Qt::black);
    cell->textLabel()->setLineBreak(LineBreak::kTruncateMiddle);  // groups of one kind differ at their end
  }
  cell->textLabel()->setText(entry ? entry->valueForKey("name").text() : QString());
  auto* person = dynamic_cast<Person*>(entry);
  ImageView& picture = *cell->imageView();
  picture.setImage(person ? hintImage(person->originalAvatar(), 0)
                          : hintImage(images::pngImageNamed("blue122/group_icon_4"), 5.5));
  picture.setUserInteractionEnabled(person != nullptr);
  views::removeAllGestureRecognizer(picture);
  if (person) {
    const auto tap = std::make_shared<TapGestureRecognizer>();
    tap->addAction([person](GestureRecognizer&) { router::openPersonCard(person); });
    picture.addGestureRecognizer(tap);
  }
  return cell;
}

void HintChatViewController::liftMute(const StoredObject* entry) const {
  constexpr quint32 kOfPersons = 2, kOfGroups = 3;
  if (!entry || entry->isGone()) return;
  CommManager::setNoHint(isGroup_ ? kOfGroups : kOfPersons,
                         {quint32(entry->valueForKey(isGroup_ ? "chatId" : "personId").integer())});
}
