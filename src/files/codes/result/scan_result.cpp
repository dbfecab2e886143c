#include "files/codes/result/scan_result.h"

#include "files/codes/result/contact_draft.h"

#include <QRegularExpression>

ScanResult ScanResult::of(const QString& scanned) {
  const auto first = std::ranges::find_if(scanned, [](QChar letter) { return letter.unicode() > 31; });
  QString text = first == scanned.end() ? scanned : scanned.mid(first - scanned.begin());
  const auto begins = [&](const char* prefix) { return text.startsWith(prefix, Qt::CaseInsensitive); };
  if (begins("tel:")) {
    text.remove(0, 4);
    if (text.endsWith(';')) text.chop(1);
    return {Kind::kTelephone, text};
  }
  if (begins("http://") || begins("https://")) return {Kind::kWebAddress, text};
  if (begins("smsto:")) {
    const int colon = int(text.indexOf(':', 6));
    if (colon >= 0) return {Kind::kSms, text, {6, colon - 6}};
  } else if (text.startsWith("MATMSG:") || text.startsWith("MAIL:")) {
    const int to = int(text.indexOf("TO:")), subject = int(text.indexOf("SUB:"));
    if (to >= 0 && subject > to) return {Kind::kMail, text, {to + 3, subject - to - 3}};
  } else if (text.startsWith("WIFI:")) {
    return {Kind::kWifi, text};
  } else if ((text.startsWith("BEGIN:VCARD") && QStringView(text).trimmed().endsWith(u"END:VCARD")) ||
             text.startsWith("MECARD")) {  // many phones end a card's last line, too
    return {Kind::kCard, text};
  }
  return {Kind::kText, text};
}

std::optional<ScanResult::Mail> ScanResult::mail() const {
  const bool isLongForm = text.startsWith("MATMSG:");
  const QString marker = isLongForm ? "BODY:" : "TXT:";
  const qsizetype subject = addressee.end() + 4, body = text.indexOf(marker, subject);
  if (body < 0) return std::nullopt;
  return Mail{
      text.mid(addressee.location, addressee.length).split(isLongForm ? ";" : "%;", Qt::SkipEmptyParts),
      text.mid(subject, body - subject), text.mid(body + marker.size())};
}

QString ScanResult::wifiField(const QString& prefix) const {
  // A backslash stands before what would otherwise end a value, as in a password with such letters.
  static const QRegularExpression fields(R"((?:\\.|[^;])+)"), escaped(R"(\\([\\;,:"]))");
  QString value;
  for (const auto& field : fields.globalMatch(text, 5)) {
    if (field.capturedView().startsWith(prefix)) value = field.captured().mid(prefix.size());
  }
  return value.replace(escaped, R"(\1)");
}

QStringList ScanResult::cardLines() const {
  // A quoted line that is too long goes on in the next one.
  static const QRegularExpression cut("(" + CardLine::kQuotedPrintable + "[^\n]*)=\r?\n",
                                      QRegularExpression::CaseInsensitiveOption);
  QString card = text;
  while (card.contains(cut)) card.replace(cut, "\\1");
  QStringList lines = card.startsWith("MECARD:") ? card.mid(7).split(';') : card.split('\n');
  lines.removeIf(
      [](const QString& line) { return !line.startsWith("TIL") && CardLine::of(line).label.isEmpty(); });
  return lines;
}
