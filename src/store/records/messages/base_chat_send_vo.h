#pragma once

#include "protocol/codec/base_vo.h"
#include "store/records/messages/yw_chat_info.h"
#include "transfer/records/attach_info_vo.h"

// A chat message on its way out, 17 for a broadcast and 74 for all others. Whom `recverIds` names depends on
// the type: the person; creator, chat and members; or the public group.
class BaseChatSendVo : public BaseVo<BaseChatSendVo> {
 public:
  quint32 type = 0;
  quint32 senderId = 0;
  quint32 recverNum = 0;
  QList<quint32> recverIds;
  quint32 styleLen = 0;
  QByteArray style;
  quint32 contextLen = 0;
  QString context;
  quint32 fileNum = 0;
  QList<AttachInfoVo> files;
  quint32 atInfoCount = 0;
  QList<YWChatInfo> atInfos;

  void fields(auto& f) {
    f(type, senderId, recverNum, counted(recverIds, recverNum), styleLen, counted(style, styleLen),
      contextLen, counted(context, contextLen), fileNum, counted(files, fileNum), atInfoCount,
      counted(atInfos, atInfoCount));
  }
};
