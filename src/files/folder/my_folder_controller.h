#pragma once

#include "platform/device/lifetime.h"
#include "ui_kit/rows/rows_view_controller.h"

class ChatViewController;

// The five kinds of the user's files, each with how many there are and how large they are together. With a
// chat, a file that is chosen in one of the lists is sent there.
class MyFolderController : public RowsViewController {
 public:
  explicit MyFolderController(std::weak_ptr<ChatViewController> chatVc = {});

  void viewWillAppear(bool animated) override;

 protected:
  RowSections sections() override;

 private:
  void open(int type);

  const std::weak_ptr<ChatViewController> chatVc_;
  QStringList sums_;  // by DataUtil::FileType; a worker counts them
  Lifetime counting_;
};
