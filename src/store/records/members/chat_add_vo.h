#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/stored_record.h"

class GroupChat;

// Persons are added to a multi-person chat: the request, and the notice to its members.
class ChatAddVo : public BaseVo<ChatAddVo, MessageRecord> {
 public:
  quint32 creatId = 0;
  quint32 chatId = 0;
  quint32 partnersCount = 0;
  QList<quint32> partnerIds;
  quint32 addCount = 0;
  QList<quint32> addIds;

  void fields(auto& f) {
    if (isPushed) f(recvSid, time);
    f(creatId, chatId, partnersCount, counted(partnerIds, partnersCount), addCount,
      counted(addIds, addCount));
  }

 private:
  BaseChat* store(SaveContext& save) override;
  void setMembers(GroupChat& chat, SaveContext& save) const;
};

inline const Received<ChatAddVo> receivedChatAddVo{21};
