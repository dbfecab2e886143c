#pragma once

#include "notices/team/models/ad_message.h"
#include "platform/views/text/font.h"

#include <memory>
#include <QList>
#include <QSizeF>

class ServiceMsg;

// One article.
struct AdHyperTextMessageOne {
  QString title;
  QString cover;  // the picture's address
  QString summary;
  QString url;
  QSizeF titleSize;
  QSizeF summarySize;
};

// A card of one article or several.
class AdHyperTextMessage : public AdMessage {
 public:
  static inline const Font kTitleFont = Font::boldSystem(15), kSmallFont = Font::system(13),
                           kLinkFont = Font::system(14);
  static constexpr double kCoverHeight = 156, kFirstOfManyHeight = 176, kThumbnailSide = 55;
  static double textWidth();

  // Null for what is no article with a picture.
  static std::shared_ptr<AdHyperTextMessage> changeToModel(const ServiceMsg* row);

  AdHyperTextMessage() { type = kArticles; }

  const QList<AdHyperTextMessageOne>& messages() const { return messages_; }
  void setMessages(const QList<AdHyperTextMessageOne>& messages);

  // Sets the sizes of the articles' texts, too.
  double calculateHeight();
  double cellHeight() override;

 private:
  double heightOfOne();
  double heightOfMany();

  QList<AdHyperTextMessageOne> messages_;
};
