#include "platform/views/animation.h"
#include "platform/views/control.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>
#include <QtMath>

namespace {

std::shared_ptr<View> colored(const QRectF& frame, const QColor& color) {
  auto view = std::make_shared<View>(frame);
  view->setBackgroundColor(color);
  return view;
}

TEST(Tree, AViewIsDrawnOutsideItsParentButTouchedOnlyInside) {
  ScreenDriver phone;
  const auto parent = colored({100, 100, 50, 50}, Qt::red);
  const auto child = std::make_shared<Control>(QRectF(-40, 0, 60, 20));
  child->setBackgroundColor(Qt::blue);
  int presses = 0;
  child->addAction(ControlEvent::kTouchUpInside, [&](Control&) { ++presses; });
  parent->addSubview(child);
  phone.show(parent);

  EXPECT_EQ(phone.pixel({70, 110}), Qt::blue);
  phone.tap({70, 110});
  EXPECT_EQ(presses, 0);
  phone.tap({110, 110});
  EXPECT_EQ(presses, 1);

  parent->setClipsToBounds(true);
  EXPECT_EQ(phone.pixel({70, 110}), Qt::white);
  EXPECT_EQ(phone.pixel({110, 110}), Qt::blue);
}

}  // namespace
