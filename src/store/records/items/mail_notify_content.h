#pragma once

#include "protocol/codec/fields.h"
#include "utilities/digests.h"

// One new mail. Sender and title travel as Base64.
struct MailNotifyContent {
  quint32 mailboxLen = 0;
  QString mailbox;
  quint32 mailSidLen = 0;
  QString mailSid;
  quint32 senderLen = 0;
  QString senderName;
  quint32 titleLen = 0;
  QString title;

  // Empty when it can't be read.
  QString getSenderName() const { return decoded(senderName); }
  QString getTitle() const { return decoded(title); }

  void fields(auto& f) {
    f(mailboxLen, counted(mailbox, mailboxLen), mailSidLen, counted(mailSid, mailSidLen), senderLen,
      counted(senderName, senderLen), titleLen, counted(title, titleLen));
  }

 private:
  static QString decoded(const QString& text) {
    const QByteArray bytes = digests::decodeBase64WithString(text).value_or(QByteArray());
    return ByteReader(bytes).readString(quint32(bytes.size()));
  }
};
