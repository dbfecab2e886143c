#include "chat/conversations/session_controller.h"

#include "api/accountx.h"
#include "api/router.h"
#include "api/shell.h"
#include "api/singleton_object.h"
#include "chat/conversations/session_alertview.h"
#include "chat/conversations/session_refresh_table_header_view.h"
#include "chat/info/chat_members.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/objects/live_results.h"
#include "platform/objects/save_context.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controllers/tab_bar_controller.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/items/broad_cast.h"
#include "store/receiving/un_recv_message_list.h"
#include "ui_kit/lists/empty_list.h"
#include "ui_kit/lists/fetched_results_table_data_source.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/scanning/scanned_text.h"
#include "ui_kit/status/connect_state_view.h"
#include "ui_kit/status/failed_save.h"
#include "ui_kit/swipe/rj_table_view.h"
#include "utilities/images.h"

#include <algorithm>
#include <array>

namespace {

constexpr double kRowHeight = 60;
constexpr int kMostRows = 100;
const QString kCell = "Cell";

// Of these kinds the row stands for all items, also those that only the list of the kind shows.
bool standsForAll(const RecentChat& row) {
  switch (row.type()) {
    case kRecentBroadCast:
    case kRecentSysChat:
    case kRecentValidation:
    case kRecentMail:
    case kRecentCallRecord:
    case kRecentOaMsg:
    case kRecentAffiche:
      return true;
    default:
      return false;
  }
}

}  // namespace

SessionController::SessionController() {
  setTitle(localized("消息"));
  swipes_.didTriggerRightUtilityButton = [this](RJTableViewCell& cell, int) {
    const auto* row = static_cast<RecentChatCell&>(cell).recentChat();
    if (!row) return;
    // What came while the user was reaching for the button would go unread.
    if (row->realUnReadNum() > knownUnread_) return cell.hideUtilityButtons(true);
    remove(*row);
  };
  swipes_.scrollingToState = [this](RJTableViewCell& cell, RJCellState state) {
    const auto* row = static_cast<RecentChatCell&>(cell).recentChat();
    if (row && state == RJCellState::kRightOpen) knownUnread_ = row->realUnReadNum();
  };
  avatars_.didPressAvatar = [this](RecentChatCell& cell, ImageView&) { openAvatar(cell); };
}

SessionController::~SessionController() = default;

std::shared_ptr<TableView> SessionController::makeTableView(TableStyle style) {
  return std::make_shared<RJTableView>(Phone::shared().applicationFrame(), style);
}

void SessionController::viewDidLoad() {
  TableViewController::viewDidLoad();
  const auto& table = tableView();
  const double width = table->width();
  table->setBackgroundColor(white(245 / 255.0));
  table->setRowHeight(kRowHeight);
  table->setAlwaysBounceVertical(true);
  table->addSubview(
      std::make_shared<SessionRefreshTableHeaderView>(QRectF(0, -table->height(), width, table->height())));

  noSessionView_ = empty_list::addTo(*table, "noSessionLabel", "blue122/no_img_1");

  rows_ = FetchedResultsTableDataSource::withTableView(
      *table, {accountStore().live<RecentChat>({"level=%d", 0}, Sort::descending("lastUpdateTime"))});
  rows_->cellIdentifier = kCell;
  rows_->configureCellBlock = [this](std::shared_ptr<TableViewCell> cell, StoredObject* item, IndexPath) {
    return fill(std::move(cell), static_cast<RecentChat&>(*item));
  };
  rows_->didSelectCellBlock = [this](IndexPath path) {
    if (auto* row = static_cast<RecentChat*>(rows_->itemAtIndexPath(path))) open(*row);
  };
  rows_->frcDidChangeBlock = [this](TableView&, LiveList&) { contentChanged(); };
  table->setDelegate(rows_->tableDelegate());
  scrolling_.willBeginDragging = [this](ScrollView&) { ledTo_ = nullptr; };
  rows_->forwardTarget = delegateOf(this, &SessionController::scrolling_);

  rotateView_ = std::make_shared<ConnectStateView>();
  rotateView_->sizeToFit();
  rotateView_->setConnectState(SessionContext::contextWithIdentifier(kWServerContext).connectState());
  connectButtonItem_ = std::make_shared<BarButtonItem>(rotateView_);
  functionItem_ = std::make_shared<BarButtonItem>(images::pngImageNamed("blue122/Eject_icon"),
                                                  images::pngImageNamed("blue122/Eject_icon_a"),
                                                  [screen = weak(this)](BarButtonItem&) {
                                                    if (const auto alive = screen.lock())
                                                      alive->functionItemHandle();
                                                  });

  alertView_ = std::make_shared<SessionAlertview>(QRectF(0, 0, width, 38));
  if (SingletonObject::getWNetWorkStatus() == 0) Accountx::currentAccount()->setType(Accountx::kNoNetwork);
  showType(Accountx::currentAccount()->type());
  midnight_ = observe(kApplicationSignificantTimeChangeNotification, [this](const Notification&) {
    forEachVisibleCell([](RecentChatCell& cell) { cell.updateTimeLabel(); });
  });
  // A category's row counts also what is folded away. Rows show how the newest item or message fares; that of
  // a chat counts its members, and that of a group has its name. People are named in rows of every kind.
  items_ = StoreWatch({StoreWatch::of<RecentChat>({"unReadNum"}),
                       StoreWatch::of<BaseChat>({"unReadNum", "partners", "state"}),
                       StoreWatch::of<PublicGroupChat>({"name"}), StoreWatch::of<Person>({"name"}),
                       StoreWatch::of<UnRecvMessageList>()},
                      [this] { reloadRows(); });
  contentChanged();
}

void SessionController::viewWillAppear(bool animated) {
  TableViewController::viewWillAppear(animated);
  SingletonObject::setCurrentController(ref<ViewController>(this));
  way_back::setCanDrag(*this, false);
  if (TabBarController* tabs = tabBarController()) {
    tabs->setTitle(title());
    tabs->navigationItem()->setTitleView(nullptr);
    tabs->navigationItem()->setLeftItem(connectButtonItem_);
    tabs->navigationItem()->setRightItem(functionItem_);
  }
  if (std::exchange(wasLeft_, false)) reloadRows();  // what was typed in a chat shows here
}

void SessionController::viewDidAppear(bool animated) {
  TableViewController::viewDidAppear(animated);
  trimRows();
  validateAndBinding();
}

// Only those who have signed up on their own can bind anything.
void SessionController::validateAndBinding() {
  if (Accountx::currentAccount()->serverMode() != 2 || std::exchange(showed_, true)) return;
  router::remindOfBinding(*this);
}

void SessionController::viewWillDisappear(bool animated) {
  TableViewController::viewWillDisappear(animated);
  way_back::setCanDrag(*this, true);
  wasLeft_ = true;
}

// Rows.

std::shared_ptr<TableViewCell> SessionController::fill(std::shared_ptr<TableViewCell> cell, RecentChat& row) {
  auto chat = std::static_pointer_cast<RecentChatCell>(std::move(cell));
  if (!chat) {
    chat = std::make_shared<RecentChatCell>(CellStyle::kDefault, kCell, *tableView());
    chat->delegate = delegateOf(this, &SessionController::swipes_);
    chat->avatarDelegate = delegateOf(this, &SessionController::avatars_);
  }
  chat->setRecentChat(&row);
  chat->setupViews();
  return chat;
}

void SessionController::forEachVisibleCell(const std::function<void(RecentChatCell&)>& block) {
  if (!isViewLoaded()) return;
  for (const auto& cell : tableView()->visibleCells()) block(static_cast<RecentChatCell&>(*cell));
}

void SessionController::contentChanged() {
  noSessionView_->setHidden(!rows_->frc()->isEmpty());
  trimCategories();
}

// Rows come and go by themselves; what has changed is what stands in them.
void SessionController::reloadRows() {
  forEachVisibleCell([](RecentChatCell& cell) { cell.setupViews(); });
}

void SessionController::reloadAvatars() {
  forEachVisibleCell([](RecentChatCell& cell) { cell.updateAvatar(); });
}

void SessionController::reloadPerson(qint64 personId) {
  forEachVisibleCell([personId](RecentChatCell& cell) {
    const BaseChat* chat = cell.recentChat()->chat();
    const auto* group = dynamic_cast<const GroupChat*>(chat);
    const Person* person = group                                   ? group->creater()
                           : dynamic_cast<const SingleChat*>(chat) ? chat->partners().value(0)
                                                                   : nullptr;
    if (person && person->personId() == personId) cell.updateAvatar();
    if (chat && chat->sender() && chat->sender()->personId() == personId) cell.updateDetailLabel();
  });
}

void SessionController::remove(const RecentChat& row) {
  accountStore().saveLater(
      [id = row.objectID(), type = row.type(), all = standsForAll(row),
       known = row.realUnReadNum()](SaveContext& save) {
        auto* only = save.object<RecentChat>(id);
        if (!only || only->level() != 0 || only->realUnReadNum() > known) return;  // there is something newer
        if (all) return RecentChat::removeAll(type, save);
        // What the server has only announced would count again with the next message.
        if (const BaseChat* chat = only->chat())
          UnRecvMessageList::clearUnReadNumWithChat(chat, chat->recvSid(), save);
        save.remove(only);
      },
      tellOfFailure);
}

// The list doesn't grow for ever. It is cut when it appears, never under the eyes of its reader.
void SessionController::trimRows() {
  if (accountStore().main().count<RecentChat>({"level = %d", 0}) <= kMostRows) return;
  accountStore().saveLater([](SaveContext& save) {
    RecentChat::cut({"level = %d", 0}, Sort::descending("lastUpdateTime"), kMostRows, save);
  });
}

// Of these two only the newest item may stand in the list.
void SessionController::trimCategories() {
  for (const RecentChatType type : {kRecentAffiche, kRecentCallRecord}) {
    const Predicate listed("level=%d and type=%d", 0, type);
    if (accountStore().main().count<RecentChat>(listed) <= 1) continue;
    accountStore().saveLater([listed](SaveContext& save) {
      save.removeAll(save.find<RecentChat>(listed, Sort::descending("lastUpdateTime"), 0, 1));
    });
  }
}

// What rows lead to.

void SessionController::open(RecentChat& row) {
  BaseChat* chat = row.chat();
  if (!chat) return;
  switch (row.type()) {
    case kRecentSingleChat:
    case kRecentGroupChat:
    case kRecentPublicGroupChat:
      return router::openChat(chat);
    case kRecentBroadCast:
    case kRecentSysChat:
    case kRecentValidation:
    case kRecentCallRecord:
    case kRecentOaMsg:
    case kRecentAffiche:
      return router::openCategory(row.type());
    case kRecentMail:
    case kRecentService:
      return router::openItem(chat);
    case kRecentDataLine:
      return router::openMyComputer();
    default:
      return;
  }
}

void SessionController::functionItemHandle() {
  if (!navigationController()) return;
  functions_.clickedButton = [](QXRActionsheet&, int index) {
    if (index == 0) ChatMembers::pickForNewChat();
    if (index == 1) ScannedText::openScanner(ScannedText::kConversations);
    if (index == 2) router::openMyComputer();
  };
  const auto icon = [](int number) {
    return images::pngImageNamed(QString("blue122/Pop-up_icon_%1.png").arg(number));
  };
  const auto menu = QXRActionsheet::withDelegate(
      delegateOf(this, &SessionController::functions_),
      {localized("发起会话"), localized("扫一扫"), localized("我的电脑")}, {icon(1), icon(2), icon(3)});
  const Phone& phone = Phone::shared();
  menu->showFromPoint({phone.size.width() - 32, phone.statusBarHeight + 48}, navigationController()->view());
}

void SessionController::openAvatar(RecentChatCell& cell) {
  if (!cell.openPeople()) open(*cell.recentChat());
}

// The state of account and connection.

void SessionController::showType(unsigned type) {
  if (!isViewLoaded()) return;
  alertView_->setType(type);
  constexpr unsigned shown = Accountx::kNoNetwork | Accountx::kDesktopAndPhone | Accountx::kDesktopOnly;
  const auto& table = tableView();
  const std::shared_ptr<View> banner = type & shown ? alertView_ : nullptr;
  if (banner == table->tableHeaderView()) return;
  // It comes by itself: the rows move as for a message, or a click would open the neighbour.
  table->beginUpdates();
  table->setTableHeaderView(banner);
  table->endUpdates();
}

void SessionController::showConnectState(int state) {
  if (rotateView_) rotateView_->setConnectState(state);
}

void SessionController::tabPressedAgain() {
  const auto& table = tableView();
  const QPointF top = table->contentOffset();
  const double end = table->restingOffset({0, table->contentSize().height()}).y();
  for (int i = 0; i < rows_->frc()->count(); ++i) {
    // A row near the end can't come to the top; once the list stands there, it has been shown.
    const double y = table->rectForRow({0, i}).top();
    const auto* row = static_cast<RecentChat*>(rows_->frc()->objectAt(i));
    // Whoever stood there has been answered since, and this one has only taken the place.
    const bool hasMovedUp = ledTo_ && row != ledTo_ && y == top.y() && y > 0;
    if (std::min(y, end) <= top.y() && !hasMovedUp) continue;
    if (row->realUnReadNum() < 1) continue;
    ledTo_ = row;
    return table->scrollToRow({0, i}, ScrollPosition::kTop, true);
  }
  ledTo_ = nullptr;
  table->setContentOffset(table->restingOffset({0, -table->contentInset().top()}), true);
}
