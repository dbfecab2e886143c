#include "store/feed/settled_rows.h"

#include "platform/objects/save_context.h"
#include "protocol/codec/records/trans_ack3.h"
#include "store/account/account_store.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_comment.h"
#include "store/feed/dong_tai_source.h"
#include "transfer/file_translation.h"

namespace {

// The row that waited has taken the id of another device's post with the same words.
void storeAgain(const DongTai& twin, const TransAck3& ack, SaveContext& save) {
  auto* post = save.create<DongTai>();
  post->setSId(ack.sid);
  post->setAuthorId(twin.authorId());
  post->setSourceId(twin.sourceId());
  post->setAtInfos(twin.atInfos());
  post->setContent(twin.content());
  post->setRecvType(twin.recvType());
  post->setRecvDeptIds(twin.recvDeptIds());
  post->setPosition(twin.position());
  post->setPositionInfo(twin.positionInfo());
  post->setUpdateTime(feed::fromWire(ack.update_time));
  for (const FileTranslation* picture : feed::picturesOf(twin.sId(), save)) {
    auto* copy = picture->copy(save);
    copy->setSId(ack.sid);
    copy->setWidth(picture->width());
    copy->setHeight(picture->height());
  }
  const DongTai* original = DongTai::confirmed(twin.sourceId(), save);
  if (original && twin.sourceId() > 0) DongTaiSource::copy(*original, ack.sid, save);
}

void storeAgain(const DongTaiComment& twin, const TransAck3& ack, SaveContext& save) {
  auto* comment = save.create<DongTaiComment>();
  comment->setSId(ack.sid);
  comment->setDongTaiSId(twin.dongTaiSId());
  comment->setAuthorId(twin.authorId());
  comment->setType(twin.type());
  comment->setContent(twin.content());
  comment->setAtInfos(twin.atInfos());
  comment->setReplyId(twin.replyId());
  comment->setReplyCommentId(twin.replyCommentId());
  comment->setUpdateTime(feed::fromWire(ack.update_time));
  comment->refreshDongTaiInContext(save);
}

}  // namespace

SettledRows& SettledRows::posts() {
  static SettledRows rows;
  return rows;
}

SettledRows& SettledRows::comments() {
  static SettledRows rows;
  return rows;
}

void SettledRows::note(qint64 localId, qint64 sId) {
  std::lock_guard lock(mutex_);
  rows_.insert(localId, sId);
}

std::optional<qint64> SettledRows::take(qint64 localId) {
  std::lock_guard lock(mutex_);
  const auto row = rows_.constFind(localId);
  if (row == rows_.cend()) return std::nullopt;
  const qint64 sId = *row;
  rows_.erase(row);
  return sId;
}

template <class Row>
bool settleLate(std::optional<qint64> taken, const TransAck3& ack, SaveContext& save) {
  if (!taken || *taken == ack.sid || save.first<Row>({"sId = %u", ack.sid})) return false;
  const Row* twin = *taken == SettledRows::kDeleted ? nullptr : save.first<Row>({"sId = %lld", *taken});
  if (twin) storeAgain(*twin, ack, save);
  return !twin;
}

template bool settleLate<DongTai>(std::optional<qint64>, const TransAck3&, SaveContext&);
template bool settleLate<DongTaiComment>(std::optional<qint64>, const TransAck3&, SaveContext&);
