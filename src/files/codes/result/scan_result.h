#pragma once

#include "platform/views/text/text_range.h"

#include <optional>
#include <QStringList>

// A scanned text that means nothing to the messenger, taken apart by the conventions of QR codes. A value.
struct ScanResult {
  enum class Kind { kText, kTelephone, kWebAddress, kSms, kMail, kWifi, kCard };
  struct Mail {
    QStringList recipients;
    QString subject, body;
  };

  static ScanResult of(const QString& scanned);

  Kind kind = Kind::kText;
  QString text;         // what is shown, copied and shared; of a telephone code the bare number
  TextRange addressee;  // in the text of an SMS or a mail

  QString smsNumber() const { return text.mid(addressee.location, addressee.length); }
  QString smsBody() const { return text.mid(addressee.end() + 1); }
  std::optional<Mail> mail() const;                // none without a body
  QString wifiField(const QString& prefix) const;  // "S:", "P:" or "T:"
  QStringList cardLines() const;                   // those that are known
};
