#pragma once

#include "platform/objects/entity.h"
#include "platform/objects/predicate.h"

#include <memory>
#include <QByteArray>
#include <QList>
#include <vector>

// A predicate's parsed form, for the two that evaluate it: matches() and QueryWriter.
namespace objects {

enum class Operator { kEqual, kNotEqual, kLess, kLessOrEqual, kGreater, kGreaterOrEqual, kIn, kMatch };

struct Term;

struct Expression {
  enum Type {
    kConstant,
    kArgument,  // the argument at `index`
    kPath,      // of the object, or of the variable that a subquery names
    kCount,     // members at the path
    kSubquery,  // members at the path that fulfil the condition, counted
    kBitAnd,
  };
  Type type = kConstant;
  StoredValue constant;
  int index = 0;
  QList<QByteArray> path;  // empty: the object itself
  QByteArray variable;     // whose path it is; of a subquery, what it calls its members
  std::shared_ptr<const Term> condition;
  std::vector<Expression> operands;
};

// One node of a parsed format text.
struct Term {
  enum Type { kCompare, kAnd, kOr, kNot };
  Type type = kCompare;
  std::vector<std::shared_ptr<const Term>> terms;
  Operator op = Operator::kEqual;
  int match = 0;  // how texts are compared
  Expression left;
  Expression right;
};

// Gives the value the form that a field's own values have, so that texts, numbers and dates compare as they
// would in the file.
StoredValue fitted(const StoredValue& value, const Field* field);
// As SQLite orders values: nothing, numbers, texts.
int order(const StoredValue& a, const StoredValue& b);

}  // namespace objects

struct Predicate::Node {
  enum Type { kText, kAnd, kOr, kNot };
  Type type = kText;
  std::shared_ptr<const objects::Term> term;
  std::vector<StoredValue> arguments;
  std::vector<std::shared_ptr<const Node>> nodes;
};
