#pragma once

#include <QtGlobal>

// Commands of the message server that more than their own record and table speak of. Those below 20000 are
// mostly the same in both directions.
namespace command {

inline constexpr quint16 kLogin = 3;
inline constexpr quint16 kLogout = 5;
inline constexpr quint16 kBroadcast = 17;
inline constexpr quint16 kChatAdd = 21;   // members join a multi-person chat
inline constexpr quint16 kChatExit = 23;  // one leaves it
inline constexpr quint16 kFile = 41;
inline constexpr quint16 kFileToChat = 43;
inline constexpr quint16 kMessage = 74;
inline constexpr quint16 kPersonCard = 82;
inline constexpr quint16 kOfficeMessage = 126;
inline constexpr quint16 kPublicGroups = 132;
inline constexpr quint16 kCallInvitation = 155;
inline constexpr quint16 kFetchedMessage = 214;
inline constexpr quint16 kFileToOwnComputer = 226;
inline constexpr quint16 kLocation = 245;
inline constexpr quint16 kReceiptReminder = 269;
inline constexpr quint16 kFileFeedback = 270;  // what the receiver has done with a file

}  // namespace command
