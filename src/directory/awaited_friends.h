#pragma once

#include <QtGlobal>

// The contact groups that the user has chosen for people who have yet to agree to be friends.
namespace awaited_friends {

// 0: none.
void remember(qint64 personId, quint32 groupId);
// The friendship has begun: the person joins the group. Main thread.
void join(qint64 personId);

}  // namespace awaited_friends
