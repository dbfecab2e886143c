#include "chat/input/emoticons/emotion_scroll_view.h"

#include "platform/views/controls/button.h"
#include "platform/views/tree/image_view.h"
#include "utilities/theme.h"

EmotionGrid::EmotionGrid(double width)
    : columns(std::max(1, static_cast<int>(width / (2 * kPicture)))), cellWidth(width / columns) {}

int EmotionGrid::pages(qsizetype emoticons) const {
  return std::max(1, (static_cast<int>(emoticons) + perPage() - 1) / perPage());
}

QRectF EmotionGrid::cell(int index) const {
  return {index % columns * cellWidth, index / columns * kRowHeight, cellWidth, kRowHeight};
}

EmotionScrollView::EmotionScrollView(const EmotionGrid& grid, const std::vector<Image>& pictures)
    : ScrollView(QRectF(0, 0, grid.columns * grid.cellWidth, EmotionGrid::kRows * grid.cellWidth)) {
  const int pages = grid.pages(static_cast<qsizetype>(pictures.size()));
  setContentSize({width() * pages, height()});
  setPagingEnabled(true);
  setShowsHorizontalIndicator(false);
  // A view for each page: a press on it waits a moment, whether it becomes a swipe.
  for (int page = 0; page < pages; ++page) {
    const auto view = std::make_shared<View>(QRectF(width() * page, 0, width(), height()));
    view->setTakesEveryClick(true);
    const int first = page * grid.perPage();
    const int end = std::min(first + grid.perPage(), static_cast<int>(pictures.size()));
    for (int index = first; index < end; ++index) {
      const QPointF middle = grid.cell(index - first).center();
      constexpr double kSide = EmotionGrid::kPicture;
      const auto picture =
          std::make_shared<ImageView>(QRectF(middle.x() - kSide / 2, middle.y() - kSide / 2, kSide, kSide));
      picture->setImage(pictures[index]);
      view->addSubview(picture);
    }
    const auto button = std::make_shared<Button>(grid.cell(grid.perPage()));
    button->setTakesEveryClick(true);
    button->addAction(ControlEvent::kTouchUpInside, [this](Control&) {
      if (backPress) backPress();
    });
    view->addSubview(button);
    deleteButtons_.push_back(button);
    addSubview(view);
  }
  updateTheme();
}

void EmotionScrollView::updateTheme() {
  for (const auto& button : deleteButtons_) {
    button->setImage(themeImage("face-del"));
    button->setImage(themeImage("face-del-a"), Control::kHighlighted);
  }
}
