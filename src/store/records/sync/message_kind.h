#pragma once

#include <QtGlobal>

// How the message server numbers what it keeps for a person: in its lists, on the messages that are fetched
// and in read marks. It names 15, 19 and 21 by a person as well; nothing else is known of these.
namespace message_kind {

enum Kind : quint32 {
  kSingleChat = 1,
  kGroupChat = 2,
  kPublicGroup = 3,
  kFile = 4,
  kFileToChat = 5,  // of several persons, or of a public group
  kChatAdd = 6,
  kChatExit = 7,
  kBroadcast = 8,
  kSystemMessage = 9,
  kOfficeMessage = 10,
  kFriendRequest = 11,  // or the answer to one
  kCall = 12,
  kCallInChat = 13,
  kOwnFile = 14,  // between the user's own devices; the read mark of that conversation has this kind, too
  kGroupRequest = 17,
  kOwnText = 18,
  kLocation = 22,
  kLocationToChat = 23,
  kReceiptReminder = 25,
  kFileFeedback = 26,
};

inline bool isBetweenOwnDevices(quint64 kind) { return kind == kOwnFile || kind == kOwnText; }

}  // namespace message_kind
