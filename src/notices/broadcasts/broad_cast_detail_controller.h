#pragma once

#include "notices/broadcasts/broad_cast_text_field.h"
#include "platform/views/controllers/view_controller.h"

class BroadCast;
class WebView;

// A broadcast with its sender and time. Showing it marks it as read; that of somebody else can be answered.
class BroadCastDetailController : public ViewController {
 public:
  explicit BroadCastDetailController(BroadCast& broadCast, const QString& searchText = {})
      : broadCast_(broadCast), searchText_(searchText) {}

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;

  WebView& contentTextView() const { return *contentTextView_; }

 private:
  std::shared_ptr<BroadCastTextField> addRow(int type, double top, const QString& caption,
                                             const QString& value);
  void sendBack();

  BroadCast& broadCast_;
  const QString searchText_;
  BroadCastTextFieldDelegate senderTaps_;
  std::shared_ptr<WebView> contentTextView_;
};
