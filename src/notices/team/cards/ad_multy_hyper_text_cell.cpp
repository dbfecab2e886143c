#include "notices/team/cards/ad_multy_hyper_text_cell.h"

#include "notices/team/ad_link.h"
#include "notices/team/cards/ad_multy_hyper_text_cell_sub_view.h"
#include "notices/team/models/ad_hyper_text_message.h"
#include "utilities/views.h"

void AdMultyHyperTextCell::setupWithHyperTextMessage(const std::shared_ptr<AdHyperTextMessage>& message) {
  prepareForReuse();
  AdCell::setupWithHyperTextMessage(message);
  double top = 0;
  for (const AdHyperTextMessageOne& one : message->messages()) {
    auto article = views::reuseView<AdMultyHyperTextCellSubView>();
    if (!article) article = std::make_shared<AdMultyHyperTextCellSubView>();
    const bool isFirst = articles_.empty();
    article->setFrame({0, top, AdHyperTextMessage::textWidth() + 20,
                       isFirst ? AdHyperTextMessage::kFirstOfManyHeight : one.titleSize.height() + 20});
    article->setOne(one, isFirst);
    article->cellSubviewTap = [this, tapped = article.get(), url = one.url] {
      setSubviewsHighlighted(false);
      tapped->setHighlighted(true);
      flash_ = Timer::once(kFlashSeconds, [this] { setSubviewsHighlighted(false); });
      postAdLink(url);
    };
    article->cellSubViewLongPressed = std::bind_front(&AdMultyHyperTextCell::cellSubViewLongPressed, this);
    top += article->height();
    messageContentView->addSubview(article);
    articles_.push_back(article);
  }
}

void AdMultyHyperTextCell::prepareForReuse() {
  for (const auto& article : std::exchange(articles_, {})) {
    article->prepareForReuse();
    article->removeFromSuperview();
    views::prepareForReuse(article);
  }
}

// It means the whole card.
void AdMultyHyperTextCell::cellSubViewLongPressed(GestureRecognizer::State state) {
  if (state != GestureRecognizer::kEnded) setSubviewsHighlighted(state == GestureRecognizer::kBegan);
}

void AdMultyHyperTextCell::setSubviewsHighlighted(bool highlighted) {
  for (const auto& article : articles_) article->setHighlighted(highlighted);
}
