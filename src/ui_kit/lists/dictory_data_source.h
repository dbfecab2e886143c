#pragma once

#include "ui_kit/lists/list_data_source.h"

// Lists under their letters, with the alphabet down the right edge. What begins with no letter stands under
// "{", which sorts behind the letters and is shown as "#".
template <class Item>
class DictoryDataSource : public ListDataSource {
 public:
  using Items = QHash<QString, QList<Item>>;
  using ConfigureCell =
      std::function<std::shared_ptr<TableViewCell>(TableView&, const Item& item, IndexPath path)>;

  static std::shared_ptr<DictoryDataSource> withDic(const Items& dic, const QStringList& allOrderKeys,
                                                    ConfigureCell configureCell) {
    return std::make_shared<DictoryDataSource>(dic, allOrderKeys, std::move(configureCell));
  }

  DictoryDataSource(const Items& dic, const QStringList& allOrderKeys, ConfigureCell configureCell)
      : dic_(dic), allOrderKeys_(allOrderKeys), configureCell_(std::move(configureCell)) {
    source_.numberOfSections = [this](TableView&) { return int(allOrderKeys_.size()); };
    source_.numberOfRows = [this](TableView&, int section) { return int(rows(section).size()); };
    source_.cellForRow = [this](TableView& table, IndexPath path) {
      const auto item = itemAtIndexPath(path);
      return finish(table, item && configureCell_ ? configureCell_(table, *item, path) : nullptr);
    };
    source_.sectionIndexTitles = [this](TableView&) { return indexTitles(); };
    source_.sectionForIndexTitle = [this](TableView& table, const QString& title, int index) {
      return sectionForTitle(table, title, index);
    };
  }

  // The index is read again when the table is loaded anew.
  void setIndexTitleHidden(bool hidden) { hideIndexTitle_ = hidden; }

  const QStringList& allOrderKeys() const { return allOrderKeys_; }
  std::optional<Item> itemAtIndexPath(IndexPath path) const {
    const QList<Item> items = rows(path.section);
    return path.row >= 0 && path.row < items.size() ? std::optional(items.at(path.row)) : std::nullopt;
  }

 private:
  QList<Item> rows(int section) const { return dic_.value(allOrderKeys_.value(section)); }

  QStringList indexTitles() const {
    if (hideIndexTitle_) return {};
    QStringList titles{TableView::kIndexSearch};
    if (allOrderKeys_.contains("+")) titles << "+";
    for (char letter = 'A'; letter <= 'Z'; ++letter) titles << QString(QLatin1Char(letter));
    return titles << "#";
  }

  std::optional<int> sectionForTitle(TableView& table, const QString& title, int index) const {
    if (index == 0) {
      table.setContentOffset({});
      return {};
    }
    const auto section = allOrderKeys_.indexOf(title == "#" ? "{" : title);
    return section < 0 ? std::nullopt : std::optional(int(section));
  }

  const Items dic_;
  const QStringList allOrderKeys_;
  const ConfigureCell configureCell_;
  bool hideIndexTitle_ = false;
};
