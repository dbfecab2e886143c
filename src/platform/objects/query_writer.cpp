#include "platform/objects/query_writer.h"

#include <cstdio>
#include <cstdlib>

namespace objects {
namespace {

const char* symbolOf(Operator op) {
  switch (op) {
    case Operator::kLess:
      return " < ";
    case Operator::kLessOrEqual:
      return " <= ";
    case Operator::kGreater:
      return " > ";
    case Operator::kGreaterOrEqual:
      return " >= ";
    default:
      return " = ";
  }
}

void appendJson(QByteArray& json, const StoredValue& value) {
  if (value.isId()) {
    json += QByteArray::number(value.id().key());
  } else if (value.isInteger()) {
    json += QByteArray::number(value.integer());
  } else if (value.isNumber()) {
    json += QByteArray::number(value.real(), 'g', 17);
  } else {
    json += '"';
    for (char c : value.text().toUtf8()) {
      if (c == '"' || c == '\\') {
        json += '\\';
        json += c;
      } else if (static_cast<unsigned char>(c) < 0x20) {
        json += "\\u00" + QByteArray(1, c).toHex();
      } else {
        json += c;
      }
    }
    json += '"';
  }
}

// Whether the count can only be such when there is a member at all.
bool needsMember(const Term& term, const StoredValue& count) {
  switch (term.op) {
    case Operator::kEqual:
    case Operator::kGreaterOrEqual:
      return count.real() > 0;
    case Operator::kGreater:
      return count.real() >= 0;
    default:
      return false;
  }
}

}  // namespace

QueryWriter::QueryWriter(const Opening& opening, const Entity& entity) : opening_(opening) {
  base_.alias = "t0";
  base_.entity = &entity;
}

QByteArray QueryWriter::from() const { return " FROM " + base_.entity->table + " t0" + base_.joins; }

QByteArray QueryWriter::where(const Predicate& predicate, bool isMostOfTable) {
  bool isIndexed = false;
  QByteArray condition = predicate.isEmpty() ? QByteArray() : node(*predicate.root(), false, &isIndexed);
  QByteArray entities = opening_.entityCondition(*base_.entity);
  if (entities.isEmpty() || (!predicate.isEmpty() && tellsEntity(*predicate.root())))
    return condition.isEmpty() ? QByteArray("1") : condition;
  // Without statistics SQLite takes any index for equally good. The plus keeps it off the entities' index
  // when the condition brings a narrower one.
  entities = (isIndexed || isMostOfTable ? "+t0." : "t0.") + entities;
  return condition.isEmpty() ? entities : entities + " AND " + condition;
}

// A row that points somewhere through a column of the entity's own is of that entity. Not asking again lets
// an index alone answer a count.
bool QueryWriter::tellsEntity(const Term& term, const std::vector<StoredValue>& values) const {
  if (term.type == Term::kAnd) {
    return std::ranges::any_of(term.terms, [&](const auto& one) { return tellsEntity(*one, values); });
  }
  if (term.type != Term::kCompare || term.op != Operator::kEqual || term.left.type != Expression::kPath ||
      term.left.path.size() != 1 || term.right.type != Expression::kArgument ||
      !values[term.right.index].isId()) {
    return false;
  }
  const Entity& entity = *base_.entity;
  const Field* field = entity.field(term.left.path.first().constData());
  return field && field->kind == Kind::kToOne &&
         std::ranges::none_of(entity.root->family, [&](const Entity* other) {
           return !other->inherits(&entity) && other->field(field->key());
         });
}

bool QueryWriter::tellsEntity(const Predicate::Node& node) const {
  if (node.type == Predicate::Node::kText) return tellsEntity(*node.term, node.arguments);
  return node.type == Predicate::Node::kAnd &&
         std::ranges::any_of(node.nodes, [this](const auto& one) { return tellsEntity(*one); });
}

QByteArray QueryWriter::orderBy(const Sort& sort) {
  QByteArray text = " ORDER BY ";
  for (auto& key : sort.keys()) text += column(key.path) + (key.isAscending ? ", " : " DESC, ");
  return text + (sort.isAscendingAtEnd() ? "t0.Z_PK" : "t0.Z_PK DESC");
}

QByteArray QueryWriter::column(const QByteArray& path, const Field** field) {
  QList<QByteArray> parts = path.split('.');
  if (parts.first() == "self") parts.removeFirst();
  Place found = follow(parts, base_);
  if (field) *field = found.field;
  return found.alias + "." + (found.field ? found.field->column : QByteArray("Z_PK"));
}

QByteArray QueryWriter::join(Source& source, const QByteArray& path, const Place& from) {
  QByteArray& alias = source.aliasOfPath[path];
  if (alias.isEmpty()) {
    alias = "t" + QByteArray::number(++aliases_);
    source.joins += " LEFT JOIN " + from.field->target->table + " " + alias + " ON " + alias +
                    ".Z_PK = " + from.alias + "." + from.field->column;
    otherRoots_.insert(from.field->target->root);
  }
  return alias;
}

QueryWriter::Place QueryWriter::follow(const QList<QByteArray>& path, Source& source) {
  Place place{source.alias, source.entity, nullptr};
  QByteArray walked;
  for (auto& key : path) {
    if (place.field) {
      place.alias = join(source, walked, place);
      place.entity = place.field->target;
    }
    place.field = place.entity->fieldOfFamily(key.constData());
    if (!place.field) {
      std::fprintf(stderr, "%s has no field %s\n", place.entity->name, key.constData());
      std::abort();
    }
    if (place.alias == "t0") ownFields_ |= quint64(1) << place.field->slot;
    walked += key + ".";
  }
  return place;
}

QueryWriter::Source& QueryWriter::sourceOf(const Expression& expression, const Text& text) {
  // A subquery's own variable names its members, not where they come from.
  QByteArray variable = expression.type == Expression::kSubquery ? QByteArray() : expression.variable;
  Source* source = &text.source;
  while (source->outer && source->variable != variable) source = source->outer;
  return *source;
}

QByteArray QueryWriter::bound(const StoredValue& value) {
  if (value.isNull()) return "NULL";
  // An id of another opening names no row here.
  bool isForeign = value.isId() && value.id().opening() != opening_.number;
  arguments.push_back(isForeign ? StoredValue(-1) : value);
  return "?";
}

QByteArray QueryWriter::list(const StoredValue& value) {
  QByteArray json = "[";
  for (auto& item : value.list()) {
    if (item.isNull() || (item.isId() && item.id().opening() != opening_.number)) continue;
    if (json.size() > 1) json += ',';
    appendJson(json, item);
  }
  arguments.push_back(QString::fromUtf8(json + ']'));
  return "(SELECT value FROM json_each(?))";
}

const StoredValue* QueryWriter::constantOf(const Expression& expression, const Text& text) {
  if (expression.type == Expression::kConstant) return &expression.constant;
  if (expression.type == Expression::kArgument) return &text.arguments[expression.index];
  return nullptr;
}

QByteArray QueryWriter::members(const Expression& expression, const Text& text, const QByteArray& what,
                                bool isOfOneRow) {
  Place owner = place(expression, text);
  const Opening::Link& link = opening_.links.at(owner.field);
  QByteArray alias = "t" + QByteArray::number(++aliases_);
  // Coming and going members change their owner too; what they hold doesn't.
  if (expression.type == Expression::kSubquery) otherRoots_.insert(owner.field->target->root);
  QByteArray entities = QByteArray(link.entities).replace('%', alias);
  QByteArray tail = isOfOneRow ? alias + "." + link.owner + " = " + owner.alias + ".Z_PK" : QByteArray("1");
  QByteArray joins;
  if (expression.type == Expression::kSubquery) {
    Source source{alias, owner.field->target, expression.variable, {}, {}, &text.source};
    if (link.isJoinTable) {
      source.alias = "t" + QByteArray::number(++aliases_);
      joins = " JOIN " + owner.field->target->table + " " + source.alias + " ON " + source.alias +
              ".Z_PK = " + alias + "." + link.member;
    }
    tail += " AND " + term(*expression.condition, Text{text.arguments, source}, false, nullptr);
    joins += source.joins;
  }
  return "(SELECT " + QByteArray(what).replace("$", alias + ".") + " FROM " + link.table + " " + alias +
         joins + " WHERE " + tail + entities + ")";
}

QByteArray QueryWriter::operand(const Expression& expression, const Text& text, const Field* other) {
  switch (expression.type) {
    case Expression::kConstant:
    case Expression::kArgument:
      return bound(fitted(*constantOf(expression, text), other));
    case Expression::kPath: {
      Place found = place(expression, text);
      return found.alias + "." + (found.field ? found.field->column : QByteArray("Z_PK"));
    }
    case Expression::kCount:
    case Expression::kSubquery:
      return members(expression, text, "COUNT(*)", true);
    case Expression::kBitAnd: {
      QByteArray left = operand(expression.operands[0], text, nullptr);
      return "(" + left + " & " + operand(expression.operands[1], text, nullptr) + ")";
    }
  }
  return "NULL";
}

QByteArray QueryWriter::comparison(const Term& term, const Text& text, bool* isIndexed) {
  auto fieldOf = [&](const Expression& expression) {
    return expression.type == Expression::kPath ? place(expression, text).field : nullptr;
  };
  const Field* leftField = fieldOf(term.left);
  const Field* rightField = fieldOf(term.right);
  const StoredValue* constant = constantOf(term.right, text);
  bool isCount = term.left.type == Expression::kCount || term.left.type == Expression::kSubquery;

  if (isCount && constant && term.op == Operator::kEqual && constant->isNumber() && constant->real() == 0) {
    return "NOT EXISTS " + members(term.left, text, "1", true);
  }
  if (isCount && constant && needsMember(term, *constant)) {
    // From the members to their owners: far fewer rows than counting for every owner.
    QByteArray owner = sourceOf(term.left, text).alias;
    if (term.left.path.size() == 1) {
      const Field* leftMembers = place(term.left, text).field;
      QByteArray some =
          owner + ".Z_PK IN " + members(term.left, text, "$" + opening_.links.at(leftMembers).owner, false);
      if (isIndexed) *isIndexed = true;
      bool isEnough =
          term.op != Operator::kEqual && constant->real() <= (term.op == Operator::kGreater ? 0 : 1);
      if (isEnough) return some;
      QByteArray count = members(term.left, text, "COUNT(*)", true);
      return "(" + some + " AND " + count + symbolOf(term.op) + bound(*constant) + ")";
    }
  }

  if (isIndexed && term.left.type == Expression::kPath && term.left.path.size() <= 1 &&
      term.op != Operator::kNotEqual && term.op != Operator::kMatch && (!constant || !constant->isNull())) {
    *isIndexed =
        !leftField || opening_.indexedColumns.contains(text.source.entity->table + "." + leftField->column);
  }

  if (term.op == Operator::kMatch) {
    if (leftField && leftField->kind == Kind::kToMany) {
      const Opening::Link& link = opening_.links.at(leftField);
      Place owner = place(term.left, text);
      QByteArray entities = QByteArray(link.entities).replace("%.", "");
      if (isIndexed) *isIndexed = true;
      return owner.alias + ".Z_PK IN (SELECT " + link.owner + " FROM " + link.table + " WHERE " +
             link.member + " = " + operand(term.right, text, nullptr) + entities + ")";
    }
    QByteArray left = operand(term.left, text, nullptr);
    return "TEXT_MATCH(" + left + ", " + operand(term.right, text, leftField) + ", " +
           QByteArray::number(term.match) + ")";
  }

  // A row that points to one that has gone points to nothing.
  if (constant && constant->isNull() && leftField && leftField->kind == Kind::kToOne) {
    Place from = place(term.left, text);
    QByteArray alias = join(sourceOf(term.left, text), term.left.path.join('.') + ".", from);
    return alias + (term.op == Operator::kNotEqual ? ".Z_PK IS NOT NULL" : ".Z_PK IS NULL");
  }

  QByteArray left = operand(term.left, text, rightField);
  if (term.op == Operator::kIn) {
    if (constant) return left + " IN " + list(fitted(*constant, leftField));
    return left + " IN " + members(term.right, text, "$" + opening_.links.at(rightField).member, true);
  }
  QByteArray right = operand(term.right, text, leftField);
  bool mayBothBeNull = !constant || constant->isNull();
  switch (term.op) {
    case Operator::kEqual:
      return left + (mayBothBeNull ? " IS " : " = ") + right;
    case Operator::kNotEqual:
      return left + " IS NOT " + right;
    default:
      return left + symbolOf(term.op) + right;
  }
}

QByteArray QueryWriter::term(const Term& term, const Text& text, bool isNegated, bool* isIndexed) {
  if (term.type == Term::kCompare) {
    QByteArray condition = comparison(term, text, isIndexed);
    // Nothing compared with something is false here, not unknown.
    return isNegated ? "IFNULL(" + condition + ", 0)" : condition;
  }
  if (term.type == Term::kNot) return "NOT (" + this->term(*term.terms.front(), text, true, nullptr) + ")";
  QByteArray joined;
  int indexed = 0;
  for (auto& one : term.terms) {
    bool isOneIndexed = false;
    if (!joined.isEmpty()) joined += term.type == Term::kAnd ? " AND " : " OR ";
    joined += this->term(*one, text, isNegated, &isOneIndexed);
    indexed += isOneIndexed;
  }
  if (isIndexed) *isIndexed = term.type == Term::kAnd ? indexed > 0 : indexed == int(term.terms.size());
  return "(" + joined + ")";
}

QByteArray QueryWriter::node(const Predicate::Node& node, bool isNegated, bool* isIndexed) {
  if (node.type == Predicate::Node::kText)
    return term(*node.term, {node.arguments, base_}, isNegated, isIndexed);
  if (node.type == Predicate::Node::kNot)
    return "NOT (" + this->node(*node.nodes.front(), true, nullptr) + ")";
  QByteArray joined;
  int indexed = 0;
  for (auto& one : node.nodes) {
    bool isOneIndexed = false;
    if (!joined.isEmpty()) joined += node.type == Predicate::Node::kAnd ? " AND " : " OR ";
    joined += this->node(*one, isNegated, &isOneIndexed);
    indexed += isOneIndexed;
  }
  if (isIndexed)
    *isIndexed = node.type == Predicate::Node::kAnd ? indexed > 0 : indexed == int(node.nodes.size());
  return "(" + joined + ")";
}

}  // namespace objects
