#pragma once

#include "api/shell_screen.h"
#include "platform/base/notification_center.h"
#include "platform/objects/stored_object.h"
#include "platform/views/lists/index_path.h"
#include "platform/views/lists/table_view_cell.h"
#include "platform/views/tree/view.h"
#include "ui_kit/lists/ios7_style_table_view_controller.h"
#include "ui_kit/swipe/rj_table_view_cell.h"

class ListSearch;

// The persons, or the public groups, of whose messages the user isn't told. A row's button asks the server to
// end that; the row goes when the answer has been stored.
class HintChatViewController : public IOS7StyleTableViewController, public ShellScreen {
 public:
  explicit HintChatViewController(bool isGroup);

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

  void reloadPerson(qint64 personId) override;

 private:
  struct Section {
    QString title;  // empty: no header
    QList<StoredObject*> entries;
  };

  void queryDataSource();
  StoredObject* entryAt(IndexPath path) const;
  std::shared_ptr<TableViewCell> cellFor(StoredObject* entry);
  void liftMute(const StoredObject* entry) const;

  const bool isGroup_;
  QList<Section> sections_;
  std::shared_ptr<ListSearch> search_;
  std::shared_ptr<View> noRecordImageView_;
  RJTableViewCellDelegate swipes_;
  Observation noHintChange_;
};
