#pragma once

#include "contacts/search/qx_search_view.h"
#include "platform/views/controllers/view_controller.h"
#include "ui_kit/status/pending_request.h"

class GroupQueryResult;

// Looks for a public group at the server, by name or id, and leads on to those that the user is not in yet.
class PublicGroupQueryViewController : public ViewController {
 public:
  PublicGroupQueryViewController();

  const std::shared_ptr<QXSearchView>& searchView() const { return searchView_; }

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;

 private:
  void textFieldDidChangeText();
  void searchPublicGroup();
  void searchGroupResultNotify(const GroupQueryResult& result);

  std::shared_ptr<QXSearchView> searchView_;
  std::shared_ptr<View> noRecordView_;
  TextFieldDelegate fieldAnswers_;
  PendingRequest request_;
};
