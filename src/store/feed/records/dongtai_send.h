#pragma once

#include "protocol/codec/base_vo.h"
#include "store/feed/records/dongtai_parts.h"
#include "store/records/messages/at_info.h"

// A new post. `transid` is the id that it has on the phone; the answer carries it.
class DongtaiSend : public BaseVo<DongtaiSend> {
 public:
  quint32 transid = 0;
  quint32 clientId = 0;
  quint32 source_type = 1;
  quint32 content_len = 0;
  QString content;
  quint32 source_contactid = 0;  // author and id of the post quoted
  quint32 source_sid = 0;
  quint32 is_position = 1;  // 0: there is one
  PositionPacket positionPacket;
  quint32 atInfos_count = 0;
  QList<AtInfo> atInfos;
  quint32 recv_type = 0;  // 0: everybody may see it
  RecvDepPacket recvDepPacket;
  quint32 image_count = 0;
  QList<ImagePacket> imagePackets;

  void fields(auto& f) {
    f(transid, clientId, source_type, content_len, counted(content, content_len), source_contactid,
      source_sid, is_position);
    if (is_position == 0) f(positionPacket);
    f(atInfos_count, counted(atInfos, atInfos_count), recv_type);
    if (recv_type != 0) f(recvDepPacket);
    f(image_count, counted(imagePackets, image_count));
  }
};
