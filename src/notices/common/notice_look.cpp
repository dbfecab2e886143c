#include "notices/common/notice_look.h"

#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/tree/phone.h"
#include "utilities/dates.h"

QRectF notice_look::page() {
  const Phone& phone = Phone::shared();
  return {QPointF(), phone.applicationFrame().size() - QSizeF(0, phone.navigationBarHeight)};
}

void notice_look::addLine(View& parent, double left, double top) {
  const auto line = std::make_shared<View>(QRectF(left, top, page().width(), 0.5));
  line->setBackgroundColor(kLine);
  parent.addSubview(line);
}

QString notice_look::timeText(double logTime) {
  return dates::stringWithFormat(dates::timeSinceReferenceWithTimeSince2001(logTime), dates::kFullFormat);
}

void notice_look::showBar(const ViewController& screen) {
  if (NavigationController* stack = screen.navigationController()) {
    stack->setNavigationBarHidden(false, true);
  }
}
