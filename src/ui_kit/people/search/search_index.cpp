#include "ui_kit/people/search/search_index.h"

#include "platform/objects/entity.h"
#include "platform/objects/object_context.h"
#include "store/account/account_store.h"

#include <QRegularExpression>

namespace {

constexpr QChar kBetween = u'\0';  // no hit reaches from one field into the next

// Lists of names stretch the short ones to the width of the others: "张　伟". Some set a blank between
// Chinese and figures or foreign words, others don't: "订单 1187", "订单1187". The dot in "买买提·艾山" has
// many forms. Numbers are grouped as everybody likes, and may end with a hyphen while they are typed:
// "139 0000 1234", "021-5550", "(021)5550". Copied ones may begin with "+86", and an input method may write
// them wide: "１３９". Few keyboards have the accents of foreign names: "Schröder".
QString folded(const QString& text) {
  static const QRegularExpression filling(
      R"((?<=\p{Han})[\s·•・‧.]+|\s+(?=\p{Han})|)"
      R"((?<=\d)[\s\p{Pd}()]+(?=\d|$)|^\(?(\+86\)?[\s\p{Pd}(]*)?(?=\d)|(?<=\p{Latin})\p{Mn}+)",
      QRegularExpression::UseUnicodePropertiesOption);
  return text.normalized(QString::NormalizationForm_KD).toCaseFolded().remove(filling);
}

}  // namespace

SearchIndex::SearchIndex(ObjectContext& context, const Source& source) {
  QList<QByteArray> keys{"self"};
  for (const SearchField& field : source.rule) keys << field.key;
  const quint32 opening = accountStore().opening();
  for (const auto& row : context.distinctRows(*source.entity, keys, source.predicate, source.sort, 0)) {
    ids_.emplace_back(opening, source.entity->root->index, row.first().integer());
    for (qsizetype i = 0; i < source.rule.size(); ++i) {
      byLength_[source.rule[i].fromLength].folded.append(folded(row[i + 1].text())).append(kBetween);
    }
    for (auto& [length, texts] : byLength_) texts.ends.push_back(texts.folded.size());
  }
}

void SearchIndex::find(const QString& text, std::vector<ObjectId>& hits) const {
  if (text.isEmpty() || text.contains(kBetween)) return;
  const std::u16string wanted = folded(text).toStdU16String();
  std::vector<bool> isHit(ids_.size());
  for (const auto& [length, texts] : byLength_) {
    if (qsizetype(wanted.size()) < length) break;
    size_t row = 0;
    // QString::indexOf() prepares itself anew for every hit, and a first letter fits nearly everybody.
    const std::u16string_view all(QStringView(texts.folded).utf16(), size_t(texts.folded.size()));
    for (size_t at = 0; (at = all.find(wanted, at)) != all.npos; at = size_t(texts.ends[row])) {
      while (size_t(texts.ends[row]) <= at) ++row;
      isHit[row] = true;
    }
  }
  for (size_t row = 0; row < ids_.size(); ++row) {
    if (isHit[row]) hits.push_back(ids_[row]);
  }
}
