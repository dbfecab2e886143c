#pragma once

#include "platform/objects/object_id.h"
#include "platform/objects/predicate.h"
#include "platform/objects/sort.h"

#include <map>
#include <vector>

class ObjectContext;
namespace objects {
struct Entity;
}

// Which texts of an object a search looks at.
struct SearchField {
  QByteArray key;      // "name", "contactInfo.tel"
  int fromLength = 1;  // shorter search texts leave it out
};
using SearchRule = QList<SearchField>;

// The texts of all rows of a list, side by side in memory, so that a key finds its hits among tens of
// thousands at once and without making an object of any. A hit contains the text, whatever the case, the
// accents, the blanks beside Chinese characters and what groups the digits of a number. It is a picture of
// one moment; any thread may make and use one.
class SearchIndex {
 public:
  struct Source {
    const objects::Entity* entity;
    Predicate predicate;
    Sort sort;
    SearchRule rule;
  };

  SearchIndex(ObjectContext& context, const Source& source);

  // Adds the hits, in the list's order.
  void find(const QString& text, std::vector<ObjectId>& hits) const;

 private:
  // All fields that count from the same length on.
  struct Texts {
    QString folded;
    std::vector<qsizetype> ends;  // of each row's part
  };
  std::vector<ObjectId> ids_;
  std::map<int, Texts> byLength_;
};
