#pragma once

#include "api/shell_screen.h"
#include "platform/objects/live_results.h"
#include "platform/views/lists/table_view.h"
#include "ui_kit/navigation/sb_navigation_controller.h"
#include "ui_kit/people/contact_picker.h"

class BarButtonItem;
class CustomGroup;
class PersonSearch;
class PublicGroupChat;
class SelectedGridView;

// What the pages of one picker share.
struct PickerSources {
  std::shared_ptr<YWSelectedManager> manager;
  std::shared_ptr<LiveResults<Person>> personFRC;  // only the list of all needs its rows
  std::shared_ptr<LiveResults<CustomGroup>> customGroupFRC;
  std::shared_ptr<LiveResults<PublicGroupChat>> publicGroupFRC;
};

// A page of the picker: a table, a search over persons and groups, the strip of the chosen and the button
// that confirms them. Every tick goes through here, so that all of these follow it.
class PickerPage : public ViewController,
                   public PickerScreen,
                   public ShellScreen,
                   public pSBNavigationControllerDelegate {
 public:
  YWSelectedManager& manager() const { return *sources_.manager; }
  const std::shared_ptr<TableView>& tableView() const { return tableView_; }
  const std::shared_ptr<SelectedGridView>& gridView() const { return gridView_; }  // null in a tab
  PersonSearch& search() const { return *search_; }

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  QString sbNavBackTitleForController(SBNavigationController& stack, ViewController& screen) override;

  // ShellScreen.
  void reloadAvatars() override;
  void reloadPerson(qint64 personId) override;
  bool holdsWork() const override { return gridView_ && manager().holdsChoice(); }

 protected:
  explicit PickerPage(PickerSources sources) : sources_(std::move(sources)) {}

  // One tab of a screen that has the strip and the button itself.
  virtual bool isTab() const { return false; }
  // The item is a person, a group or a node of the tree.
  void toggle(StoredObject* item);
  void didSelectRow(TableView& table, IndexPath path, StoredObject* item);
  void setupSearchDelegate();

  PickerSources sources_;

 private:
  void showChange(StoredObject* item);
  void setRightEditBtn();

  std::shared_ptr<TableView> tableView_;
  std::shared_ptr<SelectedGridView> gridView_;
  std::shared_ptr<BarButtonItem> editBtn_;
  std::shared_ptr<PersonSearch> search_;
};
