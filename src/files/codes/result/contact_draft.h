#pragma once

#include <QDate>
#include <QStringList>

// A line of a scanned card: "TEL:0571-8888".
struct CardLine {
  // A parameter that tells how the value is written.
  static constexpr QLatin1String kQuotedPrintable{"QUOTED-PRINTABLE"};

  static CardLine of(const QString& line);

  QString prefix;  // with its colon; empty, like the label, for a line that is not known
  QString label;   // a key of the texts
  QString value;

  // Without the semicolons between its pieces.
  QString shownValue() const;
};

// A person on the way into the user's own address book. A value.
struct ContactDraft {
  static ContactDraft ofLines(const QStringList& cardLines);

  QString lastName, firstName, organisation, jobTitle;
  QStringList phones;
  QString phoneLabel = "IPHONE";
  QString mail, url, note;
  QString street, city, state, postalCode, country;
  QDate birthday;

  QByteArray vCard() const;
};
