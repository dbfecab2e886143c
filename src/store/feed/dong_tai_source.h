#pragma once

#include "platform/objects/stored_object.h"
#include "store/feed/feed_text.h"

#include <memory>

class DongTai;
class SaveContext;

// What a post quotes.
class DongTaiSource : public StoredObject {
  ENTITY(DongTaiSource, StoredObject);
  ATTRIBUTE(qint64, sId, SId);  // of the quoting post
  ATTRIBUTE(qint64, sourceId, SourceId);
  ATTRIBUTE(qint64, authorId, AuthorId);
  ATTRIBUTE(QString, content, Content);
  ATTRIBUTE(QString, atInfos, AtInfos);
  INDEX("sId");
  INDEX("sourceId");

  // The copy of the original for the post of that id, unless there is one; answers whether it was made.
  static bool copy(const DongTai& original, qint64 sId, SaveContext& save);
  // The one that the post quotes; null when it isn't stored.
  static DongTaiSource* of(const DongTai& post);

  std::shared_ptr<const DisplayContentInfo> displayContentInfo() const { return text_.of(*this); }
  void didChangeValueForKey(std::string_view key) override { text_.didChange(key); }

 private:
  FeedText text_;
};
