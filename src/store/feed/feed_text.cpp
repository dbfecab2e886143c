#include "store/feed/feed_text.h"

#include "platform/objects/object_context.h"
#include "store/display/display_content_info.h"

std::shared_ptr<const DisplayContentInfo> FeedText::parse(const QString& content, const QString& atInfos,
                                                          ObjectContext& context) const {
  const auto info = std::make_shared<DisplayContentInfo>();
  info->parse(content, atInfos, context);
  // Posts may come before the directory, and people are renamed: a mention goes on being looked up.
  if (!info_ || info_->displayContent != info->displayContent) info_ = info;
  return info_;
}
