#include "chat/input/emoticons/define_emotion_list_view.h"

#include "chat/input/emoticons/define_emotion_scroll_view.h"
#include "chat/input/emoticons/define_high_light_view.h"
#include "chat/input/emoticons/emotion_list_view.h"
#include "chat/input/emoticons/page_dot_row.h"
#include "platform/base/delegate.h"
#include "platform/views/controls/button.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/phone.h"
#include "transfer/file_translation.h"
#include "utilities/geometry.h"
#include "utilities/theme.h"

namespace {

std::shared_ptr<DefineEmotionListView>& sharedOwnGrid() {
  static auto* grid =
      new std::shared_ptr<DefineEmotionListView>;  // not taken down after the program's screen
  return *grid;
}

}  // namespace

std::shared_ptr<DefineEmotionListView> DefineEmotionListView::shared() {
  if (!sharedOwnGrid()) sharedOwnGrid() = std::make_shared<DefineEmotionListView>();
  return sharedOwnGrid();
}

void DefineEmotionListView::clear() { sharedOwnGrid().reset(); }

DefineEmotionListView::DefineEmotionListView()
    : View(QRectF(0, 0, Phone::shared().size.width(), EmotionListView::kHeight)),
      listView_(std::make_shared<DefineEmotionScrollView>(width())),
      pageDots_(std::make_shared<PageDotRow>(width())),
      highLightView_(std::make_shared<DefineHighLightView>(listView_->pitch())) {
  listView_->folderButton()->addAction(ControlEvent::kTouchUpInside, [this](Control&) {
    ask(delegate, &DefineEmotionListViewDelegate::defineEmotionManageButtonPressed);
  });
  listView_->offsetObserver = [this](ScrollView& pager) {
    if (PageDotRow::pageOf(pager, listView_->getPage()) != pageNumber_) showPage();
  };
  addSubview(listView_);
  addSubview(pageDots_);
  addSubview(highLightView_);
  reloadData();
  updateTheme();
  changes_ = observe(custom_emoticons::kDidChange, [this](const Notification&) { reloadData(); });
}

DefineEmotionListView::~DefineEmotionListView() { listView_->offsetObserver = nullptr; }

void DefineEmotionListView::reloadData() {
  cancelHightLightView();
  listView_->setImagePathArray(custom_emoticons::all());
  showPage();
}

void DefineEmotionListView::showPage() {
  pageNumber_ = PageDotRow::pageOf(*listView_, listView_->getPage());
  pageDots_->show(listView_->getPage(), pageNumber_);
  listView_->loadPagesAround(pageNumber_);
}

void DefineEmotionListView::updateTheme() {
  setBackgroundColor(ThemeManager::themeColor_light());
  listView_->folderButton()->setImage(themeImage("Expression"));
  pageDots_->show(listView_->getPage(), pageNumber_);
  highLightView_->updateTheme();
}

int DefineEmotionListView::gridIndexWithTouch(const Touch& touch) const {
  const QPointF point = touch.location(this);
  if (!bounds().contains(point)) return -1;
  const int column = std::min(int(point.x() / listView_->pitch()), listView_->columns() - 1);
  const int row = point.y() < DefineEmotionScrollView::kRowHeight ? 0 : 1;
  const int slot = (pageNumber_ - 1) * listView_->perPage() + row * listView_->columns() + column;
  return slot >= 1 && slot <= listView_->imagePathArray().size() ? slot : -1;
}

void DefineEmotionListView::updateWithGridIndex(int slot) {
  pressedSlot_ = slot;
  if (slot < 0) return cancelHightLightView();
  const QRectF cell = listView_->rectOfSlot(slot % listView_->perPage());
  frame::setOrigin(*highLightView_,
                   {cell.center().x() - highLightView_->width() / 2, cell.top() - highLightView_->height()});
  highLightView_->show(listView_->imagePathArray()[slot - 1].path);
  listView_->setScrollEnabled(false);
}

void DefineEmotionListView::cancelHightLightView() {
  highLightView_->hide();
  listView_->setScrollEnabled(true);
  currentTouch_ = nullptr;
}

std::vector<QRectF> DefineEmotionListView::pressPlaces() const {
  std::vector<QRectF> places;
  const int first = (pageNumber_ - 1) * listView_->perPage();
  const int end = std::min(first + listView_->perPage(), int(listView_->imagePathArray().size()) + 1);
  for (int slot = std::max(1, first); slot < end; ++slot)
    places.push_back(listView_->rectOfSlot(slot % listView_->perPage()));
  return places;
}

bool DefineEmotionListView::walk(Qt::Key key) {
  return (key == Qt::Key_PageUp || key == Qt::Key_PageDown) && listView_->walk(key);
}

void DefineEmotionListView::touchesBegan(Touch& touch) {
  currentTouch_ = &touch;
  hasSlid_ = false;
  updateWithGridIndex(gridIndexWithTouch(touch));
}

void DefineEmotionListView::touchesMoved(Touch& touch) {
  if (currentTouch_ != &touch || gridIndexWithTouch(touch) == pressedSlot_) return;
  hasSlid_ = true;
  updateWithGridIndex(gridIndexWithTouch(touch));
}

void DefineEmotionListView::touchesEnded(Touch& touch) {
  if (currentTouch_ != &touch) return;
  cancelHightLightView();
  if (hasSlid_ || gridIndexWithTouch(touch) != pressedSlot_) return;
  ask(delegate, &DefineEmotionListViewDelegate::didSendDefineEmotionPath,
      listView_->imagePathArray()[pressedSlot_ - 1].path, FileTranslation::createFileId());
}

void DefineEmotionListView::touchesCancelled(Touch& touch) {
  if (currentTouch_ == &touch) cancelHightLightView();
}
