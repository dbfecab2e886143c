#pragma once

#include "platform/views/controllers/view_controller.h"
#include "platform/views/lists/table_view.h"

// The few fixed rows above an organisation's tree, which lead to the groups and to everybody. Its view is a
// table that doesn't scroll and is as high as its rows, with room for a search bar as its header. The screen
// that embeds it is that table's delegate: it says how high the rows are, and what a tap does.
class GroupTypeListController : public ViewController {
 public:
  // Merged, one row stands for both kinds of groups.
  explicit GroupTypeListController(bool isShowGroup = false, bool isGroupMerge = false);

  const std::shared_ptr<TableView>& tableView() const { return tableView_; }
  // Any text but a null one ends the list with a grey band; the text itself is not shown.
  void setTableViewFooterText(const QString& text);
  // The arrows keep clear of the index of the table around this one.
  void setHaveIndexTitle(bool has);

  // That band.
  static std::shared_ptr<View> makeFooterView();

  void loadView() override;

 private:
  struct Entry {
    const char* title;
    const char* icon;
  };
  std::shared_ptr<TableViewCell> cellFor(const Entry& entry);
  void reSetFrame();

  std::vector<Entry> entries_;
  const std::shared_ptr<TableView> tableView_;
  const std::shared_ptr<TableDataSource> dataSource_ = std::make_shared<TableDataSource>();
  bool hasFooter_ = false;
  bool haveIndexTitle_ = false;
};
