#pragma once

class PublicGroupChat;

// What the user is in a public group. Nothing, once it is dissolved or the user is out of it.
enum class GroupRole { kNone = 0, kCreator = 1, kAdministrator = 2, kMember = 3 };

GroupRole ownRoleIn(const PublicGroupChat& group);
inline bool managesGroup(GroupRole role) {
  return role == GroupRole::kCreator || role == GroupRole::kAdministrator;
}
