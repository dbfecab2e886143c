#pragma once

// How long a session waits for what, in seconds.
namespace session_timing {

inline constexpr double kAcknowledgement = 2.0;  // then the same packet goes out again
inline constexpr int kSends = 11;                // of one packet, all in all
inline constexpr double kHeartbeat = 30.0;
// How long a request waits for a session to come up, the time that a packet in flight has, too.
inline constexpr double kWaitForSession = kAcknowledgement * kSends;
// How long a session has to be down before each automatic login; the last one repeats.
inline constexpr double kLoginWaits[] = {0, 2, 5, 15, 30};

inline constexpr double kRouteAnswer = 2.0;
inline constexpr int kRouteRequests = 5;

}  // namespace session_timing
