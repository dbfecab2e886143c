#include "chat/input/voice/record_indicate_view.h"

#include "platform/base/localized.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/phone.h"
#include "utilities/images.h"

namespace {
constexpr double kMeterLeft = 43.55, kMeterWidth = 12.5, kMeterFoot = 59.7, kMeterHighest = 34.5;
}  // namespace

RecordIndicateView::RecordIndicateView()
    : ImageView(images::pngImageNamed("blue122/voice")),
      label_(std::make_shared<Label>(QRectF(0, 87, 126, 15))),
      levelMeterLayer_(std::make_shared<View>(QRectF(kMeterLeft, kMeterFoot, kMeterWidth, 0))) {
  setCenter(Phone::shared().screenBounds().center());
  label_->setFont(Font::system(13));
  label_->setTextColor(Qt::white);
  label_->setAlignment(TextAlignment::kCenter);
  label_->setText(localized("comeToCancel"));
  addSubview(label_);
  levelMeterLayer_->setBackgroundColor(QColor(255, 128, 0));
  levelMeterLayer_->setCornerRadius(6);
  levelMeterLayer_->setHidden(true);
  addSubview(levelMeterLayer_);
}

void RecordIndicateView::changeType(Type type) {
  type_ = type;
  setImage(images::pngImageNamed(type == kCancel ? "blue122/voice_2" : "blue122/voice"));
  label_->setText(localized(type == kCancel ? "upToCancel" : "comeToCancel"));
  levelMeterLayer_->setHidden(type == kCancel);
}

void RecordIndicateView::updateVolums(double level) {
  if (type_ == kCancel) return;
  const double high = std::min(level, kMeterHighest);
  levelMeterLayer_->setFrame({kMeterLeft, kMeterFoot - high, kMeterWidth, high});
  levelMeterLayer_->setHidden(false);
}

void RecordIndicateView::didMoveToSuperview() {
  if (!superview()) levelMeterLayer_->setHidden(true);
}
