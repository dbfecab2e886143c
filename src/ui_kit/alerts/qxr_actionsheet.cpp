#include "ui_kit/alerts/qxr_actionsheet.h"

#include "platform/base/main_queue.h"
#include "platform/views/controls/button.h"
#include "platform/views/motion/animation.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/alerts/overlay_window.h"
#include "ui_kit/alerts/qxr_container_view.h"
#include "utilities/images.h"

#include <QKeyEvent>

namespace {

constexpr double kWidth = 145;
constexpr double kRowHeight = 55;
constexpr double kFirstRow = 8.25;  // below the tip of the panel
constexpr double kMargin = 12;
constexpr double kSmall = 0.001;
constexpr double kRoomForIcon = 48;

std::shared_ptr<QXRActionsheet>& showing() {
  static auto* menu = new std::shared_ptr<QXRActionsheet>;
  return *menu;
}

}  // namespace

QXRActionsheet::QXRActionsheet() : Control(Phone::shared().screenBounds()) {}
QXRActionsheet::~QXRActionsheet() = default;

std::shared_ptr<QXRActionsheet> QXRActionsheet::withDelegate(std::weak_ptr<QXRActionSheetDelegate> delegate,
                                                             const QStringList& buttonTitles,
                                                             const std::vector<Image>& buttonImages) {
  if (!buttonImages.empty() && qsizetype(buttonImages.size()) != buttonTitles.size()) return nullptr;
  auto menu = std::make_shared<QXRActionsheet>();
  menu->delegate = std::move(delegate);
  menu->build(buttonTitles, buttonImages);
  return menu;
}

void QXRActionsheet::build(const QStringList& titles, const std::vector<Image>& images) {
  setAlpha(0);
  setAutoresizing(kFlexibleWidth | kFlexibleHeight);
  // The panel keeps the touches on itself.
  addAction(ControlEvent::kTouchDown, [this](Control&) { cancel(); });

  const double height = kFirstRow + kRowHeight * double(titles.size());
  containerView_ = std::make_shared<QXRContainerView>(QRectF(0, 0, kWidth, height));
  containerView_->setUserInteractionEnabled(true);
  containerView_->setImage(images::resizeImageNamed("blue122/Pop-up_box"));
  addSubview(containerView_);

  mark_ = std::make_shared<View>(QRectF(3.7, 0, 137.8, 54.5));
  mark_->setBackgroundColor(white(238 / 255.0));
  mark_->setTag(QXRContainerView::kFirstMark);
  mark_->setHidden(true);
  containerView_->addSubview(mark_);

  for (int i = 0; i < titles.size(); ++i) {
    const double y = kFirstRow + kRowHeight * i;
    const auto button = std::make_shared<Button>(QRectF(0, y, kWidth, kRowHeight));
    button->setFont(Font::system(18));
    button->setTitle(titles[i]);
    button->setContentInsets({images.empty() ? kMargin : kRoomForIcon, 0, 0, 0});
    button->setTitleColor(Qt::black);
    button->setHorizontalAlignment(HorizontalAlignment::kLeft);
    button->setTag(i);
    button->addAction(ControlEvent::kTouchDown, [this, i](Control&) { setSelect(true, i); });
    for (const auto event : {ControlEvent::kTouchUpOutside, ControlEvent::kTouchCancel}) {
      button->addAction(event, [this, i](Control&) { setSelect(false, i); });
    }
    button->addAction(ControlEvent::kTouchUpInside, [this, i](Control&) {
      const auto self = ref(this);
      if (!overlayWindow_) return;
      ask(delegate, &QXRActionSheetDelegate::clickedButton, *this, i);
      dismissView();
    });
    containerView_->addSubview(button);
    buttons_.push_back(button);

    if (i + 1 < titles.size()) {
      const auto line = std::make_shared<View>(QRectF(5, y + kRowHeight, kWidth - 10, 1));
      line->setBackgroundColor(white(0.85));
      containerView_->addSubview(line);
    }
    if (!images.empty()) {
      const auto icon = std::make_shared<ImageView>(QRectF(0, 0, 33, 33));
      icon->setImage(images[size_t(i)]);
      icon->setCenter({27, 35.25 + kRowHeight * i});
      containerView_->addSubview(icon);
      imageViews_.push_back(icon);
    }
  }
}

void QXRActionsheet::showFromPoint(const QPointF& point, const std::shared_ptr<View>& inView) {
  runOnMain([self = ref(this), point, inView] { self->present(inView->convert(point, nullptr)); });
}

void QXRActionsheet::present(const QPointF& point) {
  showing() = ref(this);
  overlayWindow_ = std::make_shared<OverlayWindow>();
  overlayWindow_->keyHandler = [this](const QKeyEvent& event) {
    if (event.key() != Qt::Key_Escape) return false;
    cancel();
    return true;
  };
  overlayWindow_->addSubview(ref(this));
  overlayWindow_->open(kWindowLevelNormal + 10);

  pointShowFrom_ = fromScreen(point);
  containerView_->setCenter(pointShowFrom_);
  containerView_->setTransform(QTransform::fromScale(kSmall, kSmall));
  setAlpha(1);
  animate({0.3}, [this] {
    containerView_->setTransform({});
    containerView_->setCenter(restingCenter());
  });
}

// Beside the point, towards the middle of the screen.
QPointF QXRActionsheet::restingCenter() const {
  const double x = pointShowFrom_.x(), y = pointShowFrom_.y();
  const double middleX = width() / 2, middleY = height() / 2, half = containerView_->height() / 2;
  if (x == middleX || y == middleY) return pointShowFrom_;
  if (x < middleX) return {x + 72, y < middleY ? y + half : y - half};
  // In the upper right corner the tip of the panel points at the button.
  return y > middleY ? QPointF(x - 72, y - half) : QPointF(x + 20 - 72, y + half - 8);
}

void QXRActionsheet::cancel() {
  const auto self = ref(this);
  if (!overlayWindow_) return;
  ask(delegate, &QXRActionSheetDelegate::cancel, *this);
  dismissView();
}

void QXRActionsheet::dismissView() {
  const auto window = std::exchange(overlayWindow_, nullptr);
  if (!window) return;
  window->leave();
  mark_->setHidden(true);
  animate(
      {.duration = 0.3, .curve = Curve::kLinear},
      [this] {
        containerView_->setTransform(QTransform::fromScale(kSmall, kSmall));
        containerView_->setCenter(pointShowFrom_);
        setAlpha(0);
      },
      [self = ref(this), window](bool) {
        if (self->overlayWindow_) return;  // shown again meanwhile
        self->removeFromSuperview();
        if (showing() == self) showing() = nullptr;
      });
}

std::shared_ptr<QXRActionsheet> QXRActionsheet::getShowingQxrActionsheet() { return showing(); }

void QXRActionsheet::setButton(int index, bool enable, const QColor& titleColor, const Image& image) {
  if (index < 0 || size_t(index) >= buttons_.size()) return;
  buttons_[size_t(index)]->setTitleColor(titleColor);
  buttons_[size_t(index)]->setEnabled(enable);
  if (!imageViews_.empty()) imageViews_[size_t(index)]->setImage(image);
}

void QXRActionsheet::setSelect(bool selected, int index) {
  if (selected) {
    const bool isLast = size_t(index) + 1 == buttons_.size();
    mark_->setFrame({3.7, kRowHeight * index + kFirstRow + 0.5, 137.8, isLast ? 50 : 54.5});
  }
  containerView_->setSelect(selected, 0);
}
