#include "chat/input/emoticons/emotion_list_view.h"

#include "chat/input/emoticons/high_light_view.h"
#include "chat/input/emoticons/page_dot_row.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/phone.h"
#include "utilities/emoticon_manager.h"
#include "utilities/theme.h"

namespace {

std::shared_ptr<EmotionListView>& sharedGrid() {
  static auto* grid = new std::shared_ptr<EmotionListView>;  // not taken down after the program's screen
  return *grid;
}

std::vector<Image> stillPictures(const QStringList& tokens) {
  std::vector<Image> pictures;
  for (const QString& token : tokens) {
    const auto emoticon = EmoticonManager::shareManager().emoticon(token);
    pictures.push_back(emoticon ? Image(emoticon->frames.front().image) : Image());
  }
  return pictures;
}

}  // namespace

std::shared_ptr<EmotionListView> EmotionListView::shared() {
  if (!sharedGrid()) sharedGrid() = std::make_shared<EmotionListView>();
  return sharedGrid();
}

void EmotionListView::clear() { sharedGrid().reset(); }

EmotionListView::EmotionListView()
    : View(QRectF(0, 0, Phone::shared().size.width(), kHeight)),
      grid_(width()),
      symbols_(EmoticonManager::shareManager().panelTokens()),
      listView_(std::make_shared<EmotionScrollView>(grid_, stillPictures(symbols_))),
      highLightView_(std::make_shared<HighLightView>()),
      pageDots_(std::make_shared<PageDotRow>(width())) {
  listView_->backPress = [this] {
    ask(delegate_, &EmotionListViewDelegate::emoticonViewDeleteButtonPressed);
  };
  listView_->offsetObserver = [this](ScrollView&) { scrollViewDidScroll(); };
  addSubview(listView_);
  addSubview(pageDots_);
  highLightView_->setAlpha(0);
  addSubview(highLightView_);
  updateTheme();
  skin_ = observe(kChangeBackgroundSuiteNotification, [this](const Notification&) { updateTheme(); });
}

EmotionListView::~EmotionListView() { listView_->offsetObserver = nullptr; }

void EmotionListView::updateTheme() {
  setBackgroundColor(ThemeManager::themeColor_light());
  pageDots_->show(getPage(), pageNumber_);
  listView_->updateTheme();
  highLightView_->updateTheme();
}

void EmotionListView::scrollViewDidScroll() {
  const int page = PageDotRow::pageOf(*listView_, getPage());
  if (std::exchange(pageNumber_, page) != page) pageDots_->show(getPage(), page);
}

int EmotionListView::indexWithTouch(const Touch& touch) const {
  const QPointF point = touch.location(this);
  if (!bounds().contains(point)) return -1;
  const int column = std::clamp(static_cast<int>(point.x() / grid_.cellWidth), 0, grid_.columns - 1);
  const int row =
      std::clamp(static_cast<int>(point.y() / EmotionGrid::kRowHeight), 0, EmotionGrid::kRows - 1);
  const int cell = row * grid_.columns + column;
  const int index = (pageNumber_ - 1) * grid_.perPage() + cell;
  return cell < grid_.perPage() && index < symbols_.size() ? index : -1;
}

void EmotionListView::updateWithIndex(int index) {
  const QRectF cell = grid_.cell(index % grid_.perPage());
  const QSizeF size = highLightView_->bounds().size();
  highLightView_->setAlpha(1);
  highLightView_->setFrame({{cell.center().x() - size.width() / 2, cell.top() - 40}, size});
  listView_->setScrollEnabled(false);
  EmoticonManager::shareManager().loadEmoticon(symbols_[index], *highLightView_->gifImageView());
}

void EmotionListView::cancelHightLightView() {
  highLightView_->setAlpha(0);
  highLightView_->gifImageView()->setAnimation(nullptr);
  listView_->setScrollEnabled(true);
  currentTouch_ = nullptr;
}

std::vector<QRectF> EmotionListView::pressPlaces() const {
  std::vector<QRectF> places;
  const int first = (pageNumber_ - 1) * grid_.perPage();
  const int count = std::min(grid_.perPage(), static_cast<int>(symbols_.size()) - first);
  for (int cell = 0; cell < count; ++cell) places.push_back(grid_.cell(cell));
  return places;
}

bool EmotionListView::walk(Qt::Key key) {
  return (key == Qt::Key_PageUp || key == Qt::Key_PageDown) && listView_->walk(key);
}

void EmotionListView::touchesBegan(Touch& touch) {
  if (currentTouch_) return;
  currentTouch_ = &touch;
  touchesMoved(touch);
}

void EmotionListView::touchesMoved(Touch& touch) {
  if (currentTouch_ != &touch) return;
  const int index = indexWithTouch(touch);
  index < 0 ? cancelHightLightView() : updateWithIndex(index);
}

void EmotionListView::touchesEnded(Touch& touch) {
  if (currentTouch_ != &touch) return;
  const int index = indexWithTouch(touch);
  cancelHightLightView();
  if (index >= 0) ask(delegate_, &EmotionListViewDelegate::didTouchEmotionListView, symbols_[index]);
}

void EmotionListView::touchesCancelled(Touch& touch) {
  if (currentTouch_ == &touch) cancelHightLightView();
}
