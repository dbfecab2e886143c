#include "store/records/messages/location_send_vo.h"

#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/map_info.h"
#include "store/receiving/received_message.h"
#include "store/records/messages/destination.h"

bool LocationSendVo::isSelfMessage() const { return ReceivedMessage::isOwn(senderId); }

BaseChat* LocationSendVo::store(SaveContext& save) {
  if (isSelfMessage()) isRead = true;
  if (flags.isEmpty()) return nullptr;

  ReceivedMessage message(recvSid, logTime, isRead, save);
  if (type == destination::kSingleChat) {
    message.goToSingleChat(senderId, flags[0]);
  } else if (type == destination::kGroupChat) {
    // The third one is the number of members.
    if (flags.size() < 3 || !message.goToGroupChat(senderId, flags[0], flags[1], flags.mid(3)))
      return nullptr;
  } else if (type != destination::kPublicGroup || !message.goToPublicGroup(senderId, flags[0], wasMissed)) {
    return nullptr;
  }

  auto* place = save.create<MapInfo>();
  place->setLocation(remark);
  place->setLongitude(jingdu.toDouble());
  place->setLatitude(weidu.toDouble());
  place->setScale(scale.toDouble());
  message.add(localized("[位置]"))->setMapInfo(place);
  // The marks of the message before it end here.
  if (type == destination::kPublicGroup && message.isLatest()) message.conversation()->setStyle({});
  message.clearReadElsewhere();
  return message.conversation();
}
