#include "chat/media/doodle/tuya_view_controller.h"

#include "chat/media/browser/picture_choice.h"
#include "chat/media/doodle/tuya_view.h"
#include "chat/media/paging/shown_picture.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/navigation/way_back.h"
#include "utilities/prepared_picture.h"
#include "utilities/theme.h"

#include <cmath>
#include <QKeyEvent>

namespace {

constexpr double kBarHeight = 40;

std::shared_ptr<TuyaViewController>& sharedBoard() {
  static auto* board = new std::shared_ptr<TuyaViewController>;  // views must not end among the statics
  return *board;
}

// Until it is known what has become of it.
std::shared_ptr<TuyaViewController>& sentBoard() {
  static auto* board = new std::shared_ptr<TuyaViewController>;
  return *board;
}

}  // namespace

std::shared_ptr<TuyaViewController> TuyaViewController::sharedController() {
  if (!sharedBoard()) sharedBoard() = std::make_shared<TuyaViewController>();
  return sharedBoard();
}

void TuyaViewController::clear() { sharedBoard() = sentBoard() = nullptr; }

void TuyaViewController::didSend(bool isSent) {
  const auto sent = std::exchange(sentBoard(), nullptr);
  const auto& newer = sharedBoard();
  const bool isNewerDrawn = newer && newer->drawView_ && newer->drawView_->canUndo();
  if (!isSent && sent && !isNewerDrawn) sharedBoard() = sent;
}

void TuyaViewController::setupWithImage(const QImage& image) {
  view();
  clearEventHandle();
  showPicture(ShownPicture::of(image).image());
}

// The screen.

void TuyaViewController::loadView() {
  const Phone& phone = Phone::shared();
  setView(std::make_shared<View>(
      QRectF(0, 0, phone.size.width(), phone.applicationFrame().height() - phone.navigationBarHeight)));
  view()->setBackgroundColor(Qt::white);
}

QRectF TuyaViewController::normalFrame() { return {15, 15, view()->width() - 30, view()->height() - 70}; }

void TuyaViewController::viewDidLoad() {
  setTitle(localized("涂鸦板"));
  navigationItem()->setRightItem(
      std::make_shared<BugBarButtonItem>(localized("send"), [self = weak(this)](BarButtonItem&) {
        if (const auto kept = self.lock()) kept->combineImageAndSend();
      }));
  key_buttons::confirmWith(navigationItem()->rightItems().front()->button());
  imageView_ = std::make_shared<ImageView>(normalFrame());
  imageView_->setClipsToBounds(true);
  view()->addSubview(imageView_);
  drawView_ = std::make_shared<TUYAView>(normalFrame());
  drawView_->penColor = Qt::red;
  drawView_->lineWidth = penValue_;
  view()->addSubview(drawView_);
  initPopups();
  initToolbar();
  skin_ = observe(kChangeBackgroundSuiteNotification, [this](const Notification&) { skinChange(); });
}

void TuyaViewController::initToolbar() {
  const double width = view()->width(), each = std::round(width / double(kTools));
  const auto toolbar = std::make_shared<View>(QRectF(0, view()->height() - kBarHeight, width, kBarHeight));
  toolbar->setBackgroundColor(rgb(245, 245, 245));
  const auto line = std::make_shared<View>(QRectF(0, 0, width, 0.5));
  line->setBackgroundColor(rgb(195, 195, 195));
  toolbar->addSubview(line);
  for (int i = 0; i < kTools; ++i) {
    const auto& button = buttons_[i] = std::make_shared<Button>(QRectF(i * each, 0, each, kBarHeight));
    button->setImage(themeImage(QString("blue122/scrawl_btn%1").arg(i + 1)));
    button->setTakesEveryClick(i == kUndo);
    button->addAction(ControlEvent::kTouchUpInside, [self = weak(this), i](Control&) {
      if (const auto kept = self.lock()) kept->handle(Tool(i));
    });
    toolbar->addSubview(button);
  }
  view()->addSubview(toolbar);
  skinChange();
  selectPenOrEraser();
}

void TuyaViewController::skinChange() {
  for (int i = 0; i < kTools; ++i) {
    const Image active = themeImage(QString("scrawl_btn%1a").arg(i + 1));
    buttons_[i]->setImage(active, Control::kHighlighted);
    if (i < kPickColor) continue;
    buttons_[i]->setImage(active, Control::kSelected);
    buttons_[i]->setImage(active, Control::kSelected | Control::kHighlighted);
  }
}

void TuyaViewController::initPopups() {
  widths_.sliderValueChange = [this](PenAndEraserEditView& popup, double width) {
    drawView_->lineWidth = (popup.isEraser ? eraserValue_ : penValue_) = width;
    popup.dismiss();
    drawView_->enable = true;
  };
  editView_ = std::make_shared<PenAndEraserEditView>();
  editView_->delegate = delegateOf(this, &TuyaViewController::widths_);

  colors_.pickIndex = [this](PenColorEditView&, int index) {
    colorIndex_ = index;
    drawView_->penColor = PenColorEditView::colorsArray[index];
    drawView_->isEraser = false;
    resumeDrawing();
  };
  colorEditView_ = std::make_shared<PenColorEditView>();
  colorEditView_->delegate = delegateOf(this, &TuyaViewController::colors_);

  backgrounds_.pickedImage = [this](TuyaBackgroundEditView&, const Image& image) {
    imageView_->setFrame(view()->bounds().adjusted(0, 0, 0, -kBarHeight));
    imageView_->setContentMode(ContentMode::kScaleToFill);
    imageView_->setImage(image);
    resumeDrawing();
  };
  backgrounds_.pickFromLibrary = [this](TuyaBackgroundEditView&) { pickAnImage(false); };
  backgrounds_.takeAPhoto = [this](TuyaBackgroundEditView&) { pickAnImage(true); };
  backgroundEditView_ = std::make_shared<TuyaBackgroundEditView>();
  backgroundEditView_->delegate = delegateOf(this, &TuyaViewController::backgrounds_);
}

void TuyaViewController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  way_back::setCanDrag(*this, false);
  updateNavBar();
}

void TuyaViewController::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  way_back::setCanDrag(*this, true);
}

void TuyaViewController::viewDidDisappear(bool animated) {
  ViewController::viewDidDisappear(animated);
  if (drawView_->canUndo()) return;
  runOnMain([self = weak(this)] {
    // Not one that is only covered by a picker, nor a newer one.
    if (sharedBoard() && sharedBoard() == self.lock() && !sharedBoard()->parentViewController()) clear();
  });
}

void TuyaViewController::updateNavBar() {
  navigationItem()->rightItems().front()->setEnabled(drawView_->canUndo());
}

// The tools.

void TuyaViewController::clearAndSelectControlState(Tool tool) {
  for (int i = 0; i < kTools; ++i) buttons_[i]->setSelected(i == tool);
}

void TuyaViewController::selectPenOrEraser() {
  clearAndSelectControlState(drawView_->isEraser ? kEraser : kEditPen);
}

void TuyaViewController::dismissPopups() {
  editView_->dismiss();
  colorEditView_->dismiss();
  backgroundEditView_->dismiss();
}

bool TuyaViewController::keyPressed(const QKeyEvent& event) {
  if (event.matches(QKeySequence::Undo)) return key_buttons::pressIfInReach(*buttons_[kUndo]);
  const bool hasPopup = editView_->isShow() || colorEditView_->isShow() || backgroundEditView_->isShow();
  if (event.key() != Qt::Key_Escape || !hasPopup) return ViewController::keyPressed(event);
  resumeDrawing();
  return true;
}

void TuyaViewController::enableDrawView() {
  drawView_->enable = !drawView_->isEraser || drawView_->canUndo();
  drawView_->lineWidth = drawView_->isEraser ? eraserValue_ : penValue_;
}

void TuyaViewController::resumeDrawing() {
  selectPenOrEraser();
  dismissPopups();
  enableDrawView();
}

void TuyaViewController::touchesEnded(Touch&) {
  resumeDrawing();
  updateNavBar();
}

void TuyaViewController::handle(Tool tool) {
  switch (tool) {
    case kClear:
      return clearEventHandle();
    case kUndo:
      return undoEventHandle();
    case kPickColor:
      if (opensPopup(tool, colorEditView_->isShow()))
        colorEditView_->showFromView(*button(tool), colorIndex_);
      return;
    case kSetBgImage:
      if (opensPopup(tool, backgroundEditView_->isShow())) backgroundEditView_->showFromView(*button(tool));
      return;
    default:
      return editEventHandle(tool == kEraser);
  }
}

void TuyaViewController::clearEventHandle() {
  drawView_->clear();
  resumeDrawing();
  imageView_->setImage({});
  updateNavBar();
}

void TuyaViewController::undoEventHandle() {
  resumeDrawing();
  drawView_->undoLatestStep();
  updateNavBar();
}

bool TuyaViewController::opensPopup(Tool tool, bool isShown) {
  clearAndSelectControlState(tool);
  dismissPopups();
  if (isShown) {
    enableDrawView();
  } else {
    drawView_->enable = false;
  }
  return !isShown;
}

void TuyaViewController::editEventHandle(bool isEraser) {
  const Tool tool = isEraser ? kEraser : kEditPen;
  if (!opensPopup(tool, editView_->isShow() && editView_->isEraser == isEraser)) return;
  drawView_->isEraser = editView_->isEraser = isEraser;
  drawView_->lineWidth = isEraser ? eraserValue_ : penValue_;
  editView_->color = isEraser ? QColor(Qt::white) : drawView_->penColor;
  editView_->showFromView(*button(tool), drawView_->lineWidth);
}

// Pictures.

void TuyaViewController::showPicture(const Image& image) {
  const bool isLarger =
      image.size().width() > imageView_->width() || image.size().height() > imageView_->height();
  imageView_->setContentMode(isLarger ? ContentMode::kAspectFit : ContentMode::kCenter);
  imageView_->setImage(image);
}

void TuyaViewController::pickAnImage(bool isFromCamera) {
  resumeDrawing();
  picture_choice::present(*this, isFromCamera, [self = weak(this)](const QImage& image, const QString&) {
    const auto kept = self.lock();
    if (!kept) return;
    kept->imageView_->setFrame(kept->normalFrame());
    kept->showPicture(ShownPicture::of(image).image());
  });
}

// A picture below the drawing keeps its pixels, up to the width in which pictures are sent: what somebody
// points at has to be readable.
double TuyaViewController::scaleToSend() const {
  const QSizeF room = imageView_->frame().size(), size = imageView_->image().size();
  const double own = size.width() / size.scaled(room, Qt::KeepAspectRatio).width();
  return std::clamp(own, Phone::shared().scale, PreparedPicture::kSide / room.width());
}

void TuyaViewController::combineImageAndSend() {
  QImage image = imageView_->snapshot(scaleToSend());
  QPainter painter(&image);
  painter.setRenderHint(QPainter::SmoothPixmapTransform);
  painter.drawImage(drawView_->frame().topLeft() - imageView_->frame().topLeft(), drawView_->image());
  painter.end();
  ask(delegate, &pTuyaViewControllerDelegate::sendImage, *this, image);
  NavigationController* const stack = navigationController();
  if (stack && stack->topViewController().get() == this) stack->popViewControllerAnimated(true);
  if (sharedBoard().get() == this) sentBoard() = std::exchange(sharedBoard(), nullptr);
}
