#include "store/records/messages/location_rec_vo.h"

#include "platform/objects/save_context.h"
#include "store/conversations/base_chat.h"

BaseChat* LocationRecVo::store(SaveContext& save) {
  auto* message = save.first<BaseChat>({"sendSid = %lld", sendSid()});
  if (!message) return nullptr;
  if (mAck != 0) {
    message->sendFailDealInContext(save);
  } else {
    message->setRecvSid(qint64(recvSid()));
  }
  return message;
}
