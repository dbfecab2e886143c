#include "notices/team/models/ad_hyper_text_message.h"

#include "platform/views/text/text_layout.h"
#include "platform/views/tree/phone.h"
#include "store/items/service_single_img_msg.h"

namespace {

QSizeF sizeOf(const QString& text, const Font& font, double width = AdHyperTextMessage::textWidth()) {
  return TextLayout::measure(text, font, {width, TextLayout::kUnlimited});
}

}  // namespace

double AdHyperTextMessage::textWidth() { return Phone::shared().applicationFrame().width() - 40; }

std::shared_ptr<AdHyperTextMessage> AdHyperTextMessage::changeToModel(const ServiceMsg* row) {
  const auto* article = dynamic_cast<const ServiceSingleImgMsg*>(row);
  if (!article) return nullptr;
  auto model = std::make_shared<AdHyperTextMessage>();
  model->time = article->logtime();
  model->setMessages({{article->title(), article->imageUrl(), article->content(), article->detailUrl(),
                       sizeOf(article->title(), kTitleFont), sizeOf(article->content(), kSmallFont)}});
  return model;
}

void AdHyperTextMessage::setMessages(const QList<AdHyperTextMessageOne>& messages) {
  messages_ = messages;
  if (messages_.size() > 1) messages_.first().title.prepend(' ');  // it stands on a dark strip
}

double AdHyperTextMessage::heightOfOne() {
  double sum = 10 + kLinkFont.lineHeight() + 8 + 0.5 + 10;
  if (messages_.isEmpty()) return sum;
  AdHyperTextMessageOne& one = messages_.last();
  if (!one.title.isEmpty()) sum += (one.titleSize = sizeOf(one.title, kTitleFont)).height() + 8;
  if (!one.cover.isEmpty()) sum += kCoverHeight + 8;
  if (!one.summary.isEmpty()) sum += (one.summarySize = sizeOf(one.summary, kSmallFont)).height() + 8;
  return sum;
}

double AdHyperTextMessage::heightOfMany() {
  messages_.first().titleSize = {textWidth(), sizeOf(messages_.first().title, kTitleFont).height() + 6};
  double sum = kFirstOfManyHeight;
  for (auto one = messages_.begin() + 1; one != messages_.end(); ++one) {
    const QSizeF size = sizeOf(one->title, kSmallFont, textWidth() - kThumbnailSide - 5);
    one->titleSize = {std::ceil(size.width()), std::ceil(float(std::max(size.height(), kThumbnailSide)))};
    sum += one->titleSize.height() + 20;
  }
  return sum;
}

double AdHyperTextMessage::calculateHeight() {
  return (messages_.size() > 1 ? heightOfMany() : heightOfOne()) + 20 + timeLabelHeight();
}

double AdHyperTextMessage::cellHeight() {
  if (height < 1) height = calculateHeight();
  return height;
}
