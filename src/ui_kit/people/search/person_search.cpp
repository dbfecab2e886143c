#include "ui_kit/people/search/person_search.h"

#include "platform/base/localized.h"
#include "platform/objects/live_results.h"
#include "ui_kit/people/search/search_table_cell.h"
#include "utilities/text.h"

std::shared_ptr<PersonSearch> PersonSearch::make(ViewController& host,
                                                 SearchPersonViewController::Type type) {
  auto made = std::make_shared<PersonSearch>();
  PersonSearch* const self = made.get();
  self->results_ = std::make_shared<SearchPersonViewController>();
  self->results_->searchType = type;
  self->controller_ = SearchController::withHost(host, self->results_);
  self->controller_->hidesNavigationBar = false;
  self->results_->searchBar = self->searchBar();
  self->searchBar()->setPlaceholder(localized("群组搜索"));

  self->barAnswers_.textDidChange = [self](SearchBar& bar, const QString& typed) {
    constexpr int kLongest = 128;
    if (typed.size() > kLongest) bar.setText(text::beginning(typed, kLongest));
    if (self->didType) self->didType(bar.text());
  };
  self->searchAnswers_.didPresent = [self](SearchController&) {
    self->results_->beginSearching();
    if (self->didChangeActive) self->didChangeActive(true);
  };
  self->searchAnswers_.didDismiss = [self](SearchController&) {
    self->results_->endSearching();
    if (self->didChangeActive) self->didChangeActive(false);
  };
  self->searchAnswers_.updateSearchResults = [self](SearchController&) {
    // A copied name may bring along blanks of any kind.
    self->results_->setSearchText(self->searchBar()->searchedText().trimmed());
  };
  self->searchBar()->delegate = delegateOf(self, &PersonSearch::barAnswers_);
  self->controller_->delegate = delegateOf(self, &PersonSearch::searchAnswers_);
  return made;
}

void PersonSearch::setSources(const std::shared_ptr<LiveList>& persons,
                              const std::shared_ptr<LiveList>& customGroups,
                              const std::shared_ptr<LiveList>& publicGroups) {
  results_->initFrcArrayObject();
  results_->addFrcArrayObject(persons, SearchTableCell::contactSearchPredicateBlock());
  results_->addFrcArrayObject(customGroups, SearchTableCell::groupSearchPredicateBlock());
  results_->addFrcArrayObject(publicGroups, SearchTableCell::groupSearchPredicateBlock());
}
