#pragma once

#include "notices/team/models/ad_message.h"

#include <QSizeF>

// A plain text of the service team.
class AdTextMessage : public AdMessage {
 public:
  double calculateHeight();      // in an AdTextCell; sets the size
  double cellHeight() override;  // in an AdChatTableViewCell

  QString text;
  QSizeF size;
};
