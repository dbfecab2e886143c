#pragma once

#include "platform/objects/live_results.h"
#include "ui_kit/rows/rows_view_controller.h"
#include "ui_kit/status/pending_request.h"

class Person;

// A list in which one of the user's groups is chosen for a person, below a row that makes a new one. It
// follows the store, and hears the answers about groups while it is shown.
class GroupChoiceController : public RowsViewController {
 public:
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

 protected:
  GroupChoiceController(Person* person, std::shared_ptr<LiveList> groups)
      : person_(person), groupFRC_(std::move(groups)) {}

  static Row choiceRow(const QString& name, bool isChosen, std::function<void()> choose);

  virtual void didCreate(quint32 groupId) = 0;
  virtual QString goneText() const = 0;  // the server doesn't have the group

  Person* const person_;
  const std::shared_ptr<LiveList> groupFRC_;
  PendingRequest groupRequest_;  // ends with any answer about groups

 private:
  LiveResultsDelegate groupAnswers_;
  std::vector<Observation> visibleObservations_;
};
