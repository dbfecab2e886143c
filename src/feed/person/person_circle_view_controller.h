#pragma once

#include "feed/lists/post_list_view_controller.h"
#include "ui_kit/navigation/sb_navigation_controller.h"

// All that one person has posted, the user or a colleague.
class PersonCircleViewController : public PostListViewController, public pSBNavigationControllerDelegate {
 public:
  // `isAboveCard`: it was opened from the person's card, to which a tap on the picture then leads back.
  static std::shared_ptr<PersonCircleViewController> withPersonId(qint64 personId, bool isAboveCard = false);
  explicit PersonCircleViewController(qint64 personId) : PostListViewController(personId, personId) {}

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  QString sbNavBackTitleForController(SBNavigationController&, ViewController&) override;

 protected:
  QString cellIdentifier() const override;
  double heightOf(const StoredObject& item) const override;
  std::shared_ptr<PostCell> cellFor(StoredObject& item,
                                    const std::shared_ptr<TableViewCell>& reused) override;
  void didTapHeader(CircleHeaderView::Part part) override;

 private:
  bool isAboveCard_ = false;
};
