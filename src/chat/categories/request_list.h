#pragma once

#include "platform/objects/live_results.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/lists/table_view_cell.h"
#include "platform/views/text/link_label.h"
#include "platform/views/tree/view.h"
#include "ui_kit/status/pending_request.h"
#include "ui_kit/validation/check_message_table_cell.h"

class ValidationChatDetail;

// The requests to become friends and to join groups as the sections of a table, one each. It opens what they
// lead to and answers those about groups. Main thread.
class RequestList : public std::enable_shared_from_this<RequestList> {
 public:
  // `rows` are RecentChats. It becomes the table's data source and delegate.
  static std::shared_ptr<RequestList> withTableView(TableView& table, std::shared_ptr<LiveList> rows);

  // To be told of every change of `rows`; loads the table anew.
  void rowsDidChange(TableView& table);

 private:
  ValidationChatDetail* itemAt(int section) const;
  std::shared_ptr<View> headerFor(int section) const;
  double heightFor(int section) const;
  std::shared_ptr<TableViewCell> friendCell(TableView& table, const ValidationChatDetail& item, int section);
  std::shared_ptr<TableViewCell> groupCell(TableView& table, ValidationChatDetail& item);
  void lookUpCheckMessage(int section) const;
  QList<qint64> order() const;
  QHash<qint64, int> placesOnScreen(TableView& table) const;
  bool isMeant(const ValidationChatDetail& item) const;
  void answer(const ValidationChatDetail& item, bool agrees);

  std::shared_ptr<LiveList> rows_;
  QList<qint64> order_;    // keys of the rows, as the table shows them
  QSet<qint64> hasMoved_;  // those that the last changes have brought to another place on the screen
  double movedAt_ = 0;
  PendingRequest request_;
  TableDataSource source_;
  TableDelegate events_;
  CheckMessageTableCellDelegate friendAnswers_;
  LinkLabelDelegate links_;
};
