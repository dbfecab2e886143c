#include "notices/broadcasts/broadcast_texts.h"

#include "directory/person.h"
#include "platform/base/localized.h"
#include "store/items/broad_cast.h"
#include "ui_kit/web/html_body_table.h"
#include "utilities/dates.h"

namespace {

const QString kHead =
    R"(<meta name="viewport" content="width=device-width; maximum-scale=4; initial-scale=1.0; user-scalable=yes"/>)"
    R"(<style>p{margin:0px;font-family: arial;font-size: 14px;line-height: 1.5;white-space: pre-wrap;)"
    R"(word-wrap: break-word;width=device-width;}span{padding-left:5px}</style>)";
const QString kQuoteEnd = "----------";

QString escaped(QString text) { return text.replace('&', "&amp;").replace('<', "&lt;"); }

QString quoteMark() { return "----- " + localized("orginMessage") + " -----"; }

// The words are looked for in the plain text: in the markup they would find its tags.
QString marked(const QString& text, const QString& words) {
  QString markup;
  qsizetype from = 0;
  while (!words.isEmpty()) {
    const qsizetype at = text.indexOf(words, from, Qt::CaseInsensitive);
    if (at < 0) break;
    markup += escaped(text.mid(from, at - from)) + R"(<b style="background-color:yellow;">)" +
              escaped(text.mid(at, words.size())) + "</b>";
    from = at + words.size();
  }
  return markup + escaped(text.mid(from));
}

}  // namespace

QString broadcast_texts::page(const QString& content, const QString& searchText) {
  QString markup = marked(QString(content).replace("\r\n", "\n").replace('\r', '\n'), searchText);
  markup.replace('\t', HtmlBodyTable::kTab);
  // One paragraph: the lines of several would be copied with empty ones between them.
  return kHead + "<p data-plain>" + markup + "</p>";
}

QString broadcast_texts::quote(const BroadCast& answered) {
  const QString pattern =
      QString("yyyy'%1'MM'%2'dd'%3' HH:mm:ss").arg(localized("year"), localized("month"), localized("day"));
  const double time = dates::timeSinceReferenceWithTimeSince2001(answered.logTime());
  QString content = answered.content();
  if (const qsizetype inner = content.indexOf(quoteMark()); inner >= 0) {
    content.insert(inner, kQuoteEnd + "\n\n");
  } else {
    content += '\n' + kQuoteEnd + '\n';
  }
  return "\n\n\n\n\n" + quoteMark() + '\n' + localized("sender") + "：" +
         (answered.sender() ? answered.sender()->name() : QString()) + '\n' + localized("sendTime") + "：" +
         dates::stringWithFormat(time, pattern) + '\n' + content;
}

QString broadcast_texts::refusal(const QList<Person*>& barred, qsizetype mostNames) {
  QString names = Person::getComponentsOfArray(barred.mid(0, mostNames), "name", ",");
  if (mostNames >= 0 && barred.size() > mostNames) {
    names += "..." + localized("deng") + QString::number(barred.size()) + localized("person");
  }
  return localized("chatSomePersonFirbid") + names + ',' + localized("chatFirbidCheck");
}

QString broadcast_texts::isolationNotice(const QList<Person*>& barred, const QString& text) {
  return refusal(barred) + "\n\n" + quoteMark() + "\n\n" + text + '\n' + kQuoteEnd;
}
