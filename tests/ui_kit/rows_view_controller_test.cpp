#include "ui_kit/rows/rows_view_controller.h"

#include "platform/views/controls/switch.h"
#include "platform/views/text/label.h"
#include "support/contrast.h"
#include "support/screen_driver.h"
#include "ui_kit/rows/page.h"

#include <gtest/gtest.h>

namespace {

class Alarm : public RowsViewController {
 public:
  bool isOn = false;
  bool accepts = true;
  int opened = 0;

 protected:
  RowSections sections() override {
    const auto set = [this](bool on) {
      if (accepts) isOn = on;
      refresh();
    };
    const auto open = [this] {
      ++opened;
      refresh();
    };
    RowSection alarm{.rows = {{.title = "闹钟", .isOn = isOn, .toggled = set}}, .note = QString(60, u'长')};
    if (isOn) alarm.rows.push_back({.title = "时间", .value = QString::number(opened), .action = open});
    return {alarm, {{{.title = "版本", .value = "1.5"}}}};
  }
};

struct Rows : testing::Test {
  void SetUp() override { phone.show(screen); }
  Switch& toggle() { return static_cast<Switch&>(*screen->tableView()->cellForRow({0, 0})->accessoryView()); }
  void turn() {
    phone.tapView(toggle());
    phone.advance(0.5);
  }

  ScreenDriver phone;
  std::shared_ptr<Alarm> screen = std::make_shared<Alarm>();
};

TEST_F(Rows, FollowWhatTheScreenSaysAlsoWhenTheirOwnActionChangesIt) {
  EXPECT_FALSE(phone.shows("时间"));
  turn();
  phone.tapText("时间");
  phone.tapText("版本");
  phone.advance(0.5);
  EXPECT_EQ(screen->opened, 1);
  EXPECT_TRUE(phone.texts().contains("1"));
  EXPECT_FALSE(screen->tableView()->indexPathForSelectedRow());
}

TEST_F(Rows, TakeAClickThoughTheScreenIsRefreshedMeanwhile) {
  const auto press = [this](const View& view) {
    phone.press(ScreenDriver::middleOf(view));
    screen->refresh();
    phone.advance(0.2);
    screen->refresh();
    phone.release();
    phone.advance(0.5);
  };
  press(toggle());
  ASSERT_TRUE(screen->isOn);
  press(*phone.viewShowing("时间"));
  EXPECT_EQ(screen->opened, 1);
}

TEST_F(Rows, TheirGreyTextsCanBeRead) {
  const auto contrastOf = [this](const QString& text, const QColor& ground) {
    return contrast(dynamic_cast<Label&>(*phone.viewShowing(text)).textColor(), ground);
  };
  EXPECT_GE(contrastOf("1.5", Qt::white), 4.5);
  EXPECT_GE(contrastOf(QString(60, u'长'), page::kBackground), 4.5);
}

TEST_F(Rows, ARefusedSwitchSlidesBack) {
  const QImage before = phone.picture();
  screen->accepts = false;
  turn();
  EXPECT_FALSE(toggle().isOn());
  EXPECT_EQ(phone.picture(), before);
}

TEST_F(Rows, ALongNoteEndsAboveTheNextSection) {
  const View* note = phone.viewShowing(QString(60, u'长'));
  ASSERT_TRUE(note);
  EXPECT_GT(note->height(), 40);
  EXPECT_LT(note->convert(note->bounds(), screen->tableView().get()).bottom(),
            screen->tableView()->rectForRow({1, 0}).top());
}

}  // namespace
