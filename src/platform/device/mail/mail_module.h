#pragma once

#include "platform/device/mail/mail.h"

#include <QByteArrayList>

// What the module for mail does. Any thread.
struct MailModule {
  static constexpr char kName[] = "mail";
  virtual ~MailModule() = default;

  // Hands the mail under these lines of its header to that port of the relay, and returns when that is over.
  virtual MailResult deliver(const QByteArrayList& header, const Mail& mail, const MailRelay& relay,
                             MailRelay::Port port) = 0;
};
