#include "ui_kit/lists/list_data_source.h"

#include "platform/base/main_queue.h"
#include "ui_kit/cells/cell_look.h"

std::shared_ptr<TableViewCell> ListDataSource::finish(TableView& table, std::shared_ptr<TableViewCell> cell) {
  if (!cell) {
    if (!std::exchange(hasReloaded_, true)) {
      runOnMain([table = weak(&table)] {
        if (const auto kept = table.lock()) kept->reloadData();
      });
    }
    cell = std::make_shared<TableViewCell>();
  }
  cells::showThemeSelection(*cell);
  return cell;
}
