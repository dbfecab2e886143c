#include "ui_kit/people/people_data_source.h"

#include "directory/person.h"
#include "platform/objects/live_results.h"
#include "ui_kit/people/person_cell.h"
#include "ui_kit/refresh/uva_refresh_table_header_view.h"

PeopleDataSource::PeopleDataSource() {
  cellIdentifier = PersonCell::kIdentifier;
  source_.titleForHeader = nullptr;
  events_.didScroll = [this](ScrollView& table) {
    const auto header = refreshView.lock();
    if (header && table.contentOffset().y() <= 0) header->uvaRefreshScrollViewDidScroll(table);
  };
  events_.didEndDragging = [this](ScrollView& table, bool) {
    if (const auto header = refreshView.lock()) header->uvaRefreshScrollViewDidEndDragging(table);
  };
}

void PeopleDataSource::takeOver(TableView& table, const std::shared_ptr<LiveList>& list) {
  constexpr double kRowHeight = 56;
  list->delegate.reset();
  table.setRowHeight(kRowHeight);
  table.setDelegate(tableDelegate());
  setup(table, {list});
}

void PeopleDataSource::reloadPersons(std::optional<qint64> personId) {
  const auto table = tableView();
  if (!table) return;
  for (const IndexPath& path : table->indexPathsForVisibleRows()) {
    const auto cell = std::dynamic_pointer_cast<PersonCell>(table->cellForRow(path));
    if (cell && cell->person() && (!personId || cell->person()->personId() == personId))
      configureCell(cell, path);
  }
}
