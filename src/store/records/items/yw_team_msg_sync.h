#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/stored_record.h"

// `content` is the title.
struct YWTeamMsgSyncOne {
  quint32 updatetime = 0;
  quint32 sid = 0;
  quint32 teamid = 0;
  quint32 contentLen = 0;
  QString content;
  quint32 summaryLen = 0;
  QString summary;
  quint32 imgUrlLen = 0;
  QString imgUrl;
  quint32 urlLen = 0;
  QString url;

  void fields(auto& f) {
    f(updatetime, sid, teamid, contentLen, counted(content, contentLen), summaryLen,
      counted(summary, summaryLen), imgUrlLen, counted(imgUrl, imgUrlLen), urlLen, counted(url, urlLen));
  }
};

// Articles of the service team.
class YWTeamMsgSync : public BaseVo<YWTeamMsgSync, StoredRecord> {
 public:
  quint32 count = 0;
  QList<YWTeamMsgSyncOne> ywTeamMsgLists;

  void fields(auto& f) { f(count, counted(ywTeamMsgLists, count)); }

 private:
  BaseChat* store(SaveContext& save) override;
};

inline const Received<YWTeamMsgSync> receivedYWTeamMsgSync{255, 256};
