#pragma once

#include "platform/objects/object_id.h"
#include "platform/objects/predicate.h"
#include "store/conversations/base_chat.h"

// Where a message or an item stands in the order of time. Several may share a moment; then the one stored
// first comes first. The place outlasts its row.
struct PlaceInTime {
  double logTime = 0;
  ObjectId id;

  static PlaceInTime of(const BaseChat& chat) { return {chat.logTime(), chat.objectID()}; }

  Predicate before() const { return {"logTime <= %@ and (logTime < %@ or self < %@)", logTime, logTime, id}; }
  Predicate after() const { return {"logTime >= %@ and (logTime > %@ or self > %@)", logTime, logTime, id}; }
};
