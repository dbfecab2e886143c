#pragma once

#include <functional>
#include <QString>

class BaseChat;

// The messages of a conversation have been deleted. The object is the conversation, a BaseChat*.
inline const QString kHistoryClearNotification = "kHistoryClearNotification";

// Deletes all messages of a conversation, but not its calls, and its row in the list. Their transfers are
// stopped first; the files themselves stay, and what arrives meanwhile is stored afterwards. What was
// received after `newestRecvSid`, that of the conversation when the user was asked, stays as well. Called on
// the main thread, where `done` runs before the notification is posted; a failure is told to the user.
void clearHistory(BaseChat& conversation, qint64 newestRecvSid, std::function<void(bool isCleared)> done);
