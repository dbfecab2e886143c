#pragma once

#include "platform/objects/live_results.h"
#include "platform/objects/store_watch.h"
#include "ui_kit/people/people_data_source.h"
#include "ui_kit/people/tree/section_delegate_object.h"

class DirectoryNode;
class HeadCounts;
class Person;

// The organisations as a tree in one table: a section for each organisation and each department that can be
// seen, and under an open one its persons. It answers for the table as data source and as delegate, and
// follows the store without moving what is being read.
//
// A tap on a person shows the popup; with a chatPerson it offers to send the card; a didSelectCellBlock takes
// the place of both. That block and itemAtIndexPath() have the table's own paths; the blocks for cells and
// headers count the nodes, without the top row.
class ORGDelegateObject : public PeopleDataSource {
 public:
  static std::shared_ptr<ORGDelegateObject> withTableView(TableView& table,
                                                          const std::shared_ptr<LiveList>& domains,
                                                          Person* chatPerson = nullptr);
  ORGDelegateObject();

  // The table is loaded anew after a change of these.
  bool hasTopLevel = false;  // a first row, "组织结构", that folds everything
  bool topLevelOpen = true;
  bool isSelectAble = false;  // headers have marks
  bool isSendBusinessCard = false;
  Person* chatPerson = nullptr;
  std::function<void(SectionView&)> sectionViewRightButtonPressed;

  Person* itemAtIndexPath(IndexPath path) const;
  bool needShowDomainName() const;
  // Loads the table anew; the row at its top stays there.
  void reloadInPlace();
  // The same after a change of which the store doesn't tell: of the account's mode.
  void reloadDirectory();

 protected:
  std::shared_ptr<TableViewCell> configureCell(std::shared_ptr<TableViewCell> cell, IndexPath path) override;
  void controllerWillChangeContent(LiveList&) override {}
  void controllerDidChangeSection(LiveList&, const SectionChange&) override {}
  void controllerDidChangeObject(LiveList&, const ListChange&) override {}
  void controllerDidChangeContent(LiveList& frc) override;

 private:
  // As the table has counted it.
  struct Section {
    DirectoryNode* node;
    QList<Person*> persons;
  };
  int firstNodeSection() const { return hasTopLevel ? 1 : 0; }
  const Section* sectionAt(int section) const;
  int collectSections();
  void collect(DirectoryNode* node);
  double heightForHeader(int section) const;
  double levelOfHeader(const StoredObject* node) const;
  int levelOfRow(IndexPath path) const;
  std::shared_ptr<View> viewForHeader(int section);
  std::shared_ptr<View> topLevelView();
  void showCount(SectionView& header) const;
  void didSelectRow(TableView& table, IndexPath path);

  std::vector<Section> sections_;
  bool showsDomainName_ = false;
  std::shared_ptr<SectionDelegateObject> sectionDelegateObject_ = std::make_shared<SectionDelegateObject>();
  std::shared_ptr<View> topLevelView_;
  std::vector<std::weak_ptr<SectionView>> headers_;
  std::shared_ptr<HeadCounts> counts_;
  StoreWatch watch_, pictures_;
};
