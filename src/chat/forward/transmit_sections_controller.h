#pragma once

#include "platform/objects/live_results.h"
#include "platform/objects/stored_object.h"
#include "platform/views/lists/index_path.h"
#include "ui_kit/lists/ios7_style_table_view_controller.h"
#include "ui_kit/people/tree/section_view.h"

class Person;
class YWSelectedManager;

// A tab of the forward picker that lists people under headers that fold, and lets them be ticked.
class TransmitSectionsController : public IOS7StyleTableViewController {
 public:
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;

 protected:
  explicit TransmitSectionsController(std::shared_ptr<YWSelectedManager> manager);

  // Each object of the list is a MemberSection.
  void show(std::shared_ptr<LiveList> sections);
  static QList<Person*> membersOf(StoredObject* section);

  virtual int sectionCount() const { return sections_->count(); }
  virtual bool isOpen(StoredObject& section) const = 0;
  virtual void dress(SectionView& header) const = 0;  // it has its node, its count and a mark
  virtual void headerTapped(StoredObject& section) = 0;
  virtual void markPressed(SectionView& header) = 0;
  virtual void reload() { tableView()->reloadData(); }

  const std::shared_ptr<YWSelectedManager> manager_;
  std::shared_ptr<LiveList> sections_;

 private:
  Person* personAt(IndexPath path) const;

  LiveResultsDelegate changes_;
  SectionViewDelegate headers_;
};
