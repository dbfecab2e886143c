#pragma once

#include "protocol/codec/base_vo.h"
#include "store/records/messages/at_info.h"

// A comment on a post. `transid` is the id that it has on the phone; the answer carries it.
class DongtaiCommentSend : public BaseVo<DongtaiCommentSend> {
 public:
  quint32 transid = 0;
  quint32 clientId = 0;
  quint32 dongTaiSId = 0;
  quint32 replyId = 0;  // person and comment answered
  quint32 replyCommentId = 0;
  quint32 contentLen = 0;
  QString content;
  quint32 atInfoCount = 0;
  QList<AtInfo> atInfos;

  void fields(auto& f) {
    f(transid, clientId, dongTaiSId, replyId, replyCommentId, contentLen, counted(content, contentLen),
      atInfoCount, counted(atInfos, atInfoCount));
  }
};
