#include "chat/conversations/summary_label.h"

#include "platform/views/tree/image_view.h"
#include "utilities/emoticon_manager.h"

void SummaryLabel::setSummary(const MessageSummary& summary) {
  setAttributedText(summary.text);
  emoticons_ = summary.emoticons;
  setNeedsLayout();
}

void SummaryLabel::layoutSubviews() {
  Label::layoutSubviews();
  constexpr double side = MessageSummary::kPictureSide;
  const QPointF origin = emoticons_.isEmpty() ? QPointF() : textRect(bounds(), numberOfLines()).topLeft();
  size_t used = 0;
  for (const auto& emoticon : emoticons_) {
    const auto places = layout().rects({emoticon.position, 1});
    // One that was cut off has at most the width of the dots.
    if (places.empty() || places.front().width() < side) break;
    if (used == views_.size()) addSubview(views_.emplace_back(std::make_shared<ImageView>()));
    const auto& view = views_[used++];
    const QRectF place = places.front().translated(origin);
    view->setFrame({place.left(), place.center().y() - side / 2, side, side});
    EmoticonManager::shareManager().loadEmoticon(emoticon.token, *view);
  }
  for (size_t i = used; i < views_.size(); ++i) views_[i]->removeFromSuperview();
  views_.resize(used);
}
