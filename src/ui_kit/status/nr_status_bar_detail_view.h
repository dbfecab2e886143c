#pragma once

#include "platform/views/lists/table_view.h"

class TextView;

// What comes down from behind the strip over the status bar: the messages that it has shown, or a text. The
// strip owns this.
class NRStatusBarDetailView : public View {
 public:
  explicit NRStatusBarDetailView(double windowWidth);

  enum class DetailMode { kHistory = 0, kText = 1, kCustom = 2 };
  void setDetailViewMode(DetailMode mode);
  void setHistoryEnabled(bool enabled);
  bool isHistoryEnabled() const { return detailMode_ == DetailMode::kHistory; }
  void setDetailText(const QString& text);
  bool isDetailViewHidden() const;
  void setDetailViewHidden(bool hidden, bool animated);
  void addMessageToHistory(const QString& text);
  void clearHistory();
  const QStringList& messageHistory() const { return history_; }

  const std::shared_ptr<TableView>& historyTableView() const { return historyTableView_; }

 private:
  std::shared_ptr<TextView> detailTextView_;
  std::shared_ptr<TableView> historyTableView_;
  const std::shared_ptr<TableDataSource> historyRows_ = std::make_shared<TableDataSource>();
  QStringList history_;
  QString detailText_;
  DetailMode detailMode_ = DetailMode::kCustom;
};
