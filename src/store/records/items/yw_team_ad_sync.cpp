#include "store/records/items/yw_team_ad_sync.h"

#include "platform/base/clock.h"
#include "platform/objects/save_context.h"
#include "store/feed/dong_tai_ad_msg.h"

namespace {

QString orBlank(const QString& text) { return text.isEmpty() ? QStringLiteral(" ") : text; }

}  // namespace

BaseChat* YWTeamAdSync::store(SaveContext& save) {
  for (const YWTeamAdSyncOne& one : listYWTeamAdSyncOne) {
    if (one.state == 0) continue;
    const double logTime = one.updatetime - kSecondsFrom1970To2001;
    // The server may send anything twice.
    if (one.sid != 0 && save.count<DongTaiAdMsg>({"sid = %lld and logTime = %lld", one.sid, logTime}) > 0)
      continue;
    QString attachments("");
    for (const AttachmentPacket& attachment : one.attachmentPackets)
      attachments += attachment.attachmentUrl + '|';

    auto* advertisement = save.create<DongTaiAdMsg>();
    advertisement->setSid(one.sid);
    advertisement->setType(qint16(one.adType));
    advertisement->setPriority(qint16(one.adPriority));
    advertisement->setState(qint16(one.state));
    advertisement->setName(orBlank(one.name));
    advertisement->setDetailUrl(orBlank(one.adUrl));
    advertisement->setContent(orBlank(one.summary));
    advertisement->setAvatarUrl(orBlank(one.avatarUrl));
    advertisement->setAttachments(attachments);
    advertisement->setLogTime(logTime);
  }
  return nullptr;
}
