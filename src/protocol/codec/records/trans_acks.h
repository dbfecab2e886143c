#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// Answers to requests that took a transaction id. What `state` means depends on the command: 0 is success,
// but for the desktop's logout 1.

class TransAck : public BaseHandle<TransAck> {
 public:
  Messagex message;
  quint32 transid = 0;
  quint32 state = 0;

  void fields(auto& f) { f(message, transid, state); }
};

inline const Received<TransAck> receivedTransAck{97, 103, 32010, 32016};

class TransAck2 : public BaseHandle<TransAck2> {
 public:
  Messagex message;
  quint32 transid = 0;
  quint32 state = 0;
  quint32 update_time = 0;

  void fields(auto& f) { f(message, transid, state, update_time); }
};

inline const Received<TransAck2> receivedTransAck2{228, 30029, 32004};

class TransAck3 : public BaseHandle<TransAck3> {
 public:
  Messagex message;
  quint32 transid = 0;
  quint32 sid = 0;
  quint32 state = 0;
  quint32 update_time = 0;

  void fields(auto& f) { f(message, transid, sid, state, update_time); }
};

inline const Received<TransAck3> receivedTransAck3{30009, 30011, 30017, 30019, 30027, 30033, 32002};

class MessageTransAck2 : public BaseHandle<MessageTransAck2> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint16 state = 0;
  quint32 updateTime = 0;

  void fields(auto& f) { f(mMessage, transid, state, updateTime); }
};

inline const Received<MessageTransAck2> receivedMessageTransAck2{181, 183, 185};
