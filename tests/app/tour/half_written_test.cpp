#include "app/tour/tour.h"
#include "platform/views/editing/text_field.h"
#include "platform/views/editing/text_view.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/alerts/choice_sheet.h"

#include <QInputMethodEvent>

// Whatever comes between, one writes on where one was, and nothing is sent or lost.
TEST_F(Tour, WhatIsHalfWrittenStaysAndIsNotSent) {
  const struct {
    const char* name;
    std::vector<Step> way;
    QPointF beside;
    bool isLong = true;
    QString outcome = {};  // where the text shows after a click on the button
  } cases[] = {
      {"post", {"同事圈", rightItem()}, {300, 400}, true, "CircleViewController"},
      {"broadcast", {"更多", "功能", "发送广播消息"}, {20, 105}},
      {"answer", {"广播消息", "今晚", rightItem()}, {20, 85}},
      {"feedback", {"更多", "关于", "意见反馈", {160, 300}}, {20, 230}},
      {"signature", {"更多", "我的资料", "个人签名"}, {5, 105}, false, "MyInformationController"},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    walk(each.way);
    const QString screen = front();
    const auto text = std::dynamic_pointer_cast<TextView>(WindowStack::shared().firstResponder());
    ASSERT_TRUE(text);
    text->setText("写");
    phone.rightClick(text->convert(QPointF(60, 15), nullptr));
    phone.key(Qt::Key_Escape);
    phone.type("1");
    phone.advance(0.5);
    phone.tap(each.beside);
    // Whoever chooses words with the mouse may begin beside them.
    phone.drag(each.beside, each.beside + QPointF(200, 0));
    phone.advance(1);
    phone.type("2");
    AlertViewUtil::showAlertNoTitle("?");
    phone.advance(0.5);
    phone.key(Qt::Key_Return);
    phone.advance(0.5);
    phone.type("3");
    choice_sheet::show({}, {{"甲", [] {}}, {"乙", [] {}}});
    phone.advance(0.5);
    phone.type("x");
    phone.key(Qt::Key_Escape);
    phone.advance(0.5);
    phone.type("4");
    if (each.isLong) phone.key(Qt::Key_Return, Qt::NoModifier, "\r");
    phone.type("5");
    phone.advance(0.5);
    EXPECT_EQ(text->text(), each.isLong ? "写1234\n5" : "写12345");
    EXPECT_EQ(front(), screen);
    if (each.isLong && each.outcome.isEmpty()) {              // nobody would ask
      for (const int key : {Qt::Key_Escape, Qt::Key_Back}) {  // the latter is a mouse's
        phone.key(key);
        phone.advance(1);
        EXPECT_EQ(front(), screen);
      }
      text->setText("");
    }
    if (!each.outcome.isEmpty()) {
      QInputMethodEvent composing("ming tian", {});
      text->textInput()->inputMethodEvent(composing);
      phone.tap({298, 42});
      EXPECT_TRUE(comesAbout([&] { return front() == each.outcome && phone.shows("5ming tian"); }))
          << phone.texts().join(" | ").toStdString();
    }
    leave();
  }
}

TEST_F(Tour, ATextIsTakenWholeFromTheEdgeOfItsBox) {
  const struct {
    std::vector<Step> way;
    double edge;
  } cases[] = {
      {{"更多", "我的资料", "职务"}, 2},
      {{"联系人", "联系组", rightItem(), "创建联系组"}, 2},
      {{"联系人", rightItem(), "查找联系人"}, 12},
  };
  for (const auto& [way, edge] : cases) {
    walk(way);
    const auto field = std::dynamic_pointer_cast<TextField>(WindowStack::shared().firstResponder());
    ASSERT_TRUE(field);
    field->setText("海边");
    const double middle = ScreenDriver::middleOf(*field).y();
    phone.drag({edge, middle}, {200, middle});
    EXPECT_EQ(field->selection().length, 2) << front().toStdString();
    leave();
  }
}

TEST_F(Tour, WhatIsTypedWhileAScreenSlidesInIsWritten) {
  const struct {
    std::vector<Step> way;
    QString last;
  } cases[] = {
      {{"联系人", "联系组", rightItem()}, "创建联系组"},
      {{"联系人", rightItem()}, "查找联系人"},
      {{"更多", "我的资料"}, " 个人签名"},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.last.toStdString());
    walk(each.way);
    phone.tapText(each.last);
    phone.type("海边");
    phone.advance(1);
    const QString shown = phone.texts().join(" | ");
    EXPECT_TRUE(shown.contains("海边")) << shown.toStdString();
    leave();
  }
}

// A picture, and the emoticons beside which one writes.
TEST_F(Tour, APostIsWrittenOnAfterItsPicturesAndEmoticons) {
  walk({"同事圈", rightItem(), typing("海"), {128, 551}, {30, 115}, {40, 105}});
  phone.key(Qt::Key_Return);
  phone.advance(1);
  ASSERT_EQ(front(), "CircleSendViewController");
  phone.type("边");
  phone.tap({45, 155});
  phone.advance(1);
  ASSERT_EQ(front(), "BrowserWindow");
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  phone.type("的");
  phone.key(Qt::Key_Return, Qt::NoModifier, "\r");
  phone.tap({193, 551});
  phone.advance(1);
  phone.keepPicture("post-emoticons");
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  phone.type("天");
  EXPECT_EQ(front(), "CircleSendViewController");
  EXPECT_TRUE(phone.shows("海边的\n天"));
  phone.key(Qt::Key_Return, Qt::ControlModifier);
  phone.advance(1);
}

// The screen looks as it did before the last step.
TEST_F(Tour, EscapeClosesOnlyWhatLiesOnTop) {
  const Step more(300, 546);
  const struct {
    const char* name;
    std::vector<Step> way;
    Step last;
  } cases[] = {
      {"menu in the history", {"赵雪梅", rightItem(), "查看聊天记录"}, holding("林总")},
      {"colours of the doodle board", {"夏然", more, "涂鸦"}, {133, 548}},
      {"emoticons beside a comment", {"同事圈", {296, 495}}, {262, 546}},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    walk(each.way);
    const QString screen = front();
    const QImage before = phone.picture();
    each.last.action ? each.last.action() : phone.tap(each.last.point);
    phone.advance(1);
    EXPECT_NE(phone.picture(), before);
    phone.keepPicture(QString("escape-%1").arg(each.name));
    phone.key(Qt::Key_Escape);
    phone.advance(0.8);
    EXPECT_EQ(front(), screen);
    EXPECT_EQ(phone.picture(), before);
    leave();
  }
}
