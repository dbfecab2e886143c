#pragma once

#include "platform/objects/live_results.h"
#include "platform/objects/store_watch.h"
#include "ui_kit/people/people_data_source.h"
#include "ui_kit/people/tree/section_delegate_object.h"

class CustomGroup;
class Person;

// The user's contact groups or public groups as a table: a header for each, with a button that opens its
// chat, and under an open one its members.
class GroupContactsDelegateObject : public PeopleDataSource {
 public:
  static std::shared_ptr<GroupContactsDelegateObject> withTableView(TableView& table,
                                                                    const std::shared_ptr<LiveList>& groups);
  GroupContactsDelegateObject();

  Person* itemAtIndexPath(IndexPath path) const;

 protected:
  std::shared_ptr<TableViewCell> configureCell(std::shared_ptr<TableViewCell> cell, IndexPath path) override;
  void controllerWillChangeContent(LiveList&) override {}
  void controllerDidChangeSection(LiveList&, const SectionChange&) override {}
  void controllerDidChangeObject(LiveList&, const ListChange&) override {}
  void controllerDidChangeContent(LiveList& frc) override;

 private:
  // As the table has counted it.
  struct Section {
    StoredObject* group;
    QList<Person*> persons;
  };
  int collectSections();
  void reloadInPlace();
  std::shared_ptr<View> viewForHeader(StoredObject* group) const;
  static void openChatOf(CustomGroup& group);

  std::vector<Section> sections_;
  const std::shared_ptr<SectionDelegateObject> sectionDelegateObject_ =
      std::make_shared<SectionDelegateObject>();
  StoreWatch watch_;
};
