#pragma once

#include "notices/team/bubbles/ad_cell_attributes.h"
#include "platform/views/lists/table_view_cell.h"

class AdSharBaseView;
class AdTextMessage;
class AdTimePill;

// A short text of the service team in a small bubble, with emoticons over the gaps left for them.
class AdTextCell : public TableViewCell {
 public:
  explicit AdTextCell(const QString& reuseIdentifier);

  // The message has been measured by its calculateHeight().
  void setupWithTextMessage(const AdTextMessage& message,
                            const AdCellAttributes::Emoticons& table = AdCellAttributes::emoticons());
  void prepareForReuse() override;

  const std::shared_ptr<AdTimePill> timeLabel;
  const std::shared_ptr<ImageView> avatarView;
  const std::shared_ptr<AdSharBaseView> baseView;
  const std::shared_ptr<Label> messageLabel;
};
