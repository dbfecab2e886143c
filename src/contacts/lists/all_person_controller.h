#pragma once

#include "api/shell_screen.h"
#include "contacts/lists/directory_refresh.h"
#include "platform/objects/live_results.h"
#include "ui_kit/lists/ios7_style_table_view_controller.h"

class PersonSearch;
class PersonsDelegateObject;

// Everybody whom the user may see, by their letters, with a search over them.
class AllPersonController : public IOS7StyleTableViewController, public ShellScreen {
 public:
  // The list is shared with the contacts tab; without one the screen makes its own.
  static std::shared_ptr<AllPersonController> withPersons(std::shared_ptr<LiveList> persons = nullptr);

  AllPersonController() : IOS7StyleTableViewController(TableStyle::kPlain) {}

  PersonSearch& search() const { return *search_; }
  // Who may be seen may have changed. The row at the top stays there.
  void reloadPersonFrc();

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;

  // ShellScreen.
  void reloadAvatars() override;
  void reloadPerson(qint64 personId) override;
  void refreshDidBegin() override;
  void refreshDidEnd(bool succeeded) override;

 private:
  std::shared_ptr<LiveList> personFRC_;
  std::shared_ptr<PersonsDelegateObject> dataSource_;
  std::shared_ptr<PersonSearch> search_;
  std::optional<DirectoryRefresh> refresh_;
};
