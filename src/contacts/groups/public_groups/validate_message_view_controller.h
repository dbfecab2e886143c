#pragma once

#include "platform/views/controllers/view_controller.h"
#include "ui_kit/controls/ui_place_holder_text_view.h"
#include "ui_kit/status/pending_request.h"

class Label;

// A few words to the administrators of a public group, sent with the request to join it.
class ValidateMessageViewController : public ViewController {
 public:
  explicit ValidateMessageViewController(quint32 groupId);

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;

 private:
  void textViewDidChange();
  void sendGroupJoinRequest();

  const quint32 groupId_;
  std::shared_ptr<UIPlaceHolderTextView> messageTextView_;
  std::shared_ptr<Label> textNumLabel_;
  TextViewDelegate textAnswers_;
  PendingRequest request_;
};
