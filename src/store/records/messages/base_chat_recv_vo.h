#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/conversations/chat_context.h"
#include "store/records/messages/yw_chat_info.h"
#include "store/records/stored_record.h"
#include "transfer/records/attach_info_vo.h"

class FileTranslation;

// A chat message as the server passes it on: what its sender sent, behind its id and time.
class BaseChatRecvVo : public BaseVo<BaseChatRecvVo, MessageRecord> {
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
    if (isPushed) f(recvSid, time);
    f(type, senderId, recverNum, counted(recverIds, recverNum), styleLen, counted(style, styleLen),
      contextLen, counted(context, contextLen), fileNum, counted(files, fileNum), atInfoCount,
      counted(atInfos, atInfoCount));
  }

  QList<ChatContext> splitContext() const;
  // Whether an unread message mentions the user, or everybody.
  bool hasAtMe() const;
  // Which kind of file it is tells the marker in its message's text.
  static void updateFileTypeWith(FileTranslation& file);

 private:
  // Each file and the text become messages of their own.
  BaseChat* store(SaveContext& save) override;
  // The mentions, with their places in a text in which each file counts as one character.
  QString storedAtInfos(const QList<ChatContext>& parts) const;
};

inline const Received<BaseChatRecvVo> receivedBaseChatRecvVo{74};
