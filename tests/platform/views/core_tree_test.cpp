#include "platform/base/notification_center.h"
#include "platform/views/controllers/table_view_controller.h"
#include "platform/views/controllers/view_controller.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/control.h"
#include "platform/views/controls/key_focus.h"
#include "platform/views/editing/keyboard.h"
#include "platform/views/editing/text_field.h"
#include "platform/views/editing/text_input.h"
#include "platform/views/motion/animation.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/view_painter.h"
#include "platform/views/tree/window_stack.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>
#include <QCoreApplication>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QPainter>
#include <QPaintEvent>
#include <QRandomGenerator>
#include <QSemaphore>
#include <QThreadPool>
#include <QtMath>

namespace {

std::shared_ptr<View> colored(const QRectF& frame, const QColor& color) {
  auto view = std::make_shared<View>(frame);
  view->setBackgroundColor(color);
  return view;
}

void expectNear(const QColor& actual, const QColor& expected, int tolerance = 2) {
  EXPECT_LE(std::abs(actual.red() - expected.red()), tolerance) << actual.name().toStdString();
  EXPECT_LE(std::abs(actual.green() - expected.green()), tolerance) << actual.name().toStdString();
  EXPECT_LE(std::abs(actual.blue() - expected.blue()), tolerance) << actual.name().toStdString();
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

TEST(Tree, AGroupFadesAsOnePicture) {
  ScreenDriver phone;
  const auto group = colored({50, 50, 100, 100}, Qt::red);
  group->addSubview(colored({0, 0, 50, 100}, Qt::blue));
  group->setAlpha(0.5);
  phone.show(group);
  expectNear(phone.pixel({60, 60}), QColor(127, 127, 255));  // no red shines through the blue
  expectNear(phone.pixel({140, 60}), QColor(255, 127, 127));
}

class Eraser final : public View {
 public:
  using View::View;
  void draw(QPainter& painter) override {
    painter.fillRect(bounds(), Qt::blue);
    painter.save();
    painter.setCompositionMode(QPainter::CompositionMode_DestinationOut);
    painter.fillRect(QRectF(20, 20, 20, 20), Qt::black);
    painter.restore();
  }
};

TEST(Tree, AnIsolatedViewErasesOnlyWhatItDrewItself) {
  ScreenDriver phone;
  const auto paper = colored({50, 50, 100, 100}, Qt::yellow);
  const auto eraser = std::make_shared<Eraser>(QRectF(0, 0, 100, 100));
  eraser->setIsolated(true);
  paper->addSubview(eraser);
  phone.show(paper);
  EXPECT_EQ(phone.pixel({55, 55}), Qt::blue);
  EXPECT_EQ(phone.pixel({80, 80}), Qt::yellow);
}

TEST(Tree, AMaskAndRoundedCornersCutTheSubtree) {
  ScreenDriver phone;
  const auto masked = colored({0, 0, 100, 100}, Qt::red);
  masked->setMask(colored({0, 50, 100, 50}, Qt::black));
  phone.show(masked);
  EXPECT_EQ(phone.pixel({50, 25}), Qt::white);
  EXPECT_EQ(phone.pixel({50, 75}), Qt::red);
  masked->mask()->setFrame({0, 0, 100, 100});
  EXPECT_EQ(phone.pixel({50, 25}), Qt::red);

  const auto round = std::make_shared<View>(QRectF(200, 0, 100, 100));
  round->setCornerRadius(50);
  round->setClipsToBounds(true);
  round->addSubview(colored({0, 0, 100, 100}, Qt::green));
  phone.show(round);
  EXPECT_EQ(phone.pixel({205, 5}), Qt::white);
  EXPECT_EQ(phone.pixel({250, 50}), Qt::green);
}

TEST(Tree, PointsConvertThroughTurnsScalesAndScrolledBounds) {
  ScreenDriver phone;
  const auto outer = std::make_shared<View>(QRectF(100, 100, 100, 50));
  outer->setTransform(QTransform().rotateRadians(M_PI / 2));
  const auto scrolled = std::make_shared<View>(QRectF(0, 0, 100, 50));
  scrolled->setBounds({10, 300, 100, 50});
  const auto inner = std::make_shared<View>(QRectF(10, 300, 20, 20));
  scrolled->addSubview(inner);
  outer->addSubview(scrolled);
  phone.show(outer);

  EXPECT_EQ(outer->frame(), QRectF(125, 75, 50, 100));  // the box around the turned view
  const QPointF corner = inner->convert(QPointF(), nullptr);
  EXPECT_NEAR(corner.x(), 175, 1e-6);  // its upper left corner is now at the upper right
  EXPECT_NEAR(corner.y(), 75, 1e-6);
  const QPointF back = inner->fromScreen({175, 75});
  EXPECT_NEAR(back.x(), 0, 1e-6);
  EXPECT_NEAR(back.y(), 0, 1e-6);
  EXPECT_EQ(phone.window->hitTest({170, 80}), inner.get());

  outer->setFrame({0, 0, 50, 100});  // a quarter turn: the bounds keep their sides
  EXPECT_NEAR(outer->width(), 100, 1e-6);
  EXPECT_NEAR(outer->height(), 50, 1e-6);
}

TEST(Tree, WhatIsHiddenClearOrSwitchedOffTakesNoTouchesWithAllThatIsInIt) {
  ScreenDriver phone;
  const auto below = colored({0, 0, 100, 100}, Qt::red);
  const auto above = std::make_shared<View>(QRectF(0, 0, 100, 100));
  const auto child = std::make_shared<View>(QRectF(0, 0, 100, 100));
  above->addSubview(child);
  phone.show(below);
  phone.show(above);
  const auto hit = [&] { return phone.window->hitTest({50, 50}); };
  EXPECT_EQ(hit(), child.get());  // a view without colour is still there
  child->setUserInteractionEnabled(false);
  EXPECT_EQ(hit(), above.get());
  above->setAlpha(0);
  EXPECT_EQ(hit(), below.get());
  above->setAlpha(1);
  above->setHidden(true);
  EXPECT_EQ(hit(), below.get());
  above->setHidden(false);
  above->setUserInteractionEnabled(false);
  EXPECT_EQ(hit(), below.get());
}

TEST(Tree, FlexiblePartsShareAChangeOfSize) {
  struct Case {
    unsigned mask;
    QRectF expected;
  };
  // A view at (10, 10, 20, 20) in one of 100 x 100 that grows to 160 x 160.
  for (const auto& [mask, expected] : std::vector<Case>{
           {0, {10, 10, 20, 20}},
           {kFlexibleWidth | kFlexibleHeight, {10, 10, 80, 80}},
           {kFlexibleLeftMargin | kFlexibleTopMargin, {70, 70, 20, 20}},
           {kFlexibleLeftMargin | kFlexibleRightMargin, {40, 10, 20, 20}},
           {kFlexibleLeftMargin | kFlexibleWidth | kFlexibleRightMargin | kFlexibleBottomMargin,
            {30, 10, 40, 20}},
       }) {
    View parent(QRectF(0, 0, 100, 100));
    const auto child = std::make_shared<View>(QRectF(10, 10, 20, 20));
    child->setAutoresizing(mask);
    parent.addSubview(child);
    parent.setFrame({0, 0, 160, 160});
    EXPECT_EQ(child->frame(), expected) << mask;
  }
}

TEST(Tree, LayoutAskedForInLayoutIsDoneBeforeTheFrame) {
  class Late final : public View {
   public:
    std::shared_ptr<View> late = std::make_shared<View>(QRectF(0, 0, 10, 10));
    int rounds = 0;
    void layoutSubviews() override {
      if (++rounds == 1) addSubview(late);
    }
  };
  ScreenDriver phone;
  const auto view = std::make_shared<Late>();
  phone.show(view);
  EXPECT_EQ(view->rounds, 2);
  phone.settle();
  EXPECT_EQ(view->rounds, 2);  // and not again without a reason
}

TEST(Tree, ASubtreeBecomesAPictureAtItsTargetValues) {
  ScreenDriver phone;
  const auto view = colored({200, 200, 20, 10}, Qt::red);
  const auto child = colored({0, 0, 10, 10}, Qt::blue);
  view->addSubview(child);
  phone.show(view);
  animate({1}, [&] { child->setFrame({10, 0, 10, 10}); });
  const QImage image = view->snapshot(2);
  EXPECT_EQ(image.size(), QSize(40, 20));
  EXPECT_EQ(image.pixelColor(5, 5), Qt::red);
  EXPECT_EQ(image.pixelColor(35, 5), Qt::blue);
}

TEST(Tree, HairlinesAreOnePixelAtAnyZoom) {
  const auto line = colored({0, 10, 320, 0.5}, Qt::black);
  ScreenDriver phone;
  phone.show(line);
  for (double zoom : {1.0, 1.3, 1.77, 2.0}) {
    const QImage image = phone.picture(zoom);
    int dark = 0;
    for (int y = 0; y < int(20 * zoom); ++y) {
      const QColor color = image.pixelColor(50, y);
      if (color == Qt::black)
        ++dark;
      else
        EXPECT_EQ(color, Qt::white);  // crisp, not a grey pair
    }
    EXPECT_EQ(dark, 1) << zoom;
  }
}

TEST(Tree, TheLinesOfTwoRowsFallTogetherAtAnyZoom) {
  const auto list = colored({0, 0, 320, 568}, Qt::white);
  for (int i = 1; i <= 10; ++i) {
    const auto row = colored({0, 44.0 * i, 320, 44}, Qt::white);
    for (double y : {-0.5, 43.5}) row->addSubview(colored({0, y, 320, 0.5}, Qt::black));
    list->addSubview(row);
  }
  ScreenDriver phone;
  phone.show(list);
  for (double zoom : {1.0, 1.3, 1.4965, 1.77}) {
    const QImage image = phone.picture(zoom);
    int dark = 0;
    for (int y = 0; y < image.height(); ++y) dark += image.pixelColor(50, y) == Qt::black;
    EXPECT_EQ(dark, 11) << zoom;
  }
}

// Qt shares what has to be scaled, smoothed or blended out among its workers, and on a busy machine these
// come late.
TEST(Tree, WhatListsAreMadeOfIsPaintedWithoutWaitingForWorkers) {
  constexpr double kZoom = 1.2;
  ScreenDriver phone;
  const auto view = std::make_shared<View>(QRectF(0, 0, 320, 568));
  const auto add = [&](const QRectF& frame, const QSize& pixels, double radius) {
    QImage picture(pixels, QImage::Format_ARGB32_Premultiplied);
    picture.fill(QColor(0, 99, 0, 99));
    const auto part = std::make_shared<ImageView>(frame);
    part->setImage(picture);
    part->setClipsToBounds(radius > 0);
    part->setCornerRadius(radius);
    view->addSubview(part);
  };
  add({10, 10, 46, 46}, {100, 100}, 6);  // a portrait
  add({70, 10, 30, 30}, {38, 38}, 0);    // a sign
  add({200, 0, 10, 568}, {12, 682}, 0);  // the shadow of a screen that moves in
  const auto time = std::make_shared<View>(QRectF(100, 60, 86, 21));
  time->setBackgroundColor(QColor(0, 0, 0, 66));
  time->setCornerRadius(10.4);
  view->addSubview(time);
  phone.show(view);

  QThreadPool& workers = *QThreadPool::globalInstance();
  const int count = workers.maxThreadCount();
  workers.setMaxThreadCount(1);
  QSemaphore isPainted;
  bool wasWaitedFor = false;
  workers.start([&] { wasWaitedFor = !isPainted.tryAcquire(1, 3000); });
  phone.picture(kZoom);
  isPainted.release();
  workers.waitForDone();
  workers.setMaxThreadCount(count);
  EXPECT_FALSE(wasWaitedFor);
}

TEST(Tree, LooksTheSameWhenOnlyWhatIsSeenOfItIsPainted) {
  QRandomGenerator random(3);
  const auto chance = [&](int of) { return random.bounded(of) == 0; };
  const std::function<std::shared_ptr<View>(int)> tree = [&](int depth) {
    const QRectF frame(random.bounded(30) - 15, random.bounded(30) - 15, random.bounded(60, 130), 100);
    const auto label = std::make_shared<Label>();
    label->setText("我们在上面");
    const std::shared_ptr<View> view = chance(5) ? label : std::make_shared<View>();
    view->setFrame(frame);
    if (!chance(3))
      view->setBackgroundColor(QColor::fromHsv(random.bounded(360), 200, 200, chance(4) ? 90 : 255));
    if (chance(6)) view->setAlpha(0.5);
    if (chance(6)) view->setCornerRadius(20);
    if (chance(3)) view->setClipsToBounds(true);
    if (chance(8)) view->setTransform(QTransform().rotate(10));
    if (chance(12)) view->setHidden(true);
    for (int i = random.bounded(4); depth > 0 && i > 0; --i) view->addSubview(tree(depth - 1));
    return view;
  };
  int filled = 0;
  for (int round = 0; round < 2000; ++round) {
    const auto view = tree(3);
    const QRectF exposed(random.bounded(80), random.bounded(80), random.bounded(1, 20),
                         random.bounded(1, 20));
    QImage pictures[2];
    for (QImage& picture : pictures) {
      picture = QImage(100, 100, QImage::Format_ARGB32_Premultiplied);
      picture.fill(Qt::black);
      QPainter painter(&picture);
      painter.setClipRect(exposed);
      ViewPainter views(painter, exposed, 1);
      if (&picture == pictures) filled += views.isFilledBy(*view, {});
      views.paint(*view, {});
    }
    ASSERT_EQ(pictures[0], pictures[1]) << round;
  }
  EXPECT_GT(filled, 500);
}

TEST(Windows, LieInOrderOfLevelAndLeaveWithTheirLastReference) {
  ScreenDriver phone;
  const auto make = [&](double level, const QColor& color) {
    auto window = std::make_shared<Window>();
    window->setLevel(level);
    window->setBackgroundColor(color);
    window->setHidden(false);
    return window;
  };
  auto alert = make(kWindowLevelAlert, Qt::red);
  auto menu = make(kWindowLevelNormal + 10, Qt::blue);
  EXPECT_EQ(phone.pixel({10, 10}), Qt::red);
  alert->setLevel(kWindowLevelNormal - 1);  // parked below the main window
  EXPECT_EQ(phone.pixel({10, 10}), Qt::blue);
  menu->makeKey();
  EXPECT_TRUE(menu->isKey());
  menu.reset();
  EXPECT_EQ(phone.pixel({10, 10}), Qt::white);
  EXPECT_EQ(WindowStack::shared().keyWindow(), nullptr);
}

class Editor final : public View, public TextInput {
 public:
  using View::View;
  bool refuses = false;
  QString keys;
  bool canBecomeFirstResponder() const override { return true; }
  bool canResignFirstResponder() const override { return !refuses; }
  TextInput* textInput() override { return this; }
  std::vector<QRectF> pressPlaces() const override { return {bounds()}; }
  void inputMethodEvent(QInputMethodEvent& event) override { keys += event.commitString(); }
  QVariant inputMethodQuery(Qt::InputMethodQuery) const override { return QRectF(5, 0, 1, 20); }
  bool keyPressed(const QKeyEvent& event) override {
    if (event.text().isEmpty()) return View::keyPressed(event);
    keys += event.text();
    return true;
  }
};

TEST(FirstResponder, OneEditorHasTheCaretAndAnnouncesTheKeyboard) {
  ScreenDriver phone;
  const auto one = std::make_shared<Editor>(QRectF(0, 0, 100, 30));
  const auto two = std::make_shared<Editor>(QRectF(0, 40, 100, 30));
  phone.show(one);
  phone.show(two);
  QStringList notices;
  std::vector<Observation> observations;
  for (const QString& name :
       {keyboard::kWillShow, keyboard::kDidShow, keyboard::kWillHide, keyboard::kDidHide}) {
    observations.push_back(observe(name, [&](const Notification& notice) {
      notices << notice.name.mid(8);
      EXPECT_EQ(keyboard::frame(notice), QRectF(0, 568, 320, 0));
    }));
  }

  EXPECT_TRUE(one->becomeFirstResponder());
  phone.type("a");
  EXPECT_TRUE(two->becomeFirstResponder());
  phone.type(QString::fromUtf8("b😀"));
  EXPECT_EQ(one->keys, "a");
  EXPECT_EQ(two->keys, QString::fromUtf8("b😀"));
  phone.key(Qt::Key_Tab);
  EXPECT_TRUE(one->isFirstResponder());

  one->refuses = true;
  EXPECT_FALSE(two->becomeFirstResponder());
  EXPECT_TRUE(one->isFirstResponder());
  one->removeFromSuperview();  // gone is gone
  EXPECT_EQ(WindowStack::shared().firstResponder(), nullptr);
  phone.settle();
  EXPECT_EQ(notices, QStringList({"WillShow", "DidShow", "WillShow", "DidShow", "WillShow", "DidShow",
                                  "WillHide", "DidHide"}));
}

TEST(FirstResponder, AKeyWindowAboveDoesNotTakeTheCaret) {
  ScreenDriver phone;
  const auto editor = std::make_shared<Editor>(QRectF(0, 0, 100, 30));
  phone.show(editor);
  editor->becomeFirstResponder();
  Window progress;
  const auto above = std::make_shared<Window>();
  above->makeKeyAndVisible();
  EXPECT_TRUE(editor->isFirstResponder());
  phone.type("x");
  EXPECT_EQ(editor->keys, "x");
}

TEST(ScreenWidget, ScalesThePhoneToFitAndMapsTouchesAndCaretBack) {
  ScreenDriver phone;
  const auto button = std::make_shared<Control>(QRectF(100, 500, 50, 50));
  button->setBackgroundColor(Qt::red);
  int presses = 0;
  button->addAction(ControlEvent::kTouchUpInside, [&](Control&) { ++presses; });
  phone.show(button);

  Screen screen;
  screen.resize(800, 852);  // 1.5 times the phone, with room at both sides
  screen.show();
  EXPECT_DOUBLE_EQ(screen.zoom(), 1.5);
  EXPECT_EQ(screen.origin(), QPointF(160, 0));
  const QImage image = screen.grab().toImage();
  EXPECT_EQ(image.pixelColor(160 + 180, 780), Qt::red);
  EXPECT_EQ(image.pixelColor(100, 400), Qt::black);
  EXPECT_EQ(image.pixelColor(200, 400), Qt::white);

  const QPointF position(160 + 180, 780);
  for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
    QMouseEvent event(type, position, position, Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
    QCoreApplication::sendEvent(&screen, &event);
  }
  EXPECT_EQ(presses, 1);

  const auto editor = std::make_shared<Editor>(QRectF(100, 100, 100, 30));
  phone.show(editor);
  editor->becomeFirstResponder();
  EXPECT_EQ(screen.inputMethodQuery(Qt::ImCursorRectangle).toRectF(), QRectF(160 + 157.5, 150, 1.5, 30));
  QInputMethodEvent event;
  event.setCommitString(QString::fromUtf8("你好"));
  QCoreApplication::sendEvent(&screen, &event);
  EXPECT_EQ(editor->keys, QString::fromUtf8("你好"));
}

class Probe final : public Screen {
 public:
  QRegion painted;
  void paintEvent(QPaintEvent* event) override {
    painted += event->region();
    Screen::paintEvent(event);
  }
};

TEST(ScreenWidget, PaintsOnlyWhatChangedWithTheParentsClipAndOverhangingChildren) {
  ScreenDriver phone;
  const auto view = colored({100, 100, 50, 50}, Qt::red);
  view->addSubview(colored({-20, 0, 30, 10}, Qt::blue));
  phone.show(view);
  Probe screen;
  screen.resize(320, 568);
  screen.show();
  QCoreApplication::processEvents();
  screen.painted = {};

  view->setCenter({225, 225});
  QCoreApplication::processEvents();
  for (const QPoint& point : {QPoint(85, 105), QPoint(140, 140), QPoint(185, 205), QPoint(240, 240)}) {
    EXPECT_TRUE(screen.painted.contains(point)) << point.x();
  }
  EXPECT_FALSE(screen.painted.contains(QPoint(20, 20)));
  EXPECT_FALSE(screen.painted.contains(QPoint(300, 500)));

  // A text is drawn for the width that it will have, from the first frame on.
  screen.painted = {};
  animate({0.3}, [&] { view->setFrame({200, 200, 100, 50}); });
  phone.advance(0.05);
  QCoreApplication::processEvents();
  EXPECT_TRUE(screen.painted.contains(QPoint(290, 240)));
}

TEST(ScreenWidget, AWordIsWrittenWhenItsWindowGoesWhileItIsComposed) {
  ScreenDriver phone;
  const auto field = std::make_shared<TextField>(QRectF(0, 100, 300, 30));
  phone.show(field);
  Probe screen;
  screen.show();
  field->becomeFirstResponder();
  QInputMethodEvent composing("hao", {});
  QCoreApplication::sendEvent(&screen, &composing);
  QString saved;
  const auto saving =
      observe(kApplicationWillResignActiveNotification, [&](const Notification&) { saved = field->text(); });
  screen.close();
  EXPECT_EQ(saved, "hao");
}

TEST(ScreenWidget, ShowsNoBlackLineWhereItsSidesWereRounded) {
  ScreenDriver phone;
  phone.show(colored({0, 0, 320, 568}, Qt::red));
  Probe screen;
  for (const QSize& size : {QSize(423, 752), QSize(341, 604)}) {
    screen.resize(size);
    const QImage picture = screen.grab().toImage();
    for (const QPoint& corner : {QPoint(0, 0), QPoint(size.width() - 1, size.height() - 1)})
      EXPECT_EQ(picture.pixelColor(corner), QColor(Qt::red)) << size.width() << ": " << corner.x();
  }
}

TEST(ScreenWidget, LeavesNoRingBehindWhenOneWrites) {
  // A row around a field. Whoever types is led into it.
  class Form final : public TableViewController {
   public:
    const std::shared_ptr<TextField> field = std::make_shared<TextField>(QRectF(0, 0, 100, 30));
    void viewDidLoad() override {
      TableViewController::viewDidLoad();
      source_.numberOfRows = [](TableView&, int) { return 1; };
      source_.cellForRow = [this](TableView&, IndexPath) {
        auto cell = std::make_shared<TableViewCell>();
        cell->setSelectionStyle(CellSelectionStyle::kNone);
        cell->setAccessoryView(field);
        return cell;
      };
    }
    bool keyPressed(const QKeyEvent& event) override {
      return event.text() == "a" && field->becomeFirstResponder();
    }
  };
  ScreenDriver phone;
  const auto form = std::make_shared<Form>();
  phone.show(form);
  Probe screen;
  screen.resize(320, 568);
  screen.show();
  for (const bool isPress : {false, true}) {
    phone.key(Qt::Key_Down);
    const auto ring = WindowStack::shared().keyFocus().ring();
    ASSERT_TRUE(ring);
    const QPointF corner = ring->view->convert(ring->rect.topLeft(), nullptr);
    QCoreApplication::processEvents();
    screen.painted = {};
    isPress ? phone.key(Qt::Key_Return) : phone.key(Qt::Key_A, {}, "a");
    ASSERT_TRUE(form->field->isFirstResponder());
    QCoreApplication::processEvents();
    EXPECT_TRUE(screen.painted.contains(corner.toPoint() + QPoint(1, 1))) << isPress;
    form->field->resignFirstResponder();
  }
}

}  // namespace
