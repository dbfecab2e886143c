#include "chat/management/list_search.h"

#include "platform/base/delegate.h"
#include "platform/views/controllers/view_controller.h"
#include "utilities/text.h"

std::shared_ptr<ListSearch> ListSearch::make(ViewController& host, const QString& placeholder,
                                             int longestText, std::function<void()> didChange) {
  auto search = std::make_shared<ListSearch>();
  search->longestText_ = longestText;
  search->controller_ = SearchController::withHost(host);
  search->controller_->dimsBackground = false;
  search->searchAnswers_.updateSearchResults = [didChange = std::move(didChange)](SearchController&) {
    didChange();
  };
  search->controller_->delegate = delegateOf(search.get(), &ListSearch::searchAnswers_);
  search->barAnswers_.textDidChange = [longestText](SearchBar& bar, const QString& typed) {
    if (typed.size() > longestText) bar.setText(text::beginning(typed, longestText));
  };
  search->searchBar()->delegate = delegateOf(search.get(), &ListSearch::barAnswers_);
  search->searchBar()->setPlaceholder(placeholder);
  return search;
}

// What is copied from a table or a document often brings a blank along.
QString ListSearch::text() const {
  return text::beginning(searchBar()->searchedText().trimmed(), longestText_);
}
