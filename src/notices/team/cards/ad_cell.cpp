#include "notices/team/cards/ad_cell.h"

#include "notices/team/ad_time_pill.h"
#include "notices/team/cards/ad_cell_content_view.h"
#include "notices/team/models/ad_hyper_text_message.h"

AdCell::AdCell(const QString& reuseIdentifier)
    : TableViewCell(CellStyle::kDefault, reuseIdentifier),
      timeLabel(std::make_shared<AdTimePill>()),
      messageContentView(std::make_shared<AdCellContentView>()) {
  setBackgroundColor(Qt::transparent);
  setSelectionStyle(CellSelectionStyle::kNone);
  messageContentView->setCornerRadius(6);
  messageContentView->setBorder(0.5, white(0.5));
  messageContentView->setClipsToBounds(true);
  addSubview(messageContentView);
  addSubview(timeLabel);
}

void AdCell::setupWithHyperTextMessage(const std::shared_ptr<AdHyperTextMessage>& message) {
  message_ = message;
  message->cellHeight();  // measures the texts
  cardTop_ = timeLabel->showTimeOf(*message);
  setNeedsLayout();
}

void AdCell::layoutSubviews() {
  TableViewCell::layoutSubviews();
  messageContentView->setFrame(bounds().adjusted(10, cardTop_, -10, -10));
}

void AdCell::setHighlighted(bool highlighted, bool animated) {
  TableViewCell::setHighlighted(highlighted, animated);
  messageContentView->setHighlighted(highlighted);
}

void AdCell::setSelected(bool selected, bool animated) {
  TableViewCell::setSelected(selected, animated);
  messageContentView->setHighlighted(selected);
}
