#pragma once

#include "platform/views/tree/view.h"

class Label;

// The title of a chat with somebody who is no contact: the name, and below it that the chat is temporary.
// Both stand in the middle of the screen as far as the view's place allows.
class TempChatTitleView : public View {
 public:
  TempChatTitleView();

  void setPersonName(const QString& name);
  double calculatexWithTextSize(const QSizeF& size) const;
  void layoutSubviews() override;

 private:
  std::shared_ptr<Label> personNameLabel_, flagLabel_;
};
