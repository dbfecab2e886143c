#include "contacts/groups/public_groups/own_role.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "store/conversations/public_group_chat.h"

GroupRole ownRoleIn(const PublicGroupChat& group) {
  Person* own = Accountx::currentAccount()->person();
  if (!own || group.isClosed()) return GroupRole::kNone;
  return GroupRole(own->publicGroupStateInGroupChat(&group));
}
