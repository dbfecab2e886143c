#include "platform/views/bars/status_bar.h"

#include "platform/base/clock.h"
#include "platform/views/controls/spinner.h"
#include "platform/views/motion/animation.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/window.h"

#include <cmath>

class StatusBarView final : public View {
 public:
  explicit StatusBarView(const QRectF& frame) : View(frame) {
    setUserInteractionEnabled(false);
    time->setFrame(bounds());
    time->setAlignment(TextAlignment::kCenter);
    time->setFont(Font::boldSystem(12));
    spinner->setTransform(QTransform::fromScale(0.7, 0.7));
    spinner->setCenter({16, frame.height() / 2});
    addSubview(time);
    addSubview(spinner);
  }
  std::shared_ptr<Label> time = std::make_shared<Label>();
  std::shared_ptr<Spinner> spinner = std::make_shared<Spinner>();
};

StatusBar& StatusBar::shared() {
  static StatusBar* bar = new StatusBar;  // views may end after the statics
  return *bar;
}

QRectF StatusBar::frame() const {
  const Phone& phone = Phone::shared();
  return isHidden_ ? QRectF() : QRectF(0, 0, phone.size.width(), phone.statusBarHeight);
}

void StatusBar::setHidden(bool hidden, bool animated) {
  isHidden_ = hidden;
  if (view_) animate({animated ? 0.25 : 0}, [&] { view_->setAlpha(hidden ? 0 : 1); });
}

void StatusBar::setStyle(Style style) {
  style_ = style;
  if (!view_) return;
  const QColor color = style == Style::kLight ? QColor(Qt::white) : palette::text();
  view_->time->setTextColor(color);
  view_->spinner->setColor(color);
}

void StatusBar::beginActivity() {
  ++activities_;
  if (view_) view_->spinner->startAnimating();
}

void StatusBar::endActivity() {
  activities_ = std::max(0, activities_ - 1);
  if (view_ && activities_ == 0) view_->spinner->stopAnimating();
}

void StatusBar::attach(bool isAttached) {
  minute_.stop();
  view_.reset();
  window_.reset();
  if (!isAttached) return;
  const Phone& phone = Phone::shared();
  const QRectF area(0, 0, phone.size.width(), phone.statusBarHeight);
  window_ = std::make_shared<Window>(area);
  window_->setLevel(kWindowLevelStatusBar);
  window_->setUserInteractionEnabled(false);
  view_ = std::make_shared<StatusBarView>(area);
  view_->setAlpha(isHidden_ ? 0 : 1);
  window_->addSubview(view_);
  window_->setHidden(false);
  setStyle(style_);
  if (activities_ > 0) view_->spinner->startAnimating();
  showTime();
}

void StatusBar::showTime() {
  const Clock& clock = Clock::shared();
  view_->time->setText(clock.now().toString("HH:mm"));
  minute_ = Timer::once(60 - std::fmod(clock.since1970(), 60) + 0.05, [this] { showTime(); });
}
