#include "store/records/stored_record.h"

#include "platform/objects/save_context.h"
#include "store/receiving/received_message.h"

BaseChat* StoredRecord::persistentInContext(SaveContext& save) {
  if (const auto id = knownBy(); id && ReceivedMessage::isStored(*id, save)) {
    alertSound = false;
    return nullptr;
  }
  return store(save);
}
