#pragma once

#include "chat/background/chat_backgrounds.h"
#include "directory/custom_group.h"
#include "store/conversations/base_chat.h"
#include "ui_kit/rows/rows_view_controller.h"

#include <optional>

class ImageView;

// Lets the user choose the picture behind the messages: one of the program's, of the library or of the
// camera. Without a conversation the choice is for all chats that have none of their own.
class ChatBgSetController : public RowsViewController {
 public:
  // The contact group, if any, gets the same as the conversation.
  ChatBgSetController(BaseChat* baseChat, CustomGroup* customGroup);

  const std::shared_ptr<ImageView>& buttonsImageView() const { return buttonsImageView_; }

  void viewDidLoad() override;

 protected:
  RowSections sections() override;

 private:
  // Gives the choice once the user has said what it is for; a picture is not written before, and by a worker.
  using Use = std::function<void(const std::optional<chat_backgrounds::Choice>&)>;
  using Pending = std::function<void(const Use&)>;
  enum Scope { kCurrent, kAll, kAllUndefine };

  void addPreviews();
  void showMark();
  void tapHandle(const QPointF& point);
  void pick(bool isFromCamera);
  void offer(const Pending& pending);
  void apply(const Pending& pending, Scope scope);
  void setBackgroundForAll();
  void finish(bool isStored, Scope scope, const std::shared_ptr<NavigationController>& stack);

  BaseChat* const baseChat_;
  CustomGroup* const customGroup_;
  std::shared_ptr<ImageView> buttonsImageView_, selectView_;
};
