#include "notices/team/ad_message_data_source.h"

#include "notices/team/cards/ad_single_hyper_text_cell.h"
#include "notices/team/models/ad_hyper_text_message.h"
#include "platform/base/delegate.h"
#include "store/account/account_store.h"
#include "store/items/service_msg.h"

std::shared_ptr<AdMessageDataSource> AdMessageDataSource::withTableView(
    const std::shared_ptr<TableView>& table) {
  auto made = std::make_shared<AdMessageDataSource>();
  AdMessageDataSource* self = made.get();
  self->table_ = table;
  self->rows_.numberOfRows = [self](TableView&, int) { return int(self->chatArray_.size()); };
  self->rows_.cellForRow = [self](TableView& table, IndexPath path) -> std::shared_ptr<TableViewCell> {
    const auto model = self->modelAt(path.row);
    if (!model) return std::make_shared<TableViewCell>();
    auto cell = table.dequeue<AdSingleHyperTextCell>(AdSingleHyperTextCell::kIdentifier);
    if (!cell) cell = std::make_shared<AdSingleHyperTextCell>();
    cell->setupWithHyperTextMessage(model);
    return cell;
  };
  self->changes_.didChangeObject = [self](const ListChange& change) { self->didChangeObject(change); };
  self->changes_.didChangeContent = [self] { self->didChangeContent(); };
  self->ywTeamFrc_ = accountStore().live<ServiceMsg>({}, "logtime:NO,sid:NO");
  self->ywTeamFrc_->delegate = delegateOf(self, &AdMessageDataSource::changes_);
  table->setDataSource(delegateOf(self, &AdMessageDataSource::rows_));
  return made;
}

// Not by time: several articles may be of one second.
int AdMessageDataSource::loadOlder() {
  const QSet<ServiceMsg*> shown(chatArray_.begin(), chatArray_.end());
  int count = 0;
  for (int i = 0; i < ywTeamFrc_->count() && count < kPage; ++i) {
    if (shown.contains(ywTeamFrc_->at(i))) continue;
    chatArray_.prepend(ywTeamFrc_->at(i));
    ++count;
  }
  table_->reloadData();
  return count;
}

std::shared_ptr<AdHyperTextMessage> AdMessageDataSource::modelAt(int row) const {
  auto model = AdHyperTextMessage::changeToModel(chatArray_.value(row));
  if (model)
    model->calculateTimeLabelWithMessage(AdHyperTextMessage::changeToModel(chatArray_.value(row - 1)).get());
  return model;
}

void AdMessageDataSource::didChangeObject(const ListChange& change) {
  auto* article = static_cast<ServiceMsg*>(change.object);
  if (change.kind == ListChange::kInsert) {
    added_.push_back({0, int(chatArray_.size())});
    chatArray_.append(article);
  } else if (change.kind == ListChange::kDelete && chatArray_.removeOne(article)) {
    hasLostRows_ = true;
  }
}

void AdMessageDataSource::didChangeContent() {
  constexpr double kNear = 40;
  const auto added = std::exchange(added_, {});
  if (std::exchange(hasLostRows_, false)) return table_->reloadData();
  if (added.empty()) return;
  table_->insertRows(added, RowAnimation::kAutomatic);
  if (table_->contentSize().height() - table_->bounds().bottom() < kNear) scrollToBottom(true);
}

void AdMessageDataSource::scrollToBottom(bool animated) {
  if (!chatArray_.isEmpty())
    table_->scrollToRow({0, int(chatArray_.size()) - 1}, ScrollPosition::kBottom, animated);
}
