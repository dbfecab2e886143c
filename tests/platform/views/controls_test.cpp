#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/controls/page_dots.h"
#include "platform/views/controls/progress_ring.h"
#include "platform/views/controls/slider.h"
#include "platform/views/controls/switch.h"
#include "platform/views/text/link_label.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/window_stack.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>

#include <QBuffer>
#include <QKeyEvent>

namespace {

Image square(const QColor& color, double side = 20) { return Image::solid(color, {side, side}); }

}  // namespace

TEST(Label, FitsItselfAndCutsWhatIsTooLong) {
  Label label;
  label.setFont(Font::system(14));
  label.setText("会议改到下午三点半");
  label.sizeToFit();
  EXPECT_NEAR(label.width(), 9 * 14, 0.2);
  EXPECT_DOUBLE_EQ(label.height(), 14 * 1.2);
  EXPECT_FALSE(label.isTruncated());
  label.setFrame({0, 0, 60, 17});
  EXPECT_TRUE(label.isTruncated());
  label.setNumberOfLines(0);
  EXPECT_TRUE(label.isTruncated()) << "the frame has room for one line";
  label.setFrame({0, 0, 60, 50});
  EXPECT_FALSE(label.isTruncated());
  label.setNumberOfLines(1);
  label.setMinimumScale(0.4);
  EXPECT_FALSE(label.isTruncated()) << "it shrinks first";
  EXPECT_LT(label.textRect(label.bounds(), 1).height(), 14 * 1.2);
  label.setFrame({0, 0, 200, 50});
  EXPECT_DOUBLE_EQ(label.textRect(label.bounds(), 1).height(), 14 * 1.2) << "and grows again";
  label.setAttributedText(AttributedText("会议", label.font(), Qt::red));
  label.setText("会议");
  EXPECT_FALSE(label.attributedText().attributesAt(0).color.isValid()) << "a reused row keeps no old colour";
}

TEST(LinkLabel, OpensTheLinkThatWasAddedLastAndLeavesOtherTouchesToTheRow) {
  struct Row : View {
    using View::View;
    int touches = 0;
    void touchesEnded(Touch&) override { ++touches; }
  };
  ScreenDriver phone;
  const auto row = std::make_shared<Row>(QRectF(0, 100, 320, 60));
  const auto label = std::make_shared<LinkLabel>(QRectF(10, 10, 200, 40));
  label->setFont(Font::system(20));
  label->setVerticalAlignment(LinkLabel::VerticalAlignment::kTop);
  label->setText("看一二三四吧");
  label->addLink({{1, 4}, "person"});
  label->addLink({{2, 1}, "page"});
  label->addLink({{5, 2}, "beyond the text"});
  EXPECT_EQ(label->links().size(), 2U);
  row->addSubview(label);
  phone.show(row);

  QStringList opened;
  auto delegate = std::make_shared<LinkLabelDelegate>();
  delegate->didSelectLink = [&](LinkLabel&, const LabelLink& link) { opened << link.target; };
  label->delegate = delegate;
  const auto characterAt = [](int index) { return QPointF(10 + 20 * index + 10, 100 + 10 + 12); };
  phone.tap(characterAt(1));
  phone.tap(characterAt(2));
  EXPECT_EQ(opened, (QStringList{"person", "page"}));
  EXPECT_EQ(row->touches, 0);
  phone.tap(characterAt(0));
  phone.tap(characterAt(7));
  phone.press(characterAt(3));
  phone.move(characterAt(7));  // thought better of it
  phone.release();
  EXPECT_EQ(opened.size(), 2);
  EXPECT_EQ(row->touches, 2 + 1);
}

TEST(Button, ShowsWhatIsSetForItsStateOrTheNearestOne) {
  Button button;
  button.setTitle("normal");
  button.setTitle("selected", Control::kSelected);
  button.setTitle("pressed", Control::kHighlighted);
  button.setTitle("both", Control::kHighlighted | Control::kSelected);
  button.setImage(square(Qt::red), Control::kNormal);
  button.setImage(square(Qt::blue, 10), Control::kSelected);
  const auto shown = [&](bool isSelected, bool isPressed, bool isEnabled = true) {
    button.setSelected(isSelected);
    button.setHighlighted(isPressed);
    button.setEnabled(isEnabled);
    return button.titleLabel()->text();
  };
  EXPECT_EQ(shown(false, false), "normal");
  EXPECT_EQ(shown(false, true), "pressed");
  EXPECT_EQ(shown(true, false), "selected");
  EXPECT_EQ(shown(true, true), "both");
  EXPECT_EQ(button.image(button.state()).size(), QSizeF(10, 10))
      << "pressed and selected falls back to selected";
  EXPECT_EQ(shown(false, false, false), "normal");
}

TEST(Button, PlacesPictureAndTitleAsOneBlock) {
  Button button(QRectF(0, 0, 120, 44));
  button.setFont(Font::system(10));
  button.setTitle("四个汉字");
  button.setImage(square(Qt::red));
  button.layoutIfNeeded();
  EXPECT_NEAR(button.imageView()->frame().left(), (120 - 60) / 2.0, 0.1);
  EXPECT_NEAR(button.titleLabel()->frame().left(), 50, 0.1);
  EXPECT_NEAR(button.titleLabel()->frame().center().y(), 22, 0.1);
  button.setHorizontalAlignment(HorizontalAlignment::kLeft);
  button.setContentInsets({5, 0, 0, 0});
  button.setTitleInsets({8, 0, 0, 0});
  button.layoutIfNeeded();
  EXPECT_NEAR(button.imageView()->frame().left(), 5, 0.1);
  EXPECT_NEAR(button.titleLabel()->frame().left(), 5 + 20 + 8, 0.1);
  button.setFrame({0, 0, 50, 44});
  button.layoutIfNeeded();
  EXPECT_LE(button.titleLabel()->frame().right(), 50)
      << "a title that is too long is cut, not hung over the edge";
}

TEST(Switch, HasTurnedOverBeforeItsActionsRun) {
  ScreenDriver phone;
  const auto control = std::make_shared<Switch>(QPointF(100, 100));
  phone.show(control);
  QString events;
  control->addAction(ControlEvent::kValueChanged, [&](Control&) { events += control->isOn() ? "c1" : "c0"; });
  control->addAction(ControlEvent::kTouchUpInside,
                     [&](Control&) { events += control->isOn() ? "u1" : "u0"; });
  phone.tapView(*control);
  EXPECT_EQ(events, "c1u1");
  phone.drag({145, 115}, {90, 115});
  EXPECT_FALSE(control->isOn());
  EXPECT_EQ(events, "c1u1c0u0");
  phone.drag({105, 115}, {300, 115});
  EXPECT_FALSE(control->isOn()) << "pulled out of reach: nothing has happened";
  EXPECT_EQ(events, "c1u1c0u0");
  events.clear();
  control->addAction(ControlEvent::kTouchUpInside, [&](Control&) { control->setOn(false, true); });
  phone.tapView(*control);
  EXPECT_FALSE(control->isOn()) << "an action may take it back";
  phone.advance(0.5);
  EXPECT_NE(phone.pixel({105, 115}).blue(), QColor(29, 147, 221).blue()) << "and that is what is seen";
}

TEST(Slider, FollowsTheFingerAndStopsAtItsEnds) {
  ScreenDriver phone;
  const auto slider = std::make_shared<Slider>(QRectF(50, 100, 200, 31));
  slider->setRange(0, 10);
  phone.show(slider);
  std::vector<double> values;
  slider->addAction(ControlEvent::kValueChanged, [&](Control&) { values.push_back(slider->value()); });
  phone.drag({66, 115}, {150, 115});
  EXPECT_NEAR(slider->value(), 5, 0.2);
  EXPECT_GT(values.size(), 4U);
  EXPECT_TRUE(std::is_sorted(values.begin(), values.end()));
  phone.drag({150, 115}, {400, 115});
  EXPECT_EQ(slider->value(), 10);
  phone.tap({66, 115});
  EXPECT_NEAR(slider->value(), 0, 0.1) << "a press beside the handle brings it there";
}

TEST(ImageView, PlacesPicturesByItsMode) {
  ScreenDriver phone;
  // Left half red, right half blue, twice as wide as high.
  QImage image(40, 20, QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::red);
  for (int x = 20; x < 40; ++x) {
    for (int y = 0; y < 20; ++y) image.setPixelColor(x, y, Qt::blue);
  }
  const auto view = std::make_shared<ImageView>(QRectF(100, 100, 80, 80));
  view->setImage(image);
  view->setClipsToBounds(true);
  phone.show(view);
  struct Case {
    ContentMode mode;
    QColor corner, leftMiddle;
  };
  for (const Case& each :
       {Case{ContentMode::kScaleToFill, Qt::red, Qt::red}, Case{ContentMode::kAspectFit, Qt::white, Qt::red},
        Case{ContentMode::kAspectFill, Qt::red, Qt::red}, Case{ContentMode::kCenter, Qt::white, Qt::white}}) {
    view->setContentMode(each.mode);
    phone.settle();
    EXPECT_EQ(phone.pixel({103, 103}), each.corner) << int(each.mode);
    EXPECT_EQ(phone.pixel({103, 140}), each.leftMiddle) << int(each.mode);
    EXPECT_EQ(phone.pixel({145, 140}), QColor(Qt::blue)) << int(each.mode);
  }
}

TEST(Image, StretchesOnlyItsMiddle) {
  QImage image(20, 20, QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::green);
  for (int i = 0; i < 4; ++i) {
    for (int j = 0; j < 20; ++j) {
      image.setPixelColor(i, j, Qt::red);
      image.setPixelColor(19 - i, j, Qt::blue);
    }
  }
  const Image drawn({20, 20}, [&](QPainter& painter, const QRectF& area) {
    painter.setRenderHint(QPainter::SmoothPixmapTransform, false);
    painter.drawImage(area, image);
  });
  for (const Image& each : {Image(image), drawn}) {
    QImage target(200, 60, QImage::Format_ARGB32_Premultiplied);
    target.fill(Qt::white);
    QPainter painter(&target);
    each.resizable({4, 4, 4, 4}).draw(painter, {0, 0, 200, 60});
    painter.end();
    EXPECT_EQ(target.pixelColor(2, 30), QColor(Qt::red));
    EXPECT_EQ(target.pixelColor(6, 30), QColor(Qt::green));
    EXPECT_EQ(target.pixelColor(194, 30), QColor(Qt::green));
    EXPECT_EQ(target.pixelColor(197, 30), QColor(Qt::blue));
  }
}

TEST(KeyButtons, AKeyPressesOnlyWhatAFingerCould) {
  ScreenDriver phone;
  int presses = 0;
  const auto button = std::make_shared<Button>(QRectF(20, 100, 100, 40));
  button->addAction(ControlEvent::kTouchUpInside, [&](Control&) { ++presses; });
  key_buttons::confirmWith(button);
  EXPECT_FALSE(phone.key(Qt::Key_Return)) << "not on the screen";
  phone.show(button);
  EXPECT_TRUE(phone.key(Qt::Key_Enter, Qt::KeypadModifier));
  EXPECT_FALSE(phone.key(Qt::Key_Escape));
  EXPECT_FALSE(WindowStack::shared().key({QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier, {}, true}))
      << "held";
  button->setEnabled(false);
  EXPECT_FALSE(phone.key(Qt::Key_Return));
  button->setEnabled(true);
  const auto cover = std::make_shared<Window>();
  cover->setLevel(kWindowLevelAlert);
  cover->addSubview(std::make_shared<View>(cover->bounds()));
  cover->makeKeyAndVisible();
  EXPECT_FALSE(phone.key(Qt::Key_Return)) << "covered";
  cover->setHidden(true);
  EXPECT_EQ(presses, 1);
}

TEST(ImageView, PlaysAnimatedPictures) {
  // Two frames of one pixel, red for 0.2 s and blue for 0.3 s.
  const QByteArray gif = QByteArray::fromBase64(
      "R0lGODlhAQABAPAAAP8AAAAA/yH/"
      "C05FVFNDQVBFMi4wAwEAAAAh+QQAFAAAACwAAAAAAQABAAACAkQBACH5BAAeAAAALAAAAAABAAEAAAIC"
      "TAEAOw==");
  ASSERT_TRUE(AnimatedImage::isAnimation(gif));
  const auto animation = AnimatedImage::decode(gif, 1);
  ASSERT_TRUE(animation);
  ASSERT_EQ(animation->frames.size(), 2U);
  EXPECT_NEAR(animation->duration, 0.5, 1e-9);
  ScreenDriver phone;
  const auto view = std::make_shared<ImageView>(QRectF(100, 100, 20, 20));
  view->setAnimation(animation);
  phone.show(view);
  EXPECT_EQ(phone.pixel({110, 110}), QColor(Qt::red));
  phone.advance(0.25);
  EXPECT_EQ(phone.pixel({110, 110}), QColor(Qt::blue));
  phone.advance(0.3);
  EXPECT_EQ(phone.pixel({110, 110}), QColor(Qt::red));
  phone.advance(0.25);
  view->stopAnimating();
  phone.advance(0.3);
  EXPECT_EQ(phone.pixel({110, 110}), QColor(Qt::red)) << "it stands still at its first picture";
  EXPECT_EQ(AnimatedImage::decode("no picture", 1), nullptr);
}

TEST(ImageView, ASmallFileOfHugeFramesKeepsItsSizeInBoundedMemory) {
  // A canvas of 2000 x 1000, and 40 frames of one pixel that vanishes with the next, in opposite corners.
  QByteArray gif = QByteArray::fromHex("474946383961 d007 e803 f00000 ff0000 0000ff");
  gif += QByteArray::fromHex(
             "21f90408140000 00 2c 0000 0000 0100 0100 00 02 024c01 00"
             "21f90408140000 00 2c cf07 e703 0100 0100 00 02 024c01 00")
             .repeated(20) +
         ';';
  const auto animation = AnimatedImage::decode(gif, 2);
  ASSERT_TRUE(animation);
  ASSERT_EQ(animation->frames.size(), 40U);
  const QImage& frame = animation->frames.back().image;
  EXPECT_LT(40 * frame.sizeInBytes(), 65e6);
  EXPECT_NEAR(frame.deviceIndependentSize().width(), 1000, 1);
  EXPECT_NEAR(frame.deviceIndependentSize().height(), 500, 1);
}

TEST(ImageView, ARecordedScreenKeepsAllPixelsAndShowsWhatStaysInIt) {
  // Its left half turns red, then its right half blue, and then nothing moves.
  const auto recorded = [](const char* size, const char* middle, int count) {
    QByteArray gif = QByteArray::fromHex(QByteArray("474946383961") + size + "f00000 ff0000 0000ff");
    gif += QByteArray::fromHex("21f90404140000 00 2c 0000 0000 0100 0100 00 02 024401 00");
    gif += QByteArray::fromHex(QByteArray("21f90404140000 00 2c") + middle + "0000 0100 0100 00 02 024c01 00")
               .repeated(count);
    return AnimatedImage::decode(gif + ';', 1);
  };
  const auto large = recorded("0005 d002", "8002", 150);
  ASSERT_TRUE(large);
  EXPECT_EQ(large->frames.size(), 151U);
  EXPECT_EQ(large->frames.front().image.size(), QSize(1280, 720));

  ScreenDriver phone;
  const auto view = std::make_shared<ImageView>(QRectF(100, 100, 80, 40));
  view->setAnimation(recorded("0200 0100", "0100", 2));
  phone.show(view);
  for (int frame = 1; frame < 3; ++frame) {
    phone.advance(0.21);
    EXPECT_EQ(phone.pixel({105, 120}), QColor(Qt::red));
    EXPECT_EQ(phone.pixel({175, 120}), QColor(Qt::blue));
  }
}

TEST(PageDots, AreTurnedByTaps) {
  ScreenDriver phone;
  const auto dots = std::make_shared<PageDots>(QRectF(100, 100, 100, 37));
  dots->setNumberOfPages(2);
  phone.show(dots);
  phone.tap({190, 118});
  EXPECT_EQ(dots->currentPage(), 1);
  phone.tap({190, 118});
  EXPECT_EQ(dots->currentPage(), 1);
  const QColor strong = phone.pixel({158, 118}), pale = phone.pixel({142, 118});
  EXPECT_NE(strong, pale);
  phone.tap({110, 118});
  EXPECT_EQ(dots->currentPage(), 0);
  EXPECT_EQ(phone.pixel({142, 118}), strong);
  dots->setCurrentPage(1);
  dots->setNumberOfPages(1);
  EXPECT_EQ(dots->currentPage(), 0);
}

TEST(ProgressRing, FillsClockwiseFromTheTop) {
  ScreenDriver phone;
  phone.window->setBackgroundColor(Qt::black);
  const auto ring = std::make_shared<ProgressRing>(QRectF(100, 100, 80, 80));
  phone.show(ring);
  const auto lit = [&] {
    QString sides;
    for (const QPointF side : {QPointF(175, 140), QPointF(140, 175), QPointF(105, 140)})
      sides += phone.pixel(side) == Qt::white ? '#' : '.';
    return sides;
  };
  for (const auto& [progress, sides] : {std::pair(0.0, "..."), {0.3, "#.."}, {0.6, "##."}, {7.0, "###"}}) {
    ring->setProgress(progress, true);
    phone.advance(0.3);
    EXPECT_EQ(lit(), sides);
  }
}
