#include "store/feed/dong_tai_comment.h"

#include "platform/objects/save_context.h"
#include "store/feed/dong_tai.h"

quint32 DongTaiComment::createDongtaiCommentId() { return feed::nextLocalId("kGlobleDongtaiCommentIdKey"); }

QList<qint64> DongTaiComment::dongTaiIds(const Predicate& predicate, int fetchLimit, ObjectContext& context) {
  return feed::ids(context.distinct<DongTaiComment>("dongTaiSId", predicate, "dongTaiSId:NO", fetchLimit));
}

Predicate DongTaiComment::shownOf(qint64 dongTaiSId, Type type) {
  return {"dongTaiSId = %lld and type = %d and state != %d", dongTaiSId, type, feed::kDeleting};
}

// What is still being sent is the newest: the last of the comments, the first of the likes. Within a second
// the server's ids tell the order, so that everybody sees the same.
Sort DongTaiComment::orderOf(Type type) {
  return type == kLike ? Sort("state,updateTime:NO,sId:NO") : Sort("state:NO,updateTime,sId");
}

void DongTaiComment::refreshDongTaiInContext(SaveContext& save) const {
  if (DongTai* post = DongTai::confirmed(dongTaiSId(), save)) post->refresh();
}
