#pragma once

#include "platform/views/controllers/view_controller.h"
#include "platform/views/editing/text_view.h"

class Label;

// Edits where the route server is: its host or its port, one line, for all accounts.
class HostIpViewController : public ViewController {
 public:
  enum Type { kHost = 1, kPort = 2 };
  static std::shared_ptr<HostIpViewController> withType(Type type);

  void setMaxInputNum(int count) { maxInputNum_ = count; }
  void setText(const QString& text);

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;

 private:
  explicit HostIpViewController(Type type);
  void keepToLimit();
  void done();

  const Type type_;
  int maxInputNum_ = 0;
  std::shared_ptr<TextView> textView_;
  std::shared_ptr<Label> count_;
  TextViewDelegate edits_;
};
