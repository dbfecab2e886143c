#pragma once

#include "platform/device/mail/mail.h"

// What the module for mail does. Any thread.
struct MailModule {
  static constexpr char kName[] = "mail";
  virtual ~MailModule() = default;

  // Hands the whole message to that port of the relay, and returns when that is over.
  virtual MailResult deliver(const QByteArray& message, const Mail& mail, const MailRelay& relay,
                             MailRelay::Port port) = 0;
};
