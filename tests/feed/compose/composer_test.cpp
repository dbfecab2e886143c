#include "feed/compose/circle_send_display_bar.h"
#include "feed/compose/images_display_view.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>

namespace {

TEST(Composer, KeysLeadToEachPictureAndToWhoMaySeeThem) {
  enum { kPlace = -1, kRange = -2 };
  ScreenDriver phone;
  QList<int> pressed;
  const auto screen = std::make_shared<View>(QRectF(0, 0, 320, 568));
  const auto pictures = std::make_shared<ImagesDisplayView>(320);
  pictures->setFrame(pictures->frame().translated(0, 60));
  pictures->addImage({});
  pictures->clickImage = [&](int index) { pressed << index; };
  const auto bar = std::make_shared<CircleSendDisplayBar>(QRectF(0, 300, 320, CircleSendDisplayBar::kHeight));
  bar->touchPositionData = [&] { pressed << kPlace; };
  bar->touchRecvDepts = [&] { pressed << kRange; };
  screen->addSubview(pictures);
  screen->addSubview(bar);
  phone.show(screen);
  for (const int way : {Qt::Key_Tab, Qt::Key_Right, Qt::Key_Tab, Qt::Key_Right}) {
    phone.key(way);
    phone.key(Qt::Key_Return);
  }
  EXPECT_EQ(pressed, QList<int>({0, 1, kPlace, kRange}));
}

}  // namespace
