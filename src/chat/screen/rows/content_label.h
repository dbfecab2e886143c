#pragma once

#include "platform/views/text/label.h"

// A title or a paragraph, 290 wide and as high as its text.
class ContentLabel : public Label {
 public:
  using List = std::vector<std::shared_ptr<ContentLabel>>;

  static std::shared_ptr<ContentLabel> contentLabelWithTitle(const QString& text, List& addToArray);
  static std::shared_ptr<ContentLabel> titleLabelWithTitle(const QString& text, List& addToArray);
  ContentLabel(const QString& text, bool isTitle);

  const bool isTitle;
};
