#include "chat/conversations/row_texts.h"

#include "directory/person.h"
#include "platform/base/localized.h"
#include "store/items/oa_msg.h"
#include "utilities/dates.h"
#include "utilities/text.h"

#include <algorithm>

QString row_texts::time(double logTime) {
  const double since1970 = dates::timeSinceReferenceWithTimeSince2001(logTime);
  return dates::stringWithFormat(since1970, dates::isToday(since1970) ? "HH:mm" : "yyyy-MM-dd");
}

QString row_texts::nameWithRemark(const Person* person) {
  if (!person) return {};
  if (text::isNullString(person->remark())) return person->name();
  return QString("%1(%2)").arg(person->name(), person->remark().remove("\r\n"));
}

QString row_texts::nameWithCount(const QString& name, qint64 count) {
  return QString("%1(%2%3)").arg(name, QString::number(count), localized("person"));
}

QString row_texts::beginningOfNotice(const BaseChat& notice) {
  constexpr int kLongest = 150;
  QString content = notice.content();
  if (dynamic_cast<const OAMsg*>(&notice))
    content = text::filterHtmlTag(content).replace("&lt;", "<").replace("&gt;", ">");
  QString line = text::beginning(text::trim(content), kLongest);
  std::ranges::replace_if(
      line, [](QChar each) { return each.category() == QChar::Other_Control; }, QChar(' '));
  return line.isEmpty() ? " " : line;
}
