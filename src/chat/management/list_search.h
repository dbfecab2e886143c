#pragma once

#include "platform/views/bars/search_bar.h"
#include "platform/views/controllers/search_controller.h"

class ViewController;

// A search field for a list that shows the hits in its own rows. Main thread.
class ListSearch : public std::enable_shared_from_this<ListSearch> {
 public:
  // `didChange`: the search has begun or ended, or has another text. It may capture the host.
  static std::shared_ptr<ListSearch> make(ViewController& host, const QString& placeholder, int longestText,
                                          std::function<void()> didChange);

  const std::shared_ptr<SearchBar>& searchBar() const { return controller_->searchBar(); }
  bool isActive() const { return controller_->isActive(); }
  // Without the blanks around it.
  QString text() const;
  // When the host comes back into sight: a search goes on that ended because another screen was opened.
  void resume() { controller_->resume(); }

 private:
  std::shared_ptr<SearchController> controller_;
  int longestText_ = 0;
  SearchBarDelegate barAnswers_;
  SearchControllerDelegate searchAnswers_;
};
