#pragma once

#include "platform/views/lists/table_view_cell.h"

class LinkLabel;
class ValidationChatDetail;

// The row of an invitation into a public group, of an application to join one, or of the answer to that. The
// sender's name is a link to the ObjectId::uri() of the person.
class PublicGroupValidateCell : public TableViewCell {
 public:
  static inline const QString kIdentifier = "publicGroupIdentifier";
  static double heightFor(const ValidationChatDetail& item);

  PublicGroupValidateCell();

  void setupWithPublicGroupValidation(const ValidationChatDetail* item);  // null changes nothing
  // The item waits for the user, and the list has yet to give the row its ValidationAccessoryButtons.
  bool needNewAccessoryButtons() const { return needNewAccessoryButtons_; }

  const std::shared_ptr<LinkLabel>& subLabel() const { return subLabel_; }
  const std::shared_ptr<Label>& synopsisLabel() const { return synopsisLabel_; }

  void layoutSubviews() override;

 private:
  void setupAccessoryView(int status);

  std::shared_ptr<LinkLabel> subLabel_;
  std::shared_ptr<Label> synopsisLabel_;
  double room_ = 0;  // for the texts beside the buttons
  bool needNewAccessoryButtons_ = false;
};
