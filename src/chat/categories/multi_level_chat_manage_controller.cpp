#include "chat/categories/multi_level_chat_manage_controller.h"

#include "api/accountx.h"
#include "api/router.h"
#include "api/singleton_object.h"
#include "chat/calls/call_record_detail_view_controller.h"
#include "chat/categories/partner_add_toolbar.h"
#include "chat/categories/request_list.h"
#include "chat/categories/session_sub_table_cell.h"
#include "directory/person.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/objects/object_store.h"
#include "platform/objects/predicate.h"
#include "platform/objects/save_context.h"
#include "platform/objects/sort.h"
#include "platform/objects/stored_object.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/lists/index_path.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "store/account/account_store.h"
#include "store/account/mobile_privilege.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/items/affiche.h"
#include "store/items/broad_cast.h"
#include "store/items/oa_msg.h"
#include "store/items/sys_chat.h"
#include "store/items/validation_chat_detail.h"
#include "store/receiving/read_report.h"
#include "ui_kit/alerts/tq_alert_view.h"
#include "ui_kit/lists/empty_list.h"
#include "ui_kit/lists/public_notice_delegate_object.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/status/failed_save.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "ui_kit/swipe/rj_table_view.h"
#include "utilities/images.h"

#include <algorithm>

namespace {

constexpr int kMostRows = 100;

struct Category {
  qint16 type;
  const char *title, *emptyText, *emptyPicture, *question;
};

constexpr Category kCategories[] = {
    {kRecentBroadCast, "broadCast", "youHaveNoBroadCast", "blue122/no_img_10", "确定清空所有广播消息"},
    {kRecentSysChat, "systemMsgManage", "您还没有系统消息", "blue122/no_img_7", "确定清空所有系统消息"},
    {kRecentValidation, "checkMsgManage", "noCheckMessage", "blue122/no_img_7", "确定清空所有验证消息"},
    {kRecentCallRecord, "通话记录", "您还没通话记录", "blue122/no_img_14", "确定清空所有通话记录"},
    {kRecentOaMsg, "OA消息", "您还没有OA消息", "blue122/no_img_16", "确定清空所有OA消息？"},
    {kRecentAffiche, "电子公告", "您还没有电子公告消息", "blue122/no_img_17", "确定清空所有电子公告信息？"},
};

const Category* categoryOf(qint16 type) {
  const auto* found = std::ranges::find(kCategories, type, &Category::type);
  return found == std::end(kCategories) ? nullptr : found;
}

// Null for requests and calls.
const objects::Entity* entityOfNotices(qint16 type) {
  return type == kRecentBroadCast ? BroadCast::entityOfClass
         : type == kRecentSysChat ? SysChat::entityOfClass
         : type == kRecentOaMsg   ? OAMsg::entityOfClass
         : type == kRecentAffiche ? Affiche::entityOfClass
                                  : nullptr;
}

SingleChat* conversationOfCall(const RecentChat* row) {
  const auto* call = row ? dynamic_cast<SingleChatDetail*>(row->chat()) : nullptr;
  return call ? call->singleChat() : nullptr;
}

Person* partnerOfCall(const RecentChat* row) {
  const SingleChat* chat = conversationOfCall(row);
  return chat ? chat->partners().value(0) : nullptr;
}

std::shared_ptr<TableViewCell> itemCell(std::shared_ptr<TableViewCell> cell, const RecentChat& row) {
  if (!cell) cell = std::make_shared<SessionSubTableCell>();
  if (row.chat()) static_cast<SessionSubTableCell&>(*cell).setChat(*row.chat());
  return cell;
}

void broadCastCreate() {
  if (SingletonObject::getWNetWorkStatus() != 0) return router::openNewBroadcast();
  HPProgressHUD::showErrorWithStatus(localized("当前网络不可用，请检查您的网络设置！"), 2);
}

}  // namespace

MultiLevelChatManageController::MultiLevelChatManageController(qint16 type) : type_(type) {
  if (const Category* category = categoryOf(type)) setTitle(localized(category->title));
}

void MultiLevelChatManageController::viewDidLoad() {
  ViewController::viewDidLoad();
  view()->setBackgroundColor(white(245 / 255.0));
  QRectF room = view()->bounds();
  const MobilePrivilege* rights = Accountx::currentAccount()->mobilePriv();
  if (type_ == kRecentBroadCast && rights && rights->sendBroadcast()) {
    room.setHeight(room.height() - PartnerAddToolbar::kHeight);
    const auto bar = std::make_shared<PartnerAddToolbar>(
        QRectF(0, room.height(), room.width(), PartnerAddToolbar::kHeight), broadCastCreate);
    bar->setAutoresizing(kFlexibleTopMargin);
    view()->addSubview(bar);
  }
  tableView_ = std::make_shared<RJTableView>(room);
  tableView_->setBackgroundColor(view()->backgroundColor());
  tableView_->setTableFooterView(std::make_shared<View>());
  tableView_->setRowHeight(type_ == kRecentCallRecord ? 60 : 55);
  view()->addSubview(tableView_);
  navigationItem()->setRightItem(std::make_shared<BugBarButtonItem>(
      images::pngImageNamed("blue122/delete_icon"), images::pngImageNamed("blue122/delete_icon_a"),
      [screen = weak(this)](BarButtonItem&) {
        if (const auto alive = screen.lock()) alive->cleanUpComfirm();
      }));
  const Category* category = categoryOf(type_);
  if (!category) return;
  noRecordImageView_ = empty_list::addTo(*tableView_, category->emptyText, category->emptyPicture);
  setupDataSource();
  showEmptiness();
}

void MultiLevelChatManageController::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  clearUnreadNum();
  trim();
}

void MultiLevelChatManageController::viewDidDisappear(bool animated) {
  ViewController::viewDidDisappear(animated);
  clearUnreadNum();
}

// Rows.

void MultiLevelChatManageController::setupDataSource() {
  frc_ = accountStore().live<RecentChat>({"type=%d", type_}, RecentChat::kNewestFirst);
  // An item is read or answered, or a name or portrait comes, without a change of its row. The table loads at
  // once: one that waits for that behind an open notice wouldn't keep its place when others arrive.
  items_ = StoreWatch(
      {{type_ == kRecentValidation ? ValidationChatDetail::entityOfClass : BaseChat::entityOfClass,
        type_ == kRecentValidation ? QList<QByteArray>{"status"} : QList<QByteArray>{"unReadNum", "state"}},
       StoreWatch::of<Person>({"name", "lAvatarTime"})},
      [this] { tableView_->reloadData(); });
  midnight_ = observe(kApplicationSignificantTimeChangeNotification,
                      [this](const Notification&) { tableView_->reloadData(); });
  if (type_ == kRecentValidation) {
    requests_ = RequestList::withTableView(*tableView_, frc_);
    changes_.didChangeContent = [this] {
      requests_->rowsDidChange(*tableView_);
      showEmptiness();
    };
    frc_->delegate = delegateOf(this, &MultiLevelChatManageController::changes_);
    return;
  }
  frcDataSource_ = type_ == kRecentCallRecord
                       ? FetchedResultsTableDataSource::withTableView(*tableView_, {frc_})
                       : PublicNoticeDelegateObject::withTableView(*tableView_, frc_);
  frcDataSource_->cellIdentifier = SessionSubTableCell::kIdentifier;
  frcDataSource_->configureCellBlock = [this](std::shared_ptr<TableViewCell> cell, StoredObject* item,
                                              IndexPath) {
    auto& row = static_cast<RecentChat&>(*item);
    return type_ == kRecentCallRecord ? callCell(std::move(cell), row) : itemCell(std::move(cell), row);
  };
  frcDataSource_->didSelectCellBlock = [this](IndexPath path) {
    tableView_->deselectRow(path, true);
    open(frc_->at(path.row));
  };
  frcDataSource_->frcDidChangeBlock = [this](TableView&, LiveList&) { showEmptiness(); };
  tableView_->setDelegate(frcDataSource_->tableDelegate());
  avatars_.didPressAvatar = [](RecentChatCell& cell, ImageView&) {
    if (Person* partner = partnerOfCall(cell.recentChat())) router::openPersonCard(partner);
  };
}

void MultiLevelChatManageController::showEmptiness() { noRecordImageView_->setHidden(!frc_->isEmpty()); }

std::shared_ptr<TableViewCell> MultiLevelChatManageController::callCell(std::shared_ptr<TableViewCell> used,
                                                                        RecentChat& row) {
  auto cell = std::static_pointer_cast<RecentChatCell>(std::move(used));
  if (!cell) {
    cell =
        std::make_shared<RecentChatCell>(CellStyle::kDefault, SessionSubTableCell::kIdentifier, *tableView_);
    cell->isShowSenderName = false;
    cell->avatarDelegate = delegateOf(this, &MultiLevelChatManageController::avatars_);
  }
  cell->setRecentChat(&row);
  cell->updateTimeLabel();
  cell->updateAvatar();
  cell->updateDetailLabel();
  if (const Person* partner = partnerOfCall(&row)) {
    cell->imageView()->setImage(partner->avatar());
    cell->textLabel()->setText(partner->name());
  }
  return cell;
}

void MultiLevelChatManageController::open(const RecentChat* row) const {
  if (SingleChat* chat = conversationOfCall(row)) {
    router::push(std::make_shared<CallRecordDetailViewController>(chat));
  } else if (row && row->chat() && type_ != kRecentCallRecord) {
    (type_ == kRecentSysChat ? router::openSystemMessage : router::openItem)(row->chat());
  }
}

// The store.

// Notices keep their own marks until each is opened; requests and calls are read once they have been listed.
void MultiLevelChatManageController::clearUnreadNum() {
  if (!frc_ || frc_->isEmpty()) return;
  const bool clearsItems = !entityOfNotices(type_);
  const Predicate unread = Predicate("type=%d", type_) &&
                           (clearsItems ? "unReadNum != 0 or chat.unReadNum > 0" : "unReadNum != 0");
  QList<ObjectId> rows;
  for (const RecentChat* row : accountStore().main().find<RecentChat>(unread)) rows << row->objectID();
  if (rows.isEmpty()) return;
  accountStore().saveLater(
      [rows, clearsItems, type = type_, newestId = frc_->at(0)->objectID()](SaveContext& save) {
        for (const ObjectId& id : rows) {
          auto* row = save.object<RecentChat>(id);
          if (!row) continue;
          // Each by its own id: the newest doesn't stand for those below it.
          if (type == kRecentValidation && row->chat()) ReadReport::add({row->chat()}, save);
          row->setUnReadNum(0);
          if (clearsItems && row->chat()) row->chat()->setUnReadNum(0);
        }
        RecentChat* newest = type == kRecentCallRecord ? save.object<RecentChat>(newestId) : nullptr;
        if (newest) ReadReport::add({newest}, save);
      },
      [](const SaveResult& result) {
        if (result.saved) ReadReport::send();
      });
}

void MultiLevelChatManageController::trim() const {
  if (!frc_ || frc_->count() <= kMostRows) return;
  accountStore().saveLater([type = type_](SaveContext& save) {
    RecentChat::cut({"type = %d", type}, Sort::descending("level:YES,lastUpdateTime"), kMostRows, save);
  });
}

void MultiLevelChatManageController::cleanUpComfirm() {
  const Category* category = categoryOf(type_);
  if (!category) return;
  const auto alert =
      TQAlertView::withTitle({}, localized(category->question), {}, localized("cancel"), {localized("确认")});
  // Nobody has seen what comes while the question stands there.
  QList<ObjectId> rows;
  for (const RecentChat* row : accountStore().main().find<RecentChat>({"type = %d", type_}))
    rows << row->objectID();
  alert->buttonActionHandler = [type = type_, rows](int index) {
    if (index != 0) cleanUp(type, rows);
  };
  alert->show();
}

// Only the rows go. The items can still be found, and count as read, also at the server.
void MultiLevelChatManageController::cleanUp(qint16 type, const QList<ObjectId>& rows) {
  const SaveResult result = accountStore().save([&](SaveContext& save) {
    RecentChat::removeAll(type, save, {"self in %@", rows});
    RecentChat::listNewest(type, save);
    if (const auto* entity = entityOfNotices(type)) {
      const QList<StoredObject*> unread = save.findObjects(*entity, "unReadNum = 1 and recentChat = nil");
      ReadReport::add(unread, save);
      for (auto* item : unread) static_cast<BaseChat*>(item)->setUnReadNum(0);
    }
  });
  if (!tellOfFailure(result)) ReadReport::send();
}
