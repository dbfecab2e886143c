#include "platform/objects/predicate.h"

#include "platform/objects/object_context.h"
#include "platform/objects/predicate_node.h"
#include "platform/objects/predicate_parser.h"
#include "platform/objects/stored_object.h"
#include "platform/objects/text_match.h"

#include <algorithm>

namespace objects {

StoredValue fitted(const StoredValue& value, const Field* field) {
  if (value.isList()) {
    StoredValue::List list;
    for (auto& item : value.list()) list.append(fitted(item, field));
    return list;
  }
  if (value.isMoment()) return field && field->is1970 ? value.since1970() : value.real();
  if (!field || field->isRelationship()) return value;
  if (field->kind == Kind::kText) return value.isNumber() ? StoredValue(value.text()) : value;
  if (!value.isText()) return value;
  bool isNumber = false;
  double number = value.text().toDouble(&isNumber);
  if (!isNumber) return value;
  return number == double(value.integer()) ? StoredValue(value.integer()) : StoredValue(number);
}

int order(const StoredValue& a, const StoredValue& b) {
  auto rank = [](const StoredValue& value) { return value.isNull() ? 0 : value.isText() ? 2 : 1; };
  if (int difference = rank(a) - rank(b)) return difference;
  auto compare = [](auto x, auto y) { return x < y ? -1 : x > y ? 1 : 0; };
  switch (rank(a)) {
    case 0:
      return 0;
    case 1:
      if (a.isInteger() && b.isInteger()) return compare(a.integer(), b.integer());
      if (a.isId() && b.isId()) return compare(a.id().key(), b.id().key());
      return compare(a.real(), b.real());
    default:
      break;
  }
  // The file compares code points, QString compares UTF-16 units: they differ above U+FFFF.
  QString x = a.text(), y = b.text();
  qsizetype shorter = std::min(x.size(), y.size());
  for (qsizetype i = 0; i < shorter; ++i) {
    if (x[i] == y[i]) continue;
    if (x[i].isSurrogate() != y[i].isSurrogate()) return x[i].isSurrogate() ? 1 : -1;
    return compare(x[i].unicode(), y[i].unicode());
  }
  return compare(x.size(), y.size());
}

namespace {

// One object, the members that subqueries are looking at, and the arguments.
struct Scope {
  const StoredObject* object;
  const std::vector<StoredValue>& arguments;
  QList<std::pair<QByteArray, const StoredObject*>> variables;
};

struct Found {
  StoredValue value;
  const Field* field = nullptr;  // where the value comes from
};

bool isTrue(const Term& term, const Scope& scope);

Found follow(const Expression& expression, const Scope& scope) {
  const StoredObject* object = scope.object;
  for (auto& [name, member] : scope.variables) {
    if (name == expression.variable) object = member;
  }
  if (expression.path.isEmpty()) return {StoredValue(object)};
  for (int i = 0; object && !object->isGone(); ++i) {
    const QByteArray& key = expression.path[i];
    const Field* field = object->entity().field(key.constData());
    if (!field) return {};
    StoredValue value = field->get(object);
    if (i + 1 == expression.path.size()) return {value, field};
    object = object->context().object(value.id());
  }
  return {};
}

Found evaluate(const Expression& expression, const Scope& scope) {
  switch (expression.type) {
    case Expression::kConstant:
      return {expression.constant};
    case Expression::kArgument:
      return {scope.arguments[expression.index]};
    case Expression::kPath:
      return follow(expression, scope);
    case Expression::kCount:
      return {follow(expression, scope).value.list().size()};
    case Expression::kSubquery: {
      Expression members = expression;
      members.variable.clear();
      int count = 0;
      const StoredValue::List all = follow(members, scope).value.list();
      for (auto& member : all) {
        Scope inner = scope;
        inner.variables.append({expression.variable, scope.object->context().object(member.id())});
        if (isTrue(*expression.condition, inner)) ++count;
      }
      return {count};
    }
    case Expression::kBitAnd: {
      StoredValue left = evaluate(expression.operands[0], scope).value;
      StoredValue right = evaluate(expression.operands[1], scope).value;
      if (left.isNull() || right.isNull()) return {};
      return {left.integer() & right.integer()};
    }
  }
  return {};
}

bool isTrue(const Term& term, const Scope& scope) {
  auto holds = [&](const std::shared_ptr<const Term>& one) { return isTrue(*one, scope); };
  switch (term.type) {
    case Term::kAnd:
      return std::all_of(term.terms.begin(), term.terms.end(), holds);
    case Term::kOr:
      return std::any_of(term.terms.begin(), term.terms.end(), holds);
    case Term::kNot:
      return !isTrue(*term.terms.front(), scope);
    case Term::kCompare:
      break;
  }
  Found left = evaluate(term.left, scope), right = evaluate(term.right, scope);
  StoredValue a = fitted(left.value, right.field), b = fitted(right.value, left.field);
  switch (term.op) {
    case Operator::kEqual:
      return a == b;
    case Operator::kNotEqual:
      return !(a == b);
    case Operator::kIn:
      return !a.isNull() && b.list().contains(a);
    case Operator::kMatch:
      if (a.isList()) return a.list().contains(b);
      return matchesText(a.text(), b.text(), term.match);
    default:
      break;
  }
  if (a.isNull() || b.isNull()) return false;
  int result = order(a, b);
  switch (term.op) {
    case Operator::kLess:
      return result < 0;
    case Operator::kLessOrEqual:
      return result <= 0;
    case Operator::kGreater:
      return result > 0;
    default:
      return result >= 0;
  }
}

bool isTrue(const Predicate::Node& node, const StoredObject* object) {
  auto holds = [&](const std::shared_ptr<const Predicate::Node>& one) { return isTrue(*one, object); };
  switch (node.type) {
    case Predicate::Node::kText:
      return isTrue(*node.term, Scope{object, node.arguments, {}});
    case Predicate::Node::kAnd:
      return std::all_of(node.nodes.begin(), node.nodes.end(), holds);
    case Predicate::Node::kOr:
      return std::any_of(node.nodes.begin(), node.nodes.end(), holds);
    case Predicate::Node::kNot:
      return !holds(node.nodes.front());
  }
  return false;
}

std::shared_ptr<const Predicate::Node> joined(Predicate::Node::Type type,
                                              std::vector<std::shared_ptr<const Predicate::Node>> nodes) {
  auto node = std::make_shared<Predicate::Node>();
  node->type = type;
  node->nodes = std::move(nodes);
  return node;
}

bool isSame(const Predicate::Node& a, const Predicate::Node& b) {
  return a.type == b.type && a.term == b.term && a.arguments == b.arguments &&
         std::equal(a.nodes.begin(), a.nodes.end(), b.nodes.begin(), b.nodes.end(),
                    [](auto& x, auto& y) { return isSame(*x, *y); });
}

}  // namespace
}  // namespace objects

Predicate::Predicate(const char* format, std::vector<StoredValue> arguments) {
  auto node = std::make_shared<Node>();
  node->term = objects::parsedPredicate(format, int(arguments.size()));
  node->arguments = std::move(arguments);
  root_ = std::move(node);
}

bool Predicate::matches(const StoredObject* object) const {
  return object && (!root_ || objects::isTrue(*root_, object));
}

Predicate operator&&(const Predicate& a, const Predicate& b) {
  if (a.isEmpty()) return b;
  if (b.isEmpty()) return a;
  return Predicate(objects::joined(Predicate::Node::kAnd, {a.root_, b.root_}));
}

Predicate operator||(const Predicate& a, const Predicate& b) {
  if (a.isEmpty() || b.isEmpty()) return {};
  return Predicate(objects::joined(Predicate::Node::kOr, {a.root_, b.root_}));
}

Predicate operator!(const Predicate& a) {
  if (a.isEmpty()) return !Predicate("1 = 1");
  return Predicate(objects::joined(Predicate::Node::kNot, {a.root_}));
}

bool operator==(const Predicate& a, const Predicate& b) {
  if (a.isEmpty() || b.isEmpty()) return a.isEmpty() == b.isEmpty();
  return objects::isSame(*a.root_, *b.root_);
}
