#include "service/feed/cover_desk.h"

#include "protocol/codec/records/trans_ack2.h"
#include "store/feed/records/get_dongtai_background.h"
#include "store/feed/records/get_dongtai_background_result.h"
#include "store/feed/records/set_dongtai_background.h"

CoverDesk::CoverDesk(SessionServer& server) {
  server.answer<SetDongtaiBackground>(227, [this](const Request& from, const SetDongtaiBackground& request) {
    TransAck2 answer;
    answer.setCmd(228);
    answer.transid = request.transid;
    answer.update_time = set(from.personId(), request.fileid, request.filesize);
    from.session.push(answer);
  });
  server.answer<GetDongtaiBackground>(229, [this](const Request& from, const GetDongtaiBackground& request) {
    const Cover& cover = covers_[request.contactid];
    GetDongtaiBackgroundResult answer;
    answer.setCmd(230);
    answer.transid = request.transid;
    answer.contactid = request.contactid;
    answer.fileid = cover.fileId;
    answer.filesize = cover.size;
    answer.updatetime = cover.time;
    from.session.push(answer);
  });
}

quint32 CoverDesk::set(quint32 personId, quint32 fileId, quint32 size) {
  return (covers_[personId] = {fileId, size, changes_.ofNextChange()}).time;
}
