#include "settings/notices/time_period_sheet.h"

#include "platform/base/localized.h"
#include "platform/views/motion/animation.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/alerts/overlay_window.h"
#include "ui_kit/rows/page.h"
#include "utilities/geometry.h"

#include <QKeyEvent>

namespace {

enum HourWheel { kStart = 0, kEnd = 1 };  // the second one's first row is 1 o'clock
constexpr double kBar = 44;
constexpr QSizeF kButton{56, 30};
constexpr Timing kSlide{.duration = 0.25};

}  // namespace

QString TimePeriodSheet::hourText(int hour) { return QString::asprintf("%02d:00", hour); }

std::shared_ptr<TimePeriodSheet> TimePeriodSheet::show(int startHour, int endHour, Chosen chosen) {
  const auto sheet = std::make_shared<TimePeriodSheet>(Phone::shared().screenBounds());
  sheet->chosen_ = std::move(chosen);
  sheet->build();
  sheet->picker_->selectRow(kStart, std::clamp(startHour, 0, 23));
  sheet->picker_->selectRow(kEnd, std::clamp(endHour - 1, 0, 23));

  sheet->window_ = std::make_shared<OverlayWindow>();
  sheet->window_->keyHandler = [self = sheet.get()](const QKeyEvent& event) {
    event.key() == Qt::Key_Escape ? self->dismiss() : self->confirm();
    return true;
  };
  sheet->window_->addSubview(sheet);
  sheet->window_->open(kWindowLevelAlert);
  animate(kSlide, [&] {
    sheet->setBackgroundColor(white(0, 0.2));
    frame::setMaxY(*sheet->panel_, sheet->height());
  });
  return sheet;
}

void TimePeriodSheet::build() {
  panel_ = std::make_shared<View>(QRectF(0, height(), width(), kBar + WheelPicker::kHeight));
  panel_->setBackgroundColor(Qt::white);
  addSubview(panel_);
  frame::setCenterY(*page::addLine(*panel_, 0, localized("时段设置"), 16, Qt::black), kBar / 2);
  addButton(10, "cancel", &TimePeriodSheet::dismiss);
  addButton(width() - 10 - kButton.width(), "confirm", &TimePeriodSheet::confirm);

  hours_ = {
      .numberOfWheels = [](WheelPicker&) { return 2; },
      .numberOfRows = [](WheelPicker&, int) { return 24; },
      .titleForRow = [](WheelPicker&, int wheel, int row) { return hourText(wheel == kEnd ? row + 1 : row); },
      .widthOfWheel = [](WheelPicker&, int) { return 100.0; }};
  picker_ = std::make_shared<WheelPicker>(QRectF(0, kBar, width(), WheelPicker::kHeight));
  picker_->setShowsSelectionIndicator(false);
  picker_->setDelegate(delegateOf(this, &TimePeriodSheet::hours_));
  panel_->addSubview(picker_);
}

void TimePeriodSheet::addButton(double x, const QString& key, void (TimePeriodSheet::*action)()) {
  const auto button = std::make_shared<Button>(QRectF(QPointF(x, (kBar - kButton.height()) / 2), kButton));
  button->setTitle(localized(key));
  button->setFont(Font::system(14));
  button->setTitleColor(Qt::black);
  button->setCornerRadius(4);
  button->setBorder(1, Qt::black);
  button->addAction(ControlEvent::kTouchUpInside, [this, action](Control&) { (this->*action)(); });
  panel_->addSubview(button);
}

void TimePeriodSheet::touchesEnded(Touch& touch) {
  if (touch.view() == this) dismiss();
}

void TimePeriodSheet::confirm() {
  const int start = picker_->selectedRow(kStart), end = picker_->selectedRow(kEnd) + 1;
  if (chosen_) chosen_(start, end == start ? end + 1 : end);
  dismiss();
}

void TimePeriodSheet::dismiss() {
  if (!std::exchange(chosen_, nullptr)) return;
  animate(
      kSlide,
      [this] {
        setBackgroundColor(Qt::transparent);
        frame::setY(*panel_, height());
      },
      [self = ref(this)](bool) {
        self->window_->park();
        self->removeFromSuperview();
        self->window_.reset();
      });
}
