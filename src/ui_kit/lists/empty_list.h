#pragma once

#include <memory>
#include <QString>

class TableView;
class View;

namespace empty_list {

// Puts into the table what it shows while it has no rows: the text of that key below the picture of that
// name. It is hidden at first.
std::shared_ptr<View> addTo(TableView& table, const QString& textKey, const QString& picture);
// The same for a search that finds nothing.
std::shared_ptr<View> addNoHitsTo(TableView& table);

}  // namespace empty_list
