#pragma once

#include <QtGlobal>

// Bits of BaseChat.state.
enum ChatState : qint16 {
  kChatStateSucc = 1,   // received, or sent and acknowledged
  kChatStateFail = 2,   // not sent, or its transfer was cut off
  kChatStateNO = 4,     // sent, not acknowledged yet
  kChatStateSend = 8,   // written by the user on this phone
  kChatStateRecv = 16,  // received
  kChatStateWaiting = 32,
  kChatStateFileStarted = 64,
  kChatStatePause = 128,
  kChatStateFileTransmited = 256,
  kChatStateDelete = 512,          // its file is not available any more
  kChatStateUpdateProcess = 1024,  // changes its value with every step of the transfer
  kChatStateThumbWaiting = 2048,
  kChatStateThumbFail = 4096,
  kChatStateThumbTransmited = 8192,
};
