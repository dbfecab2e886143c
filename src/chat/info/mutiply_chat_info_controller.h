#pragma once

#include "chat/info/chat_info_manage_base_controller.h"
#include "platform/objects/live_results.h"

class GroupChat;

// About a chat of several persons: who is in it, inviting more, keeping them as a contact group, leaving.
class MutiplyChatInfoController : public ChatInfoManageBaseController {
 public:
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

 protected:
  RowSections sections() override;

 private:
  GroupChat* chat() const;
  void invite();
  void createFinishedWithGroupId(quint32 groupId);
  void exitChat();
  void leave();
  void didReceive(const Parser& record);

  std::shared_ptr<LiveList> chatFrc_;  // members come and go
  LiveResultsDelegate chatAnswers_;
  SessionContextDelegate sessionAnswers_;
};
