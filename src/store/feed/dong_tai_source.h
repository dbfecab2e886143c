#pragma once

#include "platform/objects/stored_object.h"

#include <memory>

class DisplayContentInfo;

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

  // The text as it is shown. Made by the feed on first use.
  std::shared_ptr<const DisplayContentInfo> displayContentInfo;
};
