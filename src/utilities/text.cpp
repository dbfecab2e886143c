#include "utilities/text.h"

#include <algorithm>

namespace {

bool isBlank(QChar c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r' || c == '\f'; }

bool isControlOrLineBreak(QChar c) {
  const QChar::Category category = c.category();
  return category == QChar::Other_Control || category == QChar::Other_Format || c == QChar(0x2028) ||
         c == QChar(0x2029);
}

bool isDigit(QChar c) { return c >= '0' && c <= '9'; }

}  // namespace

bool text::isNullString(const QString& text) { return std::all_of(text.begin(), text.end(), isBlank); }

bool text::isNullOrControlChar(const QString& text) {
  return std::all_of(text.begin(), text.end(), isControlOrLineBreak);
}

QString text::beginning(const QString& text, qsizetype length) {
  if (length > 0 && length < text.size() && text[length - 1].isHighSurrogate()) --length;
  return text.left(length);
}

QString text::trim(const QString& text) {
  qsizetype start = 0, end = text.size();
  while (start < end && isBlank(text[start])) ++start;
  while (end > start && isBlank(text[end - 1])) --end;
  return text.mid(start, end - start);
}

QString text::withoutLastBreaks(QString text) {
  while (text.endsWith('\n') || text.endsWith('\r')) text.chop(1);
  return text;
}

bool text::isContainString(const QString& text, const QString& part) {
  return !part.isEmpty() && text.contains(part);
}

QStringList text::splitWithString(const QString& text, const QString& separator) {
  return separator.isEmpty() ? QStringList(text) : text.split(separator);
}

QStringList text::splitWithCharacters(const QString& text, const QString& separators) {
  QStringList pieces;
  qsizetype start = 0;
  for (qsizetype i = 0; i < text.size(); ++i) {
    if (!separators.contains(text[i])) continue;
    pieces += text.mid(start, i - start);
    start = i + 1;
  }
  return pieces << text.mid(start);
}

bool text::isPureInt(const QString& text) {
  auto at = std::find_if_not(text.begin(), text.end(), isBlank);
  if (at != text.end() && (*at == '+' || *at == '-')) ++at;
  return at != text.end() && std::all_of(at, text.end(), isDigit);
}

QString text::getUnitOfSize(quint64 bytes) {
  constexpr quint64 kKilo = 1024, kMega = kKilo * 1024, kGiga = kMega * 1024;
  if (bytes < kKilo) return QString::number(bytes) + "B";
  if (bytes <= kMega) return QString::number((bytes + kKilo / 2) / kKilo) + "KB";
  if (bytes <= kGiga) return QString::number(double(bytes) / kMega, 'f', 2) + "MB";
  return QString::number(double(bytes) / kGiga, 'f', 2) + "GB";
}

QString text::ipStringFromLong(qint64 address) {
  const auto part = [&](int shift) { return QString::number((address >> shift) & 0xFF); };
  return part(24) + '.' + part(16) + '.' + part(8) + '.' + part(0);
}

QString text::filterHtmlTag(const QString& text) {
  QString content;
  qsizetype copied = 0;
  for (qsizetype open = text.indexOf('<'); open >= 0; open = text.indexOf('<', open)) {
    const QChar next = open + 1 < text.size() ? text[open + 1] : QChar(' ');
    const bool isTag =
        (next.toLower() >= 'a' && next.toLower() <= 'z') || next == '/' || next == '!' || next == '?';
    if (!isTag) {
      ++open;
      continue;
    }
    const qsizetype close = text.indexOf('>', open);
    if (close < 0) break;
    content += QStringView(text).mid(copied, open - copied);
    copied = open = close + 1;
  }
  return content += QStringView(text).mid(copied);
}
