#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/stored_record.h"

#include <optional>

// The style block of a system message; `name` is its subject.
struct SystemStyleVo {
  quint32 version = 0;
  quint32 expireTime = 0;
  quint32 logTime = 0;
  quint32 nameLen = 0;
  QString name;

  void fields(auto& f) { f(version, expireTime, logTime, nameLen, counted(name, nameLen)); }
};

// An attachment of the earlier form. In a system message its name is a text, elsewhere a number.
struct AttachVo {
  quint32 attachNameLen = 0;
  quint32 attachNumber = 0;
  QString attachName;
  quint32 attachLen = 0;
  QString attach;
  bool isNamed = false;  // not on the wire

  void fields(auto& f) {
    f(attachNameLen);
    if (isNamed) {
      f(counted(attachName, attachNameLen));
    } else {
      f(attachNumber);
    }
    f(attachLen, counted(attach, attachLen));
  }
};

// A broadcast (type 3) or a system message (4), in the earlier form that these two still have.
class BaseChatRecvOldVo : public BaseVo<BaseChatRecvOldVo, MessageRecord> {
 public:
  quint32 type = 0;
  quint32 senderId = 0;
  quint32 recverNum = 0;
  QList<quint32> recverIds;
  quint32 styleLen = 0;
  QByteArray styleData;
  quint32 contextLen = 0;
  QString context;
  quint32 fileNum = 0;
  QList<AttachVo> files;
  std::optional<SystemStyleVo> style;  // of a system message, read from styleData

  void fields(auto& f) {
    if (isPushed) f(recvSid, time);
    f(type, senderId, recverNum, counted(recverIds, recverNum), styleLen, counted(styleData, styleLen));
    const bool isSystemMessage = type == 4;
    if (f.decoding && isSystemMessage) {
      ByteReader block(styleData);
      PackedReader::read(block, style.emplace());
      if (block.failed()) style.reset();
    }
    AttachVo attach;
    attach.isNamed = isSystemMessage;
    f(contextLen, counted(context, contextLen), fileNum, entries(files, fileNum, attach));
  }

 private:
  BaseChat* store(SaveContext& save) override;
  BaseChat* storeSystemMessage(SaveContext& save) const;
  BaseChat* storeBroadcast(SaveContext& save);
};

inline const Received<BaseChatRecvOldVo> receivedBaseChatRecvOldVo{17};
