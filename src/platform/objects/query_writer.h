#pragma once

#include "platform/objects/opening.h"
#include "platform/objects/predicate_node.h"
#include "platform/objects/sort.h"

#include <QByteArray>
#include <QHash>
#include <QSet>
#include <vector>

namespace objects {

// Turns predicates and sort keys over one entity into SQL. The entity's table is called t0.
class QueryWriter {
 public:
  QueryWriter(const Opening& opening, const Entity& entity);

  // To be called in the order in which the texts stand in the statement: the arguments follow it.
  // `isMostOfTable`: going through the whole table is quicker than finding the entity's rows by their index.
  QByteArray where(const Predicate& predicate, bool isMostOfTable = false);
  QByteArray orderBy(const Sort& sort);
  // A field's column, behind the joins that its path needs.
  QByteArray column(const QByteArray& path, const Field** field = nullptr);
  // " FROM ... " with all joins that the other texts have asked for.
  QByteArray from() const;

  std::vector<StoredValue> arguments;
  // What the texts depend on: fields of the entity itself, and the tables of others.
  quint64 ownFields() const { return ownFields_; }
  const QSet<const Entity*>& otherRoots() const { return otherRoots_; }

 private:
  // The rows that a condition speaks of: a table under an alias, with the joins behind it.
  struct Source {
    QByteArray alias;
    const Entity* entity;
    QByteArray variable;
    QByteArray joins;
    QHash<QByteArray, QByteArray> aliasOfPath;
    Source* outer = nullptr;
  };
  struct Place {
    QByteArray alias;
    const Entity* entity = nullptr;
    const Field* field = nullptr;  // null: the row itself
  };
  struct Text {
    const std::vector<StoredValue>& arguments;
    Source& source;
  };

  bool tellsEntity(const Predicate::Node& node) const;
  bool tellsEntity(const Term& term, const std::vector<StoredValue>& values) const;
  QByteArray node(const Predicate::Node& node, bool isNegated, bool* isIndexed);
  QByteArray term(const Term& term, const Text& text, bool isNegated, bool* isIndexed);
  QByteArray comparison(const Term& term, const Text& text, bool* isIndexed);
  QByteArray operand(const Expression& expression, const Text& text, const Field* other);
  QByteArray bound(const StoredValue& value);
  QByteArray list(const StoredValue& value);
  // The members at the expression's path: "(SELECT `what` FROM ... WHERE ...)", for one row or for all.
  QByteArray members(const Expression& expression, const Text& text, const QByteArray& what, bool isOfOneRow);

  static const StoredValue* constantOf(const Expression& expression, const Text& text);
  static Source& sourceOf(const Expression& expression, const Text& text);
  Place place(const Expression& expression, const Text& text) {
    return follow(expression.path, sourceOf(expression, text));
  }
  Place follow(const QList<QByteArray>& path, Source& source);
  QByteArray join(Source& source, const QByteArray& path, const Place& from);

  const Opening& opening_;
  Source base_;
  int aliases_ = 0;
  quint64 ownFields_ = 0;
  QSet<const Entity*> otherRoots_;
};

}  // namespace objects
