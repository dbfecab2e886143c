#include "store/feed/dong_tai_source.h"

#include "platform/objects/save_context.h"
#include "store/feed/dong_tai.h"

bool DongTaiSource::copy(const DongTai& original, qint64 sId, SaveContext& save) {
  if (save.first<DongTaiSource>({"sId=%lld and sourceId=%lld", sId, original.sId()})) return false;
  auto* source = save.create<DongTaiSource>();
  source->setSId(sId);
  source->setSourceId(original.sId());
  source->setAuthorId(original.authorId());
  source->setContent(original.content());
  source->setAtInfos(original.atInfos());
  return true;
}

DongTaiSource* DongTaiSource::of(const DongTai& post) {
  if (post.sourceId() < 1) return nullptr;
  return post.context().first<DongTaiSource>({"sId=%lld and sourceId=%lld", post.sId(), post.sourceId()});
}
