#include "store/display/display_content_info.h"

#include "api/accountx.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "platform/objects/object_context.h"
#include "store/feed/circle_links.h"

#include <algorithm>
#include <limits>

namespace {

struct Mention {
  qint64 position = 0;
  qint64 personId = 0;
};

constexpr qint64 kLastPosition = 100000;
constexpr qint64 kNowhere = std::numeric_limits<int>::max();

std::optional<Mention> readMention(const QString& item) {
  const QStringList parts = item.split(',');
  if (parts.size() < 2) return std::nullopt;
  const qint64 position = parts[0].toLongLong();
  return Mention{position < 0 ? kNowhere : std::min(position, kNowhere), parts[1].toLongLong()};
}

const Person* personOf(const Mention& mention, ObjectContext& context) {
  if (mention.position > kLastPosition) return nullptr;
  return context.first<Person>({"personId = %lld", mention.personId});
}

// Puts a mention into the text. False when there is no such place, or only the middle of a character.
bool write(QString& text, qint64 place, int replaced, const QString& mention) {
  if (place < 0 || place + replaced > text.size()) return false;
  for (qint64 edge : {place, place + replaced}) {
    if (edge < text.size() && text[edge].isLowSurrogate()) return false;
  }
  text.replace(place, replaced, mention);
  return true;
}

// Places in the text with tokens become places in the one that has a single character for each.
void moveBehindEmoticons(QList<TextRange>& ranges, const EmoticonDic& emoticons) {
  int shift = 0;
  qsizetype next = 0;
  for (auto& range : ranges) {
    while (next < emoticons.ranges.size() && shift + emoticons.ranges[next].location < range.location) {
      shift += int(emoticons.originalStrs[next].size()) - 1;
      ++next;
    }
    range.location -= shift;
  }
}

}  // namespace

void DisplayContentInfo::parseForBaseChat(const QString& content, const QString& atInfos,
                                          ObjectContext& context) {
  hasAtMe = waitsForPerson = false;
  displayContent = content;
  if (atInfos.isEmpty()) return;
  if (displayContent.isNull()) displayContent = "";
  QString text = displayContent;
  qint64 shift = 0;
  for (const QString& item : atInfos.split('|')) {
    const auto mention = readMention(item);
    if (!mention) return;
    QString name = "全体成员";
    if (mention->personId != 0) {
      const auto* person = personOf(*mention, context);
      waitsForPerson |= !person || (person->storedPersonState() & kStateDeleted);
      if (!person) continue;
      name = person->name();
    }
    hasAtMe |= mention->personId == 0 || mention->personId == Accountx::currentAccount()->personId();
    const QString written = '@' + name + ' ';
    if (!write(text, shift + mention->position, 1, written)) return;
    shift += written.size() - 1;
  }
  displayContent = text;
}

void DisplayContentInfo::parse(const QString& content, const QString& atInfos, ObjectContext& context) {
  *this = {};
  displayContent = content;
  if (atInfos.isEmpty()) return;
  if (displayContent.isNull()) displayContent = "";
  QString text = displayContent;
  qint64 shift = 0;
  for (const QString& item : atInfos.split('|')) {
    const auto mention = readMention(item);
    const auto* person = mention ? personOf(*mention, context) : nullptr;
    if (mention) personIds.append(mention->personId);
    const QUrl url = person ? circle_links::pushUrlToPersonCircle(mention->personId) : QUrl();
    if (mention && url.isEmpty()) continue;
    const QString written = person ? '@' + person->name() : QString();
    if (!mention || !write(text, shift + mention->position, 0, written)) {
      text = displayContent;
      atRanges.clear();
      urls.clear();
      break;
    }
    atRanges.append({int(shift + mention->position), int(written.size())});
    urls.append(url);
    shift += written.size();
  }
  displayContent = text;
  emoticonDic = EmoticonManager::emoticonDicWithText(text);
  moveBehindEmoticons(atRanges, *emoticonDic);
}
