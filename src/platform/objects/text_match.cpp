#include "platform/objects/text_match.h"

namespace objects {
namespace {

QString withoutAccents(const QString& text) {
  QString plain;
  for (QChar c : text.normalized(QString::NormalizationForm_D)) {
    if (c.category() != QChar::Mark_NonSpacing) plain.append(c);
  }
  return plain;
}

}  // namespace

bool matchesText(const QString& text, const QString& wanted, int match) {
  if (wanted.isEmpty()) return true;
  if (text.isEmpty()) return false;
  if (match & kIgnoreAccents) {
    return matchesText(withoutAccents(text), withoutAccents(wanted), match & ~kIgnoreAccents);
  }
  auto sensitivity = match & kIgnoreCase ? Qt::CaseInsensitive : Qt::CaseSensitive;
  if (match & kBegins) return text.startsWith(wanted, sensitivity);
  if (match & kEnds) return text.endsWith(wanted, sensitivity);
  return text.contains(wanted, sensitivity);
}

}  // namespace objects
