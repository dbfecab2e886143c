#pragma once

#include "ui_kit/lists/list_data_source.h"

// The items of a list as the rows of a table.
//   results_ = ArrayDataSource<PersonRow>::withItems({}, [](TableView& table, const PersonRow& row,
//   IndexPath) {...}); table->setDataSource(results_->tableSource());
template <class Item>
class ArrayDataSource : public ListDataSource {
 public:
  using Items = QList<Item>;
  using ConfigureCell =
      std::function<std::shared_ptr<TableViewCell>(TableView&, const Item& item, IndexPath path)>;

  static std::shared_ptr<ArrayDataSource> withItems(const Items& items, ConfigureCell configureCell) {
    return std::make_shared<ArrayDataSource>(items, std::move(configureCell));
  }

  ArrayDataSource(const Items& items, ConfigureCell configureCell)
      : items_(items), configureCell_(std::move(configureCell)) {
    source_.numberOfRows = [this](TableView&, int) { return int(items_.size()); };
    source_.cellForRow = [this](TableView& table, IndexPath path) {
      const Item* item = itemAtIndexPath(path);
      return finish(table, item && configureCell_ ? configureCell_(table, *item, path) : nullptr);
    };
  }

  const Items& items() const { return items_; }
  // The table is to be loaded anew by whoever changes the items.
  void setItems(const Items& items) {
    items_ = items;
    rowsDidChange();
  }
  // Null beyond the end.
  const Item* itemAtIndexPath(IndexPath path) const {
    return path.row >= 0 && path.row < items_.size() ? &items_.at(path.row) : nullptr;
  }

 private:
  Items items_;
  const ConfigureCell configureCell_;
};
