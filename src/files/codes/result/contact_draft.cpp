#include "files/codes/result/contact_draft.h"

#include "files/preview/text_decoding.h"

#include <QRegularExpression>

namespace {

// No value may begin a field or a line of its own.
QString cardEscaped(QString value) {
  static const QRegularExpression special(R"(([\\;,]))"), controls("[\\x00-\\x1f]");
  return value.replace(special, R"(\\1)").replace('\n', "\\n").remove(controls);
}

// A semicolon parts the pieces of a value, whatever stands before it.
QString withoutEscapes(QString value) {
  static const QRegularExpression lineBreak(R"((?<!\\)\\[nN])"), escaped(R"(\\([\\,:]))");
  return value.replace(lineBreak, " ").replace(escaped, R"(\1)");
}

}  // namespace

CardLine CardLine::of(const QString& line) {
  static const std::pair<const char*, const char*> known[] = {
      {"N:", "名字"},    {"TEL:", "telephone"},  {"ORG:", "单位"},   {"URL:", "网址"}, {"ADR:", "地址"},
      {"NOTE:", "备注"}, {"EMAIL:", "电子邮箱"}, {"TITLE:", "post"}, {"TIL:", "post"}, {"BDAY:", "生日"}};
  // "item1.TEL;TYPE=CELL:..." is a "TEL:..."; a quoted parameter may hold a colon.
  static const QRegularExpression group(R"(^item\d+\.)"), parameters(R"(^([A-Z]+);(?:"[^"]*"|[^":])*:)");
  QString bare = QString(line.endsWith('\r') ? line.chopped(1) : line).remove(group);
  if (const auto found = parameters.match(bare); found.hasMatch()) {
    const QString value = bare.mid(found.capturedEnd());
    // Old phones write Chinese as "=E9=A1=BE", in the encoding of their time.
    const bool isQuoted = found.capturedView().contains(kQuotedPrintable, Qt::CaseInsensitive);
    bare = found.captured(1) + ':' +
           (isQuoted ? text_decoding::readable(QByteArray::fromPercentEncoding(value.toUtf8(), '=')) : value);
  }
  for (const auto& [prefix, label] : known) {
    if (bare.startsWith(prefix)) return {prefix, label, withoutEscapes(bare.mid(qsizetype(qstrlen(prefix))))};
  }
  return {.value = bare};
}

QString CardLine::shownValue() const {
  if (prefix == "N:") return QString(value).remove(';');
  const bool isInPieces = prefix == "ADR:" || prefix == "ORG:";
  return isInPieces ? value.split(';', Qt::SkipEmptyParts).join(' ') : value;
}

ContactDraft ContactDraft::ofLines(const QStringList& cardLines) {
  ContactDraft person;
  const QHash<QString, QString*> plain{{"ORG:", &person.organisation}, {"URL:", &person.url},
                                       {"NOTE:", &person.note},        {"EMAIL:", &person.mail},
                                       {"TITLE:", &person.jobTitle},   {"TIL:", &person.jobTitle}};
  for (const QString& line : cardLines) {
    const CardLine known = CardLine::of(line);
    const auto& [prefix, label, value] = known;
    QStringList parts = value.split(';');
    const bool isWhole = parts.size() == 1;
    if (QString* const field = plain.value(prefix)) {
      *field = known.shownValue();
    } else if (prefix == "TEL:") {
      person.phones.append(value);
    } else if (prefix == "BDAY:") {
      person.birthday = QDate::fromString(value, value.contains('-') ? "yyyy-MM-dd" : "yyyyMMdd");
    } else if (prefix == "N:") {
      person.lastName = isWhole ? QString() : parts[0];
      person.firstName = isWhole ? value : parts[1];
    } else if (prefix == "ADR:") {
      for (QString* part :
           {&person.country, &person.postalCode, &person.state, &person.city, &person.street}) {
        *part = isWhole || parts.isEmpty() ? QString() : parts.takeLast();
      }
      if (isWhole) person.street = value;
    }
  }
  return person;
}

QByteArray ContactDraft::vCard() const {
  QString card = "BEGIN:VCARD\r\nVERSION:3.0\r\n";
  const auto add = [&](const QString& name, QStringList parts, bool isRequired = false) {
    if (!isRequired && parts.join(QString()).isEmpty()) return;
    for (QString& part : parts) part = cardEscaped(part);
    card += name + ':' + parts.join(';') + "\r\n";
  };
  add("N", {lastName, firstName, {}, {}, {}}, true);
  add("FN", {lastName + firstName}, true);
  add("ORG", {organisation});
  add("TITLE", {jobTitle});
  for (const QString& phone : phones) add("TEL;TYPE=" + phoneLabel, {phone});
  add("EMAIL;TYPE=WORK", {mail});
  add("URL;TYPE=HOME", {url});
  add("ADR;TYPE=HOME", {{}, {}, street, city, state, postalCode, country});
  add("BDAY", {birthday.toString(Qt::ISODate)});
  add("NOTE", {note});
  return (card + "END:VCARD\r\n").toUtf8();
}
