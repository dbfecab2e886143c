#pragma once

#include "platform/views/lists/table_view.h"

#include <QHash>

// Feeds a table with rows of things that are at hand. The common part of ArrayDataSource and
// DictoryDataSource; main thread.
class ListDataSource : public std::enable_shared_from_this<ListDataSource> {
 public:
  virtual ~ListDataSource() = default;

  // For TableView::setDataSource(). It ends with this object.
  std::weak_ptr<TableDataSource> tableSource() {
    return {std::shared_ptr<TableDataSource>(shared_from_this(), &source_)};
  }

 protected:
  // The cell in the program's look. Without one, because the rows have changed since the table counted them,
  // an empty cell; and once for each set of rows the table is loaded anew.
  std::shared_ptr<TableViewCell> finish(TableView& table, std::shared_ptr<TableViewCell> cell);
  void rowsDidChange() { hasReloaded_ = false; }

  TableDataSource source_;

 private:
  bool hasReloaded_ = false;
};
