#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/feed/records/dongtai_parts.h"
#include "store/records/messages/at_info.h"

#include <optional>

class DongTai;
class SaveContext;

struct DongtaiPacketContent {
  quint32 authorId = 0;
  quint32 create_time = 0;
  quint32 source_type = 0;
  quint32 content_len = 0;
  QString content;
  quint32 source_contactid = 0;  // author and id of the post quoted
  quint32 source_sid = 0;
  quint32 is_position = 1;  // 0: there is one
  PositionPacket positionPacket;
  quint32 atids_count = 0;
  QList<AtInfo> atids;
  quint32 recv_type = 0;  // 0: everybody may see it
  QList<RecvDepPacket> recvDepPackets;
  quint32 image_count = 0;
  QList<ImagePacket> imagePackets;

  void fields(auto& f) {
    f(authorId, create_time, source_type, content_len, counted(content, content_len), source_contactid,
      source_sid, is_position);
    if (is_position == 0) f(positionPacket);
    f(atids_count, counted(atids, atids_count), recv_type, counted(recvDepPackets, recv_type), image_count,
      counted(imagePackets, image_count));
  }
};

struct DongtaiPacketCommentContent {
  quint32 replyId = 0;  // person and comment answered
  quint32 replyCommentId = 0;
  quint32 contentLen = 0;
  QString content;
  quint32 atCount = 0;
  QList<AtInfo> atIds;

  void fields(auto& f) {
    f(replyId, replyCommentId, contentLen, counted(content, contentLen), atCount, counted(atIds, atCount));
  }
};

// A comment or a like that came or went. Only a new comment has content.
struct DongtaiPacketComment {
  quint32 type = 0;  // 0 comment, 1 like
  quint32 sid = 0;
  quint32 updateTime = 0;
  quint32 authorId = 0;
  quint32 actionType = 0;  // 0 came, 1 went
  DongtaiPacketCommentContent content;

  void fields(auto& f) {
    f(type, sid, updateTime, authorId, actionType);
    if (actionType == 0 && type == 0) f(content);
  }
};

// One post: what it says, when that is asked for, and what has happened to it.
struct DongtaiSinglePacket {
  quint32 sid = 0;
  quint32 state = 0;  // 1: deleted
  std::optional<DongtaiPacketContent> dongtaiPacketContent;
  quint32 dongtaiPacketCommentsCount = 0;
  QList<DongtaiPacketComment> dongtaiPacketComments;

  void fields(auto& f) {
    quint32 isWithoutContent = dongtaiPacketContent ? 0 : 1;
    f(sid, state, isWithoutContent);
    if (isWithoutContent == 0) {
      if (!dongtaiPacketContent) dongtaiPacketContent.emplace();
      f(*dongtaiPacketContent);
    }
    f(dongtaiPacketCommentsCount, counted(dongtaiPacketComments, dongtaiPacketCommentsCount));
  }

  // Merges it into the store; a packet that was merged before changes nothing. Null for a post that was
  // deleted, or is neither stored nor told here.
  DongTai* persistentInContext(SaveContext& save);
  bool needDownloadSourceDongTai = false;  // it has brought a post that quotes one which isn't stored
};

// Posts with their comments and likes.
class DongtaiPacket : public BaseVo<DongtaiPacket> {
 public:
  quint32 transId = 0;
  quint32 dongtaiSinglePacketsCount = 0;
  QList<DongtaiSinglePacket> dongtaiSinglePackets;

  void fields(auto& f) {
    f(transId, dongtaiSinglePacketsCount, counted(dongtaiSinglePackets, dongtaiSinglePacketsCount));
  }
};

inline const Received<DongtaiPacket> receivedDongtaiPacket{30015};
