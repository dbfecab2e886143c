#pragma once

#include <QtGlobal>

class SaveContext;

// From which time on the server is asked for what has changed in a list. Only the list's own answers move
// that time: what the user changes here, and what is told live, is newer than what another device may have
// changed while this one was away. Any thread.
namespace list_times {

// Fields of SystemSetting.
inline constexpr const char* kFriends = "friendListTime";
inline constexpr const char* kContactGroups = "contactGroupListTime";
inline constexpr const char* kPublicGroups = "publicGroupListTime";
inline constexpr const char* kMutings = "mutingListTime";

// The first time it is the newest one that the stored rows tell, and is kept.
quint32 from(const char* list, double newestStored);
// An answer has brought changes up to that time.
void reach(const char* list, double time, SaveContext& save);

}  // namespace list_times
