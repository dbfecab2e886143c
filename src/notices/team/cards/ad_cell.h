#pragma once

#include "platform/views/lists/table_view_cell.h"

class AdCellContentView;
class AdHyperTextMessage;
class AdTimePill;

// A row with a card of articles, below their time.
class AdCell : public TableViewCell {
 public:
  static constexpr double kFlashSeconds = 0.5;  // of what has been tapped

  explicit AdCell(const QString& reuseIdentifier);

  // Whether the message shows its time has been decided.
  virtual void setupWithHyperTextMessage(const std::shared_ptr<AdHyperTextMessage>& message);
  void layoutSubviews() override;
  // The card turns grey with its row.
  void setHighlighted(bool highlighted, bool animated = false) override;
  void setSelected(bool selected, bool animated = false) override;

  const std::shared_ptr<AdTimePill> timeLabel;
  const std::shared_ptr<AdCellContentView> messageContentView;

 protected:
  std::shared_ptr<AdHyperTextMessage> message_;

 private:
  double cardTop_ = 10;
};
