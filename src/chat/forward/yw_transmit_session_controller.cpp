#include "chat/forward/yw_transmit_session_controller.h"

#include "chat/forward/yw_transmit_root_controller.h"
#include "platform/base/delegate.h"
#include "platform/objects/object_context.h"
#include "platform/objects/sort.h"
#include "platform/views/lists/index_path.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/lists/table_view_cell.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "store/account/account_store.h"
#include "ui_kit/lists/empty_list.h"

namespace {

const QString kCell = "sessionCell";

}  // namespace

YWTransmitSessionController::YWTransmitSessionController(YWTransmitRootController& picker)
    : IOS7StyleTableViewController(TableStyle::kPlain), picker_(picker) {}

void YWTransmitSessionController::viewDidLoad() {
  IOS7StyleTableViewController::viewDidLoad();
  TableView& table = *tableView();
  table.setBackgroundColor(white(245 / 255.0));
  table.setRowHeight(70);
  table.setTableFooterView(std::make_shared<View>());
  noSessionView_ = empty_list::addTo(table, "noSessionLabel", "blue122/no_img_1");
  source_.numberOfRows = [this](TableView&, int) { return int(recentChats_.size()); };
  source_.cellForRow = [this](TableView& table, IndexPath path) {
    auto cell = table.dequeue<RecentChatCell>(kCell);
    if (!cell) cell = std::make_shared<RecentChatCell>(CellStyle::kDefault, kCell, table);
    cell->setCanDropBadge(false);
    cell->avatarDelegate = delegateOf(this, &YWTransmitSessionController::avatars_);
    cell->setRecentChat(recentChats_.value(path.row));
    cell->setupViews();
    return cell;
  };
  events_.didSelectRow = [this](TableView& table, IndexPath path) {
    table.deselectRow(path, true);
    const RecentChat* row = recentChats_.value(path.row);
    const auto cell = table.cellForRow(path);
    if (row && row->chat() && cell) picker_.transmitTo(*row, cell->textLabel()->text());
  };
  avatars_.didPressAvatar = [](RecentChatCell& cell, ImageView&) { cell.openPeople(); };
}

void YWTransmitSessionController::viewWillAppear(bool animated) {
  IOS7StyleTableViewController::viewWillAppear(animated);
  const QList<int> types{kRecentSingleChat, kRecentGroupChat, kRecentPublicGroupChat, kRecentDataLine};
  recentChats_ =
      accountStore().main().find<RecentChat>({"type in %@", types}, Sort::descending("lastUpdateTime"));
  recentChats_.removeIf([](const RecentChat* row) { return !row->chat() || row->chat()->isClosed(); });
  noSessionView_->setHidden(!recentChats_.isEmpty());
  tableView()->reloadData();
}
