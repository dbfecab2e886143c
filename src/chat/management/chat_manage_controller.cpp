#include "chat/management/chat_manage_controller.h"

#include "api/router.h"
#include "chat/background/chat_backgrounds.h"
#include "chat/history/search_results_view_controller.h"
#include "chat/management/chat_manage_table_cell.h"
#include "chat/management/list_search.h"
#include "chat/screen/history_clearing.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/base/thread_manager.h"
#include "platform/objects/object_context.h"
#include "platform/objects/object_id.h"
#include "platform/objects/object_store.h"
#include "platform/objects/save_context.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/lists/index_path.h"
#include "platform/views/scrolling/scroll_view.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/history/conversation_messages.h"
#include "transfer/file_places.h"
#include "ui_kit/alerts/tq_alert_view.h"
#include "ui_kit/lists/empty_list.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/navigation/ktw_bar_button_item.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/status/failed_save.h"
#include "ui_kit/swipe/rj_table_view.h"

#include <algorithm>

namespace {

struct Texts {
  qint64 type;
  const char *title, *emptyText, *emptyPicture, *question;
};

constexpr Texts kTexts[] = {
    {ChatQueryManager::kSingleChats, "singleChatManage", "noSessionLabel", "blue122/no_img_1",
     "确认删除单人吗"},
    {ChatQueryManager::kGroupChats, "groupChatManage", "您还没有多人会话", "blue122/no_img_8",
     "确认删除多人吗"},
    {ChatQueryManager::kBroadCasts, "broadCast", "youHaveNoBroadCast", "blue122/no_img_10",
     "确认删除广播消息吗"},
    {ChatQueryManager::kSysChats, "systemMsgManage", "您还没有系统消息", "blue122/no_img_7",
     "确认删除已选择的系统消息记录？"},
    {ChatQueryManager::kPublicGroups, "群会话", "您还没有群会话", "blue122/no_img_9",
     "确认删除已选择的群会话聊天历史记录？"},
    {ChatQueryManager::kOaMsgs, "OA消息", "您还没有OA消息", "blue122/no_img_16",
     "确认删除已选择的OA消息记录？"},
    {ChatQueryManager::kAffiches, "电子公告", "您还没有电子公告信息", "blue122/no_img_17",
     "确认删除已选择的电子公告记录？"},
};

const Texts* textsOf(qint64 type) {
  const auto* found = std::ranges::find(kTexts, type, &Texts::type);
  return found == std::end(kTexts) ? nullptr : found;
}

void openConversation(BaseChat& chat) {
  const Person* partner = chat.kind() == kRecentSingleChat ? chat.partners().value(0) : nullptr;
  if (partner && (partner->personState() & kStateDeleted)) return router::openChatLog(&chat, nullptr);
  router::openChat(&chat);
}

}  // namespace

ChatManageController::ChatManageController(qint64 type) : type_(type) {
  if (const Texts* texts = textsOf(type)) setTitle(localized(texts->title));
}

std::shared_ptr<TableView> ChatManageController::makeTableView(TableStyle style) {
  return std::make_shared<RJTableView>(Phone::shared().applicationFrame(), style);
}

void ChatManageController::viewDidLoad() {
  TableViewController::viewDidLoad();
  TableView& table = *tableView();
  table.setBackgroundColor(white(245 / 255.0));
  table.setTableFooterView(std::make_shared<View>());
  table.setRowHeight(55);
  table.setAllowsMultipleSelectionDuringEditing(true);
  search_ = ListSearch::make(*this, localized("输入消息进行查询"), 100, [this] { searchDidChange(); });
  table.setTableHeaderView(search_->searchBar());
  missed_ =
      std::make_unique<AnnouncedMessages>([this] { return missedBySearch(); }, [this] { searchDidChange(); });
  if (const Texts* texts = textsOf(type_))
    noRecordImageView_ = empty_list::addTo(table, texts->emptyText, texts->emptyPicture);
  noHits_ = empty_list::addNoHitsTo(table);
  noHitsYet_ = empty_list::addTo(table, "接收中...", "no_img_13");
  answerTable();

  editBarButtonItem_ =
      std::make_shared<KTWBarButtonItem>(localized("edit"), [screen = weak(this)](BarButtonItem&) {
        if (const auto alive = screen.lock())
          alive->isEditing_ ? alive->deleteComfirm() : alive->setEditing(true);
      });
  navigationItem()->setRightItem(editBarButtonItem_);
  historyCleared_ = observe(kHistoryClearNotification, [this](const Notification& notification) {
    forget({notification.object.value<BaseChat*>()});
  });
  midnight_ =
      observe(kApplicationSignificantTimeChangeNotification, [this](const Notification&) { reload(); });
  queryManager_.queryOrderByTimeWithType(type_);
}

void ChatManageController::viewWillAppear(bool animated) {
  TableViewController::viewWillAppear(animated);
  way_back::setCanDrag(*this, false);
  reload();
}

void ChatManageController::viewDidAppear(bool animated) {
  TableViewController::viewDidAppear(animated);
  search_->resume();
}

void ChatManageController::viewWillDisappear(bool animated) {
  TableViewController::viewWillDisappear(animated);
  way_back::setCanDrag(*this, true);
}

// Rows.

const QList<BaseChat*>& ChatManageController::shownChats() const {
  return search_->isActive() ? queryManager_.searchResult : queryManager_.queryResult;
}

void ChatManageController::answerTable() {
  source_.numberOfRows = [this](TableView&, int) { return int(shownChats().size()); };
  source_.cellForRow = [this](TableView& table, IndexPath path) {
    auto cell = table.dequeue<ChatManageTableCell>(ChatManageTableCell::kIdentifier);
    if (!cell) cell = std::make_shared<ChatManageTableCell>(table);
    cell->delegate = delegateOf(this, &ChatManageController::swipes_);
    if (BaseChat* chat = shownChats().value(path.row)) {
      cell->setChat(*chat);
      shownRecvSids_[chat] = chat->recvSid();
    }
    return cell;
  };
  events_.didSelectRow = [this](TableView&, IndexPath path) { didSelectRow(path.row, true); };
  events_.didDeselectRow = [this](TableView& table, IndexPath path) {
    if (table.isEditing()) didSelectRow(path.row, false);
  };
  events_.didScroll = [this](ScrollView&) { didScroll(); };
  swipes_.didTriggerRightUtilityButton = [this](RJTableViewCell& cell, int) {
    deleteChats({static_cast<ChatManageTableCell&>(cell).chat()});
  };
}

void ChatManageController::reload() {
  // An announcement may have been taken back, a group dissolved.
  for (QList<BaseChat*>* list : {&queryManager_.queryResult, &queryManager_.searchResult})
    list->removeIf([](const BaseChat* chat) { return chat->isGone(); });
  TableView& table = *tableView();
  table.reloadData();
  if (noRecordImageView_) noRecordImageView_->setHidden(!queryManager_.queryResult.isEmpty());
  const bool hasNoHits = !queryManager_.queryResult.isEmpty() && shownChats().isEmpty();
  noHits_->setHidden(!hasNoHits || missed_->isFetching());
  noHitsYet_->setHidden(!hasNoHits || !missed_->isFetching());
  if (search_->isActive() || selected_.isEmpty()) return;
  for (int row = 0; row < shownChats().size(); ++row) {
    if (selected_.contains(shownChats()[row])) table.selectRow({0, row}, false);
  }
}

// The next page comes before the end is reached.
void ChatManageController::didScroll() {
  const TableView& table = *tableView();
  const bool isNearEnd = table.contentOffset().y() + 2 * table.height() > table.contentSize().height();
  if (search_->isActive() || !queryManager_.mayHaveMore() || !isNearEnd || table.contentOffset().y() <= 0)
    return;
  queryManager_.queryOrderByTimeWithType(type_);
  reload();
}

void ChatManageController::didSelectRow(int row, bool isSelected) {
  BaseChat* chat = shownChats().value(row);
  if (!chat) return;
  if (!tableView()->isEditing()) {
    tableView()->deselectRow({0, row}, true);
    if (!chat->isGone()) open(*chat);
    return;
  }
  if (isSelected) {
    selected_.insert(chat);
  } else {
    selected_.remove(chat);
  }
  showEditButton();
}

void ChatManageController::open(BaseChat& chat) {
  const bool isHit = search_->isActive();
  const QString text = isHit ? search_->text() : QString();
  if (type_ == ChatQueryManager::kSysChats) return router::openSystemMessage(&chat);
  if (type_ == ChatQueryManager::kBroadCasts && isHit) return router::openFoundBroadcast(&chat, text);
  if (ChatQueryManager::entityOfItems(type_)) return router::openItem(&chat);
  if (isHit) return router::push(std::make_shared<SearchResultsViewController>(&chat, text));
  openConversation(chat);
}

// Searching.

void ChatManageController::searchDidChange() {
  // A hit is opened, not marked.
  tableView()->setEditing(isEditing_ && !search_->isActive(), false);
  if (search_->isActive() && !search_->text().isEmpty()) {
    runSearch();
    missed_->fetch();
  } else {
    isSearchOutdated_ = true;
    // Who comes back from a hit finds the others at once, and where they were.
    if (search_->isActive()) queryManager_.searchResult = queryManager_.queryResult;
  }
  reload();
}

QList<Predicate> ChatManageController::missedBySearch() const {
  if (!search_->isActive() || search_->text().isEmpty()) return {};
  return ChatQueryManager::missedBySearch(type_);
}

// One search runs at a time. Of the texts typed meanwhile only the last gets its turn.
void ChatManageController::runSearch() {
  isSearchOutdated_ = isSearchRunning_;
  if (std::exchange(isSearchRunning_, true)) return;
  const auto hits = std::make_shared<QList<ObjectId>>();
  ThreadManager::executeInBackgroundWithBlock(
      [hits, text = search_->text(), type = type_] {
        accountStore().read([&](ObjectContext& context) {
          for (const BaseChat* hit :
               ChatQueryManager::search(text, type, context).value_or(QList<BaseChat*>())) {
            hits->append(hit->objectID());
          }
        });
      },
      [hits, screen = weak(this)] {
        const auto self = screen.lock();
        if (!self) return;
        self->isSearchRunning_ = false;
        if (self->isSearchOutdated_) return self->searchDidChange();
        self->queryManager_.searchResult.clear();
        for (const ObjectId& id : std::as_const(*hits)) {
          if (auto* hit = accountStore().main().object<BaseChat>(id))
            self->queryManager_.searchResult.append(hit);
        }
        self->reload();
      });
}

// Deleting.

void ChatManageController::setEditing(bool isEditing) {
  isEditing_ = isEditing;
  selected_.clear();
  tableView()->setEditing(isEditing, true);
  navigationItem()->setHidesBackButton(isEditing);
  const auto cancel = [screen = weak(this)](BarButtonItem&) {
    if (const auto alive = screen.lock()) alive->setEditing(false);
  };
  navigationItem()->setLeftItem(isEditing ? std::make_shared<BugBarButtonItem>(localized("cancel"), cancel)
                                          : nullptr);
  showEditButton();
}

void ChatManageController::showEditButton() {
  editBarButtonItem_->KTWTag = isEditing_ ? 99 : 0;
  editBarButtonItem_->setTitle(localized(isEditing_ ? "delete" : "edit"));
  editBarButtonItem_->setEnabled(!isEditing_ || !selected_.isEmpty());
}

void ChatManageController::deleteComfirm() {
  const Texts* texts = textsOf(type_);
  if (!texts) return;
  const auto alert = TQAlertView::withTitle(localized("删除消息记录"), localized(texts->question), {},
                                            localized("cancel"), {localized("delete")});
  alert->buttonActionHandler = [screen = weak(this), chats = selected_.values()](int index) {
    const auto alive = screen.lock();
    if (!alive || index == 0) return;
    alive->setEditing(false);
    alive->deleteChats(chats);
  };
  alert->show();
}

// The rows go once the store has let go of them.
void ChatManageController::deleteChats(const QList<BaseChat*>& chats) {
  QHash<ObjectId, qint64> shown;
  for (const BaseChat* chat : chats) shown[chat->objectID()] = shownRecvSids_.value(chat);
  accountStore().saveLater(
      [shown](SaveContext& save) {
        for (const auto& [id, newestRecvSid] : shown.asKeyValueRange()) {
          if (auto* chat = save.object<BaseChat>(id))
            ChatQueryManager::deleteChat(*chat, newestRecvSid, save);
        }
      },
      [chats, pictures = chat_backgrounds::customPaths(), partials = file_places::partialsOfMessages(),
       screen = weak(this)](const SaveResult& result) {
        chat_backgrounds::discardUnused(pictures);
        // Removing gigabytes takes a while.
        ThreadManager::executeInBackgroundWithBlock([partials] { file_places::removeAbandoned(partials); });
        const bool hasFailed = tellOfFailure(result);
        if (const auto alive = screen.lock()) alive->forget(hasFailed ? QList<BaseChat*>() : chats);
      });
}

void ChatManageController::forget(const QList<BaseChat*>& chats) {
  for (BaseChat* chat : chats) {
    const bool isEmpty =
        chat->isGone() || ConversationMessages::of(chat).newest(accountStore().main(), 1).isEmpty();
    if (isEmpty) queryManager_.queryResult.removeOne(chat);
    queryManager_.searchResult.removeOne(chat);
    selected_.remove(chat);
  }
  isSearchOutdated_ = true;
  // A list too short to be scrolled would never ask for the rest.
  if (queryManager_.mayHaveMore() && queryManager_.queryResult.size() < ChatQueryManager::kPage / 2) {
    queryManager_.queryOrderByTimeWithType(type_);
  }
  showEditButton();
  reload();
}
