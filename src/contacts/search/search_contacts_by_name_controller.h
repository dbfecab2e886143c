#pragma once

#include "contacts/current_screen.h"
#include "directory/records/people/contact_search_multiple_result.h"
#include "platform/base/notification_center.h"
#include "platform/base/timer.h"
#include "platform/views/editing/text_field.h"
#include "ui_kit/refresh/load_more_table_view_controller.h"
#include "ui_kit/status/pending_request.h"

class PullUpRefreshTableFooterView;
class StoredObject;

// Asks the server for persons by name or account. The stored departments of that name stand before them; the
// rows come thirty at a time.
class SearchContactsByNameController : public CurrentScreen<LoadMoreTableViewController> {
 public:
  static std::shared_ptr<SearchContactsByNameController> make();

  SearchContactsByNameController() : CurrentScreen(TableStyle::kGrouped) {}

  const std::shared_ptr<TextField>& textField() const { return textField_; }
  void searchFriend();

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void setCanLoadMore(bool can) override;
  bool loadMore() override;
  void willBeginLoadingMore() override { showLoading(true); }
  void loadMoreCompleted() override;

 private:
  void setUpSearchBox();
  void textFieldTextChange();
  void handleSearchResult(const std::shared_ptr<ContactSearchMultipleResult>& found);
  void showMorePersons(qsizetype most);
  void showLoading(bool isLoading);
  std::shared_ptr<TableViewCell> cellFor(TableView& table, IndexPath path) const;

  std::shared_ptr<TextField> textField_;
  TextFieldDelegate fieldAnswers_;
  std::shared_ptr<Button> searchButton_;
  std::shared_ptr<View> noRecordView_;
  std::shared_ptr<PullUpRefreshTableFooterView> footer_;
  QList<StoredObject*> showResultArray_;
  QList<ContactSearchMultipleResultPersonOne> contactsRecord_;  // found, and not shown yet
  Observation found_;
  Timer nextPage_;
  PendingRequest request_;
};
