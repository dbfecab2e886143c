#pragma once

// The plain side of the session's bar: 1,400 data bytes with their 12 bytes of header go to a socket on
// 127.0.0.1, where a thread answers each datagram with 12 bytes; the next one leaves when the answer is
// there. Blocking sockets, nothing else.
//
// What the session must do to be comparable: send kPings requests of 1,400 data bytes one after the other
// through its real socket and threads, each appended when the acknowledgement of the one before has reached
// the sender's success block. The other end is as plain as the thread here (it also answers the login, before
// anything is measured).
namespace plain {

inline constexpr int kPings = 2000;

double secondsOfPingPong();

}  // namespace plain
