#include "contacts/card/mutable_buttons_view.h"
#include "contacts/card/trace_button.h"
#include "support/print_qt.h"
#include "support/screen_driver.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(CardButtons, OneFingerIsTracedAndTwoAreNot) {
  ScreenDriver phone;
  const auto button = std::make_shared<TraceButton>(QRectF(100, 100, 50, 44));
  QStringList told;
  button->down = [&](TraceButton&) { told << "down"; };
  button->upIn = [&](TraceButton&) { told << "in"; };
  button->upOut = [&](TraceButton&) { told << "out"; };
  phone.show(button);
  phone.press({110, 110});
  phone.press({130, 110}, 1);
  phone.release(1);
  phone.release();
  phone.advance(1);
  phone.tap({110, 110});
  phone.advance(1);
  phone.drag({140, 110}, {150, 110});  // to the very edge
  EXPECT_THAT(told, ElementsAre("down", "down", "in", "down", "out"));

  button->setTitleAndFont("研发", Font::system(16), 100);
  EXPECT_NEAR(button->width(), 42, 1);
  button->setTitleAndFont(QString(30, u'研'), Font::system(16), 100);
  EXPECT_EQ(button->frame().size(), QSizeF(110, Font::system(16).lineHeight() + 6));
}

TEST(CardButtons, OfAColumnKeepTheirPlacesWhenOneGoes) {
  ScreenDriver phone;
  const auto column = std::make_shared<MutableButtonsView>();
  for (const char* title : {"一", "二", "三"})
    column->addButtonTitle(title, MutableButtonsView::kBlue, [] {});
  column->removeButton(nullptr);
  column->removeButton(column->buttons().front());
  ASSERT_EQ(column->subviews().size(), 2);
  EXPECT_EQ(column->buttons()[0]->frame().y(), 56);
  EXPECT_EQ(column->buttons()[1]->frame().y(), 106);
  EXPECT_EQ(column->height(), 120);
}
