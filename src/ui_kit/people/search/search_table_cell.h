#pragma once

#include "platform/views/lists/table_view.h"
#include "ui_kit/people/search/search_index.h"

// The row of a hit: a person, a contact group or a public group. A tap on its picture shows the card or the
// members.
class SearchTableCell : public TableViewCell {
 public:
  // What a search compares of persons, by the account's server mode, and of both kinds of groups.
  static SearchRule contactSearchPredicateBlock();
  static SearchRule groupSearchPredicateBlock();
  static std::shared_ptr<SearchTableCell> configureSearchCell(TableView& table, StoredObject* item);

  explicit SearchTableCell(CellStyle style = CellStyle::kValue1,
                           const QString& reuseIdentifier = "searchCell");

  StoredObject* object = nullptr;
  double rightPadding = 0;

  void layoutSubviews() override;

 private:
  void pictureTapped() const;
};
