#pragma once

#include "platform/objects/stored_value.h"

#include <memory>
#include <vector>

class StoredObject;

// A condition on stored objects: a format text with bound arguments.
//
//   Predicate("singleChat = %@ and logTime < %@ and type < 0", chat, date)
//   Predicate("personId in %@", ids) && Predicate("(personState & %d) = 0", 1)
//
// The text knows = == != < <= > >= & and && or || not in, CONTAINS BEGINSWITH ENDSWITH with [c] or [cd], nil
// NULL YES NO, self, paths through to-one relationships ("chat.state"), "members.@count" and
// "subquery(members, $p, $p.personId = %lld).@count". %d %u %ld %lu %lld %llu %hu and %@ all take any
// argument; whole numbers keep their 64 bits. Objects may come from any context. An empty value counts as
// different for !=. A text is a literal of the program, parsed once; what comes from outside is always an
// argument.
//
// Fetches and live results compare what is stored; matches() asks the getters, which may give effective
// values.
class Predicate {
 public:
  struct Node;

  // True for every object.
  Predicate() = default;
  template <class... Arguments>
  Predicate(const char* format, const Arguments&... arguments)
      : Predicate(format, std::vector<StoredValue>{StoredValue(arguments)...}) {}
  Predicate(const char* format, std::vector<StoredValue> arguments);

  bool isEmpty() const { return !root_; }
  bool matches(const StoredObject* object) const;
  const std::shared_ptr<const Node>& root() const { return root_; }

  friend Predicate operator&&(const Predicate& a, const Predicate& b);
  friend Predicate operator||(const Predicate& a, const Predicate& b);
  friend Predicate operator!(const Predicate& a);
  // The same condition with the same arguments.
  friend bool operator==(const Predicate& a, const Predicate& b);

 private:
  explicit Predicate(std::shared_ptr<const Node> root) : root_(std::move(root)) {}
  std::shared_ptr<const Node> root_;
};

// The members of a loaded collection that match, in their order.
template <class List>
List filtered(const List& objects, const Predicate& predicate) {
  List found;
  for (auto* object : objects) {
    if (predicate.matches(object)) found.append(object);
  }
  return found;
}
