#pragma once

#include "platform/objects/live_results.h"
#include "ui_kit/people/people_data_source.h"

// Persons by their letters, with the index down the right edge. It answers for the table as data source and
// as delegate. Without a didSelectCellBlock a tap shows the person's popup.
class PersonsDelegateObject : public PeopleDataSource {
 public:
  static std::shared_ptr<PersonsDelegateObject> withTableView(TableView& table,
                                                              const std::shared_ptr<LiveList>& persons);
  PersonsDelegateObject();

  void setIndexTitleHidden(bool hidden);

 private:
  std::optional<int> sectionForIndexTitle(TableView& table, const QString& title, int index) const;

  bool hideIndexTitle_ = false;
};
