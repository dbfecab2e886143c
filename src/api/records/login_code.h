#pragma once

#include "protocol/codec/base_handle.h"

// What a phone and a login page of the user's computer say to each other, outside of all sessions. Every
// record is aligned, and its header carries no number.

// Shows the code that was scanned.
class LoginCode : public BaseHandle<LoginCode> {
 public:
  static constexpr quint16 kCmd = 20003;
  static constexpr int kLongestCode = 64;
  Messagex message;
  QString code;

  void fields(auto& f) { f(message, fixed<kLongestCode + 1>(code)); }
};

// What the other side makes of the code: 0 accepted, 1 expired, 2 failed. It has 12 bytes more.
class LoginCodeAnswer : public BaseHandle<LoginCodeAnswer> {
 public:
  static constexpr quint16 kCmd = 20004;
  static constexpr int kLength = 28;
  Messagex message;
  quint32 status = 0;

  void fields(auto& f) { f(message, status); }
};

// The user agrees.
class LoginCodeConfirm : public BaseHandle<LoginCodeConfirm> {
 public:
  static constexpr quint16 kCmd = 20005;
  Messagex message;
  QString code;
  quint32 personId = 0;
  QString account;

  void fields(auto& f) {
    f(message, fixed<LoginCode::kLongestCode + 1>(code), personId, fixed<260>(account));
  }
};

// The answer to that; 0: the computer is signed in.
class LoginCodeConfirmAnswer : public BaseHandle<LoginCodeConfirmAnswer> {
 public:
  static constexpr quint16 kCmd = 20006;
  Messagex message;
  quint32 status = 0;

  void fields(auto& f) { f(message, status); }
};
