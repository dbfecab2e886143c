#include "store/feed/records/dongtai_packet.h"

#include "api/accountx.h"
#include "api/singleton_object.h"
#include "platform/objects/save_context.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_comment.h"
#include "store/feed/dong_tai_service.h"
#include "store/feed/dong_tai_source.h"
#include "store/feed/feed_notices.h"
#include "store/feed/settled_rows.h"
#include "store/feed/un_recv_dong_tai_list.h"
#include "transfer/file_translation.h"

// What the user has written may come back in a packet before its own answer does, or in place of it when the
// program ended in between. The row that waits then takes the server's id, so that nothing is stored twice.
// When it was another device that had written the same, the answer tells, and the row gets its twin back.
namespace {

bool isUser(quint32 personId) { return personId == Accountx::currentAccount()->personId(); }

// Nothing reaches the server before it was written; this much allows for the two clocks, one of which may go
// by another zone.
bool mayHaveBecome(double written, quint32 arrived) {
  constexpr double kLeeway = 12 * 3600;
  return feed::fromWire(arrived) >= written + double(SingletonObject::diffValue()) - kLeeway;
}

QString mentions(const QList<AtInfo>& infos) {
  return infos.isEmpty() ? QString("") : AtInfo::convertToInfoStringWithAtInfos(infos);
}

DongTai* waitingPost(const DongtaiPacketContent& content, SaveContext& save) {
  if (!isUser(content.authorId)) return nullptr;
  for (DongTai* post : save.find<DongTai>(
           {"state = %d and sourceId = %u", feed::kSending, content.source_sid}, "updateTime")) {
    if (post->content() == content.content && post->atInfos() == mentions(content.atids) &&
        post->recvType() == qint16(content.recv_type) &&
        mayHaveBecome(post->updateTime(), content.create_time) &&
        std::ranges::equal(feed::picturesOf(post->sId(), save), content.imagePackets, {},
                           &FileTranslation::fileId, &ImagePacket::imageId)) {
      return post;
    }
  }
  return nullptr;
}

DongTai* createPost(quint32 sid, const DongtaiPacketContent& content, SaveContext& save) {
  auto* post = save.create<DongTai>();
  post->setSId(sid);
  post->setAuthorId(content.authorId);
  post->setSourceId(content.source_sid);
  post->setAtInfos(mentions(content.atids));
  post->setContent(content.content.isEmpty() ? QString(content.source_sid > 0 ? "转发" : "")
                                             : content.content);
  post->setRecvType(qint16(content.recv_type));
  QStringList departments;
  for (const quint32 id : content.recvDepPackets.value(0).recv_dep_ids) departments << QString::number(id);
  post->setRecvDeptIds(departments.isEmpty() ? QString("") : departments.join(','));
  const PositionPacket& place = content.positionPacket;
  const bool hasPlace = content.is_position == 0;
  post->setPosition(hasPlace ? QString(place.longitude + ',' + place.latitude) : QString(""));
  post->setPositionInfo(hasPlace ? place.location : QString(""));
  post->setUpdateTime(feed::fromWire(content.create_time));

  for (const ImagePacket& image : content.imagePackets) {
    auto* file = save.create<FileTranslation>();
    file->setSId(sid);
    file->setFileId(image.imageId);
    file->setSize(image.imageDataLen);
    file->setName(QString("%1_%2").arg(sid).arg(image.imageId));
    file->setType(feed::kCircleImage);
    file->setFilePath("");
    if (isUser(content.authorId)) FileTranslation::keepClearOf(image.imageId);
  }
  return post;
}

// A post and those that quote it come in any order. False when it quotes one that isn't stored.
bool settleQuotes(const DongTai& post, SaveContext& save) {
  if (post.sourceId() < 1) {
    for (DongTai* quoting : save.find<DongTai>({"sourceId = %lld", post.sId()})) {
      if (DongTaiSource::copy(post, quoting->sId(), save)) quoting->refresh();
    }
    return true;
  }
  if (const DongTai* original = DongTai::confirmed(post.sourceId(), save)) {
    DongTaiSource::copy(*original, post.sId(), save);
  }
  return DongTaiSource::of(post);
}

// The row that stands for a new entry already: somebody likes a post once only. A comment that waits may have
// been deleted here meanwhile.
DongTaiComment* rowFor(quint32 postId, const DongtaiPacketComment& entry, SaveContext& save) {
  const Predicate his("dongTaiSId = %u and authorId = %u and type = %u", postId, entry.authorId, entry.type);
  if (entry.type == DongTaiComment::kLike)
    return save.first<DongTaiComment>(his && Predicate("state != %d", feed::kDeleting));
  if (!isUser(entry.authorId)) return nullptr;
  const Predicate waiting("state = %d or (state = %d and sId >= %lld)", feed::kSending, feed::kDeleting,
                          feed::kLowestLocalId);
  for (DongTaiComment* row : save.find<DongTaiComment>(his && waiting, "state,updateTime")) {
    if (row->content() == entry.content.content && row->atInfos() == mentions(entry.content.atIds) &&
        row->replyCommentId() == entry.content.replyCommentId &&
        mayHaveBecome(row->updateTime(), entry.updateTime)) {
      return row;
    }
  }
  return nullptr;
}

void addComment(quint32 postId, const DongtaiPacketComment& entry, SaveContext& save) {
  DongTaiComment* row = rowFor(postId, entry, save);
  const double time = feed::fromWire(entry.updateTime);
  // A like that was taken back and given again since.
  if (row && row->state() == feed::kConfirmed && row->updateTime() > time) return;
  if (!row) row = save.create<DongTaiComment>();
  if (entry.type == DongTaiComment::kComment && row->state() == feed::kSending) {
    SettledRows::comments().note(row->sId(), entry.sid);
  }
  row->setSId(entry.sid);
  row->setDongTaiSId(postId);
  row->setAuthorId(entry.authorId);
  row->setType(qint16(entry.type));
  if (row->state() != feed::kDeleting) row->setState(feed::kConfirmed);
  row->setAtInfos(mentions(entry.content.atIds));
  row->setContent(entry.content.content.isNull() ? QString("") : entry.content.content);
  row->setReplyId(entry.content.replyId);
  row->setReplyCommentId(entry.content.replyCommentId);
  row->setUpdateTime(time);
}

}  // namespace

DongTai* DongtaiSinglePacket::persistentInContext(SaveContext& save) {
  needDownloadSourceDongTai = false;
  if (sid == 0) return nullptr;  // that is how a post tells that it quotes none
  if (state == 1) {
    DongTaiService::removeDongtai(sid, save);
    return nullptr;
  }

  // One whose deletion is under way counts as stored.
  auto* post = save.first<DongTai>({"sId = %u and state != %d", sid, feed::kSending});
  if (!post && dongtaiPacketContent) {
    post = waitingPost(*dongtaiPacketContent, save);
    if (post) {
      SettledRows::posts().note(post->sId(), sid);
      DongTaiService::confirmDongtai(*post, sid, dongtaiPacketContent->create_time, save);
    } else {
      post = createPost(sid, *dongtaiPacketContent, save);
    }
    needDownloadSourceDongTai = !settleQuotes(*post, save);
  }

  double newest = 0;
  bool hasChanged = false;
  for (const DongtaiPacketComment& entry : dongtaiPacketComments) {
    auto* known = save.first<DongTaiComment>(
        {"sId = %u and dongTaiSId = %u and state != %d", entry.sid, sid, feed::kSending});
    if (entry.actionType == 0) {
      if (known) continue;
      addComment(sid, entry, save);
      hasChanged = true;
    } else if (entry.actionType == 1 && known) {
      FeedNotices::markNoticeOf(*known, save);
      save.remove(known);
      hasChanged = true;
    }
    newest = std::max(newest, feed::fromWire(entry.updateTime));
  }
  if (post && newest > post->commentTime()) {
    post->setCommentTime(newest);
  } else if (post && hasChanged) {
    post->refresh();
  }

  save.removeAll(save.find<UnRecvDongTaiList>({"sId = %u", sid}));
  return post;
}
