#include "contacts/card/trace_button.h"

#include "platform/views/text/label.h"
#include "platform/views/touches/touch.h"
#include "utilities/geometry.h"

#include <cmath>

TraceButton::TraceButton(const QRectF& frame) : Button(frame) { setMultipleTouchEnabled(true); }

bool TraceButton::locateInSelf(const QPointF& point) const {
  return point.x() > 0 && point.x() < width() && point.y() > 0 && point.y() < height();
}

void TraceButton::setTitleAndFont(const QString& title, const Font& font, double maxWidth) {
  setTitle(title);
  setFont(font);
  setHorizontalAlignment(HorizontalAlignment::kLeft);
  titleLabel()->setLineBreak(LineBreak::kTruncateTail);
  Label line;
  line.setFont(font);
  line.setText(title);
  const double wanted = std::ceil(line.sizeThatFits({99999, 99999}).width());
  frame::setSize(*this, {std::min(wanted, maxWidth) + 10, font.lineHeight() + 6});
}

void TraceButton::touchesBegan(Touch& touch) {
  hasSecondFinger_ = isTracking();
  Button::touchesBegan(touch);
  if (isTracking()) report(down);
}

void TraceButton::endTracking(Touch& touch) { report(locateInSelf(touch.location(this)) ? upIn : upOut); }

void TraceButton::report(const std::function<void(TraceButton&)>& phase) {
  if (phase && !hasSecondFinger_) phase(*this);
}
