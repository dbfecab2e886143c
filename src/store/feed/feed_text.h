#pragma once

#include <memory>
#include <QString>
#include <string_view>

class DisplayContentInfo;
class ObjectContext;

// The text of a post, a comment or a quote as it is shown: made on first use, and the same object for as long
// as it says the same.
class FeedText {
 public:
  template <class Row>
  std::shared_ptr<const DisplayContentInfo> of(const Row& row) const {
    return info_ && row.atInfos().isEmpty() ? info_ : parse(row.content(), row.atInfos(), row.context());
  }
  void didChange(std::string_view key) {
    if (key == "content" || key == "atInfos") info_.reset();
  }

 private:
  std::shared_ptr<const DisplayContentInfo> parse(const QString& content, const QString& atInfos,
                                                  ObjectContext& context) const;

  mutable std::shared_ptr<const DisplayContentInfo> info_;
};
