#pragma once

#include "platform/objects/live_results.h"
#include "platform/views/controllers/search_controller.h"
#include "ui_kit/people/search/search_person_view_controller.h"

using CustomSearchDisplayController = SearchController;

// The search over people and groups as every screen has it: the bar, the search controller and the hits, tied
// together.
//
//   search_ = PersonSearch::make(*this, SearchPersonViewController::kBrowse);
//   table->setTableHeaderView(search_->searchBar());
//   search_->setSources(personFRC_, customGroupFRC_, publicGroupFRC_);
class PersonSearch : public std::enable_shared_from_this<PersonSearch> {
 public:
  // The navigation bar stays, unless controller() is told otherwise.
  static std::shared_ptr<PersonSearch> make(ViewController& host, SearchPersonViewController::Type type);

  // The search has begun or ended: time to hide a list's index, or to show its marks anew.
  std::function<void(bool isActive)> didChangeActive;
  std::function<void(const QString& typed)> didType;

  // Again after a list has got another condition. Those that are null are left out.
  void setSources(const std::shared_ptr<LiveList>& persons,
                  const std::shared_ptr<LiveList>& customGroups = nullptr,
                  const std::shared_ptr<LiveList>& publicGroups = nullptr);

  const std::shared_ptr<SearchBar>& searchBar() const { return controller_->searchBar(); }
  CustomSearchDisplayController& controller() const { return *controller_; }
  SearchPersonViewController& results() const { return *results_; }

 private:
  std::shared_ptr<SearchPersonViewController> results_;
  std::shared_ptr<CustomSearchDisplayController> controller_;
  SearchBarDelegate barAnswers_;
  SearchControllerDelegate searchAnswers_;
};
