#pragma once

#include "chat/info/chat_info_manage_base_controller.h"
#include "contacts/groups/members/member_picker.h"
#include "contacts/groups/public_groups/own_role.h"
#include "platform/objects/live_results.h"

// About the conversation of a public group. What it offers follows the user's role there, also while it is
// open.
class PublicGroupChatInfoController : public ChatInfoManageBaseController {
 public:
  void viewDidLoad() override;

 protected:
  RowSections sections() override;

 private:
  PublicGroupChat* group() const;
  void showRole();
  void addMembers();
  void askToLeave(bool isDismissal);
  void leave(bool isDismissal);

  std::optional<GroupRole> accoutLevel_;  // that the button is made for
  std::shared_ptr<LiveList> groupFrc_;    // the group's own row
  LiveResultsDelegate groupAnswers_;
  MemberPicker picker_{*this};
};
