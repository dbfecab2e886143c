#include "store/feed/feed_text.h"

#include "platform/objects/object_context.h"
#include "store/display/display_content_info.h"
#include "store/records/messages/at_info.h"

std::shared_ptr<const DisplayContentInfo> FeedText::parse(const QString& content, const QString& atInfos,
                                                          ObjectContext& context) const {
  const auto info = std::make_shared<DisplayContentInfo>();
  info->parse(content, atInfos, context);
  // Posts may come before the directory: a text in which somebody is still missing isn't kept.
  if (info->urls.size() == AtInfo::parseWithString(atInfos).size()) info_ = info;
  return info;
}
