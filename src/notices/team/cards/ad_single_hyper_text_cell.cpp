#include "notices/team/cards/ad_single_hyper_text_cell.h"

#include "notices/team/ad_link.h"
#include "notices/team/cards/ad_cell_content_view.h"
#include "notices/team/models/ad_hyper_text_message.h"
#include "platform/base/localized.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/image_view.h"
#include "transfer/web_cache/web_pictures.h"
#include "utilities/images.h"

AdSingleHyperTextCell::AdSingleHyperTextCell()
    : AdCell(kIdentifier),
      titleLabel(addLabel(AdHyperTextMessage::kTitleFont, palette::text())),
      summaryLabel(addLabel(AdHyperTextMessage::kSmallFont, palette::secondaryText())),
      readLabel(addLabel(AdHyperTextMessage::kLinkFont, rgb(56, 156, 224))),
      coverView(std::make_shared<ImageView>()),
      separatorLine(std::make_shared<View>()) {
  readLabel->setText(localized("查看详情>>"));
  readLabel->setNumberOfLines(1);
  readLabel->sizeToFit();
  coverView->setContentMode(ContentMode::kAspectFill);
  coverView->setClipsToBounds(true);
  separatorLine->setBackgroundColor(rgb(222, 222, 222));
  messageContentView->addSubview(coverView);
  messageContentView->addSubview(separatorLine);
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([this](GestureRecognizer&) { tapHandle(); });
  messageContentView->addGestureRecognizer(tap);
}

std::shared_ptr<Label> AdSingleHyperTextCell::addLabel(const Font& font, const QColor& color) {
  auto label = std::make_shared<Label>();
  label->setFont(font);
  label->setTextColor(color);
  label->setNumberOfLines(0);
  label->setLineBreak(LineBreak::kWordWrap);
  messageContentView->addSubview(label);
  return label;
}

void AdSingleHyperTextCell::setupWithHyperTextMessage(const std::shared_ptr<AdHyperTextMessage>& message) {
  AdCell::setupWithHyperTextMessage(message);
  const AdHyperTextMessageOne one = message->messages().value(message->messages().size() - 1);
  const double width = AdHyperTextMessage::textWidth();
  double top = 10;
  const auto place = [&](View& part, const QString& content, double height) {
    part.setHidden(content.isEmpty());
    if (part.isHidden()) return;
    part.setFrame({10, top, width, height});
    top += height + 8;
  };
  titleLabel->setText(one.title);
  place(*titleLabel, one.title, one.titleSize.height());
  web_pictures::show(coverView, one.cover, images::pngImageNamed("default_icon"));
  place(*coverView, one.cover, AdHyperTextMessage::kCoverHeight);
  summaryLabel->setText(one.summary);
  place(*summaryLabel, one.summary, one.summarySize.height());
  separatorLine->setFrame({10, top, width, 0.5});
  readLabel->setFrame({width + 10 - readLabel->width(), top + 8.5, readLabel->width(), readLabel->height()});
}

void AdSingleHyperTextCell::tapHandle() {
  if (!message_ || message_->messages().isEmpty()) return;
  messageContentView->setHighlighted(true);
  separatorLine->setBackgroundColor(rgb(155, 155, 155));
  flash_ = Timer::once(kFlashSeconds, [this] {
    messageContentView->setHighlighted(false);
    separatorLine->setBackgroundColor(rgb(225, 225, 225));
  });
  postAdLink(message_->messages().last().url, message_->messages().last().summary);
}
