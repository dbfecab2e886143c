#pragma once

#include "api/shell_screen.h"
#include "ui_kit/lists/dictory_data_source.h"
#include "ui_kit/lists/ios7_style_table_view_controller.h"

class BaseChat;
class Person;
class PersonSearch;

// Asks who in a conversation of several persons is mentioned. It is presented, and closes itself.
class SelectAtMemberViewController : public IOS7StyleTableViewController, public ShellScreen {
 public:
  // Called once, as the screen begins to leave. Nobody and not everyone: the user went back, and what was
  // typed last may have been meant for the message, as in a mail address.
  using SelectBlock = std::function<void(const Person* person, bool isEveryone, const QString& typed)>;

  static std::shared_ptr<SelectAtMemberViewController> withGroupOrPublicGroup(BaseChat* chat,
                                                                              SelectBlock selectBlock);

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  // Esc goes back, and letters go into the search field.
  bool keyPressed(const QKeyEvent& event) override;
  void reloadPerson(qint64) override { tableView()->setNeedsReloadData(); }  // a portrait has come

 private:
  using Source = DictoryDataSource<Person*>;

  SelectAtMemberViewController() : IOS7StyleTableViewController(TableStyle::kPlain) {}
  void setupDataSource();
  void setupSearchDelegate();
  std::shared_ptr<TableViewCell> cellFor(TableView& table, Person* person) const;
  void close(const Person* person, bool isEveryone);

  BaseChat* groupOrPublicGroup_ = nullptr;
  SelectBlock selectBlock_;
  QString typed_;
  std::shared_ptr<Source> dataSource_;
  std::shared_ptr<PersonSearch> search_;
};
