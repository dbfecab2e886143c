#pragma once

#include "platform/objects/predicate_node.h"

namespace objects {

// The parsed form of a format text. Each text is parsed once; a mistake in one ends the program, since the
// texts are its own.
std::shared_ptr<const Term> parsedPredicate(const char* format, int argumentCount);

}  // namespace objects
