#include "directory/records/public_groups/group_add_member_result.h"

#include "api/accountx.h"
#include "platform/base/clock.h"
#include "platform/objects/save_context.h"
#include "store/items/validation_chat_detail.h"

BaseChat* GroupAddMemberResult::store(SaveContext& save) {
  if (auto* known = save.first<ValidationChatDetail>(
          {"reqid=%u && validationType=%hu", reqid, ValidationChatDetail::kInvitation})) {
    return known;
  }
  auto* item = save.create<ValidationChatDetail>();
  item->setValidationType(ValidationChatDetail::kInvitation);
  item->setSender(Accountx::currentAccount()->personIn(save));
  item->setState(-1);
  item->setReqid(reqid);
  item->setGroupsid(sid);
  item->setLogTime(update_time - kSecondsFrom1970To2001);
  return item;
}
