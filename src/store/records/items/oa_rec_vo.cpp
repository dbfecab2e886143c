#include "store/records/items/oa_rec_vo.h"

#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/recent_chat.h"
#include "store/items/oa_msg.h"

BaseChat* OARecVo::store(SaveContext& save) {
  auto* notice = save.create<OAMsg>();
  notice->setRecvSid(qint64(recvSid));
  notice->setLogTime(std::max(0.0, logTime - kSecondsFrom1970To2001));
  notice->setSysName(oaSysName);
  notice->setName(senderName);
  notice->setSubject(title.isEmpty() ? localized("无标题") : title);
  notice->setContent(content);
  notice->setState(kChatStateRecv | kChatStateSucc);
  notice->setUnReadNum(isRead ? 0 : 1);
  RecentChat::updateOrCreateWithChat(notice, save);
  return notice;
}
