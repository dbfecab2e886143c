#pragma once

#include "contacts/pickers/picker_page.h"
#include "platform/objects/store_watch.h"

// The page of the picker that finds people through the user's contact groups and public groups. Each kind
// unfolds into its groups, each group into its members.
class SelectGroupContactsViewController : public PickerPage {
 public:
  explicit SelectGroupContactsViewController(const PickerSources& sources);

  void viewDidLoad() override;

 private:
  // As the table has counted it. A kind's title has no group.
  struct Section {
    bool isPublic = false;
    StoredObject* group = nullptr;
    QList<Person*> persons;
  };
  int collectSections();
  bool endsContactGroups(int section) const;
  std::shared_ptr<View> viewForHeader(const Section& section);
  std::shared_ptr<TableViewCell> cellForRow(TableView& table, IndexPath path) const;

  bool zuOpen_ = false;   // the contact groups
  bool qunOpen_ = false;  // the public groups
  std::vector<Section> sections_;
  TableDataSource source_;
  TableDelegate events_;
  StoreWatch watch_;
};
