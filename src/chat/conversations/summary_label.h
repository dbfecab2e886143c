#pragma once

#include "chat/conversations/message_summary.h"
#include "platform/views/text/label.h"

class ImageView;

// Shows a summary, with its emoticons moving in the line.
class SummaryLabel : public Label {
 public:
  void setSummary(const MessageSummary& summary);

  void layoutSubviews() override;

 private:
  QList<MessageSummary::Emoticon> emoticons_;
  std::vector<std::shared_ptr<ImageView>> views_;
};
